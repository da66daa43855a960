import type { ElementHandle, ValueHandle } from '../../../utils/gamePage.ts';

/** The element that a page function finds; null when it finds none. */
export async function elementOf(answer: Promise<ValueHandle>): Promise<ElementHandle | null> {
  const found = await answer;
  const element = found.asElement();
  if (!element) await found.dispose();
  return element;
}
