/*
 * Turkish fragments giving the reason shown for a military entry.
 */
import type { military as english } from '../en/military.ts';

/**
 * They start in lower case and have no full stop, so they can stand inside a longer line; keep
 * that form when adding one.
 */
export const military: Record<keyof typeof english, string> = {
  'military.editor.reason.queue': 'kuyruk hedefin altında',
  'military.editor.reason.resources': 'hammadde bekliyor',
  'military.editor.reason.recheck': 'rutin kontrol',
};
