/*
 * Opens one building's page in the active village by clicking, and answers with the address
 * reached or the reason for stopping. It waits for the sidebar quick link, presses it, and accepts
 * the result once the main frame has navigated and the page matches the building. If no link is
 * ready or the attempt fails, it can go to the village centre instead, find the single slot that
 * shows the building and open that. The helpers inside openBuilding share its arguments and the
 * isLinkTried flag, which goes into each failed answer.
 */
import { buildPageOf } from '../../game/buildPage.ts';
import { VILLAGE_PARTS } from '../../game/frame.ts';
import type { GamePage, Locator } from '../../utils/gamePage.ts';
import { pollUntil } from '../../utils/pollUntil.ts';
import { readVillageCentreSlotIds } from './building.page.ts';
import type { Navigation } from './navigation.ts';
import { getNavigationTracker } from './navigationTracker.ts';
import { gidOfAddress, POLL_DELAY_MS, pressQuickLink, readSidebarLinks, waitForQuickLinkReady } from './quickLink.ts';

/** A building as the game numbers it, and what its quick link's tooltip is called; without that it has no link. */
export type BuildingDoor = { gid: number; tooltipType?: string };

export type BuildingRoute = 'quick-link' | 'village-centre';

/**
 * On failure, code is what the navigation call answered when the way through the village centre
 * stopped there. isLinkTried stays true when the link was tried first and the centre failed
 * afterwards.
 */
export type BuildingOpening =
  | { success: true; url: string; via: BuildingRoute; slotId?: number }
  | { success: false; reason: BuildingOpeningFailure; code?: string; isLinkTried: boolean };

export type BuildingOpeningFailure =
  | 'building-absent'
  | `quick-link-${'unavailable' | 'click-failed' | 'arrival-not-confirmed'}`
  | `village-centre-${'unavailable' | 'slots-unreadable' | 'slot-ambiguous' | 'slot-open-failed' | 'arrival-not-confirmed'}`;

export type BuildingOpenOptions = {
  readyTimeoutMs?: number;
  /** For the answer to a press, and then once more for its page. */
  arrivalTimeoutMs?: number;
  /**
   * With null, the village is not checked after a press on the link; the calls for the village
   * centre get the value as it is.
   */
  expectedVillageId?: string | null;
  /** The only way to take. */
  route?: BuildingRoute | null;
  /** Whether a building that the sidebar calls missing is looked for: the page may have come before it stood. */
  isAbsenceChecked?: boolean;
  log?: (message: string) => void;
};

export type BuildingNavigation = Pick<
  Navigation,
  'navigateToVillageView' | 'openCityBuildingSlot' | 'verifyActiveVillage'
>;

/** For deliveries, offers and the exchange alike. */
export const MARKETPLACE: BuildingDoor = { gid: 17, tooltipType: 'MarketplaceManagement' };

const VILLAGE_CENTRE_SLOT_SELECTOR = `#villageContent ${VILLAGE_PARTS.buildingSlot}`;
const QUICK_LINK_READY_TIMEOUT_MS = 3_000;
const PAGE_ARRIVAL_TIMEOUT_MS = 5_000;
const FORBIDDEN = 'direct navigation is forbidden';

