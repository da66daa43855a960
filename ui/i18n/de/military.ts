import type { military as english } from '../en/military.ts';

export const military: Record<keyof typeof english, string> = {
  'military.editor.reason.queue': 'Schleife unter dem Ziel',
  'military.editor.reason.resources': 'wartet auf Rohstoffe',
  'military.editor.reason.recheck': 'Routineprüfung',
};
