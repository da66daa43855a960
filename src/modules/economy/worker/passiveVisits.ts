/*
 * Moves planned visits forwards or back by evidence gathered elsewhere, without a visit of its
 * own. A due visit is put off when the passive gate says it can be skipped. An observation or a
 * change of resources goes through wakeIf, which first applies the common refusals and then asks a
 * judge for a verdict. A verdict to wake moves the schedule in the shared visit book to now and
 * then wakes the worker. The gate's question is built in one place, so both directions judge by
 * the same evidence.
 */
import { RESOURCE_KEYS } from '../../../utils/resources.ts';
import { decisionLine } from '../decide/decisionLine.ts';
import { isBlockedOnGamePage } from '../decide/gamePageBlock.ts';
import { PASSIVE_GATE_REFUSAL, readPassiveSnapshotEvidence } from '../decide/passive/passiveEvidence.ts';
import { evaluatePassiveVisitGate, type PassiveGateAnswer } from '../decide/passive/passiveVisitGate.ts';
import type { BuildScope } from '../tasks/taskEnvelope.ts';
import { createBuildExecutionVillageContext } from '../village/buildVillageContext.ts';
import { nextVisitAtMs, type VillagePage, type VisitBook } from './visitBook.ts';
import { moveVisit, type VillageVisitSchedule, type VisitReason } from './visitSchedule.ts';
import type { BuildWorkerDeps } from './workerDeps.ts';

/** Moves visits by what other modules have seen or done. Nothing here touches the page. */
export type PassiveVisits = {
  /** Whether a due visit was put off, because it would find nothing to do. */
  putOffByPassiveRead(memory: VillagePage): boolean;
  notePassiveVillageObservation(event: BuildScope & { source: string }): EarlyWake;
  noteVillageResourcesChanged(event: BuildScope & { source: string }): EarlyWake;
};

type EarlyWake = { woken: boolean; reason: string | null };

type Verdict = { wake: VisitReason } | { stay: string };

/** Other modules look at a village far more often than a visit is worth. */
const EARLY_WAKE_GAP_MS = 5 * 60_000;
/** No read of the village shows what these wait for. */
const UNMOVED: readonly VisitReason[] = ['troop-wait', 'troop-wait-safety-cap', 'restart-spread'];

