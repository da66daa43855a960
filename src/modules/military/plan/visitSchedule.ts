import { toIso, toIsoTime } from '../../../utils/isoTime.ts';
import type { BuildingSchedule } from '../state/buildingState.ts';
import type { TrainingBuildingResult } from './buildingResult.ts';
import { isResourceBound } from './fillPlan.ts';

export type VisitEnd = {
  result: Omit<TrainingBuildingResult, 'buildingType' | 'buildingId' | 'unitId'>;
  targetSeconds: number;
  minBatchSeconds: number;
  recheckMs: number;
  nowMs: number;
};

/** What a visit is planned for; from `unread` on, what has to change before a building trains again. */
type VisitReason =
  | 'queue'
  | 'resources'
  | 'resourcesLater'
  | 'recheck'
  | 'unread'
  | 'unopened'
  | 'unbuilt'
  | 'unresearched'
  | 'target'
  | 'cap'
  | 'crop'
  | 'storage';

/** With these nothing is trained until something else has changed. */
const IDLE_REASONS: readonly (string | null)[] = ['unbuilt', 'unresearched', 'target', 'cap', 'storage'];

/** A building is visited again when a batch of whole units fits its queue, or else when that can be paid. */
export function scheduleAfterVisit(end: VisitEnd): BuildingSchedule {
  const { result, targetSeconds, recheckMs, nowMs } = end;
  const { action, reason, limitedBy, batchSeconds = end.minBatchSeconds, resourcesReadyAtMs } = result;
  const { observedAtMs, queueEndMs, isUpToDate } = lastQueueOf(result);

  const canEverFit = batchSeconds <= targetSeconds;
  const isBelowBatch = reason === 'below-minimum-batch';
  const lacksRoom = reason === 'queue-full' || (limitedBy === 'time' && (isBelowBatch || action === 'trained'));
  const takesTroops = action === 'trained' || lacksRoom || (isBelowBatch && isResourceBound(limitedBy));
  const at = (needVisitMs: number, why: VisitReason): BuildingSchedule => ({
    needVisitAt: toIso(needVisitMs),
    observedAt: toIsoTime(observedAtMs),
    queueEndAt: toIsoTime(queueEndMs),
    reason: why,
    // The owner's own limit on an order would keep such a queue short for good.
    fillable: takesTroops && limitedBy !== 'cap' && canEverFit && !result.exceedsStorage,
  });

  if (queueEndMs !== null && isUpToDate && canEverFit && (action === 'trained' || lacksRoom)) {
    const fitsAtMs = queueEndMs - (targetSeconds - batchSeconds) * 1_000;
    // Room that has come since the page was read is no reason to wait an hour.
    if (fitsAtMs > nowMs || lacksRoom) return at(Math.max(fitsAtMs, nowMs), 'queue');
  }
  if (!resourcesReadyAtMs || resourcesReadyAtMs <= nowMs) {
    return at(nowMs + recheckMs, explainRecheck(result, canEverFit));
  }
  return at(resourcesReadyAtMs, result.resourcesTakeLonger ? 'resourcesLater' : 'resources');
}

function explainRecheck(result: VisitEnd['result'], canEverFit: boolean): VisitReason {
  const { action, clickDispatched, reason, limitedBy, exceedsStorage } = result;
  if (action === 'failed' && clickDispatched === undefined) return 'unopened';
  if (reason === 'building-absent') return 'unbuilt';
  if (reason === 'unit-not-on-page') return 'unresearched';
  if (reason?.endsWith('-unreadable')) return 'unread';
  if (!canEverFit) return 'target';
  if (reason !== 'below-minimum-batch') return 'recheck';
  if (limitedBy === 'cap' || limitedBy === 'crop') return limitedBy;
  return exceedsStorage ? 'storage' : 'recheck';
}

/** Whether the queue, as last read, can be refilled and has sunk below the point from which it is. */
export function needsRefill(schedule: BuildingSchedule, thresholdSeconds: number, nowMs: number): boolean {
  if (IDLE_REASONS.includes(schedule.reason)) return false;
  if (schedule.queueEndAt === null) return true;
  // Units that take long need more room than the minimum batch: the visit knows how much.
  if (schedule.reason === 'queue' && Date.parse(schedule.needVisitAt) > nowMs) return false;
  return remainingSeconds(schedule.queueEndAt, nowMs) < thresholdSeconds;
}

export function remainingSeconds(queueEndAt: string, nowMs: number): number {
  return Math.max(0, Date.parse(queueEndAt) - nowMs) / 1_000;
}

/** A reading from before an order is not up to date. */
function lastQueueOf({ action, queueTime, observedAtMs, queueAfterSeconds, observedAfterAtMs }: VisitEnd['result']) {
  const isAfterOrder = typeof queueAfterSeconds === 'number';
  const [seconds = null, atMs = null] = isAfterOrder
    ? [queueAfterSeconds, observedAfterAtMs]
    : [queueTime, observedAtMs];
  return {
    observedAtMs: atMs,
    queueEndMs: seconds === null || atMs === null ? null : atMs + seconds * 1_000,
    isUpToDate: isAfterOrder || action !== 'trained',
  };
}
