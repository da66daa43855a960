/*
 * Keeps the automatic checks going: it plans one, counts down in short steps, runs it and starts
 * over until the signal aborts. Each countdown gets a fresh planner fed with the previous visit,
 * and its current plan is mirrored into state.planned for others to read. During the countdown a
 * changed capital or config may move the check, and a reservation of the page may postpone it. A
 * check that rejects is logged and does not end the loop.
 */
import { formatDeferral, type PageHoldCheck, readHoldDeferral } from '../../../core/reservationGate.ts';
import { MINUTE_MS } from '../../../utils/durations.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import { wait } from '../../../utils/wait.ts';
import { type CheckPlan, type CheckPlannerDeps, createCheckPlanner } from './checkPlanner.ts';
import type { NpcVisitReason } from './visitForecast.ts';
import { log, type PlannedCheck, type WorkerState } from './workerState.ts';

export type CheckLoopDeps = CheckPlannerDeps & {
  /** Whether the bot may do more than observe. */
  isExecutionAllowed: () => boolean;
  canStartPageHold: PageHoldCheck;
};

export type CheckLoopRun = {
  state: WorkerState;
  signal: AbortSignal;
  /**
   * Receives the reason of the plan, not that of a postponement.
   */
  runCheck: (plannedReason: NpcVisitReason) => Promise<void>;
};

const DISABLED_POLL_MS = 5_000;
/**
 * Longest single wait within a countdown, so a flipped switch or a new reading is noticed after
 * about five seconds even if the check is hours away.
 */
const ACTIVE_POLL_MS = 5_000;

/** Plans a check, counts down to it and runs it, until the signal aborts; parked while the switch is off. */
export async function runCheckLoop(deps: CheckLoopDeps, { state, signal, runCheck }: CheckLoopRun): Promise<void> {
  const { config } = deps;
  // Evaluated anew at each call, because the config may change while the loop runs.
  const isActive = () => config.npcExchange.auto.enabled && deps.isExecutionAllowed();
  // Read once for the log line below; the planner reads the interval itself for every plan.
  const { min, max } = config.npcExchange.auto.checkIntervalMinutesRange;
  log.info(`Worker started | Interval range: ${min}–${max} min`);

  while (!signal.aborted) {
    if (!isActive()) {
      state.planned = null;
      await wait(DISABLED_POLL_MS, undefined, { signal });
      continue;
    }
    const plannedReason = await countDown();
    // Tested before the reason, since a countdown may come due just as the signal aborts; no check
    // may start then.
    if (signal.aborted) return;
    if (plannedReason === null) log.info('Cancelled | Reason: disabled mid-countdown');
    else await runCheck(plannedReason).catch((error) => log.info(`Worker cycle error: ${safeErrorMessage(error)}`));
  }

  /** Answers why the check is due; null when it never became so. */
  async function countDown(): Promise<NpcVisitReason | null> {
    const planner = createCheckPlanner(deps, state.previousVisit);
    let plan = planner.planCheck();
    let isDeferred = false;
    state.planned = toPlannedCheck(plan);
    log.info(`Next check in: ${describePlan(plan)}`);

    for (;;) {
      if (Date.now() >= plan.nextCheckAt) {
        const deferral = readHoldDeferral(deps.canStartPageHold, Date.now());
        if (!deferral) return plan.reason;
        // Only the time moves. The plan keeps its own reason for runCheck, while state.planned
        // shows the reason for the delay.
        plan = { ...plan, nextCheckAt: deferral.retryAtMs };
        isDeferred = true;
        state.planned = { ...toPlannedCheck(plan), nextCheckReason: deferral.reason };
        log.info(`Check postponed: ${formatDeferral(deferral)}.`);
      }
      if (!isActive() || signal.aborted) return null;

      // Once postponed, the countdown is not planned anew, or a new plan would overwrite the retry
      // time.
      const next: CheckPlan | null = isDeferred ? null : planner.replanDuringCountdown(plan);
      if (next) {
        // The new plan is adopted even when time and reason are equal, as its forecast or
        // observation may differ; only the log line is spared.
        if (differ(plan, next)) log.info(`Re-planned, next check in: ${describePlan(next)}`);
        plan = next;
        state.planned = toPlannedCheck(plan);
      }
      // Rounded up, so that a remaining fraction of a millisecond still waits instead of spinning.
      // A plan already due skips the wait and is answered on the next turn.
      const leftMs = Math.ceil(plan.nextCheckAt - Date.now());
      if (leftMs > 0) await wait(Math.min(leftMs, ACTIVE_POLL_MS), undefined, { signal });
    }
  }
}

function toPlannedCheck({ reason, ...plan }: CheckPlan): PlannedCheck {
  return { ...plan, nextCheckReason: reason };
}

function differ(one: CheckPlan, other: CheckPlan): boolean {
  return one.nextCheckAt !== other.nextCheckAt || one.reason !== other.reason;
}

function describePlan({ selectedIntervalMinutes, nextCheckAt, reason }: CheckPlan): string {
  // Timer plans show the interval drawn; smart plans carry null there and show the time left, so
  // 90,000 ms gives "1.5 min".
  if (selectedIntervalMinutes !== null) return `${selectedIntervalMinutes.toFixed(1)} min`;
  return `${(Math.max(0, nextCheckAt - Date.now()) / MINUTE_MS).toFixed(1)} min | Smart: ${reason}`;
}
