/*
 * Carries one building's visit from the pause check to a result: open the page, read it, plan an
 * amount, then place the order or skip. A stage that can't go on returns an ending with its
 * reason, and the outermost function adds the building's identity to it. The pass is shared with
 * the village's other buildings, so upkeep ordered earlier and the reservation shape this plan
 * too. The reading is recorded before planning, so a skipped building still contributes what was
 * seen.
 */
import type { TrainingBuildingEntry } from '../../../config/village.ts';
import { beginAnewIfChanged, FORM_CHANGED } from '../../../game/forms.ts';
import { VALID_TRAINING_BUILDING_TYPES } from '../../villages/villageMilitary.ts';
import { buildingLabel, logBuilding, logVillage } from '../militaryLog.ts';
import type { TrainingRoute } from '../page/openTrainingBuilding.ts';
import { normalizeUnitId } from '../page/selectors.ts';
import type { TrainingBuildingResult } from '../plan/buildingResult.ts';
import { cropHeadroomOf, planFromObservation } from '../plan/observationPlan.ts';
import { lookAtSmallestBatch } from '../plan/smallestBatch.ts';
import { stateKeyOf } from '../state/buildingState.ts';
import { placeOrder, type VisitEnding } from './orderAttempts.ts';
import type { Pass } from './pass.ts';
import { logPlan } from './visitLog.ts';
import { recordUnitsSeen, reportReading } from './visitRecords.ts';

/** The village centre was open by then, so the next building can be tried from there. */
const TROUBLE_OF_ONE_BUILDING: readonly string[] = [
  'village-centre-slots-unreadable',
  'village-centre-slot-ambiguous',
  'village-centre-slot-open-failed',
  'village-centre-arrival-not-confirmed',
];

/** Opens one building, reads it, and orders what its queue, the stock and the crop allow. */
export async function processTrainingBuilding(
  pass: Pass,
  building: TrainingBuildingEntry,
): Promise<TrainingBuildingResult> {
  const { type: buildingType, buildingId, unitId } = building;
  // The whole visit is the step to repeat, because a plan made from the old form no longer holds.
  // Only a first attempt that was stopped before its press ends with this reason, so a visit that
  // has pressed is not begun anew.
  const ending = await beginAnewIfChanged(
    () => openAndTrain(pass, building),
    ({ reason }) => reason === FORM_CHANGED,
  );
  return { buildingType, buildingId, unitId: normalizeUnitId(unitId), ...ending };
}

async function openAndTrain(pass: Pass, building: TrainingBuildingEntry): Promise<VisitEnding> {
  const { page, states, village } = pass;
  const label = buildingLabel(building.type);
  if (!VALID_TRAINING_BUILDING_TYPES.includes(building.type)) return skipped('unsupported-building-type');

  const pause = states.getBuildingPause(stateKeyOf(village.id, building));
  // A pause state that can't be read counts like a pause: the building isn't opened, and the error
  // becomes the reason.
  if (!pause.ok || pause.paused) {
    const reason = pause.ok ? 'building-paused' : pause.error;
    logVillage(village, `${label} | Building: ${building.buildingId} | skipped (${reason})`);
    return skipped(reason);
  }

  const opened = await page.open(building, { expectedVillageId: village.id });
  if (opened.success) return train(pass, building, opened.via);
  const { reason } = opened;
  if (reason !== 'building-absent') {
    // Reasons outside the list end the village's whole cycle, as the next building would probably
    // meet the same trouble.
    return { action: 'failed', reason, stopProcessing: !TROUBLE_OF_ONE_BUILDING.includes(reason) };
  }
  logVillage(village, `${label} | not built in this village (${reason})`);
  return skipped(reason);
}

async function train(pass: Pass, building: TrainingBuildingEntry, route: TrainingRoute): Promise<VisitEnding> {
  const { config, village, crop } = pass;
  const observation = await pass.page.read();
  // Taken right after the reading, since the proof of an order later measures elapsed time from
  // here.
  const observedAtMs = Date.now();
  recordUnitsSeen(pass, building, observation);
  reportReading(pass, building, { observation, observedAtMs });

  const headroom = cropHeadroomOf(observation, crop.netCrop);
  // This only logs. The planner gets the same two crop figures through the spread of crop below.
  if (crop.cropUpkeepOrdered > 0 && headroom !== null) {
    logBuilding(
      building,
      `Crop headroom ${headroom} minus ${crop.cropUpkeepOrdered} upkeep ordered earlier in this visit`,
    );
  }
  const reserved = pass.reservation.reservedFor(building, observation);
  const planned = planFromObservation(config, building, observation, { ...crop, village, reserved });
  logPlan(pass, building, planned);

  // Even a skipped building returns its queue length and reading time, which then reach the
  // scheduling step.
  const read = { queueTime: planned.queueSeconds, observedAtMs };
  if (planned.skipReason !== null) return { ...read, ...skipped(planned.skipReason) };
  const { unit, plan } = planned;
  const seen = { ...read, trainMax: unit.max, limitedBy: plan.limitedBy };
  if (plan.action === 'skip') {
    const later = pass.reservation.laterFor(building);
    const outlook = lookAtSmallestBatch(config, { ...seen, ...crop, ...later, unit, observation });
    return { ...seen, ...outlook, ...skipped(plan.reason) };
  }
  const { amount, limitedBy } = plan;
  const order = { building, route, before: observation, beforeAtMs: observedAtMs, unit, amount, limitedBy };
  // The attempt's fields come last and win, so after a retry limitedBy describes the second plan,
  // not this one.
  return { ...seen, ...(await placeOrder(pass, order, reserved)) };
}

function skipped(reason: string): VisitEnding {
  return { action: 'skipped', reason };
}
