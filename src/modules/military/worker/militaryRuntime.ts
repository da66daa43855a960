/*
 * Runs one wake of the military worker: it collects the villages with due buildings, visits them
 * one after another and answers with the delay until the next wake. Each village becomes a task on
 * the worker's own queue and is processed at once under the page lock. The outcome of that task
 * steers the loop, which goes on, stops, or ends early with a short retry. Building states are
 * read at the start to choose the villages and again at the end to plan the next wake.
 */
import type { VillageRecord } from '../../../config/village.ts';
import { ActionQueue } from '../../../core/actionQueue.ts';
import { createQueueProcessor } from '../../../core/queueProcessor.ts';
import { formatDeferral, readHoldDeferral } from '../../../core/reservationGate.ts';
import { drawShortRetryDelayMs } from '../../../core/shortRetry.ts';
import { createTask, TASK_TYPES } from '../../../core/tasks.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { activeBuildingsOf, isVillageEligibleForMilitary } from '../../villages/villageMilitary.ts';
import { buildingLabel, log, logVillage, villageLabel } from '../militaryLog.ts';
import { listDueBuildings, nextMilitaryVisit } from '../plan/dueBuildings.ts';
import { type BuildingEntries, stateKeyOf } from '../state/buildingState.ts';
import { raisePauseAlert } from '../state/pauseSignals.ts';
import { isWorking, MILITARY_MODULE, type MilitaryRuntimeDeps } from './runtimeDeps.ts';
import { createVillageJoins } from './villageJoins.ts';
import { runMilitaryVillageTask, type VillageOutcome, type VillageTask } from './villageTask.ts';
import type { MilitaryCycleResult } from './wakeScheduler.ts';

export type MilitaryRuntime = {
  /** One wake: every village that is due, each in a hold of the page of its own. Null when no visit is near. */
  runMilitaryQueueCycle(page: GamePage, options: { signal: AbortSignal }): Promise<MilitaryCycleResult | null>;
  militaryActionQueue: ActionQueue;
};

