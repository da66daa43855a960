import { isDeepStrictEqual } from 'node:util';
import type { TrainingBuildingEntry, VillageRecord } from '../../config/village.ts';
import { createLogger } from '../../logging/logger.ts';
import { errorCode, safeErrorMessage } from '../../utils/errors.ts';
import {
  buildingStateKey,
  getActiveTrainingBuildings,
  type NormalizedMilitary,
  normalizeMilitaryConfig,
  resolveMilitaryExecutionMode,
  resourceShareKey,
} from './villageMilitary.ts';

/** What is remembered about training buildings between visits. */
export type TrainingBuildingStates = {
  /** Lifts every pause and planned visit of the village but those of the given buildings. */
  clearVillageBuildingStates(villageId: string, keepKeys: string[]): StateAnswer<string[]>;
  clearBuildingSchedule(key: string): StateAnswer<boolean>;
  /** Brings the planned visit forward; what the last one has seen stays known. */
  makeVisitDue(key: string): Outcome;
};

type Outcome = { ok: boolean; error?: string | null };
type StateAnswer<T> = Outcome & { cleared: T };

const NO_WORLD = 'military-state-world-not-selected';

const log = createLogger('MILITARY', '⚔️');

/** Clears what a change of the settings made pointless. It is already saved, so a failure is only logged. */
export function clearObsoleteTraining(
  states: TrainingBuildingStates,
  before: VillageRecord,
  after: VillageRecord,
): void {
  const { id } = after;
  const military = normalizeMilitaryConfig(after);
  const buildings = getActiveTrainingBuildings(military);
  const keyOf = ({ type, buildingId }: TrainingBuildingEntry) => buildingStateKey(id, type, buildingId);

  const isTraining = after.enabled !== false && military.enabled;
  attempt('Building pauses could not be checked', () => {
    const answer = states.clearVillageBuildingStates(id, isTraining ? buildings.map(keyOf) : []);
    if (answer.cleared.length > 0) {
      say(`▶️ Pause and planned visit cleared for ${answer.cleared.join(', ')} (switched off in settings)`);
    }
    return answer;
  });

  const previous = normalizeMilitaryConfig(before);
  // The visits that dry runs have planned would hold the first real order back for up to an hour.
  const wentLive = !isLive(previous) && isLive(military);
  for (const building of buildings) {
    const key = keyOf(building);
    const earlier = previous.trainingBuildings.filter((entry) => keyOf(entry) === key);
    const wasRetargeted = earlier.some((entry) => !hasSameTarget(entry, building));
    const rules = orderRulesOf(military, building);
    // Its visit may be hours away, planned for when the old rules allow an order.
    if (earlier.some((entry) => !isDeepStrictEqual(orderRulesOf(previous, entry), rules))) {
      attempt(`Planned visit could not be moved for ${key}`, () => states.makeVisitDue(key));
    }
    if (!wasRetargeted && !wentLive) continue;
    const cause = wasRetargeted ? 'unit or target changed' : 'switched to live';
    attempt(`Planned visit could not be cleared for ${key}`, () => {
      const answer = states.clearBuildingSchedule(key);
      if (answer.cleared) say(`▶️ Planned visit cleared for ${key} (${cause})`);
      return answer;
    });
  }

  function attempt(failure: string, change: () => Outcome): void {
    let error: string | null | undefined;
    try {
      const answer = change();
      error = answer.ok ? null : answer.error;
    } catch (thrown) {
      error = errorCode(thrown) ?? safeErrorMessage(thrown);
    }
    if (error && error !== NO_WORLD) say(`⚠️ ${failure} (${error})`);
  }

  function say(message: string): void {
    log.info(`Village ${id} | ${message}`);
  }
}

function isLive(military: NormalizedMilitary): boolean {
  return resolveMilitaryExecutionMode('live', military) === 'live';
}

/** What sizes an order beside its unit and target. */
function orderRulesOf(military: NormalizedMilitary, { amountPerOrder = null }: TrainingBuildingEntry) {
  const { resourceMode, resourceShares, cropThreshold } = military;
  // A building that is switched off keeps its share in the settings, but nothing in stock.
  const activeKeys = getActiveTrainingBuildings(military).map(resourceShareKey);
  const shares = Object.entries(resourceShares).filter(([key]) => activeKeys.includes(key));
  return { resourceMode, shares: Object.fromEntries(shares), cropThreshold, amountPerOrder };
}

function hasSameTarget(one: TrainingBuildingEntry, other: TrainingBuildingEntry): boolean {
  return (
    String(one.unitId ?? '') === String(other.unitId ?? '') &&
    Number(one.targetQueueSeconds || 0) === Number(other.targetQueueSeconds || 0)
  );
}
