/*
 * Asks the page what names a list's container, passing the selectors along because code that runs
 * in the page cannot see this module's imports.
 */
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { ElementHandle } from '../../../utils/gamePage.ts';
import type { FarmListIdentity } from '../farmListIdentity.ts';
import { readFarmListIdentityInPage } from './farmListIdentity.page.ts';
import { FARM_CHECKBOX_SELECTOR, FARM_LIST_CONTAINER_SELECTOR, FARM_TARGET_ROW_SELECTOR } from './selectors.ts';

export async function captureFarmListIdentity(
  container: ElementHandle,
): Promise<Pick<FarmListIdentity, 'elementId' | 'elementIndex'>> {
  try {
    return await container.evaluate(readFarmListIdentityInPage, {
      container: FARM_LIST_CONTAINER_SELECTOR,
      row: FARM_TARGET_ROW_SELECTOR,
      checkbox: FARM_CHECKBOX_SELECTOR,
    });
  } catch (error) {
    console.warn(`⚠️ Unable to capture Farm List identity: ${safeErrorMessage(error)}`);
    // Has the same shape as an answer that found no name, so callers need no error handling but
    // cannot tell the two apart.
    return { elementId: null, elementIndex: null };
  }
}
