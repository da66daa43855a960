/*
 * Gives three Polish reasons shown in the military editor: a queue below its target, missing
 * resources, or a routine check.
 */
import type { military as english } from '../en/military.ts';

/**
 * The phrases start in lower case and have no full stop, so they fit inside a longer line.
 */
export const military: Record<keyof typeof english, string> = {
  'military.editor.reason.queue': 'kolejka krótsza niż cel',
  'military.editor.reason.resources': 'czeka na surowce',
  'military.editor.reason.recheck': 'rutynowa kontrola',
};
