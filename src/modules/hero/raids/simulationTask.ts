/*
 * Takes the first candidate of the stored cycle through one simulator run and turns the result
 * into a task code. The candidate is taken off the cycle and the shortened cycle stored before the
 * page is touched, so a task that breaks off midway does not try the same candidate again. After
 * that, prepareRun checks the obstacles, charges a click and switches village; the run, the way
 * back to the resource view and the verdict follow. From then on the task ends through stop, when
 * there is no verdict, or through settleRun.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { localDayKey } from '../../../utils/localDay.ts';
import { isCandidate, isUsablePreSend } from '../decision/cycleRules.ts';
import { DECISION_CODE, SIM_DAY_CLICKS_NEEDED, SIM_GATE_CODE, SIM_RUN_VERDICT } from '../decision/decisionCodes.ts';
import { runOf } from '../decision/simulatorRunRecord.ts';
import { autoDodgeReason } from '../gate/autoDodgeWindow.ts';
import { LIVE_GATE_CODE } from '../gate/liveGate.ts';
import { heroLog } from '../heroLog.ts';
import type { HeroPageAdapter } from '../heroPage/heroPageAdapter.ts';
import { isTopBarAway } from '../heroPage/parsers/topBar.ts';
import { SPEND_UNIT, YIELD_CODES } from '../map/tileSource.ts';
import { readState } from '../oases/freshReadState.ts';
import { homeVillageOf, switchToHomeVillage } from '../oases/homeVillage.ts';
import { remainingBudget, withSpent } from '../oases/mapBudget.ts';
import { summarizeSimulatorEvidence } from '../simulator/evidenceSummary.ts';
import type { SimulationResult } from '../simulator/simulationTypes.ts';
import type { DecisionState } from '../state/decisionState.ts';
import { updateDecision } from '../state/decisionUpdate.ts';
import type { DiscoveryState } from '../state/discoveryState.ts';
import type { AnimalCounts } from '../state/oasesState.ts';
import { timeOf } from '../timing/isoTime.ts';
import { TASK_STOP } from '../timing/taskStop.ts';
import { placesText, simulatorRunLogLine } from './decisionLog.ts';
import type { RaidTaskInputs } from './decisionTaskTypes.ts';
import { type CycleTurn, endCycle, SIM_TASK_CODE, settleRun } from './simulationCycle.ts';

export type SimulationTaskInputs = RaidTaskInputs & {
  heroPage: Pick<HeroPageAdapter, 'readTopBarHint' | 'leaveToResourceView'>;
  /** In the simulator of the current village. */
  runSimulation: (animals: AnimalCounts) => Promise<SimulationResult>;
};

/**
 * leaveFailed is absent when the task ended before the simulator was used; otherwise it tells
 * whether the way back to the resource view failed.
 */
export type SimulationTaskResult = { code: string; leaveFailed?: boolean };

