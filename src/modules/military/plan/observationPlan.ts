/*
 * Turns what a training page showed into a fill plan for one building, or into a reason to skip
 * it. The queue is checked before the unit, because without a known queue there is no room to
 * reckon with. After that the target, the crop figures and the reserved stock are settled here,
 * and planFillToTarget works out the amount.
 */
import type { Config } from '../../../config/config.ts';
import type { militaryDefaults } from '../../../config/military.ts';
import type { TrainingBuildingEntry, VillageRecord } from '../../../config/village.ts';
import { asWholeNumber } from '../../../utils/readers.ts';
import { normalizeMilitaryConfig } from '../../villages/villageMilitary.ts';
import type { Amounts } from '../amounts.ts';
import { toTrainingFormUnitId } from '../page/selectors.ts';
import type { TrainingPageObservation, TrainingUnit } from '../page/trainingPage.ts';
import { type FillPlan, planFillToTarget } from './fillPlan.ts';

export type MilitaryConfig = Pick<Config, 'mode' | 'timing' | keyof ReturnType<typeof militaryDefaults>>;

export type ObservationPlan =
  | { skipReason: 'queue-unreadable' | 'unit-not-on-page'; skipLabel: string; queueSeconds: number | null }
  | { skipReason: null; unit: TrainingUnit; plan: FillPlan; queueSeconds: number };

/** The crop of one pass through a village, per hour. */
export type VisitCrop = { netCrop: number | null; cropUpkeepOrdered: number };

export function planFromObservation(
  config: MilitaryConfig,
  building: TrainingBuildingEntry,
  observation: TrainingPageObservation,
  { village, reserved, netCrop, cropUpkeepOrdered }: VisitCrop & { village: VillageRecord; reserved: Amounts | null },
): ObservationPlan {
  const { queue, units, stock } = observation;
  if (!queue.known) return { skipReason: 'queue-unreadable', skipLabel: 'Queue unreadable', queueSeconds: null };
  const queueSeconds = queue.endSeconds;
  // The configured unit id is converted first, because the page names units by their form field.
  const unit = units.find(({ troopId }) => troopId === toTrainingFormUnitId(building.unitId));
  if (!unit) return { skipReason: 'unit-not-on-page', skipLabel: 'Unit not on page', queueSeconds };

  const cropHeadroom = cropHeadroomOf(observation, netCrop);
  // Upkeep ordered earlier in the pass is taken off the headroom: 40 net crop less 5 leaves 35,
  // and a floor of 10 then leaves 25 for this order. A village threshold of 0 still overrides the
  // general floor, as only null or undefined falls through.
  const plan = planFillToTarget({
    queueEndSeconds: queueSeconds,
    targetSeconds: resolveTargetSeconds(config, building),
    minBatchSeconds: config.minTrainingBatchSeconds,
    unit,
    stock,
    amountCap: asWholeNumber(building.amountPerOrder),
    cropHeadroom: cropHeadroom === null ? null : cropHeadroom - cropUpkeepOrdered,
    cropFloor: normalizeMilitaryConfig(village).cropThreshold ?? config.minFreeCropAfterTraining,
    reserved,
  });
  return { skipReason: null, unit, plan, queueSeconds };
}

export function resolveTargetSeconds(config: MilitaryConfig, building: TrainingBuildingEntry): number {
  // An own target of 0 counts as not set, so the general one applies.
  const own = asWholeNumber(building.targetQueueSeconds) ?? 0;
  return own > 0 ? own : config.maxTrainingQueueTime;
}

/** Unknown without a net crop, whatever the stock bar says: then nothing is trained. */
export function cropHeadroomOf({ stock }: TrainingPageObservation, netCrop: number | null): number | null {
  // The tighter figure counts: 40 net and 30 free give 30, while an unread free crop leaves the
  // 40.
  return netCrop === null ? null : Math.min(netCrop, stock.freeCrop ?? netCrop);
}
