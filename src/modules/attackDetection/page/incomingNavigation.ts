/*
 * Leads from a village's page to its list of incoming attacks and reports success only when that
 * list is proven. The main path checks the active village, follows the link in the movements box,
 * waits for the rally point, checks the village again and then asks for proof of the context. When
 * the link is absent or its click shows no effect, control passes to the rally point's filter
 * button, a path that ends in a failure code telling how far it got.
 */
import { isOnPage } from '../../../game/elements.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { failure } from '../../../utils/results.ts';
import type { Navigation } from '../../navigation/navigation.ts';
import { log } from '../log.ts';
import { INCOMING_FILTER_SELECTOR, proveIncomingAttacksContext, waitForRallyPointContainer } from './incomingList.ts';
import { ATTACK_ROW, verifyActiveVillageIsExpected } from './villageReaders.ts';

/** From a village's resource view to the list of nothing but the attacks on it. */
export type OpenIncomingAttacksOverview = (page: GamePage, expectedVillageId: string) => Promise<IncomingOpening>;

type IncomingOpening = { success: true } | { success: false; reason: string; context?: string };

const INCOMING_ATTACKS_NAVIGATION_CODE = {
  VILLAGE_MISMATCH: 'incoming-village-mismatch',
  OVERVIEW_NOT_CONFIRMED: 'incoming-overview-not-confirmed',
  CONTEXT_UNPROVEN: 'incoming-attack-context-unproven',
  FILTER_NOT_FOUND: 'incoming-filter-not-found',
  FILTER_CLICK_FAILED: 'incoming-filter-click-failed',
  FILTER_CLICK_NOT_EFFECTIVE: 'incoming-filter-click-not-effective',
  SUBFILTER_UNPROVEN: 'incoming-attack-subfilter-unproven',
} as const;

const CODE = INCOMING_ATTACKS_NAVIGATION_CODE;
const ATTACK_LINK = `${ATTACK_ROW.table} tr ${ATTACK_ROW.attack} a`;

export function createIncomingNavigation({
  clickWithProvenEffect,
  openRallyPoint,
}: Pick<Navigation, 'clickWithProvenEffect' | 'openRallyPoint'>): OpenIncomingAttacksOverview {
  return async function openIncomingAttacksOverview(page, expectedVillageId) {
    // Checked before any click, because the attack link belongs to whichever village is active.
    if (!(await verifyActiveVillageIsExpected(page, expectedVillageId))) return failure(CODE.VILLAGE_MISMATCH);
    const link = page.locator(ATTACK_LINK).first();
    // The click is tried only when the link is there; a click without proven effect leads to the
    // fallback just like a missing link.
    const isFollowed = (await isOnPage(page, ATTACK_LINK)) && (await clickWithProvenEffect(page, link)).effective;
    if (!isFollowed) return goByOverviewFilter(page, expectedVillageId);

    if (!(await waitForRallyPointContainer(page))) return failure(CODE.OVERVIEW_NOT_CONFIRMED);
    // The click has loaded another view, so the first check no longer vouches for it; without this
    // one, a switch of village in between could credit the attacks to the wrong village.
    if (!(await verifyActiveVillageIsExpected(page, expectedVillageId))) return failure(CODE.VILLAGE_MISMATCH);
    const proof = await proveIncomingAttacksContext(page);
    return proof.proven ? { success: true } : { success: false, reason: CODE.CONTEXT_UNPROVEN, context: proof.reason };
  };

  /** Never a success: the filter button does not prove that the list shows only attacks. */
  async function goByOverviewFilter(page: GamePage, expectedVillageId: string): Promise<IncomingOpening> {
    const opening = await openRallyPoint(page, { tab: 'overview', expectedVillageId });
    // The reason is passed on as openRallyPoint gave it, so callers can meet codes that are not in
    // the table above.
    if (!opening.success) return failure(opening.reason);
    if (!(await isOnPage(page, INCOMING_FILTER_SELECTOR))) return failure(CODE.FILTER_NOT_FOUND);
    const press = await clickWithProvenEffect(page, page.locator(INCOMING_FILTER_SELECTOR).first());
    if (!press.clicked) return failure(CODE.FILTER_CLICK_FAILED);
    if (!press.effective) return failure(CODE.FILTER_CLICK_NOT_EFFECTIVE);
    log.info(
      'Rally Point fallback reached the incoming view; parsing is withheld until an attacks-only page is proven.',
    );
    return failure(CODE.SUBFILTER_UNPROVEN);
  }
}
