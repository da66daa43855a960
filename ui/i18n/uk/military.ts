/*
 * Lowercase reason phrases for military work: short queue, missing resources or a routine check.
 */
import type { military as english } from '../en/military.ts';

export const military: Record<keyof typeof english, string> = {
  'military.editor.reason.queue': 'черга коротша за ціль',
  'military.editor.reason.resources': 'чекає на ресурси',
  'military.editor.reason.recheck': 'звичайна перевірка',
};
