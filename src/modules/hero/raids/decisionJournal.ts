/*
 * Stores what a decision task comes to, logs it and shapes the task's result. There are three
 * ends: `recordDecision` for a final decision, `planSimulatorCheck` for one that waits for the
 * simulator, and `stopDecision` for a task that broke off. The first two write through
 * `storeDecision`, which also replaces the follow-up work of earlier decisions, so an old plan
 * doesn't outlive a new decision.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { DECISION_STAGE, SIM_GATE_CODE } from '../decision/decisionCodes.ts';
import { decisionStateAfter, toDryRunRecord } from '../decision/decisionRecords.ts';
import { evaluateLiveGate } from '../gate/liveGate.ts';
import { heroLog } from '../heroLog.ts';
import type { FreshReadState } from '../oases/freshReadState.ts';
import type { DecisionState } from '../state/decisionState.ts';
import { updateDecision } from '../state/decisionUpdate.ts';
import type { OasisDecision } from '../state/oasisDecision.ts';
import type { PreSendRecord } from '../state/simulatorCycle.ts';
import { decisionLogLine, plannedCycleLogLine } from './decisionLog.ts';
import { DECISION_TASK_CODE, type DecisionTaskInputs, type DecisionTaskResult } from './decisionTaskTypes.ts';

/** What this task has learned of the hero; it is stored with whatever the task comes to. */
export type HeroNews = { entries: Pick<DecisionState, 'home' | 'heroRead' | 'heroInputs'>; pageProven: boolean };

export function recordDecision(
  inputs: DecisionTaskInputs,
  { runs }: FreshReadState,
  news: HeroNews,
  decided: OasisDecision,
): DecisionTaskResult {
  const { store, live, now } = inputs;
  const lock = { remainingMs: live.sendStartBudgetMs, timings: live.timings };
  const liveGate = evaluateLiveGate({ ...live.gateInput(), ...lock, runs, now: now(), decision: decided });
  const decision = { ...decided, liveGate };
  const record = toDryRunRecord(decision);
  // A decision without a run record counts as appended. If the append fails, the decision is
  // stored all the same, but the task reports a failed write.
  const isAppended = !record || store.appendRun(record).ok;
  const isStored = storeDecision(inputs, news, decision, null);
  heroLog.info(decisionLogLine(decision));
  return { code: codeAfter(decision, isAppended && isStored), decision, pageProven: news.pageProven };
}

/** The cycle gets its run record once its runs are over. */
export function planSimulatorCheck(
  inputs: DecisionTaskInputs,
  news: HeroNews,
  decided: OasisDecision,
  preSend: PreSendRecord,
): DecisionTaskResult {
  // The verdict stays as it was. The added blocker marks that the simulator hasn't approved the
  // raid yet. Both are copies, so `decided` is unchanged.
  const liveBlockers = [...decided.liveBlockers, SIM_GATE_CODE.NOT_APPROVED];
  const decision = { ...decided, stage: DECISION_STAGE.SIMULATING, liveBlockers };
  const isStored = storeDecision(inputs, news, decision, preSend);
  heroLog.info(plannedCycleLogLine(decision, preSend.candidates));
  const { pageProven } = news;
  // The plan is handed on only if it is on disk. Otherwise a caller would hold a cycle that the
  // store doesn't know.
  return { code: codeAfter(decision, isStored), decision, pageProven, preSend: isStored ? preSend : null };
}

/** A read of the hero is kept, so that the retry after a yield need not open his page again. */
export function stopDecision(
  { store, mode, now }: DecisionTaskInputs,
  { code, phase }: { code: string; phase: string },
  news?: HeroNews,
): DecisionTaskResult {
  // News that doesn't come from a page read in this task is left out: spreading false or undefined
  // adds nothing, and the update then holds `lastStop` alone.
  updateDecision(store, { ...(news?.pageProven && news.entries), lastStop: { code, at: toIso(now()), phase } });
  heroLog.info(`${mode} decision stopped: ${code} | phase ${phase}`);
  return { code, phase, decision: null };
}

function storeDecision(
  { store }: DecisionTaskInputs,
  { entries }: HeroNews,
  decision: OasisDecision,
  preSend: PreSendRecord | null,
): boolean {
  // Both pending entries are cleared with each stored decision, and `preSend` becomes the new plan
  // or null.
  const followUps = { pendingSend: null, preSend, pendingSimulation: null };
  // The order matters: news of the hero overrides what the decision left in place, and the
  // follow-ups override both. A key that is absent from `entries` keeps its stored value.
  return updateDecision(store, (state) => ({ ...decisionStateAfter(state, decision), ...entries, ...followUps }));
}

function codeAfter({ mode }: OasisDecision, isStored: boolean): string {
  if (isStored) return DECISION_TASK_CODE.DONE;
  heroLog.info(`${mode} decision not stored: ${DECISION_TASK_CODE.STATE_WRITE_FAILED}`);
  return DECISION_TASK_CODE.STATE_WRITE_FAILED;
}
