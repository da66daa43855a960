/*
 * Decides which villages the build worker visits now and when it wakes again. A cycle surveys the
 * villages that have work, takes those whose planned time has come, visits them one by one within
 * a single page turn, then surveys again and returns the delay to the earliest plan. The plans
 * live in the shared visit book; a page of it can be replaced while a visit runs, which marks that
 * visit as outdated. A cycle that was cut short returns a retry delay instead of a plan.
 */
import type { Range } from '../../../config/timing.ts';
import { getEnabledVillages } from '../../../config/village.ts';
import { reportSessionUnavailable } from '../../../core/moduleHealth.ts';
import { pageLock } from '../../../core/pageLock.ts';
import { formatDeferral, readHoldDeferral } from '../../../core/reservationGate.ts';
import { drawShortRetryDelayMs, MAX_SHORT_YIELD_RETRIES } from '../../../core/shortRetry.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { drawInteger } from '../../../utils/numbers.ts';
import { readOr } from '../../../utils/readOr.ts';
import { isHidden } from '../../villages/villageListMerge.ts';
import { listDeliveriesUnderWay, MARKET_DELIVERY_RECHECK_MARGIN_MS } from '../decide/marketDeliveryWait.ts';
import type { BuildScope } from '../tasks/taskEnvelope.ts';
import type { BuildCycleResult } from './buildWakeScheduler.ts';
import type { PageTurns } from './pageTurns.ts';
import type { PassiveVisits } from './passiveVisits.ts';
import { createTroopWaitReader } from './troopWait.ts';
import { createVillageVisitor, type DueVillage } from './villageVisit.ts';
import { nextVisitAtMs, type VillagePage, type VisitBook } from './visitBook.ts';
import { moveVisit } from './visitSchedule.ts';
import { BUILD_TELEMETRY_KEY, BUILD_WORKER_NAME, type BuildWorkerDeps, log } from './workerDeps.ts';

/**
 * A null result means that no village has work, so there is no time to come back at.
 */
export type BuildCycle = {
  /** Visits the villages that are due. With none, it does not even ask for the page. */
  runBuildQueueCycle(page: GamePage, options?: { signal?: AbortSignal }): Promise<BuildCycleResult | null>;
  /** Nothing that was planned holds any more; the villages are taken up again one after the other. */
  startAfresh(): void;
};

type CycleParts = { book: VisitBook; turns: PageTurns; passive: PassiveVisits };

/** Leaves the last of them the time to be reached within three minutes. */
const RESTART_SPREAD_MS: Range = [15_000, 150_000];
const LONG_RETRY_MS: Range = [5 * 60_000, 10 * 60_000];