export function createPassiveVisits(deps: BuildWorkerDeps, book: VisitBook, requestWake: () => void): PassiveVisits {
  const { config, snapshotStore, readOuts } = deps;

  return {
    putOffByPassiveRead(memory) {
      // Only a clear answer to skip delays the visit. Missing or unusable evidence comes back with
      // skip false, so the visit then goes ahead.
      const { answer } = askGate(memory);
      if (!answer.skip) return false;
      const { until, reason, source } = answer;
      memory.schedule = moveVisit(memory.schedule, Date.parse(until), reason);
      console.log(decisionLine('VISIT PUT OFF', { village: memory.scope.villageId, reason, until, source }));
      return true;
    },

    notePassiveVillageObservation: (event) =>
      wakeIf(event, (memory, schedule) => {
        const { answer, preview } = askGate(memory);
        if (answer.skip) return { stay: answer.reason };
        // The gate finds nothing ready then: the task of what has ended still comes first.
        if (answer.reason === PASSIVE_GATE_REFUSAL.NO_DECISION && hasEndedEarly(memory)) {
          return { wake: 'passive-slot-free' };
        }
        // When the gate can't call a task ready, stock and storage may still justify a visit. Only
        // if they don't is the gate's reason reported.
        if (!answer.ready) return judgeStock(memory, schedule) ?? { stay: answer.reason };
        // A ready task that is blocked on the game page would still be blocked on arrival, so it
        // earns no early visit.
        const isBlocked = preview?.candidates.some(
          ({ task }) => task.id === answer.taskId && isBlockedOnGamePage(task),
        );
        return isBlocked ? { stay: 'blocked-on-game-page' } : { wake: 'passive-slot-free' };
      }),

    noteVillageResourcesChanged: (event) =>
      wakeIf(event, (memory, { awaitedCosts }) => {
        // The gate is not asked here. It is enough that the schedule waits for some cost and that
        // the construction queue has room; the visit itself finds out whether the new stock
        // suffices.
        if (awaitedCosts.length === 0) return { stay: 'not-waiting-for-resources' };
        return isQueueFull(memory) ? { stay: 'queue-full' } : { wake: 'each-cycle' };
      }),
  };

  function wakeIf(
    { serverHost, villageId, source }: BuildScope & { source: string },
    judge: (memory: VillagePage, schedule: VillageVisitSchedule) => Verdict,
  ): EarlyWake {
    const stay = (reason: string) => ({ woken: false, reason });
    if (!deps.isEnabled()) return stay('build-off');
    const memory = book
      .listPages()
      .find(({ scope }) => scope.serverHost === serverHost && scope.villageId === villageId);
    if (!memory?.schedule) return stay('no-schedule');
    const { schedule, wokenEarlyAtMs } = memory;
    const nowMs = Date.now();
    // A visit that is due needs no help, and moving it would overwrite the reason it was planned
    // for.
    if (nextVisitAtMs(memory) <= nowMs) return stay('already-due');
    if (UNMOVED.includes(schedule.nextVisitReason)) return stay(schedule.nextVisitReason);
    // The gap is kept per village, and null means no early visit so far. After one at 12:00, an
    // event at 12:04 is refused and one at 12:05 is let through.
    if (wokenEarlyAtMs !== null && nowMs - wokenEarlyAtMs < EARLY_WAKE_GAP_MS) return stay('throttled');

    const verdict = judge(memory, schedule);
    if ('stay' in verdict) return stay(verdict.stay);
    // Stamped only once the verdict is to wake, so refused events don't use up the gap.
    memory.wokenEarlyAtMs = nowMs;
    // The schedule must be moved before the wake is requested, or the cycle could start and find
    // the village not yet due.
    memory.schedule = moveVisit(schedule, nowMs, verdict.wake);
    console.log(decisionLine('EARLY VISIT', { village: villageId, reason: verdict.wake, source }));
    requestWake();
    return { woken: true, reason: verdict.wake };
  }

  function askGate({ scope, invalidatedAtMs }: VillagePage) {
    const { serverHost, villageId } = scope;
    const question = {
      snapshot: snapshotStore.getLatestBuildingSnapshot(villageId),
      intendedServerHost: serverHost,
      intendedVillageId: villageId,
      nowMs: Date.now(),
      maxAgeMs: config.passiveScheduleMaxAgeMs,
      notBeforeMs: invalidatedAtMs,
    };
    // Asked first, since the preview digests every approval.
    const evidence = readPassiveSnapshotEvidence(question);
    // Without usable evidence the answer neither skips nor calls anything ready, and the preview
    // is not built.
    if (!evidence.ok) {
      const answer: PassiveGateAnswer = { skip: false, ready: false, reason: evidence.reason };
      return { answer, preview: null };
    }
    const preview = readOuts.getDurableBuildHeadPreview(scope);
    const context = createBuildExecutionVillageContext({
      villages: config.villages,
      villageId,
      tribeId: deps.getTribeId(),
    });
    const answer = evaluatePassiveVisitGate({
      ...question,
      head: preview,
      villageContext: { ...context, getNetCrop: deps.getNetCrop },
      resourcesMaxAgeMs: config.passiveResourcesMaxAgeMs,
      settlingMarginMs: config.buildQueueDeadlineSettlingMs,
    });
    return { answer, preview };
  }

  /** The owner has finished a construction with gold: by itself it would still stand in the queue. */
  function hasEndedEarly({ scope, capacity }: VillagePage): boolean {
    const queue = snapshotStore.getLatestBuildingSnapshot(scope.villageId)?.travianBuildQueue;
    if (!queue || !capacity) return false;
    const settledMs = Date.now() + config.buildQueueDeadlineSettlingMs;
    // Counts the constructions of the last visit that should still be running once the settling
    // time is added. If two were to end in 10 and 40 minutes and the latest snapshot shows one, 1
    // < 2 means one ended early. Had the first simply run its course, it would be filtered out and
    // 1 < 1 would be false. Entries without a readable end are not counted.
    const unended = capacity.actualQueue.entries.filter(({ finishesAt }) => Date.parse(finishesAt ?? '') > settledMs);
    return queue.entries.length < unended.length;
  }

  /** The stock bar shows on either view, also on the one that the gate can't judge the task by. */
  function judgeStock(memory: VillagePage, { awaitedCosts, storageWait }: VillageVisitSchedule): Verdict | null {
    const snapshot = snapshotStore.getLatestBuildingSnapshot(memory.scope.villageId);
    if (!snapshot || isQueueFull(memory)) return null;
    const { stock, warehouseCapacity, granaryCapacity } = snapshot;
    // An unknown value never counts as growth: before, it becomes Infinity, and now, it becomes 0.
    // From 800 to 1,200 is growth; from unknown to 1,200 is not.
    const hasGrown = (before: number | null, now: number | null) => (now ?? 0) > (before ?? Infinity);
    if (
      storageWait &&
      (hasGrown(storageWait.warehouse, warehouseCapacity) || hasGrown(storageWait.granary, granaryCapacity))
    ) {
      return { wake: 'storage-capacity' };
    }
    const lastSeenMs = Date.parse(memory.capacity?.observedAt ?? '') || 0;
    // The stock must be newer than the last visit, which has already judged by what it saw, and
    // also within the allowed age. The later of the two moments is the limit, and a stock seen
    // exactly then is refused.
    const notBeforeMs = Math.max(lastSeenMs, Date.now() - config.passiveResourcesMaxAgeMs);
    if (!stock || Date.parse(stock.observedAt) <= notBeforeMs) return null;
    // One awaited cost covered in full is enough, but it must be covered in every resource: 500 of
    // each covers a cost of 400, 500, 300 and 100, but not one that asks for 501 of anything.
    const isCovered = awaitedCosts.some((cost) => RESOURCE_KEYS.every((key) => stock[key] >= cost[key]));
    return isCovered ? { wake: 'passive-resources-ready' } : null;
  }
}

/** As the last visit left it, and with nothing in it that has ended since. */
function isQueueFull({ capacity }: VillagePage): boolean {
  if (!capacity) return false;
  const { count, earliestCompletionAt } = capacity.actualQueue;
  // An unknown count is taken as 0 and an unknown limit as unlimited, so missing data never makes
  // the queue full.
  const isTaken = (count ?? 0) >= (capacity.constructionQueueLimit.limit ?? Infinity);
  // With two of two places taken, the queue is full only until the earliest completion. If that
  // time is unknown, the comparison with NaN is false and the queue counts as open.
  return isTaken && Date.now() < Date.parse(earliestCompletionAt ?? '');
}
