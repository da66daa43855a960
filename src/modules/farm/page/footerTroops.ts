/*
 * Reads from a farm list's footer how many troops of one unit are available. The read waits for
 * the unit's icon, takes the text of the value beside it and splits that into a selected and an
 * available count. Each failure on the way is logged and answered with null, so a caller has to
 * tell null from a real 0.
 */
import { parseRatio } from '../../../game/texts.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { ElementHandle } from '../../../utils/gamePage.ts';
import { SUMMED_TROOPS_SELECTOR, UNIT_ICON_SELECTOR } from './selectors.ts';

export type FooterCounts = { selected: number; available: number };

/**
 * The class names go unescaped into a CSS selector, so only word characters and hyphens pass; an
 * empty name fails as well.
 */
const CLASS_NAME = /^[\w-]+$/;

/** How many troops of one kind a list's footer shows as available; null when it does not say. */
export async function waitForUnitIconValue(
  scope: ElementHandle,
  timeoutMs: number,
  tribeClass: string,
  unitClass: string,
): Promise<number | null> {
  if (!CLASS_NAME.test(tribeClass) || !CLASS_NAME.test(unitClass)) {
    console.warn(`⚠️ Invalid tribe/unit class for capacity read (tribe=${tribeClass}, unit=${unitClass}).`);
    return null;
  }
  const selector = `${SUMMED_TROOPS_SELECTOR} ${UNIT_ICON_SELECTOR}.${tribeClass}.${unitClass}`;
  const icon = await scope.waitForSelector(selector, { state: 'attached', timeout: timeoutMs }).catch(() => null);
  if (!icon) {
    console.warn(`⚠️ Icon (${selector}) did not appear within ${timeoutMs}ms after selection.`);
    return null;
  }
  try {
    // Starting from the icon's nearest span, or its parent without one, keeps the number to this
    // unit's own entry.
    const raw = await icon.evaluate(
      (element) => (element.closest('span') ?? element.parentElement)?.querySelector('span.value')?.textContent,
    );
    // Empty text counts as missing too, while "0/0" passes and gives 0.
    if (!raw) {
      console.warn(`⚠️ Icon (${selector}) found but its span.value entry is missing.`);
      return null;
    }
    const counts = parseFooterCounts(raw);
    if (!counts) {
      console.warn(`⚠️ Footer entry (${selector}) could not be parsed | Raw: "${raw}"`);
      return null;
    }
    const { selected, available } = counts;
    console.log(`🔎 Footer entry (${selector}) | Raw: "${raw}" | Selected: ${selected} | Available: ${available}`);
    return available;
  } catch (error) {
    console.warn(`⚠️ Unable to read footer entry (${selector}): ${safeErrorMessage(error)}`);
    return null;
  }
}

/** "40/1,120": the selected and the available troops. */
export function parseFooterCounts(raw: string): FooterCounts | null {
  const counts = parseRatio(raw);
  return counts && { selected: counts.nominator, available: counts.denominator };
}
