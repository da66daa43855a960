/*
 * Closes one turn of a simulator cycle and stores what came of it. A run that took place goes to
 * settleRun, which either keeps the cycle for its next candidate or ends it with a decision; a
 * turn that ended without a run goes to endCycle. Where there is a turn to close, both ends meet
 * in finishCycle, which appends the record, clears preSend and publishes the result. The cycle
 * without the current candidate must be stored before settleRun is called, because its continuing
 * branch keeps the stored preSend and only adds lastRun.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { approvedSend, cycleDecision, endsTheCycle, withSimulatorRun } from '../decision/cycleRules.ts';
import { SIM_GATE_CODE, SIM_RUN_VERDICT, SIM_RUNS_PER_CYCLE } from '../decision/decisionCodes.ts';
import { toDryRunRecord } from '../decision/decisionRecords.ts';
import { bareRun } from '../decision/simulatorRunRecord.ts';
import { heroLog } from '../heroLog.ts';
import { FRESH_READ_CODE } from '../oases/discoveryCodes.ts';
import { HERO_MODE } from '../settings/heroSettingsTypes.ts';
import type { DecisionState } from '../state/decisionState.ts';
import { updateDecision } from '../state/decisionUpdate.ts';
import type { OasisDecision } from '../state/oasisDecision.ts';
import type { PreSendRecord, SimulationCandidate, SimulatorRunRecord } from '../state/simulatorCycle.ts';
import { cycleLogLine } from './decisionLog.ts';
import type { RaidTaskInputs } from './decisionTaskTypes.ts';
import { publishOasisSkipped } from './oasisActivity.ts';

/** A candidate whose turn it is; the cycle no longer holds it, and counts its run. */
export type CycleTurn = { cycle: PreSendRecord; candidate: SimulationCandidate; lastDecision: OasisDecision | null };

export const SIM_TASK_CODE = {
  PASSED: 'HERO_SIM_PASSED',
  NEXT_CANDIDATE: 'HERO_SIM_NEXT_CANDIDATE',
  CYCLE_ENDED: 'HERO_SIM_CYCLE_ENDED',
  VILLAGE_SWITCH_FAILED: 'HERO_SIM_VILLAGE_SWITCH_FAILED',
  STATE_UNREADABLE: FRESH_READ_CODE.STATE_UNREADABLE,
  STATE_WRITE_FAILED: FRESH_READ_CODE.STATE_WRITE_FAILED,
} as const;

/** Leaves the cycle to its next candidate, or ends it on this run. Answers the task's code. */
export function settleRun(inputs: RaidTaskInputs, turn: CycleTurn, run: SimulatorRunRecord): string {
  const { cycle, candidate } = turn;
  const hasPassed = run.verdict === SIM_RUN_VERDICT.PASS;
  const hasCandidates = cycle.candidates.length > 0;
  // The turn has already counted this run, so the comparison includes it: were the cap 3, the
  // third run would give 3 >= 3 and no fourth would follow.
  const isCapped = cycle.runsUsed >= SIM_RUNS_PER_CYCLE;
  const withRun = ({ simulatorRuns }: DecisionState) => ({ simulatorRuns: withSimulatorRun(simulatorRuns, run) });

  if (!hasPassed && hasCandidates && !isCapped && !endsTheCycle(run)) {
    const lastRun = { mapId: run.mapId, verdict: run.verdict, reasons: run.reasons };
    // The stored preSend is extended, not the one in the turn; if it is null by now it stays null,
    // so a cycle that is gone does not come back.
    const isStored = updateDecision(inputs.store, (state) => ({
      ...withRun(state),
      preSend: state.preSend ? { ...state.preSend, lastRun } : null,
    }));
    return isStored ? SIM_TASK_CODE.NEXT_CANDIDATE : SIM_TASK_CODE.STATE_WRITE_FAILED;
  }

  // The cap is named only when it kept candidates from their turn. With the cap reached and no
  // candidate left, the code is CYCLE_ENDED.
  const unpassedCode = hasCandidates && isCapped ? SIM_GATE_CODE.RUN_CAP : SIM_TASK_CODE.CYCLE_ENDED;
  const code = hasPassed ? SIM_TASK_CODE.PASSED : unpassedCode;
  // Outside live mode a pass is recorded but leaves no send. The null is written as well, so it
  // also clears a pendingSend from before.
  const pendingSend = hasPassed && inputs.mode === HERO_MODE.LIVE ? approvedSend(cycle, candidate, run) : null;
  const { decision, isStored } = finishCycle(inputs, turn, run, (state) => ({ ...withRun(state), pendingSend }));
  heroLog.info(cycleLogLine(decision, code));
  return isStored ? code : SIM_TASK_CODE.STATE_WRITE_FAILED;
}

/** Without a run; the candidate whose turn it was is rejected for that reason. Answers the task's code. */
export function endCycle(inputs: RaidTaskInputs, turn: CycleTurn | null, code: string): string {
  const at = toIso(inputs.now());
  // This write comes first and needs no turn, so the cycle is cleared and the stop noted even when
  // no candidate could be read. Without a turn, run is null and isFinished is true.
  const isCleared = updateDecision(inputs.store, { preSend: null, lastStop: { code, at, phase: 'simulator' } });
  const run = turn && bareRun({ at, cycleId: turn.cycle.cycleId, candidate: turn.candidate }, [code]);
  const isFinished = !run || finishCycle(inputs, turn, run, () => ({ pendingSend: null })).isStored;
  heroLog.info(`simulator cycle ended: ${code}`);
  return isCleared && isFinished ? code : SIM_TASK_CODE.STATE_WRITE_FAILED;
}

/**
 * Both writes are tried even if the first fails, and isStored is true only when both succeeded.
 * The caller's changes are spread first, so they cannot override lastDecision or the cleared
 * preSend.
 */
function finishCycle(
  { store, mode }: RaidTaskInputs,
  { cycle, candidate, lastDecision }: CycleTurn,
  run: SimulatorRunRecord,
  changes: (state: DecisionState) => Partial<DecisionState>,
): { decision: OasisDecision; isStored: boolean } {
  const decision = cycleDecision(lastDecision, { candidate, run, mode });
  // The first pass has left its record, and the send writes its own.
  const record = cycle.resimulated && run.verdict === SIM_RUN_VERDICT.PASS ? null : toDryRunRecord(decision);
  // The suffix sets a repeated cycle's record apart: an id "x" is stored as "x-resimulated". When
  // there is no record to write, the step counts as done.
  const isAppended =
    !record || store.appendRun({ ...record, id: record.id + (cycle.resimulated ? '-resimulated' : '') }).ok;
  const isWritten = updateDecision(store, (state) => ({ ...changes(state), lastDecision: decision, preSend: null }));
  publishOasisSkipped(decision, cycle.homeVillageId, { simStage: run.stage ?? null });
  return { decision, isStored: isAppended && isWritten };
}
