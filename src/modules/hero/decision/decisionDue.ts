/*
 * Tells whether a new decision is worth making now, and if not, why. The daily cap is asked first,
 * then whether any oasis has known animals, and last the pause, so the code names the first
 * obstacle in that order.
 */
import { isRecord } from '../../../utils/readers.ts';
import type { OasesState } from '../state/oasesState.ts';
import { DECISION_CODE } from './decisionCodes.ts';
import { oasisEntries } from './oasisEvaluation.ts';

export type DecisionDue = { due: true; code: null } | { due: false; code: string };

export function isDecisionDue(input: {
  lastDecisionMs: number | null;
  now: number;
  /** The pause between two decisions. */
  intervalMs: number;
  wouldSendsToday: number;
  maxSendsPerDay: number;
  oases: OasesState['oases'];
}): DecisionDue {
  const { lastDecisionMs, now, intervalMs, wouldSendsToday, maxSendsPerDay, oases } = input;
  if (wouldSendsToday >= maxSendsPerDay) return { due: false, code: DECISION_CODE.HERO_DAILY_CAP };
  if (!hasKnownAnimals(oases)) return { due: false, code: DECISION_CODE.OASIS_NONE_ELIGIBLE };
  // Without an earlier decision there is no pause to wait for. A pause of 10 minutes is over at
  // exactly 10 minutes.
  const isTooSoon = lastDecisionMs !== null && now - lastDecisionMs < intervalMs;
  return isTooSoon ? { due: false, code: DECISION_CODE.DECISION_NOT_DUE } : { due: true, code: null };
}

export function hasKnownAnimals(oases: OasesState['oases']): boolean {
  return oasisEntries(oases).some(({ animals }) => isRecord(animals));
}
