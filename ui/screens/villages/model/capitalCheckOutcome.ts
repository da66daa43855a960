/*
 * Turns the loosely typed answer to a capital check into one of two outcomes, and an outcome into
 * a sentence for the owner. Normalizing comes first, so that describing can rely on a capital id
 * after a success and on a reason after a failure.
 */
import type { ControlCommandResult } from '../../../../src/control/commandDispatcher.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { fieldsOf, filledText } from '../../../parts/fields.ts';
import { describeDodgeReserved } from '../../../shell/refusals.ts';
import { describeVillagesReason } from './reasons.ts';

export type CapitalCheckOutcome =
  | { ok: true; capitalId: string; previousCapitalId: string | null; changed: boolean }
  | { ok: false; reason: string; retryAtMs: unknown };

const REASON_KEYS: Readonly<Record<string, TextKey>> = {
  'bot-not-ready': 'villages.capitalCheck.reason.botNotReady',
  'command-in-progress': 'villages.capitalCheck.reason.alreadyRunning',
};

export function normalizeCapitalCheckResponse(answer: ControlCommandResult<unknown>): CapitalCheckOutcome {
  const { ok, reason, retryAtMs, changed, ...result } = fieldsOf(answer.result);
  const capitalId = filledText(result.capitalId);
  // All three must hold. An answer that claims success but names no capital is treated as a
  // failure.
  if (answer.success && ok === true && capitalId) {
    return { ok, capitalId, previousCapitalId: filledText(result.previousCapitalId), changed: changed === true };
  }
  // The reason inside the result goes first, then the refusal of the command itself. A successful
  // command with neither a usable result nor a reason gives 'unknown'.
  return { ok: false, reason: filledText(reason) ?? (answer.success ? 'unknown' : answer.reason), retryAtMs };
}

export function describeCapitalCheckOutcome(
  outcome: CapitalCheckOutcome,
  villages: readonly { id: string; name: string }[],
): string {
  if (outcome.ok) {
    // A village that is not in the list is named by its id.
    const nameOf = (villageId: string) => villages.find(({ id }) => id === villageId)?.name ?? villageId;
    const { capitalId, previousCapitalId, changed } = outcome;
    const name = nameOf(capitalId);
    if (!changed) return translate('villages.capitalCheck.confirmed', { name });
    const oldName = previousCapitalId ? nameOf(previousCapitalId) : translate('villages.capitalCheck.na');
    return translate('villages.capitalCheck.changed', { name, oldName });
  }
  const { reason, retryAtMs } = outcome;
  if (reason === 'dodge-reserved') return describeDodgeReserved(retryAtMs);
  // The own-property test keeps a reason such as 'toString' from finding something the object
  // inherits.
  const key = Object.hasOwn(REASON_KEYS, reason) && REASON_KEYS[reason];
  return translate('villages.capitalCheck.failed', { reason: key ? translate(key) : describeVillagesReason(reason) });
}
