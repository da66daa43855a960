/*
 * Takes a due village through one build visit and leaves the time of the next visit on its memory
 * page. After entering the village it runs orchestration cycles one after another, and the outcome
 * of a cycle decides whether another follows, gold is tried or the visit ends. The page in memory
 * is the shared state: capacity, next cost and failure count are written as the steps go, and a
 * schedule of null means the village is still due. Planning comes before a retry is set, because
 * the retry moves the plan that was just made.
 */
import { randomUUID } from 'node:crypto';
import type { VillageRecord } from '../../../config/village.ts';
import { drawShortRetryDelayMs } from '../../../core/shortRetry.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { nowIso } from '../../../utils/isoTime.ts';
import { lazy } from '../../../utils/lazy.ts';
import type { VillageConfig } from '../../navigation/villageActivation.ts';
import { decisionLine } from '../decide/decisionLine.ts';
import { claimProductionBuildExecutionAuthority } from '../executor/buildExecutionCapability.ts';
import { BUILD_SNAPSHOT_SOURCE } from '../store/storedBuildingSnapshot.ts';
import type { VillageView } from '../village/buildingSnapshot.ts';
import { createBuildExecutionVillageContext } from '../village/buildVillageContext.ts';
import type { TroopWaitAnswer } from '../visit/cycle.ts';
import { formatBuildTaskCandidatesLine } from '../visit/decisionLines.ts';
import { BUILD_DURABLE_ORCHESTRATION_RESULT as RESULT } from '../visit/orchestrationResult.ts';
import { readNextBuildCost } from './nextBuildCost.ts';
import { readTroopRefillTimes } from './troopWait.ts';
import { enterVillage } from './villageEntry.ts';
import type { VillagePage } from './visitBook.ts';
import {
  describeTransientFailure,
  explainVisitEnd,
  findTakenLane,
  hasProgressed,
  hasUnjudgedTask,
  isRefusedForAConstruction,
  mayOrderSoon,
  readCapacityAfter,
  type VisitStep,
} from './visitOutcome.ts';
import { moveVisit, planNextVisit, type VisitHints } from './visitSchedule.ts';
import { type BuildWorkerDeps, log } from './workerDeps.ts';

export type VillageVisitor = {
  /** Plans the visit after this one instead, without touching the page, when the village's troops come first. */
  putOffForTroops(due: DueVillage): boolean;
  /** Builds what can be built there and plans the next visit; the caller holds the page. Never throws. */
  visit(page: GamePage, due: DueVillage, mustStop: () => boolean): Promise<{ hasEntered: boolean }>;
};

/**
 * The memory page is the book's own object, so writes on it are seen by whoever lists the pages.
 * The troop wait is a function because it is asked at different moments: before a visit, within a
 * cycle and at the end.
 */
export type DueVillage = { village: VillageRecord; memory: VillagePage; readTroopWait(): TroopWaitAnswer | null };

type Visit = DueVillage & { page: GamePage; villageConfig: VillageConfig; hasPressed: boolean };

/**
 * A visit whose tenth step still finds no end stops with the reason step-limit, which counts as a
 * failure and so asks for a short retry.
 */
const MAX_STEPS = 10;
const MAX_TRANSIENT_RETRIES = 3;
const FRESHNESS_POLICY = { maxAgeMs: 300_000 };

const getAuthority = lazy(claimProductionBuildExecutionAuthority);

