/*
 * Runs one simulation from start to end: it checks the options, has the form prepared, presses
 * Simulate once, and reads the result with the hero and the form as they then stand. One evidence
 * object is shared by all steps and filled as they go, so a refused run still tells how far it
 * came. Steps stop the run by throwing, and a single catch turns every such error into a refused
 * result. The order is binding: the time left is checked right before the press, since the run
 * isn't stopped after it.
 */
import { isFormChanged } from '../../../game/forms.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { isUnpressedClickError } from '../../../utils/hand/clickErrors.ts';
import { clickRefusal, refuseUnless, StepRefusal } from '../gate/stepRefusal.ts';
import { heroLog } from '../heroLog.ts';
import { TASK_STOP } from '../timing/taskStop.ts';
import { expectedDefenderOf, NATURE_TRIBE } from './form/formProofs.ts';
import { createSimulatorPageAdapter } from './form/simulatorPageAdapter.ts';
import { prepareFight } from './prepareFight.ts';
import type { SimulatorResultParse, SimulatorResultReason } from './result/resultReading.ts';
import { parseSimulatorResultEvidence } from './result/simulatorResult.ts';
import type { SimulationOptions, SimulationResult, SimulatorEvidence } from './simulationTypes.ts';
import { HERO_SIMULATOR_REASON as REASON, SIMULATOR_STAGE as STAGE } from './simulatorCodes.ts';
import { contextOf, emptySimulatorEvidence, heroInputsOf, pageErrorOf, simulatorHeroOf } from './simulatorEvidence.ts';
import { lockLeftMs, type SimulatorRun } from './simulatorSteps.ts';
import { normalizeSimulatorTiming, simulatorFinalSegmentMs } from './simulatorTiming.ts';

/**
 * Asks the game's combat simulator how the hero alone would fare on a raid against these animals. Never throws, and
 * leaves the page where it ended. Whoever calls it holds the page, in the hero's home village.
 */
export async function runOasisSimulation(page: GamePage, options: SimulationOptions): Promise<SimulationResult> {
  // Created outside simulate so that the catch below, and refused, can still use what was recorded
  // before an error.
  const evidence = emptySimulatorEvidence();
  // A StepRefusal carries its own reason code. Anything else is unexpected and becomes PAGE_ERROR,
  // with only a filtered name and code kept from it.
  const result = await simulate().catch((error) => {
    if (error instanceof StepRefusal) return refused(error.reasonCode);
    evidence.pageError = pageErrorOf(error);
    return refused(REASON.PAGE_ERROR);
  });
  heroLog.info(`simulator ${result.ok ? 'ok' : `refused: ${result.reasonCode}`}`);
  return result;

  async function simulate(): Promise<SimulationResult> {
    // startRun throws on bad options, so it has to be called inside simulate, where the throw
    // becomes a rejection that the catch handles.
    const run = startRun(page, options, evidence);
    await prepareFight(run);
    await pressSimulate(run);
    const { ok, reason, result: reading } = await readResult(run);
    // Two reasons are given: the general code of the run, and the parser's own reason as the
    // refusal.
    if (!ok) return refused(REASON.RESULT_REFUSED, reason);
    // A tribe that couldn't be read is null and is refused here too, even though the parser lets
    // it pass as an unknown field.
    refuseUnless(reading.defenderTribe === NATURE_TRIBE, REASON.DEFENDER_NOT_NATURE);
    return { ok, reasonCode: null, stage: null, reading, refusal: null, evidence };
  }

  function refused(reasonCode: string, refusal: SimulatorResultReason | null = null): SimulationResult {
    // Past the INPUT stage, notes how much of the hold was left when the run ended. A refusal of
    // the options comes before that, so leftMs stays null there.
    if (evidence.stage !== STAGE.INPUT) evidence.lock.leftMs = lockLeftMs(options);
    return { ok: false, reasonCode, stage: evidence.stage, reading: null, refusal, evidence };
  }
}

/**
 * Proves the animals and the timings before the adapter exists, so bad options end the run without
 * touching the page.
 */
function startRun(page: GamePage, options: SimulationOptions, evidence: SimulatorEvidence): SimulatorRun {
  const { animals, timings, openRallyPoint, shouldStop, remainingMs } = options;
  const expected = expectedDefenderOf(animals);
  refuseUnless(expected, REASON.ANIMALS_INVALID);
  const { timing } = normalizeSimulatorTiming(timings);
  refuseUnless(timing, REASON.TIMING_INVALID);
  const adapter = createSimulatorPageAdapter(page, { timings: timing, openRallyPoint });
  return { adapter, timing, expected, evidence, shouldStop, remainingMs };
}

/** Only when the hold has time to read the result too: after the press nothing stops the run. */
async function pressSimulate(run: SimulatorRun): Promise<void> {
  const { adapter, timing, evidence } = run;
  evidence.stage = STAGE.LOCK_CAP;
  // An unknown or spent hold counts as 0 ms. With 9000 ms needed for the final segment, 9000 left
  // goes on and 8999 is refused.
  refuseUnless((lockLeftMs(run) ?? 0) >= simulatorFinalSegmentMs(timing), TASK_STOP.SESSION_CAP);

  evidence.stage = STAGE.SIMULATE;
  // Counted before the click, so that an error which leaves the outcome open still reports a
  // press. It goes back to 0 only when the error shows that the button wasn't pressed.
  evidence.actions.simulateClicks = 1;
  await adapter.clickSimulateOnce().catch((error) => {
    const isChanged = isFormChanged(error);
    if (isChanged || isUnpressedClickError(error)) evidence.actions.simulateClicks = 0;
    // Whoever types into the form goes first, like anybody who waits for the page.
    if (isChanged) throw new StepRefusal(TASK_STOP.YIELDED);
    throw clickRefusal(error, REASON, REASON.SIMULATE_CLICK_FAILED);
  });
  // Reached only after a click without error, so this refusal leaves simulateClicks at 1.
  refuseUnless(await adapter.waitForResult(), REASON.RESULT_NOT_REACHED);
}

async function readResult({ adapter, evidence }: SimulatorRun): Promise<SimulatorResultParse> {
  evidence.stage = STAGE.RESULT;
  // The result is read first, as the run depends on it; a failure here isn't caught and ends the
  // run. The reads of the form and the hero below only add evidence, so their failures become null
  // and the parsed result is kept.
  const parse = parseSimulatorResultEvidence(await adapter.readResultEvidence());
  evidence.form.afterSimulate = await adapter.readSimulatorForm().catch(() => null);
  const content = evidence.form.afterSimulate?.content ?? null;
  evidence.simulatorHeroInputs = content && heroInputsOf(content);
  evidence.simulatorContext = content && contextOf(content);
  evidence.simulatorHero = simulatorHeroOf(await adapter.readHeroEvidence().catch(() => null));
  // Holds the reasons for unread fields of an accepted result, and null when the result was
  // refused.
  evidence.unknown = parse.unknown;
  return parse;
}
