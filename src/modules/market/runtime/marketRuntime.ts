/*
 * Runs market cycles for two callers, a background worker and an on-demand request, and lets only
 * one through at a time. Both paths end in runMarketQueueCycle, which checks the gates, puts one
 * task on a private queue and has it processed under the page lock. The closure holds the shared
 * state: the queue, the standing record that the status functions read, and the village activated
 * last. The result travels back up to the caller, and on the way it is kept for status and handed
 * to pacing.
 */
import { ActionQueue } from '../../../core/actionQueue.ts';
import { createQueueProcessor } from '../../../core/queueProcessor.ts';
import { formatDeferral, readHoldDeferral } from '../../../core/reservationGate.ts';
import { createTask } from '../../../core/tasks.ts';
import type { WorkerSchedule } from '../../../core/workerLoop.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { log, MARKET_LOG, warn } from '../marketLog.ts';
import type { MarketCycleResult, MarketRunNowOutcome, MarketRunRefusal } from '../marketStatusTypes.ts';
import { createMarketContext, marketMode } from './context.ts';
import { createCyclePacing, hasDecided } from './cyclePacing.ts';
import { createMarketCycle, noteOffersGate } from './marketCycle.ts';
import { createMarketStatus, type RuntimeStanding } from './marketStatus.ts';
import { MARKET_MODULE, type MarketRuntimeDeps } from './runtimeDeps.ts';

type CycleOptions = { signal?: AbortSignal; forceOffersCheck?: boolean };

/**
 * Statuses that a run-now request reports as a refusal. Any status without an entry counts as
 * accepted, apart from the two that runMarketCycleNow handles before the lookup.
 */
const RUN_REFUSALS: Partial<Record<MarketCycleResult['status'], MarketRunRefusal>> = {
  disabled: 'market-disabled',
  'already-queued': 'already-running',
  cancelled: 'cancelled',
};