export function createVillageVisitor(deps: BuildWorkerDeps): VillageVisitor {
  const { config, readOuts } = deps;
  const authority = getAuthority();
  // Drawn once per visitor, so the cycles it runs all carry the same id.
  const restartId = randomUUID();

  return {
    putOffForTroops(due) {
      const troopWait = due.readTroopWait();
      // There is no step here, so the plan has neither queue nor deciders to go by; the capacity
      // on the page stays as it was.
      if (troopWait) plan(due, null, troopWait);
      return troopWait !== null;
    },

    async visit(page, due, mustStop) {
      const { village, memory } = due;
      try {
        const source = BUILD_SNAPSHOT_SOURCE.BUILD;
        const entry = await enterVillage(deps, { page, village, scope: memory.scope, source });
        if (!entry.ok) return fail(due, entry.reason);
        // The copy is shallow: memory is still the page of the due village, while hasPressed lives
        // only on this object, where work sets it for the stock reading below.
        const visit: Visit = { ...due, page, villageConfig: entry.villageConfig, hasPressed: false };
        await work(visit, mustStop);
        if (visit.hasPressed) await deps.observeStock(page, { source });
        return { hasEntered: true };
      } catch (error) {
        // Whatever is thrown after the page is handed over ends here, including a throw after the
        // village was entered; such a visit also reports hasEntered as false and is planned as a
        // failed one.
        const problem = safeErrorMessage(error);
        log.warn(`${village.name || village.id}: durable orchestration failed closed for this village: ${problem}`);
        return fail(due, 'orchestration-threw');
      }
    },
  };

  // Leaves the loop only by returning. A stop or a gold answer of give-way returns with the
  // schedule still null, so the village remains due; the other way out plans the next visit first.
  async function work(visit: Visit, mustStop: () => boolean): Promise<void> {
    const { memory } = visit;
    let takenLane: VillageView | null = null;
    for (let steps = 1; ; steps += 1) {
      // Still due, should the visit be cut short here.
      memory.schedule = null;
      // Asked between cycles only, so a cycle that has begun runs to its end.
      if (mustStop()) return;
      const step = await runDurableBuildOrchestrationOnce(visit, takenLane);
      const { result } = step;
      memory.capacity = step.capacity;
      if (result.afterDispatch) visit.hasPressed = true;
      // Without timing and with tasks still stored, the step says nothing new about the price, and
      // the cost from an earlier step is kept.
      if (result.resourceTiming || !step.preview) {
        const snapshot = deps.snapshotStore.getLatestBuildingSnapshot(memory.scope.villageId);
        memory.nextBuildCost = readNextBuildCost(step, snapshot);
      }
      if (hasProgressed(result)) memory.transientFailures = 0;

      const standstill = explainVisitEnd(step);
      takenLane = findTakenLane(step);
      // Only once nothing more can be ordered: two orders are finished for the price of one.
      const hints = { mustStop, canSecondOrderCome: mayOrderSoon(step) };
      const gold = standstill === null ? null : await deps.gold.finishWithGold(visit.page, memory.scope, hints);
      if (gold?.next === 'give-way') return;
      // Gold is asked only at a standstill, and only the answer leave lets that standstill end the
      // visit. After other answers the loop goes on as if nothing had stopped it, until the step
      // limit.
      const end = gold?.next === 'leave' ? standstill : null;
      if (end === null && steps < MAX_STEPS) continue;
      console.log(decisionLine('VISIT END', { village: memory.scope.villageId, steps, reason: end ?? 'step-limit' }));
      const failure = end === null ? 'step-limit' : (describeTransientFailure(result) ?? gold?.failure);
      const troopWait = result.code === RESULT.WAITING_FOR_TROOPS ? visit.readTroopWait() : null;
      // Must run before retrySoon, which overwrites the time but keeps the waits of this plan. In
      // the reverse order the plan would wipe out the retry.
      plan(visit, step, troopWait, { goldWaitUntil: gold?.waitUntil, hasFailed: failure !== undefined });
      if (failure) retrySoon(visit, failure);
      else memory.transientFailures = 0;
      return;
    }
  }

  async function runDurableBuildOrchestrationOnce(visit: Visit, takenLane: VillageView | null): Promise<VisitStep> {
    const { scope } = visit.memory;
    const { villageId } = scope;
    const result = await authority.runAuthorized((capabilityToken) =>
      deps.orchestrator.runDurableBuildOrchestrationCycle({
        ...createBuildExecutionVillageContext({ villages: config.villages, villageId, tribeId: deps.getTribeId() }),
        page: visit.page,
        config: visit.villageConfig,
        intendedServerHost: scope.serverHost,
        intendedVillageId: villageId,
        capabilityToken,
        restartId,
        now: nowIso(),
        getNowIso: nowIso,
        freshnessPolicy: FRESHNESS_POLICY,
        onTaskSelection: (report) => console.log(formatBuildTaskCandidatesLine(villageId, report)),
        getNetCrop: deps.getNetCrop,
        getVillageProduction: deps.production.read,
        getMarketDeliveries: deps.getMarketDeliveries,
        readTroopWait: visit.readTroopWait,
        takenLane,
      }),
    );
    const { code, details } = result;
    console.log(decisionLine('RESULT', { village: villageId, code, details: JSON.stringify(details) }));
    const settlingMarginMs = config.buildQueueDeadlineSettlingMs;
    const capacity = readCapacityAfter(result, { nowIso: nowIso(), settlingMarginMs });
    // The preview is read after the cycle, so it shows the tasks as the cycle left them; null here
    // ends the visit with no-tasks.
    return { result, capacity, preview: readOuts.getDurableBuildHeadPreview(scope), takenLane };
  }

  function plan(
    { memory }: DueVillage,
    step: VisitStep | null,
    troopWait: TroopWaitAnswer | null,
    end: Pick<VisitHints, 'goldWaitUntil' | 'hasFailed'> = {},
  ): void {
    const { scope } = memory;
    const nowMs = Date.now();
    const capacity = step?.capacity ?? null;
    // An absent observation parses to NaN, which falls back to now. Otherwise times count from the
    // look at the queue: seen at 12:00:00 and planned at 12:01:00, a construction ending at
    // 12:00:30 is still news, and the planner raises the visit to now plus jitter.
    const hints = {
      ...end,
      seenAtMs: Date.parse(capacity?.observedAt ?? '') || nowMs,
      capacity,
      deciders: step?.result.resourceTiming?.deciders ?? [],
      attemptFinishTimes: readOuts.getDurableBuildAttemptFinishTimes(scope),
      marketDeliveryRecheckTimes: readOuts.getDurableBuildMarketDeliveryRecheckTimes(scope),
      troopsArriveAtMs: readNextArrivalMs(scope.villageId),
      troopRefillTimes: troopWait && readTroopRefillTimes(deps.getTroopWait(), scope.villageId, troopWait, nowMs),
      hasUnjudgedTask: step !== null && hasUnjudgedTask(step.result),
      waitsForLane: step !== null && (step.takenLane !== null || isRefusedForAConstruction(step.result)),
      settlingMarginMs: config.buildQueueDeadlineSettlingMs,
    };
    memory.schedule = planNextVisit(hints, { nowMs });
  }

  /** The game shows own troops on their way home as a reinforcement. */
  function readNextArrivalMs(villageId: string): number | null {
    // The countdown runs from the moment the movements were observed, not from now: 90 seconds
    // observed at 12:00:00 give 12:01:30. Zero seconds is a valid arrival; only a missing snapshot
    // or row gives null.
    const movements = deps.snapshotStore.getLatestBuildingSnapshot(villageId)?.movements;
    const seconds = movements?.rows.find(({ kind }) => kind === 'reinforcement')?.seconds ?? null;
    return movements && seconds !== null ? Date.parse(movements.observedAt) + seconds * 1_000 : null;
  }

  function fail(due: DueVillage, reason: string): { hasEntered: false } {
    // Drops the queue seen earlier, so that it is no longer listed as an observation after a visit
    // that could not confirm it.
    due.memory.capacity = null;
    plan(due, null, null, { hasFailed: true });
    retrySoon(due, reason);
    return { hasEntered: false };
  }

  /** Once the retries are used up, the visit that was planned stands. */
  function retrySoon({ memory }: DueVillage, reason: string): void {
    // Failures 1 to 3 bring the visit forward; the fourth returns early and keeps the plan. The
    // count goes on rising until a step makes progress or a visit ends without a failure.
    memory.transientFailures += 1;
    if (memory.transientFailures > MAX_TRANSIENT_RETRIES) return;
    memory.schedule = moveVisit(memory.schedule, Date.now() + drawShortRetryDelayMs(), 'each-cycle');
    const retry = `${memory.transientFailures}/${MAX_TRANSIENT_RETRIES}`;
    console.log(decisionLine('RETRY', { village: memory.scope.villageId, retry, reason }));
  }
}