export function createMilitaryRuntime(deps: MilitaryRuntimeDeps): MilitaryRuntime {
  const { config, states } = deps;
  const militaryActionQueue = new ActionQueue();
  const joins = createVillageJoins(deps);
  // Filtered anew on each call, so the list used for planning at the end of a cycle can differ
  // from the one visited at its start.
  const eligibleVillages = () => config.villages.filter(isVillageEligibleForMilitary);
  let militaryCycleInFlight = false;

  return {
    militaryActionQueue,
    async runMilitaryQueueCycle(page, { signal }) {
      // A call during a running cycle gets null at once; it neither waits nor queues a second
      // cycle. Nothing is awaited between this check and setting the flag, so two callers can't
      // both pass.
      if (militaryCycleInFlight) return null;
      militaryCycleInFlight = true;
      try {
        // The await matters: with a plain return, the finally block would clear the flag while the
        // visits were still running.
        return await visitDueVillages(page, signal);
      } finally {
        militaryCycleInFlight = false;
      }
    },
  };

  async function visitDueVillages(page: GamePage, signal: AbortSignal): Promise<MilitaryCycleResult | null> {
    // One reading of states and clock serves the whole selection, so all villages are judged at
    // the same moment.
    const start = { states: states.readAllBuildingStates(), nowMs: Date.now() };
    const villages = eligibleVillages();
    if (start.states.ok) for (const village of villages) logPausedBuildings(village, start.states.buildings);
    const due = orderCurrentVillageFirst(
      villages.filter((village) => listDueBuildings(config, village, start).length > 0),
    );
    // This also runs when nothing is due, and it uses up the offer. A village that is already in
    // the due list is not handed back, so the loop below doesn't visit it twice.
    const joined = joins.takeVillageVisitCandidate(due);

    for (const village of joined ? [joined, ...due] : due) {
      // Checked before each village, so an abort or a switched-off module takes effect between
      // visits. The break still leads to planning the next wake.
      if (signal.aborted || !isWorking(deps)) break;
      const deferral = readHoldDeferral(deps.canStartPageHold, Date.now());
      // A joined visit is merely early, so a deferral drops it without ending the cycle. The due
      // villages behind it get a check of their own.
      if (deferral && village === joined) continue;
      if (deferral) {
        log.info(`Village ${village.id} not started: ${formatDeferral(deferral)}.`);
        // The clock is read again here and may have passed the retry time, hence the floor: 5,000
        // ms ahead gives 5,000, but 20 ms behind gives 1.
        const nextDelayMs = Math.max(1, deferral.retryAtMs - Date.now());
        return { nextDelayMs, nextLabel: 'dodge-reserved retry', deferred: true };
      }
      const outcome = await runTask(page, { villageId: village.id, villageVisit: village === joined }, signal);
      if (outcome === 'yielded') return yieldRetryResult();
      if (outcome === 'stop') break;
    }
    return nextCycleResult(start.nowMs);
  }

  async function runTask(page: GamePage, task: VillageTask, signal: AbortSignal): Promise<VillageOutcome> {
    // The handler below runs the task and page of this call, not what the queue hands over, so
    // enqueueing and processing belong together and the queue should hold no other task.
    militaryActionQueue.enqueue(createTask({ type: TASK_TYPES.MILITARY, payload: task }));
    const processed = await createQueueProcessor({
      queue: militaryActionQueue,
      handlers: { MILITARY: () => runMilitaryVillageTask({ ...deps, joins }, page, task) },
      withPageLock: deps.pageLock.withPageLock,
      healthRecorder: deps.healthRecorder,
      telemetryModuleKey: MILITARY_MODULE,
    }).processNext({ signal });
    if (processed.status === 'ok') return processed.result;
    // An empty queue or a cancelled task ends the loop. Any other failure is logged and the loop
    // goes on, so one broken village doesn't hold up the rest.
    if (processed.status === 'idle' || processed.cancelled) return 'stop';
    log.error(`queue task failed: ${safeErrorMessage(processed.error)}`, '⚔️');
    return 'go-on';
  }

  function orderCurrentVillageFirst(due: VillageRecord[]): VillageRecord[] {
    const current = due.find(({ id }) => id === deps.getActiveVillageIdHint());
    // With no hint, or a hint for a village that isn't due, the order stays as it was. Otherwise
    // [A, B, C] with B current becomes [B, A, C].
    if (!current || current === due[0]) return due;
    log.info(`Current village first: ${villageLabel(current)} (${current.id}).`);
    return [current, ...due.filter((village) => village !== current)];
  }

  /** A building that fell due while others were visited is next, and does not wait for the idle interval. */
  function nextCycleResult(sinceMs: number): MilitaryCycleResult | null {
    const now = { states: states.readAllBuildingStates(), nowMs: Date.now() };
    const next = nextMilitaryVisit(config, eligibleVillages(), { ...now, sinceMs });
    if (!next) return null;
    const { delayMs, ...nextVisit } = next;
    return { nextDelayMs: delayMs, nextLabel: 'training visit', nextVisit };
  }
}

/** At every wake, so that a pause from before a restart shows again. */
function logPausedBuildings(village: VillageRecord, entries: BuildingEntries): void {
  for (const building of activeBuildingsOf(village)) {
    // A building without a stored entry falls back to an empty object and so counts as not paused.
    const { pausedAt = null, pauseReason: reason = null } = entries[stateKeyOf(village.id, building)] ?? {};
    if (pausedAt === null) continue;
    raisePauseAlert({ village, building, reason });
    const name = `${buildingLabel(building.type)} | Building: ${building.buildingId}`;
    logVillage(village, `${name} | ⏸ paused since ${pausedAt} (${reason ?? 'unknown'})`);
  }
}

function yieldRetryResult(): MilitaryCycleResult {
  const nextDelayMs = drawShortRetryDelayMs();
  log.info(`Cycle cut short by a yield; retry in ${Math.round(nextDelayMs / 1_000)}s.`);
  return { nextDelayMs, nextLabel: 'yield retry', yielded: true };
}
