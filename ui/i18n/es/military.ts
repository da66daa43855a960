/*
 * Gives three short Spanish reasons for the troop training editor.
 */
import type { military as english } from '../en/military.ts';

/**
 * Lower-case fragments without a final stop, so they can follow other text.
 */
export const military: Record<keyof typeof english, string> = {
  'military.editor.reason.queue': 'cola por debajo del objetivo',
  'military.editor.reason.resources': 'espera recursos',
  'military.editor.reason.recheck': 'revisión de rutina',
};
