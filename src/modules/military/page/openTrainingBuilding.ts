import type { TrainingBuildingType } from '../../../config/village.ts';
import type { GamePage, Locator } from '../../../utils/gamePage.ts';
import { pollUntil } from '../../../utils/pollUntil.ts';
import type { Navigation } from '../../navigation/navigation.ts';
import { getNavigationTracker } from '../../navigation/navigationTracker.ts';
import { logBuilding } from '../militaryLog.ts';
import { gidOfAddress, POLL_DELAY_MS, pressQuickLink, readSidebarLinks, waitForQuickLinkReady } from './quickLink.ts';
import { readVillageCentreSlotIds } from './ways.page.ts';

export type TrainingRoute = 'quick-link' | 'village-centre';

export type TrainingOpenResult =
  | { success: true; url: string; via: TrainingRoute; slotId?: number }
  | { success: false; reason: OpeningFailure; code?: string };

type OpeningFailure =
  | 'unsupported-building-type'
  | 'building-absent'
  | `quick-link-${'unavailable' | 'click-failed' | 'arrival-not-confirmed'}`
  | `village-centre-${'unavailable' | 'slots-unreadable' | 'slot-ambiguous' | 'slot-open-failed' | 'arrival-not-confirmed'}`;

export type TrainingOpenOptions = {
  readyTimeoutMs?: number;
  arrivalTimeoutMs?: number;
  expectedVillageId?: string | null;
  /** The only way to take. */
  route?: TrainingRoute | null;
};

export type TrainingNavigation = Pick<
  Navigation,
  'navigateToVillageView' | 'openCityBuildingSlot' | 'verifyActiveVillage'
>;

/** The great buildings have no quick link. */
const BUILDINGS: Readonly<Record<TrainingBuildingType, { gid: string; tooltipType?: string }>> = {
  barracks: { gid: '19', tooltipType: 'BarracksManagement' },
  stable: { gid: '20', tooltipType: 'StableManagement' },
  workshop: { gid: '21', tooltipType: 'WorkshopManagement' },
  greatBarracks: { gid: '29' },
  greatStable: { gid: '30' },
};
const VILLAGE_CENTRE_SLOT_SELECTOR = '#villageContent .buildingSlot';
const QUICK_LINK_READY_TIMEOUT_MS = 3_000;
const PAGE_ARRIVAL_TIMEOUT_MS = 5_000;
const FORBIDDEN = 'direct navigation is forbidden';

/** Opens a building, found by its type, through the game's own controls. */
export async function openTrainingBuildingForActiveVillage(
  page: GamePage,
  navigation: TrainingNavigation,
  building: { type: TrainingBuildingType },
  options: TrainingOpenOptions = {},
): Promise<TrainingOpenResult> {
  const { readyTimeoutMs = QUICK_LINK_READY_TIMEOUT_MS, arrivalTimeoutMs = PAGE_ARRIVAL_TIMEOUT_MS } = options;
  const { expectedVillageId = null, route = null } = options;
  if (!Object.hasOwn(BUILDINGS, building.type)) return { success: false, reason: 'unsupported-building-type' };
  const { gid, tooltipType } = BUILDINGS[building.type];
  if (route === 'village-centre' || !tooltipType) return openViaVillageCentre();

  const readyLink = await waitForQuickLinkReady(page, { gid, tooltipType }, readyTimeoutMs);
  if (readyLink) return openViaQuickLink(readyLink);
  const links = await readSidebarLinks(page, { gid, tooltipType });
  if (links === 'absent') return { success: false, reason: 'building-absent' };
  if (links !== 'none' || route === 'quick-link') {
    return fail('quick-link-unavailable', `Sidebar quick link unavailable; ${FORBIDDEN}`);
  }
  logBuilding(building, 'No sidebar quick link for this building; opening it from the village centre');
  return openViaVillageCentre();

  async function openViaQuickLink(link: Locator): Promise<TrainingOpenResult> {
    logBuilding(building, 'Sidebar quick link ready; clicking');
    // The page often shows this very building from the last visit, with its old queue and stock.
    const { navigations } = getNavigationTracker(page);
    const before = navigations();
    if (!(await pressQuickLink(page, link))) {
      return fail('quick-link-click-failed', `Sidebar quick link click failed; ${FORBIDDEN}`);
    }
    if (!(await waitForTrainingPageArrival(page, gid, arrivalTimeoutMs, () => navigations() > before))) {
      return notArrived();
    }
    // The owner may have gone to another village meanwhile, and the link led into that one.
    if (expectedVillageId !== null && !(await isIn(expectedVillageId))) {
      return notArrived();
    }
    logBuilding(building, 'Opened via sidebar quick link');
    return { success: true, url: page.url(), via: 'quick-link' };
  }

  function isIn(villageId: string): Promise<boolean> {
    return navigation.verifyActiveVillage(page, villageId, { timeoutMs: PAGE_ARRIVAL_TIMEOUT_MS });
  }

  function notArrived(): TrainingOpenResult {
    const message = `Sidebar quick link did not open the expected page; ${FORBIDDEN}`;
    return fail('quick-link-arrival-not-confirmed', message);
  }

  async function openViaVillageCentre(): Promise<TrainingOpenResult> {
    const centre = await navigation.navigateToVillageView(page, 'building', { expectedVillageId });
    if (!centre.ok) return fail('village-centre-unavailable', 'Village centre could not be opened', centre.code);

    const slots = await page.$$eval(VILLAGE_CENTRE_SLOT_SELECTOR, readVillageCentreSlotIds, gid).catch(() => null);
    if (!slots) return fail('village-centre-slots-unreadable', 'Village centre slots could not be read');
    if (slots.length === 0) return { success: false, reason: 'building-absent' };
    if (slots.length > 1) {
      const message = `More than one slot shows this building (${slots.join(', ')}); nothing is opened`;
      return fail('village-centre-slot-ambiguous', message);
    }

    const slotId = Number(slots[0]);
    const opened = await navigation.openCityBuildingSlot(page, { slotId, expectedGid: Number(gid), expectedVillageId });
    if (!opened.ok) {
      const message = `Slot ${slotId} could not be opened from the village centre`;
      return fail('village-centre-slot-open-failed', message, opened.code);
    }
    if (!(await waitForTrainingPageArrival(page, gid, arrivalTimeoutMs))) {
      const message = `Slot ${slotId} did not open the expected page; ${FORBIDDEN}`;
      return fail('village-centre-arrival-not-confirmed', message);
    }
    logBuilding(building, `Opened via the village centre (slot ${slotId})`);
    return { success: true, url: page.url(), via: 'village-centre', slotId };
  }

  function fail(reason: OpeningFailure, message: string, code?: string): TrainingOpenResult {
    logBuilding(building, code ? `${message} (${code})` : message);
    return { success: false, reason, ...(code && { code }) };
  }
}

function waitForTrainingPageArrival(
  page: GamePage,
  gid: string,
  timeoutMs: number,
  isNewPage = () => true,
): Promise<boolean> {
  const hasArrived = async () => {
    if (!isNewPage()) return false;
    await page.waitForLoadState('domcontentloaded', { timeout: POLL_DELAY_MS[1] });
    return gidOfAddress(page.url()) === gid || (await page.locator(`#build.gid${gid}`).count()) > 0;
  };
  return pollUntil(() => hasArrived().catch(() => false), Boolean, { timeoutMs, pauseMs: POLL_DELAY_MS });
}
