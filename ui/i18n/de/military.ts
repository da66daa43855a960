import type { military as english } from '../en/military.ts';

export const military: Record<keyof typeof english, string> = {
  'military.editor.reason.queue': 'Truppenschleife zu kurz',
  'military.editor.reason.resources': 'wartet auf Rohstoffe',
  'military.editor.reason.recheck': 'Routineprüfung',
};