/** Opens a building of the active village through the game's own controls: by its quick link, else by its slot. */
export async function openBuilding(
  page: GamePage,
  navigation: BuildingNavigation,
  { gid, tooltipType }: BuildingDoor,
  options: BuildingOpenOptions = {},
): Promise<BuildingOpening> {
  const { readyTimeoutMs = QUICK_LINK_READY_TIMEOUT_MS, arrivalTimeoutMs = PAGE_ARRIVAL_TIMEOUT_MS } = options;
  const { expectedVillageId = null, route = null, isAbsenceChecked = false, log = () => {} } = options;
  // Declared above the first call of a helper, because the helpers below are hoisted and read this
  // variable; a call before this line would throw.
  let isLinkTried = false;
  if (route === 'village-centre' || !tooltipType) return openViaVillageCentre();

  const kind = { gid: String(gid), tooltipType };
  const readyLink = await waitForQuickLinkReady(page, kind, readyTimeoutMs);
  const byLink = readyLink ? await openViaQuickLink(readyLink) : null;
  // A failed press or arrival falls through to the village centre unless the caller insisted on
  // the link. The reason of that first failure is then dropped from the answer and stays in the
  // log alone.
  if (byLink && (byLink.success || route === 'quick-link')) return byLink;
  if (!byLink) {
    const links = await readSidebarLinks(page, kind);
    // Stands before the test of the route, so a call limited to the quick link answers
    // building-absent here and not quick-link-unavailable. With isAbsenceChecked the slots of the
    // village centre decide instead.
    if (links === 'absent' && !isAbsenceChecked) return { success: false, reason: 'building-absent', isLinkTried };
    if (route === 'quick-link') {
      return fail('quick-link-unavailable', `Sidebar quick link unavailable; ${FORBIDDEN}`);
    }
    const trouble = links === 'none' ? 'No sidebar quick link for this building' : 'Sidebar quick link unavailable';
    log(`${trouble}; opening it from the village centre`);
  }
  return openViaVillageCentre();

  async function openViaQuickLink(link: Locator): Promise<BuildingOpening> {
    isLinkTried = true;
    log('Sidebar quick link ready; clicking');
    // The page often shows this very building from the last visit, with its old queue and stock.
    const { navigations } = getNavigationTracker(page);
    // Counted before the press, since the page may already have navigated when pressQuickLink
    // returns. With 4 counted here, the answer to the press is there at 5 or more.
    const before = navigations();
    if (!(await pressQuickLink(page, link))) {
      return fail('quick-link-click-failed', `Sidebar quick link click failed; ${FORBIDDEN}`);
    }
    const hasAnswer = () => navigations() > before;
    if (!(await pollUntil(hasAnswer, Boolean, { timeoutMs: arrivalTimeoutMs, pauseMs: POLL_DELAY_MS }))) {
      return notArrived();
    }
    // Begins after the navigation was seen and has its own full time: by default up to 5 seconds
    // for the answer and up to 5 more for the page.
    if (!(await waitForArrival(page, gid, arrivalTimeoutMs))) return notArrived();
    // The owner may have gone to another village meanwhile, and the link led into that one.
    if (expectedVillageId !== null && !(await isIn(expectedVillageId))) return notArrived();
    log('Opened via sidebar quick link');
    return { success: true, url: page.url(), via: 'quick-link' };
  }

  function isIn(villageId: string): Promise<boolean> {
    // Takes the fixed 5 seconds, whatever arrivalTimeoutMs the caller gave.
    return navigation.verifyActiveVillage(page, villageId, { timeoutMs: PAGE_ARRIVAL_TIMEOUT_MS });
  }

  function notArrived(): BuildingOpening {
    const message = `Sidebar quick link did not open the expected page; ${FORBIDDEN}`;
    return fail('quick-link-arrival-not-confirmed', message);
  }

  async function openViaVillageCentre(): Promise<BuildingOpening> {
    const centre = await navigation.navigateToVillageView(page, 'building', { expectedVillageId });
    if (!centre.ok) return fail('village-centre-unavailable', 'Village centre could not be opened', centre.code);

    // A failed read becomes null, while an empty list means that the read worked and found no such
    // slot. The two must stay apart, because just the empty list may be reported as
    // building-absent.
    const slots = await page
      .$$eval(VILLAGE_CENTRE_SLOT_SELECTOR, readVillageCentreSlotIds, String(gid))
      .catch(() => null);
    if (!slots) return fail('village-centre-slots-unreadable', 'Village centre slots could not be read');
    if (slots.length === 0) return { success: false, reason: 'building-absent', isLinkTried };
    // If slots 21 and 24 both show the building, nothing here tells which one is meant, so neither
    // is pressed.
    if (slots.length > 1) {
      const message = `More than one slot shows this building (${slots.join(', ')}); nothing is opened`;
      return fail('village-centre-slot-ambiguous', message);
    }

    const slotId = Number(slots[0]);
    const opened = await navigation.openCityBuildingSlot(page, { slotId, expectedGid: gid, expectedVillageId });
    if (!opened.ok) {
      const message = `Slot ${slotId} could not be opened from the village centre`;
      return fail('village-centre-slot-open-failed', message, opened.code);
    }
    if (!(await waitForArrival(page, gid, arrivalTimeoutMs))) {
      const message = `Slot ${slotId} did not open the expected page; ${FORBIDDEN}`;
      return fail('village-centre-arrival-not-confirmed', message);
    }
    log(`Opened via the village centre (slot ${slotId})`);
    return { success: true, url: page.url(), via: 'village-centre', slotId };
  }

  // Logs and builds the answer in one step; the building-absent answers do not pass here and so
  // leave no log line. Spreading an undefined code adds nothing, so the field exists only when
  // there is a code.
  function fail(reason: BuildingOpeningFailure, message: string, code?: string): BuildingOpening {
    log(code ? `${message} (${code})` : message);
    return { success: false, reason, isLinkTried, ...(code && { code }) };
  }
}

/**
 * Either sign is enough: the gid in the address, or the building's own element on a page whose
 * address lacks it.
 */
function waitForArrival(page: GamePage, gid: number, timeoutMs: number): Promise<boolean> {
  const hasArrived = async () => {
    // Limited to 300 ms, so that one slow look cannot use up the whole wait. When the limit passes
    // this throws, and the catch below turns that into "not yet" for the next look.
    await page.waitForLoadState('domcontentloaded', { timeout: POLL_DELAY_MS[1] });
    return gidOfAddress(page.url()) === String(gid) || (await page.locator(buildPageOf(gid)).count()) > 0;
  };
  return pollUntil(() => hasArrived().catch(() => false), Boolean, { timeoutMs, pauseMs: POLL_DELAY_MS });
}
