/*
 * Finds a village whose rally point opens on the farm-list tab, switching villages when the active
 * one lacks it. Candidates are put in order once per call, then tried in turn until one opens, a
 * failure says nothing about the village, or something else should go first. Villages found
 * unsuitable are marked with a time and passed over until the mark runs out. These marks and the
 * last good village live in the closure, so the order of one call depends on the calls before it.
 */
import type { VillageRecord } from '../../../config/village.ts';
import { createLogger } from '../../../logging/logger.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import {
  type OpenRallyPoint,
  RALLY_POINT_NAVIGATION_CODE,
  type RallyPointOpening,
  type RallyPointOptions,
} from '../../navigation/rallyPoint.ts';
import {
  classifyOpenFailure,
  FARM_LIST_VILLAGE_OUTCOME,
  type FarmListAttempt,
  type FarmListVillageOutcome,
} from './openFailure.ts';

/**
 * A failure is either the navigation's own, passed on unchanged, or one of three codes set here.
 * In each form attempts holds just the villages found unsuitable during this call.
 */
export type FarmListOpenResult =
  | (Extract<RallyPointOpening, { success: true }> & { villageId: string; attempts: FarmListAttempt[] })
  | (Extract<RallyPointOpening, { success: false }> & { attempts: FarmListAttempt[]; goldClubSuspected: false })
  | {
      success: false;
      code:
        | typeof FARM_LIST_YIELD_CODE
        | typeof FARM_LIST_SWITCH_FAILED_CODE
        | typeof RALLY_POINT_NAVIGATION_CODE.TAB_NOT_FOUND;
      reason?: undefined;
      attempts: FarmListAttempt[];
      /** No tried village shows the tab, although one of them should. */
      goldClubSuspected: boolean;
    };

/** What of a farm cycle's configuration matters on the way to the lists. */
type OpenFarmListsConfig = Pick<RallyPointOptions, 'onBuildingViewLoaded'> & { shouldStopFarm?: () => boolean };

export type FarmListVillageFallback = {
  /** Opens the farm-list tab from the active village, or from another one of the account that has it. */
  openFarmLists(page: GamePage, config?: OpenFarmListsConfig): Promise<FarmListOpenResult>;
  getState(): {
    lastGoodVillageId: string | null;
    /**
     * May still list marks that have run out, since they are dropped when villages are next
     * chosen.
     */
    unsuitable: { villageId: string; outcome: FarmListVillageOutcome; at: number }[];
  };
};

export type FarmListVillageFallbackDeps = {
  getVillages(): readonly Village[];
  /** Anything that counts as true says that the village is the active one now. */
  activateVillage(page: GamePage, village: Village): Promise<unknown>;
  readActiveVillage(page: GamePage): Promise<string | null>;
  hasHigherPriorityWaiter(): boolean;
  openRallyPoint: OpenRallyPoint;
  now?: () => number;
};

type Village = Pick<VillageRecord, 'id' | 'name' | 'isCapital' | 'availableInSidebar'>;

const MAX_VILLAGES_PER_CYCLE = 3;
const UNSUITABLE_VILLAGE_RETRY_MS = 6 * 3_600_000;
export const FARM_LIST_YIELD_CODE = 'farm-list-yield-to-priority';
const FARM_LIST_SWITCH_FAILED_CODE = 'farm-list-village-switch-failed';

const WHY_UNSUITABLE = {
  [FARM_LIST_VILLAGE_OUTCOME.NO_RALLY_POINT]: 'has no Rally Point',
  [FARM_LIST_VILLAGE_OUTCOME.NO_FARM_LIST_TAB]: 'has a Rally Point without the Farm List tab',
} as const;

const log = createLogger('FARM', '🌾');

