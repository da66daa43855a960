/*
 * Gives the store its two ways of saying no, which share one table of codes and an optional record
 * of details. `storeBlocker` makes the plain record that an operation returns when it refuses a
 * request. `BotBuildTaskStoreError` is thrown when a file or scope can't be used, either through
 * `demandOfFile` or by a caller that throws what `scopeMismatch` returns.
 */
import { CodedError } from '../../../utils/errors.ts';
import type { ReasonDetails } from '../tasks/reasonLike.ts';
import type { BuildScope } from '../tasks/taskEnvelope.ts';

/**
 * `as const` keeps each value a literal type, from which `StoreErrorCode` is derived. Callers
 * branch on these codes: `queueSettings.ts` replaces a settings file after `MALFORMED_JSON` or
 * `QUEUE_SETTINGS_INVALID` but not after `SCOPE_MISMATCH`, so the code a check picks changes what
 * happens next.
 */
export const BOT_BUILD_TASK_STORE_ERROR_CODE = {
  TASKS_ROOT_REQUIRED: 'bot-build-task-store-tasks-root-required',
  TASKS_ROOT_INVALID: 'bot-build-task-store-tasks-root-invalid',
  SERVER_HOST_REQUIRED: 'bot-build-task-store-server-host-required',
  VILLAGE_ID_REQUIRED: 'bot-build-task-store-village-id-required',
  MALFORMED_JSON: 'bot-build-task-store-malformed-json',
  INVALID_ENVELOPE: 'bot-build-task-store-invalid-envelope',
  INVALID_TASK: 'bot-build-task-store-invalid-task',
  INVALID_TASK_META: 'bot-build-task-store-invalid-task-meta',
  SCOPE_MISMATCH: 'bot-build-task-store-scope-mismatch',
  APPROVAL_RECORD_INVALID: 'bot-build-task-store-approval-record-invalid',
  APPROVAL_NOT_APPROVED: 'bot-build-task-store-approval-not-approved',
  APPROVAL_SCOPE_MISMATCH: 'bot-build-task-store-approval-scope-mismatch',
  REVIEWED_PROPOSAL_BINDING_MISSING: 'bot-build-task-store-reviewed-proposal-binding-missing',
  MATERIALIZED_PLAN_INVALID: 'bot-build-task-store-materialized-plan-invalid',
  MATERIALIZED_PLAN_BLOCKED: 'bot-build-task-store-materialized-plan-blocked',
  APPROVAL_EVENT_ID_REQUIRED: 'bot-build-task-store-approval-event-id-required',
  DUPLICATE_TASK_ID: 'bot-build-task-store-duplicate-task-id',
  CONFLICTING_REIMPORT: 'bot-build-task-store-conflicting-reimport',
  CONCURRENT_MODIFICATION: 'bot-build-task-store-concurrent-modification',
  TASK_NOT_FOUND: 'bot-build-task-store-task-not-found',
  ATTEMPT_INVALID: 'bot-build-task-store-attempt-invalid',
  TRANSITION_FAILED: 'bot-build-task-store-transition-failed',
  LOCK_HELD: 'bot-build-task-store-lock-held',
  LOCK_FILE_INVALID: 'bot-build-task-store-lock-file-invalid',
  ATTEMPT_NOT_FOUND: 'bot-build-task-store-attempt-not-found',
  OUTCOME_INVALID: 'bot-build-task-store-outcome-invalid',
  ATTEMPT_PHASE_INVALID: 'bot-build-task-store-attempt-phase-invalid',
  RECOVERY_FAILED: 'bot-build-task-store-recovery-failed',
  INVALID_IMPORT_ENTRY: 'bot-build-task-store-invalid-import-entry',
  RECONCILIATION_COMPLETION_FAILED: 'bot-build-task-store-reconciliation-completion-failed',
  TASK_NOT_REMOVABLE: 'bot-build-task-store-task-not-removable',
  QUEUE_NOT_INITIALIZED: 'bot-build-task-store-queue-not-initialized',
  FORCE_DELETE_NOT_ALLOWED: 'bot-build-task-store-force-delete-not-allowed',
  SLOT_ALREADY_RESERVED: 'bot-build-task-store-slot-already-reserved',
  TASK_NOT_HELD: 'bot-build-task-store-task-not-held',
  RESUMED_AT_INVALID: 'bot-build-task-store-resumed-at-invalid',
  QUEUE_SETTINGS_INVALID: 'bot-build-task-store-queue-settings-invalid',
  ORDER_MODE_INVALID: 'bot-build-task-store-order-mode-invalid',
  UPDATED_AT_INVALID: 'bot-build-task-store-updated-at-invalid',
  GOLD_MARK_INVALID: 'bot-build-task-store-gold-mark-invalid',
  TASK_TERMINAL: 'bot-build-task-store-task-terminal',
} as const;

/**
 * The union of the table's values, not of its keys. A new entry in the table joins it without a
 * change here.
 */
export type StoreErrorCode = (typeof BOT_BUILD_TASK_STORE_ERROR_CODE)[keyof typeof BOT_BUILD_TASK_STORE_ERROR_CODE];

/** Why the store refused a request. Refusals are answered; only what makes a village's files unusable is thrown. */
export type StoreBlocker = { readonly code: StoreErrorCode; readonly details: ReasonDetails | null };

/** No scope or root, a lock that can't be had, a file that is damaged, foreign or changed by somebody else. */
export class BotBuildTaskStoreError extends CodedError {
  override name = 'BotBuildTaskStoreError';
  /**
   * `declare` narrows the inherited type without creating a field. A real field declaration here
   * could be initialised to undefined after `super` returns and wipe out the code.
   */
  declare readonly code: StoreErrorCode;
  readonly details: ReasonDetails | null;

  /**
   * `details` defaults to null, so a reader finds null and not undefined when there is nothing to
   * add.
   */
  constructor(code: StoreErrorCode, message: string, details: ReasonDetails | null = null) {
    super(code, message);
    this.details = details;
  }
}

/**
 * Builds a value and throws nothing; the caller puts it into its own result as `blocker`.
 */
export function storeBlocker(code: StoreErrorCode, details: ReasonDetails | null = null): StoreBlocker {
  return { code, details };
}

/** The first demand that does not hold ends the check of a file. */
export function demandOfFile(
  holds: boolean,
  code: StoreErrorCode,
  message: string,
  details: ReasonDetails | null = null,
): asserts holds {
  // Callers build `message` before the call, even when the demand holds, so making it must not
  // fail on odd file content. After a return, the compiler takes the condition as true.
  if (!holds) throw new BotBuildTaskStoreError(code, message, details);
}

/** A file is a village's only when it says so itself, wherever it lies. */
export function scopeMismatch(subject: string, expected: BuildScope, found: ReasonDetails): BotBuildTaskStoreError {
  // Returns the error instead of throwing it, so the `throw` stands in the caller and the compiler
  // sees that the path ends there. Just the two scope members are copied from `found`, which keeps
  // the rest of a foreign file out of the details.
  return new BotBuildTaskStoreError(
    BOT_BUILD_TASK_STORE_ERROR_CODE.SCOPE_MISMATCH,
    `${subject} scope does not match the requested serverHost/villageId.`,
    {
      expected: { serverHost: expected.serverHost, villageId: expected.villageId },
      actual: { serverHost: found.serverHost, villageId: found.villageId },
    },
  );
}
