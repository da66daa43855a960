import { type Amounts, type ReadAmounts, SLOTS, wholeAmounts } from '../amounts.ts';
import type { TrainingUnit } from '../page/trainingPage.ts';

/** How many units one order holds, or why there is none. */
export type FillPlan =
  | { action: 'train'; reason: null; roomSeconds: number; limits: FillLimits; limitedBy: FillLimit; amount: number }
  | {
      action: 'skip';
      reason: FillSkipReason;
      roomSeconds: number;
      limits: FillLimits | null;
      limitedBy: FillLimit | null;
      amount: null;
    };

export type FillLimit = (typeof FILL_LIMIT_KEYS)[number];
/** In units; infinite where there is no limit. */
export type FillLimits = Record<FillLimit, number>;
type FillSkipReason = 'queue-full' | `${'unit' | 'stock' | 'crop'}-unreadable` | 'below-minimum-batch';

export type FillRequest = {
  queueEndSeconds: number;
  targetSeconds: number;
  minBatchSeconds: number;
  unit: Pick<TrainingUnit, 'secondsPerUnit' | 'cost' | 'upkeep' | 'max'>;
  stock: ReadAmounts;
  amountCap: number | null;
  /** Net crop per hour before this order. */
  cropHeadroom: number | null;
  cropFloor: number;
  reserved: Amounts | null;
};

/** Of equal limits the earlier one is named. */
export const FILL_LIMIT_KEYS = ['time', 'resources', 'game', 'cap', 'crop'] as const;

const NO_LIMIT = Number.POSITIVE_INFINITY;

/** Tops a queue up towards its target, and never by less than the minimum batch. */
export function planFillToTarget(request: FillRequest): FillPlan {
  const { minBatchSeconds, amountCap, cropHeadroom, cropFloor, reserved } = request;
  const { secondsPerUnit, cost, upkeep, max } = request.unit;
  const stock = wholeAmounts(request.stock);
  const roomSeconds = request.targetSeconds - request.queueEndSeconds;
  const skip = (reason: FillSkipReason) =>
    ({ action: 'skip', reason, roomSeconds, limits: null, limitedBy: null, amount: null }) as const;

  if (roomSeconds < minBatchSeconds) return skip('queue-full');
  if (!secondsPerUnit || !cost || upkeep === null || max === null) return skip('unit-unreadable');
  if (!stock) return skip('stock-unreadable');
  if (cropHeadroom === null) return skip('crop-unreadable');

  const limits: FillLimits = {
    time: fitting(roomSeconds, secondsPerUnit),
    resources: Math.min(...SLOTS.map((slot) => fitting(stock[slot] - (reserved?.[slot] ?? 0), cost[slot]))),
    game: max,
    cap: amountCap !== null && amountCap > 0 ? amountCap : NO_LIMIT,
    crop: fitting(cropHeadroom - cropFloor, upkeep),
  };
  const limitedBy = FILL_LIMIT_KEYS.reduce((least, key) => (limits[key] < limits[least] ? key : least));
  const amount = limits[limitedBy];
  const isBatch = (units: number) => units > 0 && units * secondsPerUnit >= minBatchSeconds;
  if (isBatch(amount)) return { action: 'train', reason: null, roomSeconds, limits, limitedBy, amount };
  // More resources don't help where the village can't feed a batch.
  const isUnfed = isResourceBound(limitedBy) && !isBatch(limits.crop);
  return { ...skip('below-minimum-batch'), limits, limitedBy: isUnfed ? 'crop' : limitedBy };
}

/** Whether more resources would have made the order larger. */
export function isResourceBound(limitedBy: FillLimit | null | undefined): boolean {
  return limitedBy === 'resources' || limitedBy === 'game';
}

function fitting(room: number, each: number): number {
  return each > 0 ? Math.floor(Math.max(0, room) / each) : NO_LIMIT;
}
