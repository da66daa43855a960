/*
 * Carries one automatic check from its gates to its aftermath. The gates either end it early with
 * a result or hand over an admission holding the claim; the admitted visit then goes through a
 * queue, and the queue's outcome is translated into a result. That result is written to the shared
 * WorkerState, where the next countdown finds it as previousVisit, and is passed on to the health,
 * usage, exchange and visit callbacks. Two flags in the closure outlast single checks: one keeps a
 * second task out of the queue, the other keeps a covered page from being logged again and again.
 */
import type { Config } from '../../../config/config.ts';
import { ActionQueue } from '../../../core/actionQueue.ts';
import { type ModuleHealthRecorder, reportNpcCheckHealth } from '../../../core/moduleHealth.ts';
import { createQueueProcessor } from '../../../core/queueProcessor.ts';
import { createTask } from '../../../core/tasks.ts';
import type { VillageVisit } from '../../../core/villageVisits.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { isPageCoveredError } from '../../../utils/pageInputGate.ts';
import { ALREADY_IN_FLIGHT, type HeldClaim, type NpcClaim } from '../claim.ts';
import { resolveCapital } from '../exchange/capital.ts';
import { MODULE_DISABLED } from '../exchange/capitalExchange.ts';
import { validateNpcAutoConfig } from './autoConfig.ts';
import { type CapitalVisit, type CapitalVisitDeps, executeNpcAutoCycle } from './capitalVisit.ts';
import type { NpcVisitReason } from './visitForecast.ts';
import { endedEarly, log, type NpcAutoCycleResult, type NpcCheckStatus, type WorkerState } from './workerState.ts';

export type NpcCheckDeps = CapitalVisitDeps & {
  config: Pick<Config, 'npcExchange' | 'villages'>;
  claim: NpcClaim;
  getVillagesReady: () => boolean;
  /** The bot runs, both switches are on, and it may do more than look. */
  isStillAllowed: () => boolean;
  healthRecorder: ModuleHealthRecorder;
  reportNpcExchangeUsage: (result: Pick<NpcAutoCycleResult, 'redeemed' | 'goldCharged'>) => void;
  /** The village's stock has changed, or may have. */
  onExchangeDone: (exchange: { villageId: string }) => void;
  onVillageVisitEnded: (visit: VillageVisit) => unknown;
};

/**
 * Must not gain a field named status: its absence is what tells an admission from an early result.
 */
type Admission = { capitalVillageDid: string; held: HeldClaim };

/**
 * Statuses reported as a finished village visit. Early ends such as 'disabled' or
 * 'already-running', and 'failed' too, are left out.
 */
const VISITING_STATUSES: readonly NpcCheckStatus[] = [
  'skipped-below-threshold',
  'executed',
  'prepared-unconfirmed',
  'nothing-to-exchange',
  'daily-limit-reached',
  'redeem-confirmation-unknown',
];

