import type { ElementHandle, ValueHandle } from '../../../utils/gamePage.ts';

/** The element that a page function finds; null when it finds none. */
export async function elementOf(answer: Promise<ValueHandle>): Promise<ElementHandle | null> {
  return (await answer).asElement();
}