export function createBuildCycle(deps: BuildWorkerDeps, { book, turns, passive }: CycleParts): BuildCycle {
  const { config, readOuts, nextBuildCosts } = deps;
  const visitor = createVillageVisitor(deps);
  // The last error per village, so a lasting one is warned of once and a new or returning one
  // again.
  const storeErrors = new Map<string, string | null>();
  let isFreshStart = true;
  let shortRetries = 0;

  return {
    startAfresh() {
      book.invalidateAll();
      isFreshStart = true;
      shortRetries = 0;
    },

    async runBuildQueueCycle(page, { signal } = {}) {
      // Has to come before `listDue`: it moves the villages after the first 15 to 150 seconds
      // ahead, which keeps them out of this cycle.
      if (isFreshStart) spread(surveyVillages());
      isFreshStart = false;
      const [first, ...others] = listDue();
      // `listDue` may have put visits off, so the plans are read anew for the next wake.
      if (!first) return planNextCycle(surveyVillages());

      const deferral = readHoldDeferral(deps.canStartPageHold, Date.now());
      if (deferral) {
        log.info(`Not started: ${formatDeferral(deferral)}.`);
        return { nextDelayMs: deferral.retryInMs, nextLabel: 'dodge-reserved retry', trigger: 'retry', deferred: true };
      }
      const payload = others.length === 0 ? { villageId: first.village.id } : {};
      const pass = await turns.take({ payload, signal }, () => visitVillages(page, [first, ...others], signal));
      // Without a result of the turn the cycle counts as not whole and comes back by retry.
      const { lastVillageId = null, isWhole = false } = pass ?? {};
      if (lastVillageId) {
        readOr(() => deps.onVillageVisitEnded({ module: 'build', villageId: lastVillageId, at: Date.now() }), null);
      }
      const pending = surveyVillages();
      return isWhole ? planNextCycle(pending) : comeBackForTheRest();
    },
  };

  /** The villages that have work. The others lose their plan and their next price, these have it renewed. */
  function surveyVillages(): DueVillage[] {
    const serverHost = deps.getSelectedGameWorldUrl();
    // Returns before the loop over the book, so plans and prices stay as they are while the worker
    // is switched off.
    if (!serverHost || !deps.isEnabled()) return [];
    const pending = getEnabledVillages(config, (village) => !isHidden(village))
      .filter(({ id: villageId }) => hasWork({ serverHost, villageId }))
      .map((village) => ({
        village,
        memory: book.pageOf({ serverHost, villageId: village.id }),
        readTroopWait: createTroopWaitReader(deps.getTroopWait(), village),
      }));
    // Goes through the whole book, as a village that was disabled or hidden is no longer in
    // `pending` but can still have its page. Pages are compared by identity.
    for (const memory of book.listPages()) {
      if (!pending.some((each) => each.memory === memory))
        Object.assign(memory, { schedule: null, nextBuildCost: null });
      const { villageId } = memory.scope;
      if (memory.nextBuildCost) nextBuildCosts.recordNextBuildCost(villageId, memory.nextBuildCost);
      else nextBuildCosts.clearNextBuildCost(villageId);
      meetNextDelivery(memory);
    }
    return pending;
  }

  /** An estimate of when the stock will do knows nothing of goods that were sent since. */
  function meetNextDelivery(memory: VillagePage): void {
    // Only a visit that waits for resources can gain from a delivery.
    if (!memory.schedule?.awaitedCosts.length) return;
    const { villageId } = memory.scope;
    const underWay = listDeliveriesUnderWay({ ...deps, villageId, nowMs: Date.now() });
    // With nothing under way `Math.min` gives `Infinity`, and the comparison below leaves the plan
    // alone. The plan is moved only when the delivery comes earlier.
    const atMs = Math.min(...underWay.map(({ arrivalAtMs }) => arrivalAtMs)) + MARKET_DELIVERY_RECHECK_MARGIN_MS;
    if (atMs < Date.parse(memory.schedule.baseVisitAt)) {
      memory.schedule = moveVisit(memory.schedule, atMs, 'market-delivery');
    }
  }

  function hasWork(scope: BuildScope): boolean {
    const { hasPendingWork, errorCode } = readOuts.getDurableBuildWorkPendingState(scope);
    if (errorCode && errorCode !== storeErrors.get(scope.villageId)) {
      log.warn(`The tasks of village ${scope.villageId} can't be read (${errorCode}); nothing is built there.`);
    }
    storeErrors.set(scope.villageId, errorCode);
    return hasPendingWork;
  }

  function spread([, ...later]: readonly DueVillage[]): void {
    for (const { memory } of later) {
      memory.schedule = moveVisit(null, Date.now() + drawInteger(...RESTART_SPREAD_MS), 'restart-spread');
    }
  }

  /** The longest overdue first, so that one busy village never keeps the others waiting. */
  function listDue(): DueVillage[] {
    // Time is checked first because `putOff` can rewrite a plan. Villages where gold may finish
    // something skip it and stay due.
    return surveyVillages()
      .filter(({ memory }) => nextVisitAtMs(memory) <= Date.now())
      .filter((due) => deps.gold.mayFinishIn(due.memory.scope) || !putOff(due))
      .sort((a, b) => nextVisitAtMs(a.memory) - nextVisitAtMs(b.memory));
  }

  function putOff(due: DueVillage): boolean {
    return visitor.putOffForTroops(due) || passive.putOffByPassiveRead(due.memory);
  }

  async function visitVillages(page: GamePage, villages: readonly DueVillage[], signal: AbortSignal | undefined) {
    // Asked anew at each step, also by the visitor during a visit, so a stop takes hold between
    // two villages or two presses.
    const mustStop = () => signal?.aborted === true || !deps.isEnabled() || pageLock.hasWaiterAbove('NORMAL');
    let lastVillageId: string | null = null;
    if (mustStop()) return { lastVillageId, isWhole: false };
    if (!(await deps.ensureSession(page, BUILD_WORKER_NAME))) {
      reportSessionUnavailable(deps.healthRecorder, BUILD_TELEMETRY_KEY);
      return { lastVillageId, isWhole: false };
    }
    for (const due of villages) {
      if (mustStop()) break;
      // The owner has changed the village since it fell due; the wake for that follows this cycle.
      const isOutdated = () => due.memory !== book.pageOf(due.memory.scope);
      // A village skipped here does not make the pass incomplete.
      if (isOutdated()) continue;
      const { hasEntered } = await visitor.visit(page, due, () => mustStop() || isOutdated());
      // A later visit that did not enter resets this to null, so only the last visit of the pass
      // is reported.
      lastVillageId = hasEntered ? due.village.id : null;
    }
    // Also false when a reason to stop comes up after the last village: the cycle then returns by
    // retry although each village had its turn.
    return { lastVillageId, isWhole: !mustStop() };
  }

  function planNextCycle(pending: readonly DueVillage[]): BuildCycleResult | null {
    shortRetries = 0;
    const [next] = pending.map(({ memory }) => memory).sort((a, b) => nextVisitAtMs(a) - nextVisitAtMs(b));
    if (!next) return null;
    // A plan that is already past gives 0, not a negative delay.
    const nextDelayMs = Math.max(0, nextVisitAtMs(next) - Date.now());
    return next.schedule?.nextVisitReason === 'each-cycle'
      ? { nextDelayMs, nextLabel: 'retry', trigger: 'retry' }
      : { nextDelayMs, nextLabel: 'visit', trigger: 'deadline' };
  }

  // Breaks in a row are counted: the first `MAX_SHORT_YIELD_RETRIES` get a short pause, later ones
  // 5 to 10 minutes. A cycle that gets to plan sets the count back to 0.
  function comeBackForTheRest(): BuildCycleResult {
    shortRetries += 1;
    const nextDelayMs =
      shortRetries > MAX_SHORT_YIELD_RETRIES ? drawInteger(...LONG_RETRY_MS) : drawShortRetryDelayMs();
    return { nextDelayMs, nextLabel: 'retry', trigger: 'retry' };
  }
}