/** One run of the game's simulator, for the next candidate of the planned cycle. */
export async function runSimulatorCheckTask(inputs: SimulationTaskInputs): Promise<SimulationTaskResult> {
  const { store, heroPage, now } = inputs;
  const state = readState(store);
  if (!state) {
    heroLog.info(`simulator stopped: ${SIM_TASK_CODE.STATE_UNREADABLE}`);
    return { code: SIM_TASK_CODE.STATE_UNREADABLE };
  }
  const { preSend } = state.decisionState;
  const turn = nextTurn(state.decisionState);
  // nextTurn does not look at the cycle's age, so an expired cycle can still yield a turn. Its
  // candidate is then rejected on record; with a null turn only the stored cycle is cleared.
  if (!turn || !isUsablePreSend(preSend, now())) return { code: endCycle(inputs, turn, SIM_GATE_CODE.EXPIRED) };
  const { cycle, candidate } = turn;
  if (!updateDecision(store, { preSend: cycle })) return { code: SIM_TASK_CODE.STATE_WRITE_FAILED };

  const obstacle = await prepareRun(inputs, turn, state.discovery);
  if (obstacle) return { code: stop(obstacle) };

  const summary = summarizeSimulatorEvidence(await inputs.runSimulation(candidate.animals));
  // The page leaves the simulator before the result is judged, so a yield or a refusal also ends
  // on the resource view. A failure here does not void the run: it is settled as usual and the
  // flag goes along with the code.
  const leaveFailed = !(await heroPage.leaveToResourceView()).ok;
  if (leaveFailed) heroLog.info(`simulator: ${LIVE_GATE_CODE.LEAVE_FAILED} after the simulator`);
  const { reasonCode } = summary;
  // A yield says nothing about the candidate, so it must not reach runOf and become a verdict.
  if (reasonCode && YIELD_CODES.includes(reasonCode)) return { code: stop(reasonCode), leaveFailed };

  const run = runOf({ at: toIso(now()), cycleId: cycle.cycleId, candidate }, summary, inputs.oasisSettings);
  heroLog.info(simulatorRunLogLine(run, cycle.runsUsed));
  if (run.verdict === SIM_RUN_VERDICT.REFUSED) heroLog.info(`simulator ${placesText(run)} detail: ${run.detail}`);
  return { code: settleRun(inputs, turn, run), leaveFailed };

  /** Only a yield gives the candidate back; a click that was charged stays spent. */
  function stop(code: string): string {
    // The cycle ends for each code but YIELDED. One listed in YIELD_CODES is still answered as it
    // stands, even if endCycle could not store the ending; for the rest the answer is endCycle's,
    // which may be a write failure.
    if (code !== TASK_STOP.YIELDED) {
      const ending = endCycle(inputs, turn, code);
      return YIELD_CODES.includes(code) ? code : ending;
    }
    // This preSend was read before the turn was taken, so writing it back restores the candidate
    // and the run count together. If the write fails the yield is still answered, and the stored
    // cycle stays without the candidate.
    if (!updateDecision(store, { preSend: preSend ?? null })) {
      heroLog.info(`yielded simulator run not kept: ${SIM_TASK_CODE.STATE_WRITE_FAILED}`);
    }
    heroLog.info(`simulator stopped: ${code}`);
    return code;
  }
}

function nextTurn({ preSend, lastDecision }: DecisionState): CycleTurn | null {
  // A stored value that is not an array counts as an empty list, so damaged state does not throw
  // here.
  const [candidate, ...candidates] = Array.isArray(preSend?.candidates) ? preSend.candidates : [];
  if (!preSend || timeOf(preSend.cycleId) === null || !isCandidate(candidate)) return null;
  // Builds a new cycle and leaves the stored one as it was, which a yield relies on. Candidates A,
  // B, C with runsUsed 0 give candidate A and a cycle of B, C with runsUsed 1.
  return { cycle: { ...preSend, candidates, runsUsed: preSend.runsUsed + 1 }, candidate, lastDecision };
}

/** Charges the run and takes the page to the hero's home; answers what stands in the way. */
async function prepareRun(
  inputs: SimulationTaskInputs,
  { cycle: { homeVillageId } }: CycleTurn,
  discovery: DiscoveryState,
): Promise<string | null> {
  const { store, heroPage, villages, oasisSettings, autoDodge, shouldStop, now } = inputs;
  const dayKey = localDayKey(now());
  const { dayLeft } = remainingBudget(oasisSettings, discovery, dayKey, SPEND_UNIT.CLICK);

  // The checks that need no page come first, so a stop, a dodge window, an unknown home or a short
  // budget costs neither a page read nor a click.
  const obstacle = shouldStop() ?? autoDodgeReason(autoDodge(), oasisSettings, now());
  if (obstacle) return obstacle;
  if (!homeVillageOf(villages, homeVillageId)) return DECISION_CODE.HERO_HOME_UNRESOLVED;
  if (dayLeft < SIM_DAY_CLICKS_NEEDED) return SIM_GATE_CODE.BUDGET_DAY;
  if (isTopBarAway((await heroPage.readTopBarHint()).evidence)) return DECISION_CODE.HERO_AWAY_HINT;
  // Reading the top bar takes time, so the stop check is repeated before anything is charged.
  const stop = shouldStop();
  if (stop) return stop;
  // The click is charged before the switch: if this write fails the page stays where it is, and if
  // the switch fails the click remains spent.
  if (!store.writeDiscovery(withSpent(discovery, SPEND_UNIT.CLICK, dayKey)).ok) return SIM_TASK_CODE.STATE_WRITE_FAILED;
  return (await switchToHomeVillage({ ...inputs, homeVillageId })) ? null : SIM_TASK_CODE.VILLAGE_SWITCH_FAILED;
}
