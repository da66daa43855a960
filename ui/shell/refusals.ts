import type { TextKey } from '../i18n/dictionaries.ts';
import { translate } from '../i18n/translate.ts';
import { findCodeText } from '../parts/codeText.ts';
import { findDualProblemKey } from '../parts/dualProblems.ts';
import { fieldsOf } from '../parts/fields.ts';
import { formatTimeOfDay } from '../parts/format.ts';

/** Why the state that a workspace shares was not changed. */
export const SHARED_STATE_REFUSAL_KEYS = {
  'shared-operational-state-conflict': 'command.refusal.sharedConflict',
  'shared-operational-state-not-permitted': 'command.refusal.sharedNotPermitted',
  'shared-operational-state-unreachable': 'command.refusal.sharedUnreachable',
  'shared-operational-state-unavailable': 'command.refusal.sharedUnavailable',
  'shared-operational-state-failed': 'command.refusal.sharedFailed',
  'shared-state-pending': 'command.refusal.sharedPending',
} as const satisfies Record<string, TextKey>;

/** Refusal codes of the back end that have a text of their own. */
const COMMAND_REFUSAL_MESSAGE_KEYS: Readonly<Record<string, TextKey>> = Object.freeze({
  'bot-not-ready': 'command.refusal.botNotReady',
  'gameplay-blocked-executor-not-held': 'command.refusal.executorNotHeld',
  'gameplay-blocked-storage-not-ready': 'command.refusal.notReady',
  'gameplay-blocked-app-not-ready': 'command.refusal.notReady',
  ...SHARED_STATE_REFUSAL_KEYS,
  'shared-operational-state-inactive': 'command.refusal.sharedFailed',
  'shared-operational-state-input-invalid': 'command.refusal.sharedFailed',
  'shared-operational-state-local-apply-refused': 'command.refusal.sharedFailed',
  'shared-operational-state-module-unsupported': 'command.refusal.moduleUnsupported',
});

export const INSPECTION_MODE_REFUSAL_CODE = 'inspection-mode-active';
export const STORAGE_PERSISTENCE_REFUSAL_CODE_PREFIX = 'storage-persistence-blocked-';

export function commandRefusalMessageKey(reason: unknown): TextKey | null {
  if (typeof reason !== 'string' || !Object.hasOwn(COMMAND_REFUSAL_MESSAGE_KEYS, reason)) return null;
  return COMMAND_REFUSAL_MESSAGE_KEYS[reason] ?? null;
}

/** A command that did not succeed, in one line for the owner. */
export function describeCommandFailure(outcome: { reason?: unknown; retryAtMs?: unknown } | null): string {
  const reason = outcome?.reason || 'unknown-error';
  if (reason === 'dodge-reserved') return describeDodgeReserved(outcome?.retryAtMs);
  const key = commandRefusalMessageKey(reason);
  return key ? translate(key) : frameFailure(String(reason));
}

/** Says in any case that it was a command that failed. */
export function frameFailure(reason: string): string {
  return translate('common.commandFailed', { reason: findRefusalText(reason) ?? reason });
}

/** Null for a code that nobody has words for. */
export function findRefusalText(reason: string): string | null {
  if (isInspectionModeRefusal({ reason })) return translate('inspection.readOnlyNotice');
  if (isStoragePersistenceRefusal({ reason })) return translate('storage.blocked.persistence');
  // Behind a colon the control plane says why, and that is what the owner can do something about.
  const [code = '', detail = ''] = reason.split(':');
  const key = findDualProblemKey(detail) ?? commandRefusalMessageKey(code);
  return key ? translate(key) : findCodeText('reason.', code);
}

export function describeDodgeReserved(retryAtMs: unknown): string {
  return typeof retryAtMs === 'number' && Number.isFinite(retryAtMs)
    ? translate('common.dodgeReserved', { time: formatTimeOfDay(retryAtMs) })
    : translate('common.dodgeReservedNoTime');
}

/** The back end's word counts, never what the page last saw of it. */
export function isInspectionModeRefusal(result: unknown): boolean {
  return refusalCodesOf(result).includes(INSPECTION_MODE_REFUSAL_CODE);
}

export function isStoragePersistenceRefusal(result: unknown): boolean {
  return refusalCodesOf(result).some(
    (code) => typeof code === 'string' && code.startsWith(STORAGE_PERSISTENCE_REFUSAL_CODE_PREFIX),
  );
}

/** Everywhere that answers carry a refusal code. */
function refusalCodesOf(result: unknown): unknown[] {
  const { reason, code, error, blocker, blockers } = fieldsOf(result);
  const listed: unknown[] = Array.isArray(blockers) ? blockers : [];
  return [reason, code, error, ...[error, blocker, ...listed].map((one) => fieldsOf(one).code)];
}
