import type { PageElement, Point } from '../../../utils/gamePage.ts';

/** Which button a press at a point of the window would reach, beside the one that is meant. */
export type ButtonAtPoint = 'none' | 'other' | 'own';

export function findButtonAtPointInPage(own: PageElement, { x, y }: Point): ButtonAtPoint {
  const button = document.elementFromPoint(x, y)?.closest('button');
  if (!button) return 'none';
  return button === own ? 'own' : 'other';
}
