import { isClickDeadlineError, isClickPointNotOnTargetError } from '../../../utils/hand/clickErrors.ts';
import { readOr } from '../../../utils/readOr.ts';
import { CODE_PATTERN } from './liveGate.ts';

export type ClickReasons = { CLICK_DEADLINE: string; CLICK_POINT_NOT_ON_TARGET: string };

const STOP_REQUESTED = 'STOP_REQUESTED';

/** Ends a way through the game's forms at its first doubt; whoever began the way catches it. */
export class StepRefusal extends Error {
  override name = 'StepRefusal';
  readonly reasonCode: string;

  constructor(reasonCode: string) {
    super(reasonCode);
    this.reasonCode = reasonCode;
  }
}

export function refuseUnless(holds: unknown, reasonCode: string): asserts holds {
  if (!holds) throw new StepRefusal(reasonCode);
}

/** A stop check that fails says stop. */
export function stopReasonCode(shouldStop: () => string | null): string | null {
  const stop = readOr(shouldStop, STOP_REQUESTED);
  if (!stop) return null;
  return CODE_PATTERN.test(stop) ? stop : STOP_REQUESTED;
}

/** What a failed click or entry comes to: the hand's own two refusals are told apart, all else is the step's. */
export function clickRefusal(error: unknown, reasons: ClickReasons, stepCode: string): StepRefusal {
  if (isClickDeadlineError(error)) return new StepRefusal(reasons.CLICK_DEADLINE);
  return new StepRefusal(isClickPointNotOnTargetError(error) ? reasons.CLICK_POINT_NOT_ON_TARGET : stepCode);
}
