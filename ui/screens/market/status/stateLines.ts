/*
 * Puts the state of the market, the result of a cycle, a journal problem and the answer to Run now
 * into words. Values from typed status are matched directly, while a cycle result is unknown data
 * and is read field by field with fallbacks. describeCycleResult serves both the status card and a
 * successful Run now, so a change to it shows in both places.
 */
import type { MarketStatus } from '../../../../src/modules/market/marketStatusTypes.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { findCodeText } from '../../../parts/codeText.ts';
import type { RunnerAnswer } from '../../../parts/commandRunner.ts';
import { fieldsOf, filledText } from '../../../parts/fields.ts';
import { formatClock, formatClockCountdown, NOTHING } from '../../../parts/format.ts';
import { describeCommandFailure } from '../../../shell/refusals.ts';

export type Circumstances = { nowMs: number; inspectionActive: boolean; botState: string | null };
export type RunNowLine = { tone: 'success' | 'error'; text: string };

type RunNowAnswer = RunnerAnswer<{ success: true; result: unknown } | { success: false; reason: string }>;

/**
 * The keys are plain strings, so the compiler won't report a reason that is missing here;
 * describeRunNowOutcome then falls back to the general command failure text.
 */
const RUN_NOW_REFUSAL_KEYS: Readonly<Record<string, TextKey>> = {
  'market-disabled': 'market.runNow.refusal.disabled',
  'market-execution-not-allowed': 'market.runNow.refusal.notAllowed',
  'already-running': 'market.runNow.refusal.alreadyRunning',
  'cycle-failed': 'market.runNow.refusal.cycleFailed',
  'no-active-page': 'market.runNow.refusal.noPage',
  'inspection-mode-active': 'market.runNow.refusal.inspection',
  'command-in-progress': 'market.runNow.refusal.busy',
};

export function describeMarketState(
  { state, breakUntilMs, nextCycleAtMs }: Pick<MarketStatus, 'state' | 'breakUntilMs' | 'nextCycleAtMs'>,
  { nowMs, inspectionActive, botState }: Circumstances,
): string {
  if (state === 'running' || state === 'off') return translate(`market.state.${state}`);
  if (state === 'not-allowed') return describeExecution(false, inspectionActive);
  // A long break counts towards its own end, every other state left at this point towards the next
  // cycle.
  const at = state === 'long-break' ? breakUntilMs : nextCycleAtMs;
  if (at !== null) {
    const values = { countdown: formatClockCountdown(at, nowMs), time: formatClock(at, nowMs) };
    return translate(state === 'long-break' ? 'market.state.longBreak' : 'market.state.nextCheck', values);
  }
  // Reached only without a time. An idle market with a stopped bot says so; an unknown bot state,
  // being null, gives the placeholder instead.
  return state === 'idle' && botState && botState !== 'running' ? translate('market.state.botStopped') : NOTHING;
}

export function describeExecution(isAllowed: boolean, inspectionActive: boolean): string {
  if (isAllowed) return translate('market.status.executionAllowed');
  return translate(inspectionActive ? 'market.status.notAllowed.inspection' : 'market.status.notAllowed.other');
}

/** A command's result comes without a promised shape. */
export function describeCycleResult(result: unknown): string {
  const fields = fieldsOf(result);
  const status = filledText(fields.status);
  if (!status) return NOTHING;
  // The key is meant for the two statuses with counts. Any other status returns in the next step
  // with its own text, or with the raw status if no text is found.
  const key = status === 'read-budget-exhausted' ? 'market.result.readBudget' : 'market.result.decided';
  if (status !== 'decided' && status !== 'read-budget-exhausted')
    return findCodeText('market.result.', status) ?? status;
  const names = ['plans', 'skips', 'sent', 'unverified', 'refused'];
  // A missing or non-numeric count becomes 0: plans 2, skips 1 and sent 1 give 0 for unverified
  // and refused.
  const counts = Object.fromEntries(names.map((name) => [name, Number(fields[name]) || 0]));
  const text = translate(key, counts);
  // Sent, unverified and refused counts are added for a live cycle only.
  return fields.mode === 'live' ? `${text}; ${translate('market.result.live', counts)}` : text;
}

/** Before a world is selected there is no journal, and nothing is wrong. */
export function describeJournalProblem({
  ok,
  error,
}: Pick<MarketStatus['journal'], 'ok' | 'error'>): { tone: 'empty' | 'error'; text: string } | null {
  if (ok) return null;
  return error === 'market-journal-world-not-selected'
    ? { tone: 'empty', text: translate('dataHub.empty.noWorld') }
    : { tone: 'error', text: translate('market.journal.unreadable') };
}

export function describeRunNowOutcome(answer: RunNowAnswer): RunNowLine {
  // An answer that was not accepted has no outcome, so it is reshaped into a failed one; from here
  // on both kinds are told by their reason.
  const outcome = answer.accepted ? answer.outcome : { ...answer, success: false as const };
  if (outcome.success) {
    return { tone: 'success', text: translate('market.runNow.done', { result: describeCycleResult(outcome.result) }) };
  }
  const key = RUN_NOW_REFUSAL_KEYS[outcome.reason];
  return { tone: 'error', text: key ? translate(key) : describeCommandFailure(outcome) };
}
