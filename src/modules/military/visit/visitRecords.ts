/*
 * Passes on what a visit has learned: units and readings to their stores and listeners, outcomes
 * to the building state, and the next visit to the schedule. A visit calls these in order: units
 * and reading first, then a confirmed or failed outcome if a press was made, and the schedule
 * last. Errors that the state store returns are logged and don't end the visit. A failed outcome
 * may pause the building, and the owner is told of that from here.
 */
import type { TrainingBuildingEntry } from '../../../config/village.ts';
import { recordActivity } from '../../../core/activityFeed.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import { ACCOUNT_TRIBE_SOURCE } from '../../villages/accountTribe.ts';
import { logBuilding } from '../militaryLog.ts';
import { deriveTribeIdFromObservedUnits, observedUnitsFromTrainingPage } from '../page/observedUnits.ts';
import type { TrainingPageObservation } from '../page/trainingPage.ts';
import type { TrainingBuildingResult } from '../plan/buildingResult.ts';
import { resolveTargetSeconds } from '../plan/observationPlan.ts';
import { scheduleAfterVisit } from '../plan/visitSchedule.ts';
import { BUILDING_STATE_ERROR, stateKeyOf } from '../state/buildingState.ts';
import type { RecordedOutcome, VisitOutcome } from '../state/buildingStateStore.ts';
import { announcePause } from '../state/pauseSignals.ts';
import { type Order, SWITCHED_OFF } from './order.ts';
import type { Pass } from './pass.ts';

/** After these the building's planned visit stays as it was. */
const UNSCHEDULED_REASONS: readonly (string | null)[] = [
  'unsupported-building-type',
  'building-paused',
  SWITCHED_OFF,
  BUILDING_STATE_ERROR.UNREADABLE,
  BUILDING_STATE_ERROR.WORLD_NOT_SELECTED,
];

export function recordUnitsSeen(
  pass: Pass,
  building: TrainingBuildingEntry,
  observation: TrainingPageObservation,
): void {
  const units = observedUnitsFromTrainingPage(observation);
  if (!units) return;
  const warn = (error: string | null) => logBuilding(building, `⚠️ Observed units could not be saved (${error})`);
  // Saving the units is a by-product of the visit, so a throw in here is logged and training goes
  // on.
  try {
    const saved = pass.states.recordObservedUnits(stateKeyOf(pass.village.id, building), units);
    if (!saved.ok) warn(saved.error);
    // The tribe is derived from the page itself, so it's still recorded if saving the units has
    // failed.
    const tribeId = deriveTribeIdFromObservedUnits(units);
    if (tribeId !== null && pass.recordAccountTribe(tribeId, { source: ACCOUNT_TRIBE_SOURCE.UNITS }).written) {
      logBuilding(building, `Account tribe ${tribeId} saved from the units on this page`);
    }
  } catch (error) {
    warn(safeErrorMessage(error));
  }
}

export function reportReading(
  pass: Pass,
  { type, buildingId }: TrainingBuildingEntry,
  reading: { observation: TrainingPageObservation; observedAtMs: number },
): void {
  // Both listeners get the same reading; the second also learns the building id and the page
  // address.
  const read = { ...reading, villageId: pass.village.id, building: type };
  pass.usage.reportTrainingPageObservation(read);
  pass.onTrainingPageRead({ ...read, buildingId, pageUrl: pass.page.url() });
}

export function recordConfirmedOrder(pass: Pass, { building, unit, amount }: Order): void {
  const { id: villageId, name: villageName } = pass.village;
  // The outcome is stored without a reason on success; its answer isn't needed here, as
  // recordOutcome logs a failed save itself.
  recordOutcome(pass, building, { confirmed: true });
  pass.usage.reportMilitaryOrderConfirmed({ villageId, troopId: unit.troopId, amount });
  // Units without a readable name appear in the journal under their troop id.
  const params = { amount, unit: unit.name ?? unit.troopId, building: building.type };
  recordActivity({ module: 'military', kind: 'unitsOrdered', villageId, villageName, params });
}

/** Answers whether the building is paused now; null when that could not be saved. */
export function recordFailedVisit(pass: Pass, building: TrainingBuildingEntry, reason: string): boolean | null {
  const { village, usage } = pass;
  const recorded = recordOutcome(pass, building, { confirmed: false, reason });
  // Counted before the save is checked, so the failure shows in the usage figures even if the
  // state couldn't be written.
  usage.reportUsage('militaryOrderFailures', { villageId: village.id });
  if (!recorded.ok) return null;
  if (recorded.paused) {
    usage.reportUsage('militaryBuildingsPaused', { villageId: village.id });
    announcePause({ village, building, reason });
  }
  return recorded.paused;
}

export function recordScheduleAfterVisit(
  pass: Pass,
  building: TrainingBuildingEntry,
  result: TrainingBuildingResult,
): void {
  // A confirmed order has a null reason, which isn't in the list, so it gets a new schedule. A
  // building skipped because of a pause keeps its old one.
  if (UNSCHEDULED_REASONS.includes(result.reason)) return;
  const { config, states, village } = pass;
  const schedule = scheduleAfterVisit({
    result,
    targetSeconds: resolveTargetSeconds(config, building),
    minBatchSeconds: config.minTrainingBatchSeconds,
    recheckMs: config.militaryRecheckMinutes * 60_000,
    nowMs: Date.now(),
  });
  const saved = states.recordBuildingSchedule(stateKeyOf(village.id, building), schedule);
  if (saved.ok) logBuilding(building, `Next visit: ${schedule.needVisitAt} (${schedule.reason})`);
  else logBuilding(building, `⚠️ Next visit could not be saved (${saved.error})`);
}

/**
 * Stores success or failure under the building's key and logs a failed save or a pause. The answer
 * is handed back unchanged, so the caller decides whether to announce the pause.
 */
function recordOutcome(
  { states, village }: Pass,
  building: TrainingBuildingEntry,
  outcome: VisitOutcome,
): RecordedOutcome {
  const recorded = states.recordVisitOutcome(stateKeyOf(village.id, building), outcome);
  if (!recorded.ok) {
    logBuilding(building, `⚠️ Building state could not be saved (${recorded.error})`);
  } else if (recorded.paused) {
    const remedy = 'switch the building or MILITARY off and on again to resume';
    logBuilding(building, `⏸ Paused after ${recorded.failedVisits} failed visits; ${remedy}`);
  }
  return recorded;
}