/** One automatic check: its gates, its turn on the page, and who hears of it afterwards. */
export function createNpcCheck(deps: NpcCheckDeps) {
  const { config, claim } = deps;
  const npcExchangeActionQueue = new ActionQueue();
  // True from enqueueing until the processor has answered, which can be longer than the claim is
  // held.
  let isTaskQueued = false;
  let isCoverLogged = false;

  return { npcExchangeActionQueue, runNpcExchangeWorkerCycle };

  async function runNpcExchangeWorkerCycle(page: GamePage, state: WorkerState, plannedReason: NpcVisitReason) {
    // Runs before the first await, so the claim is taken within the caller's own turn.
    const admission = evaluateNpcAutoCycle();
    // An early end still becomes previousVisit and so shapes the next plan, but it leaves the
    // start and completion times, health and callbacks untouched.
    if ('status' in admission) return noteResult(state, admission, plannedReason);

    const { capitalVillageDid: villageId, held } = admission;
    // Asks the claim as well as the bot's switches: after a forced release this run stays
    // disallowed, even if the switches are on again and a newer run holds the claim.
    const isStillAllowed = () => held.isHeld() && deps.isStillAllowed();
    state.lastStartedAt = Date.now();
    // The claim is freed on rejection too. The error then goes on to the caller, and nothing below
    // is recorded or reported.
    const result = await runNpcExchangeQueueCycle({ ...admission, page, isStillAllowed }).finally(held.release);
    state.lastCompletedAt = Date.now();
    noteResult(state, result, plannedReason);

    const { status } = result;
    reportNpcCheckHealth(deps.healthRecorder, { ...state, lastStatus: status });
    deps.reportNpcExchangeUsage(result);
    // An unconfirmed redemption counts as well, since the stock may have changed.
    if (status === 'executed' || status === 'redeem-confirmation-unknown') deps.onExchangeDone({ villageId });
    if (VISITING_STATUSES.includes(status)) deps.onVillageVisitEnded({ module: 'npc', villageId, at: Date.now() });
  }

  /** Takes the claim when the check may run. */
  function evaluateNpcAutoCycle(): Admission | NpcAutoCycleResult {
    const { enabled, auto } = config.npcExchange;
    if (!enabled) return endedEarly('disabled', MODULE_DISABLED);
    if (!auto.enabled) {
      return endedEarly('auto-disabled', 'npcExchange.auto is disabled (config.npcExchange.auto.enabled=false)');
    }
    const validation = validateNpcAutoConfig(auto);
    // An invalid config or an unresolved capital is logged through cannotRun; the two switches
    // above end the check without that line.
    if (!validation.success) return cannotRun('invalid-config', validation.reason);
    const capital = resolveCapital(config.villages, deps.getVillagesReady());
    if (!capital.ready) return cannotRun(capital.status, capital.reason);

    // Last of the gates, so that no earlier return has a claim to give back. From here on the
    // caller must release it.
    const held = claim.claimNpcExchangeInFlight();
    if (!held) {
      log.info(`Skipped | Reason: ${ALREADY_IN_FLIGHT}`);
      return endedEarly('already-running', ALREADY_IN_FLIGHT);
    }
    return { capitalVillageDid: capital.did, held };
  }

  async function runNpcExchangeQueueCycle(visit: CapitalVisit): Promise<NpcAutoCycleResult> {
    // A check may outlive the stop that freed its claim.
    if (isTaskQueued) {
      // Happens when the claim was force-released and taken anew while the older task is still
      // pending. Queueing a second one could let this processor pick up the older task and run it
      // with this visit.
      return { ...endedEarly('already-running', 'an NPC exchange task is already queued'), success: false };
    }
    // No await lies between the test above and this line, so two calls cannot both get through.
    isTaskQueued = true;
    npcExchangeActionQueue.enqueue(createTask({ type: 'NPC_EXCHANGE', priority: 'NORMAL' }));
    // The task carries a type but no visit; the handler supplies it from this closure, which is
    // why each check builds its own processor.
    const handlers = { NPC_EXCHANGE: () => executeNpcAutoCycle(visit, deps) };
    const outcome = await createQueueProcessor({ queue: npcExchangeActionQueue, handlers }).processNext();
    isTaskQueued = false;

    const isCovered = outcome.status === 'error' && isPageCoveredError(outcome.error);
    if (isCovered && !isCoverLogged) log.info('Held | Reason: the game page is covered; retried once it is clear.');
    // Any other outcome resets the flag: three covered checks in a row log one line, and a cover
    // after a successful check logs again.
    isCoverLogged = isCovered;
    // Ends as 'disabled' rather than 'failed', and so is not reported as a village visit either.
    if (isCovered) return endedEarly('disabled', 'page-covered');
    if (outcome.status === 'ok') return outcome.result;
    // An empty queue is read like a cancellation: the task was gone before it got its turn.
    if (outcome.status === 'idle' || outcome.cancelled) {
      log.info('Cancelled | Reason: the run was stopped while waiting for the page');
      return endedEarly('disabled', 'npc-cancelled-before-lock');
    }
    const message = safeErrorMessage(outcome.error);
    log.info(`queue task failed: ${message}`);
    return endedEarly('failed', message);
  }
}

function cannotRun(status: NpcCheckStatus, reason: string): NpcAutoCycleResult {
  log.info(`Failed | Step: ${status} | Reason: ${reason}`);
  return endedEarly(status, reason);
}

function noteResult(state: WorkerState, result: NpcAutoCycleResult, reason: NpcVisitReason): void {
  // A result that does not mention observationRecorded counts as not recorded, and planNpcVisit
  // then treats the visit as failed, even one with status 'executed'.
  const { status, observationRecorded = false } = result;
  state.lastResult = result;
  state.previousVisit = { completedAt: Date.now(), status, reason, observationRecorded };
}
