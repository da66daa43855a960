import type { military as english } from '../en/military.ts';

export const military: Record<keyof typeof english, string> = {
  'military.editor.reason.queue': 'kolejka poniżej celu',
  'military.editor.reason.resources': 'czeka na surowce',
  'military.editor.reason.recheck': 'zwykłe ponowne sprawdzenie',
};
