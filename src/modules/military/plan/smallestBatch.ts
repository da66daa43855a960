import { type Amounts, eachSlot, type ReadAmounts, SLOTS } from '../amounts.ts';
import type { TrainingPageObservation, TrainingUnit } from '../page/trainingPage.ts';
import { type FillLimit, isResourceBound } from './fillPlan.ts';
import type { MilitaryConfig } from './observationPlan.ts';
import type { LaterReservation } from './reservation.ts';

/** What the smallest order that is allowed still needs. */
export type BatchOutlook = {
  /** Its time in whole units, which is mostly more than the minimum batch. */
  batchSeconds: number;
  /** It costs more than warehouse or granary hold. */
  exceedsStorage: boolean;
  /** Only where resources were what stopped the order, and where they will come. */
  resourcesReadyAtMs: number | null;
  /** That time is only the longest wait: the resources come after it. */
  resourcesTakeLonger: boolean;
};

export type BatchSituation = LaterReservation & {
  unit: TrainingUnit;
  observation: TrainingPageObservation;
  observedAtMs: number;
  netCrop: number | null;
  limitedBy: FillLimit | null;
};

type Supply = { stock: ReadAmounts; production: ReadAmounts; maxStorage: ReadAmounts };

export function lookAtSmallestBatch(config: MilitaryConfig, situation: BatchSituation): BatchOutlook {
  const { unit, observation, observedAtMs, reserved, ownPart, netCrop, limitedBy } = situation;
  const { secondsPerUnit, cost } = unit;
  const minBatchSeconds = config.minTrainingBatchSeconds;
  if (!secondsPerUnit || !cost) {
    const unknown = { exceedsStorage: false, resourcesReadyAtMs: null, resourcesTakeLonger: false };
    return { batchSeconds: minBatchSeconds, ...unknown };
  }

  const units = Math.max(1, Math.ceil(minBatchSeconds / secondsPerUnit));
  const supply = { ...observation, production: { ...observation.production, r4: netCrop } };
  const batch = eachSlot((slot) => units * cost[slot]);
  const seconds = isResourceBound(limitedBy) ? resourcesReadyInSeconds(batch, { reserved, ownPart }, supply) : null;
  const longestWaitMs = config.militaryResourceVisitMaxMinutes * 60_000;
  return {
    batchSeconds: units * secondsPerUnit,
    exceedsStorage: SLOTS.some((slot) => batch[slot] > (supply.maxStorage[slot] ?? Number.POSITIVE_INFINITY)),
    resourcesReadyAtMs: seconds === null ? null : observedAtMs + Math.min(seconds * 1_000, longestWaitMs),
    resourcesTakeLonger: seconds !== null && seconds * 1_000 > longestWaitMs,
  };
}

/** Null when it is never, or nobody can tell. */
function resourcesReadyInSeconds(
  batch: Amounts,
  { reserved, ownPart }: LaterReservation,
  { stock, production, maxStorage }: Supply,
): number | null {
  if (ownPart <= 0) return null;
  let longest = 0;
  for (const slot of SLOTS) {
    const needed = batch[slot] / ownPart + (reserved?.[slot] ?? 0);
    const held = stock[slot];
    const rate = production[slot];
    const capacity = maxStorage[slot];
    if (held === null) return null;
    if (needed <= held) continue;
    if (rate === null || rate <= 0 || capacity === null || needed > capacity) return null;
    longest = Math.max(longest, ((needed - held) * 3_600) / rate);
  }
  return Math.ceil(longest);
}