export function createFarmListVillageFallback({
  getVillages,
  activateVillage,
  readActiveVillage,
  hasHigherPriorityWaiter,
  openRallyPoint,
  now = Date.now,
}: FarmListVillageFallbackDeps): FarmListVillageFallback {
  // Held in memory alone, so a new instance starts without marks.
  const unsuitable = new Map<string, { outcome: FarmListVillageOutcome; at: number }>();
  let lastGoodVillageId: string | null = null;
  // The village that opened last, whether or not the log mentioned it.
  let announcedVillageId: string | null = null;
  // Stays true once a village has failed; from then on even the first success is worth a log line.
  let hasFallenBack = false;

  return {
    getState: () => ({
      lastGoodVillageId,
      unsuitable: [...unsuitable].map(([villageId, mark]) => ({ villageId, ...mark })),
    }),

    async openFarmLists(page, config = {}) {
      // Villages without this information stay in; an explicit false takes one out.
      const known = getVillages().filter(({ availableInSidebar }) => availableInSidebar !== false);
      const activeId = await readActiveVillage(page);
      const attempts: FarmListAttempt[] = [];

      // The list is fixed before the first attempt, so marks set in the loop do not bring in
      // further villages during this call.
      for (const villageId of chooseVillages(activeId, known)) {
        const village = known.find(({ id }) => id === villageId);
        // The active village needs no switch, even when it is missing from the known ones.
        if (village && villageId !== activeId) {
          // Asked before a switch and not before opening the active village, so a waiting task
          // does not prevent that attempt.
          if (hasHigherPriorityWaiter() || config.shouldStopFarm?.() === true) {
            return { success: false, code: FARM_LIST_YIELD_CODE, attempts, goldClubSuspected: false };
          }
          if (!(await activateVillage(page, village))) {
            return { success: false, code: FARM_LIST_SWITCH_FAILED_CODE, attempts, goldClubSuspected: false };
          }
        }

        const { onBuildingViewLoaded } = config;
        // The expected id goes along so that the navigation knows which village is meant.
        const opening = await openRallyPoint(page, {
          tab: 'farm-list',
          expectedVillageId: villageId,
          onBuildingViewLoaded,
        });
        const label = village?.name ? `${village.name} (${villageId})` : `${villageId} (${villageId})`;
        if (opening.success) {
          noteGood(villageId, label, attempts.length > 0);
          return { ...opening, villageId, attempts };
        }
        const outcome = classifyOpenFailure(opening);
        // A lost login, for example, would hit the other villages too, so the search ends and no
        // village is marked.
        if (!outcome) return { ...opening, attempts, goldClubSuspected: false };
        noteUnsuitable(villageId, label, outcome);
        attempts.push({ villageId, villageName: village?.name || null, outcome });
      }
      // Also reached without any attempt, when no village is known or when all are marked and
      // there is neither a last good one nor a capital.
      const goldClubSuspected = suspectsGoldClub(attempts, known);
      return { success: false, code: RALLY_POINT_NAVIGATION_CODE.TAB_NOT_FOUND, attempts, goldClubSuspected };
    },
  };

  /** The active village first, then the last good one, the capital and the others; never more than a few. */
  function chooseVillages(activeId: string | null, known: readonly Village[]): string[] {
    const capitals = known.filter(({ isCapital }) => isCapital).map(({ id }) => id);
    const knownIds = known.map(({ id }) => id);
    const isKnown = (id: string | null): id is string => id !== null && knownIds.includes(id);
    // The last good village may have left the account or the sidebar since.
    const lastGood = isKnown(lastGoodVillageId) ? [lastGoodVillageId] : [];
    // The set keeps the first place of a repeated id. With 3 active, 2 both last good and capital,
    // and 1 to 4 known, the order is 3, 2, 1, 4, and the limit leaves 3, 2, 1.
    const order = new Set([...(activeId ? [activeId] : []), ...lastGood, ...capitals, ...knownIds]);
    const suitable = [...order].filter((id) => !isUnsuitable(id));
    // With every village marked, the one that is most likely wrong about it is asked again.
    const chosen = suitable.length > 0 ? suitable : [...lastGood, ...capitals].slice(0, 1);
    return chosen.slice(0, MAX_VILLAGES_PER_CYCLE);
  }

  function isUnsuitable(villageId: string): boolean {
    const mark = unsuitable.get(villageId);
    // Removes a mark once it is six hours old, so a new failure is logged again as a new finding.
    if (mark && now() - mark.at >= UNSUITABLE_VILLAGE_RETRY_MS) unsuitable.delete(villageId);
    return unsuitable.has(villageId);
  }

  function noteGood(villageId: string, label: string, afterOthers: boolean): void {
    unsuitable.delete(villageId);
    lastGoodVillageId = villageId;
    hasFallenBack ||= afterOthers;
    const isWorthSaying = announcedVillageId !== null || hasFallenBack;
    // Silent when the very first opening succeeds without a fallback; afterwards a line appears
    // when the village changes.
    if (villageId !== announcedVillageId && isWorthSaying) log.info(`🏘 Farm Lists open from ${label}.`);
    announcedVillageId = villageId;
  }

  function noteUnsuitable(villageId: string, label: string, outcome: FarmListVillageOutcome): void {
    hasFallenBack = true;
    if (!unsuitable.has(villageId)) {
      log.info(`⚠️ ${label} ${WHY_UNSUITABLE[outcome]}; not used for the Farm Lists for 6 h.`);
    }
    // A marked village that was asked again and failed gets a new time, so its six hours start
    // over without a second log line.
    unsuitable.set(villageId, { outcome, at: now() });
  }

  function suspectsGoldClub(attempts: readonly FarmListAttempt[], known: readonly Village[]): boolean {
    const isMissingTab = (outcome?: FarmListVillageOutcome) => outcome === FARM_LIST_VILLAGE_OUTCOME.NO_FARM_LIST_TAB;
    // One village without a rally point is enough to explain the failure otherwise, so the
    // suspicion is dropped.
    if (known.length === 0 || !attempts.every(({ outcome }) => isMissingTab(outcome))) return false;
    const isTrusted = ({ villageId }: FarmListAttempt) =>
      villageId === lastGoodVillageId || known.some(({ id, isCapital }) => id === villageId && isCapital);
    // Either a village that should have the tab was tried in vain, the last good one or a capital,
    // or every known village is marked for the missing tab.
    return attempts.some(isTrusted) || known.every(({ id }) => isMissingTab(unsuitable.get(id)?.outcome));
  }
}
