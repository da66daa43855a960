import { isUnpressedClickError } from '../../../utils/hand/clickErrors.ts';
import { asFiniteNumber } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import { clickRefusal, refuseUnless, StepRefusal, stopReasonCode } from '../gate/stepRefusal.ts';
import { TASK_STOP } from '../timing/taskStop.ts';
import { type ProvenForm, proveShape } from './form/formProofs.ts';
import type { SimulatorPageAdapter } from './form/simulatorPageAdapter.ts';
import type { SideUnits, SimulationOptions, SimulatorClicks, SimulatorEvidence } from './simulationTypes.ts';
import { HERO_SIMULATOR_REASON as REASON } from './simulatorCodes.ts';
import { type SimulatorTiming, simulatorClearsSegmentMs } from './simulatorTiming.ts';

/** One run under way. Each of its steps goes through or throws its refusal; none is tried twice. */
export type SimulatorRun = Pick<SimulationOptions, 'shouldStop' | 'remainingMs'> & {
  adapter: SimulatorPageAdapter;
  timing: SimulatorTiming;
  expected: SideUnits;
  evidence: SimulatorEvidence;
};

export function checkStop({ shouldStop }: SimulatorRun): void {
  const stop = stopReasonCode(shouldStop);
  if (stop) throw new StepRefusal(stop);
}

export async function readForm({ adapter }: SimulatorRun): Promise<ProvenForm> {
  return proveShape(await adapter.readSimulatorForm());
}

/** The flag stays set whenever the page may have received the press. */
export async function press(
  { evidence: { actions } }: SimulatorRun,
  flag: keyof SimulatorClicks,
  click: () => Promise<unknown>,
  failure: string,
): Promise<void> {
  try {
    actions[flag] = (await click()) !== false;
  } catch (error) {
    actions[flag] = !isUnpressedClickError(error);
    throw clickRefusal(error, REASON, failure);
  }
  refuseUnless(actions[flag], failure);
}

export async function retype(run: SimulatorRun, type: () => Promise<boolean>, failure: string): Promise<void> {
  checkStop(run);
  const isTyped = await type().catch((error) => Promise.reject(clickRefusal(error, REASON, failure)));
  refuseUnless(isTyped, failure);
}

/** Null when the hold is over, or nobody can tell. */
export function lockLeftMs({ remainingMs }: Pick<SimulatorRun, 'remainingMs'>): number | null {
  const leftMs = asFiniteNumber(readOr(remainingMs, null));
  return leftMs !== null && leftMs >= 0 ? leftMs : null;
}

/** The clears begin only while the hold has time for all of them, and for all that follows. */
export function proveClearsBudget(run: SimulatorRun, clears: number): void {
  if (clears === 0) return;
  const leftMs = lockLeftMs(run);
  const needMs = simulatorClearsSegmentMs(run.timing, clears);
  run.evidence.lock = { leftMs, needMs };
  refuseUnless(leftMs !== null, TASK_STOP.SESSION_CAP);
  refuseUnless(leftMs >= needMs, REASON.ATTACKER_TOO_MANY);
}
