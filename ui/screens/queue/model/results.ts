/*
 * Turns the answers to queue commands into the message the owner reads. Every answer is taken as
 * partial, so a missing field leads to a failure text or a default rather than an exception.
 * Success is checked first, then the refusals that have a wording of their own, and last a general
 * failure that carries a code. That code is drawn from the answer's reason and its blocker, in an
 * order that depends on the command.
 */
import type {
  ClearQueueAnswer,
  DeleteTaskAnswer,
  ForceDeleteTaskAnswer,
  GoldMarkAnswer,
  OrderModeAnswer,
  QueueBlocker,
  ResumeTaskAnswer,
} from '../../../../src/control/build/queueAnswers.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { describeOrderMode } from './orderMode.ts';

/** Every answer may be cut short: a call that failed, or a host that has no such operation. */
type Failure = { reason?: string | null; blocker?: QueueBlocker | null };

const UNKNOWN_ERROR = 'unknown-error';

/**
 * A task refused because of its status isn't listed here, so no forced removal is suggested for
 * it.
 */
const FORCE_DELETABLE_BLOCK_REASONS = ['task-unresolved-attempt', 'task-recovery-requires-resolution'];

/**
 * Any string may be looked up here; a reason without an entry falls back to the unknown wording
 * where the breakdown is made.
 */
const RETENTION_REASON_I18N_KEYS: Readonly<Record<string, TextKey>> = {
  'task-unresolved-attempt': 'queue.manage.retained.unresolvedAttempt',
  'task-recovery-requires-resolution': 'queue.manage.retained.recoveryRequired',
  'task-status-not-removable': 'queue.manage.retained.statusNotRemovable',
};

export function getQueueDeleteResultMessage(answer: Partial<DeleteTaskAnswer>): string {
  if (answer.ok && answer.removed) return translate('queue.manage.deleteRemoved');
  const blockReason = blockReasonOf(answer);
  // The hint uses the same test that is exported, so a caller that offers forced removal by that
  // test agrees with this message.
  if (isForceDeletable(answer)) {
    return `${translate('queue.manage.blocked.unresolvedAttempt')} ${translate('queue.manage.forceDeleteHint')}`;
  }
  if (blockReason === 'task-status-not-removable') return translate('queue.manage.blocked.statusNotRemovable');
  // An absent block reason is an empty string, not null, so it takes || to go on to the general
  // reason.
  return translate('queue.manage.deleteFailed', { reason: blockReason || reasonOf(answer) });
}

/** Whether only its own record keeps the task, which the owner may give up. */
export function isForceDeletable(answer: Partial<DeleteTaskAnswer>): boolean {
  return FORCE_DELETABLE_BLOCK_REASONS.includes(blockReasonOf(answer));
}

export function getQueueForceDeleteResultMessage(answer: Partial<ForceDeleteTaskAnswer>): string {
  // An answer that is ok but removed nothing is a failure too, and so shows its reason.
  if (answer.ok && answer.removed) return translate('queue.manage.forceDeleteRemoved');
  return translate('queue.manage.forceDeleteFailed', { reason: reasonOf(answer) });
}

export function getQueueResumeResultMessage(answer: Partial<ResumeTaskAnswer>): string {
  if (answer.ok && answer.resumed) return translate('queue.held.resumed');
  if (answer.reason === 'task-not-held') return translate('queue.held.resumeNotHeld');
  return translate('queue.held.resumeFailed', { reason: reasonOf(answer) });
}

/**
 * Missing counts are read as 0, so a bare ok answer says that there was nothing to remove. Once
 * any task was kept, the partial text is used, even if none was removed.
 */
export function getQueueClearResultMessage(answer: Partial<ClearQueueAnswer>): string {
  const { ok, blocker, removedCount: removed = 0, retainedCount: retained = 0 } = answer;
  if (!ok) return translate('queue.manage.clearFailed', { reason: blocker?.code || UNKNOWN_ERROR });
  if (retained === 0) return translate(removed > 0 ? 'queue.manage.cleared' : 'queue.manage.clearNothingToRemove');
  const breakdown = getQueueRetentionBreakdown(answer.retained ?? []).join(', ');
  return translate('queue.manage.clearPartial', { removed, retained, breakdown });
}

export function getQueueOrderModeResultMessage(answer: Partial<OrderModeAnswer>): string {
  if (answer.ok && answer.mode) return translate('queue.orderMode.changed', { mode: describeOrderMode(answer.mode) });
  return translate('queue.orderMode.failed', { reason: blockerOf(answer) });
}

export function describeBuildGoldMarkResult(answer: Partial<GoldMarkAnswer>): string {
  // An empty text means that the mark already was as asked, so there is nothing to report.
  if (answer.ok && !answer.changed) return '';
  if (answer.ok) return translate(answer.finishWithGold ? 'build.gold.mark.set' : 'build.gold.mark.cleared');
  if (answer.reason === 'task-terminal') return translate('build.gold.mark.failedTerminal');
  return translate('build.gold.mark.failed', { reason: blockerOf(answer) });
}

function getQueueRetentionBreakdown(retained: ClearQueueAnswer['retained']): string[] {
  // Reasons without an entry share one key, and so are counted together as unknown.
  const keys = retained.map(({ reason }) => RETENTION_REASON_I18N_KEYS[reason] ?? 'queue.manage.retained.unknown');
  // A Set keeps the order of first appearance. Two unresolved attempts around one protected status
  // give the parts "2 with…" and "1 in…", in that order.
  return [...new Set(keys)].map((key) => translate(key, { count: keys.filter((other) => other === key).length }));
}

function blockReasonOf({ blocker }: Partial<DeleteTaskAnswer>): string {
  return String(blocker?.details?.blockReason ?? '');
}

/**
 * The answer's own reason goes before the blocker's code; blockerOf takes them the other way
 * round. With reason x and blocker code y, this gives x and the other gives y. The || also skips
 * empty strings.
 */
function reasonOf({ reason, blocker }: Failure): string {
  return reason || blocker?.code || UNKNOWN_ERROR;
}

function blockerOf({ reason, blocker }: Failure): string {
  return blocker?.code || reason || UNKNOWN_ERROR;
}