/** One cycle at a time, each in one hold of the page. Only the journal outlives the process. */
export function createMarketRuntime(deps: MarketRuntimeDeps) {
  const marketActionQueue = new ActionQueue();
  const standing: RuntimeStanding = { cycleInFlight: false, lastResult: null, schedule: null };
  // Written by the context callback whenever it reports a village, and read once the cycle is
  // over, so it holds the last village of the current task.
  let lastActivatedVillageId: string | null = null;
  let scheduleGeneration = 0;

  const context = createMarketContext(deps, (villageId) => {
    lastActivatedVillageId = villageId;
  });
  const offers = deps.createOffers(context);
  const bench = { deps, context, offers };
  const pacing = createCyclePacing(context);
  const cycle = createMarketCycle(bench, pacing);
  // The flag covers a running cycle; the queue check also covers a task waiting in the queue,
  // which is handed out to callers.
  const isCycleBusy = () => standing.cycleInFlight || !marketActionQueue.isEmpty();

  return {
    marketActionQueue,
    runMarketQueueCycle,
    runMarketCycleNow,
    startMarketRuntime,
    ...createMarketStatus(bench, standing, cycle.memory),
  };

  async function runMarketQueueCycle(page: GamePage, options: CycleOptions = {}): Promise<MarketCycleResult> {
    if (!context.isMarketEnabled()) {
      noteOffersGate(bench);
      return { status: 'disabled' };
    }
    if (isCycleBusy()) return { status: 'already-queued' };
    // Asked before anything is marked as running, so a deferred cycle leaves the last result and
    // the pacing as they were.
    const deferral = readHoldDeferral(deps.canStartPageHold, context.now());
    if (deferral) {
      log(`Cycle not started: ${formatDeferral(deferral)}.`);
      offers.noteOffersPass('dodge-reserved', ` (${formatDeferral(deferral)})`);
      const { retryAtMs } = deferral;
      // At least 1 ms, even when the retry time has passed: retry at 65,000 and now 5,000 gives
      // 60,000, while now 65,200 gives 1.
      const nextDelayMs = Math.max(1, retryAtMs - context.now());
      return { status: 'dodge-reserved', retryAtMs, nextDelayMs, nextLabel: 'dodge-reserved retry' };
    }

    // No await lies between the busy check and this line, so two callers cannot both get past the
    // check.
    standing.cycleInFlight = true;
    try {
      const result = await runInHold(page, options);
      // A cancelled cycle decided nothing worth keeping: the earlier result stays and pacing is
      // not told. The finally block still clears the flag.
      if (result.status === 'cancelled') return result;
      // Stored as a copy, so changes a caller makes to the returned result do not show up in the
      // status.
      standing.lastResult = structuredClone(result);
      pacing.noteResult(result);
      return result;
    } finally {
      standing.cycleInFlight = false;
    }
  }

  async function runInHold(
    page: GamePage,
    { signal, forceOffersCheck = false }: CycleOptions,
  ): Promise<MarketCycleResult> {
    marketActionQueue.enqueue(createTask({ type: 'MARKET' }));
    // The processor takes the task just queued and runs it inside the page lock. An idle or
    // cancelled outcome becomes 'cancelled', and other errors become a 'failed' result instead of
    // being thrown to the worker.
    const outcome = await createQueueProcessor({
      queue: marketActionQueue,
      withPageLock: deps.pageLock.withPageLock,
      handlers: { MARKET: () => runMarketCycleTask(page, forceOffersCheck) },
    }).processNext({ signal });
    if (outcome.status === 'ok') return outcome.result;
    if (outcome.status === 'idle' || outcome.cancelled) return { status: 'cancelled' };
    const reason = safeErrorMessage(outcome.error);
    warn(`Cycle failed: ${reason}`);
    return { status: 'failed', reason };
  }

  async function runMarketCycleTask(page: GamePage, forceOffersCheck: boolean): Promise<MarketCycleResult> {
    // Cleared first, or a cycle that activates no village would report the visit of an earlier
    // one.
    lastActivatedVillageId = null;
    const result = await cycle.execute(page, { forceOffersCheck });
    if (hasDecided(result) && lastActivatedVillageId) {
      deps.onVillageVisitEnded({ module: MARKET_MODULE, villageId: lastActivatedVillageId, at: context.now() });
    }
    return result;
  }

  async function runMarketCycleNow(page: GamePage | null): Promise<MarketRunNowOutcome> {
    const refuse = (reason: MarketRunRefusal) => ({ accepted: false, reason, result: null }) as const;
    if (!page) return refuse('no-active-page');
    // The setting and the permission are tested apart here so that each gets its own refusal
    // reason.
    if (!context.getSettings().enabled) return refuse('market-disabled');
    if (!context.isExecutionAllowed()) return refuse('market-execution-not-allowed');
    if (isCycleBusy()) return refuse('already-running');

    log(`Run now: one ${marketMode(context)} decision cycle.`);
    const result = await runMarketQueueCycle(page, { forceOffersCheck: true });
    // Carries the retry time along, so the caller can tell when another attempt makes sense.
    if (result.status === 'dodge-reserved') return { ...refuse(result.status), retryAtMs: result.retryAtMs };
    if (result.status === 'failed') return { ...refuse('cycle-failed'), result };
    const refusal = RUN_REFUSALS[result.status];
    return refusal ? refuse(refusal) : { accepted: true, reason: null, result };
  }

  async function startMarketRuntime(page: GamePage, { signal }: { signal: AbortSignal }): Promise<void> {
    // Each start takes a new number. If run 1 is still winding down when run 2 starts, run 1 finds
    // 2 in its finally block and leaves the schedule of run 2 alone.
    scheduleGeneration += 1;
    const generation = scheduleGeneration;
    standing.schedule = null;
    try {
      await deps.runAutonomousWorker({
        name: MARKET_LOG,
        page,
        signal,
        isEnabled: context.isMarketEnabled,
        getInterval: () => context.getSettings().checkIntervalMinutes,
        runCycle: runMarketQueueCycle,
        longBreakModule: MARKET_MODULE,
        onScheduled: recordNextWake,
      });
    } finally {
      if (generation === scheduleGeneration) standing.schedule = null;
    }
  }

  function recordNextWake(schedule: WorkerSchedule): void {
    // The worker gives delays relative to now; the stamp lets the status turn them into clock
    // times later.
    standing.schedule = { ...schedule, atMs: context.now() };
    if (!schedule.paused) return;
    if (schedule.reason === 'long-break') offers.noteOffersPass(schedule.reason);
    else noteOffersGate(bench);
  }
}
