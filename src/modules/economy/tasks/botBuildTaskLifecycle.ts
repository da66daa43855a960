/*
 * Creates build tasks from queue entries and moves them from status to status, returning a result
 * in place of throwing when a rule refuses. A transition is checked against the matrix, then for
 * its reason, the hold rule and its evidence, and only then is a new task built with the change in
 * its history. A transition to the present status takes a separate path that can renew the grounds
 * but leaves the history alone. Tasks are not altered in place, so a caller must keep the returned
 * one.
 */
import { isRecord } from '../../../utils/readers.ts';
import {
  type BotBuildQueueEntry,
  createBotBuildQueue,
  type EntryError,
  validateBotBuildQueueEntry,
} from './botBuildQueue.ts';
import {
  BOT_BUILD_TASK_HOLD_REASON_CODE,
  BOT_BUILD_TASK_LIFECYCLE_ERROR,
  BOT_BUILD_TASK_RESUME_REASON_CODE,
  BOT_BUILD_TASK_STATUS,
  type BotBuildTask,
  type BotBuildTaskLifecycleResult,
  type BotBuildTaskStatus,
  type BotBuildTaskTransition,
  isTerminalTask,
  type LifecycleBlocker,
  TRANSITION_MATRIX,
} from './botBuildTask.ts';
import { isReasonLike, isSameReasonLike, normalizeReasonLike, type ReasonDetails } from './reasonLike.ts';

const ERROR = BOT_BUILD_TASK_LIFECYCLE_ERROR;
const MAX_HISTORY_LENGTH = 50;
/**
 * Typed as unknown so that a status of any type, read from a file, can be looked up.
 */
const STATUS_VALUES: readonly unknown[] = Object.values(BOT_BUILD_TASK_STATUS);
/**
 * Together with the evidence list below this covers each status but planned, which no row of the
 * matrix leads to.
 */
const REASON_REQUIRED_STATUSES: readonly BotBuildTaskStatus[] = ['waiting', 'blocked', 'skipped', 'failed', 'held'];
const EVIDENCE_REQUIRED_STATUSES: readonly BotBuildTaskStatus[] = ['ready', 'running', 'completed'];

export function createBotBuildTask(entry: BotBuildQueueEntry): BotBuildTaskLifecycleResult {
  // A queue of one applies the same checks and clean-up as a full queue.
  const { valid, entries, errors } = createBotBuildQueue([entry]);
  const [checked] = entries;
  return valid && checked ? changedTo(plannedTask(checked)) : refuseChange(ERROR.ENTRY_INVALID, { errors });
}

/** The task for an entry that has passed validation. */
function plannedTask({ id, villageId, action, source = null }: BotBuildQueueEntry): BotBuildTask {
  return { id, villageId, action, source, lifecycle: { status: 'planned', reason: null, evidence: null, history: [] } };
}

/** Whether what a file holds is a task. Its reasons and its history are not looked into. */
export function validateBotBuildTask(task: unknown): { valid: boolean; errors: readonly Pick<EntryError, 'code'>[] } {
  if (!isRecord(task) || !isLifecycle(task.lifecycle)) return { valid: false, errors: [{ code: ERROR.TASK_INVALID }] };
  const { id, villageId, action, source } = task;
  // Only the entry's own fields are handed on, because the lifecycle would be refused there as an
  // unsupported field.
  const { valid, errors } = validateBotBuildQueueEntry({ id, villageId, action, source });
  return { valid, errors: errors.map((error) => ({ ...error, index: 0, entryId: id ?? null })) };
}

/** One step along the matrix; to the status it has already, a task only takes on the new reason and evidence. */
export function transitionBotBuildTask(
  task: BotBuildTask,
  transition: BotBuildTaskTransition,
): BotBuildTaskLifecycleResult {
  const from = task.lifecycle.status;
  const { to, reason, evidence } = transition;
  // This must come before the matrix, where no status lists itself and a refresh would be refused.
  if (to === from) return refreshSameStatus(task, transition);
  if (!TRANSITION_MATRIX[from].includes(to)) return refuseChange(ERROR.TRANSITION_NOT_ALLOWED, { from, to });
  if (lacksReason(transition)) return refuseChange(ERROR.REASON_REQUIRED, { to });
  if (reason && !isReasonLike(reason)) return refuseChange(ERROR.REASON_INVALID, { to });
  // Runs after the reason checks, so a missing or malformed reason gets its own code and only a
  // well-formed but wrong one is refused as not allowed.
  const holdRefusal = checkHoldBoundary(from, transition);
  if (holdRefusal) return holdRefusal;
  if (lacksEvidence(transition)) return refuseChange(ERROR.EVIDENCE_REQUIRED, { to });
  if (evidence && !isReasonLike(evidence)) return refuseChange(ERROR.EVIDENCE_INVALID, { to });
  return enterStatus(task, transition);
}

/** Makes a change of status that has passed its checks, and notes it in the history. */
export function enterStatus(task: BotBuildTask, transition: BotBuildTaskTransition): BotBuildTaskLifecycleResult {
  const { status: from, history } = task.lifecycle;
  const { to } = transition;
  const grounds = groundsOf(transition);
  // Cuts from the front: with 50 items stored, the new one makes 51 and the oldest goes.
  const longer = [...history, { from, to, ...grounds }].slice(-MAX_HISTORY_LENGTH);
  // The grounds of the former status are replaced, not merged; they live on only in the history.
  return changedTo({ ...task, lifecycle: { status: to, ...grounds, history: longer } });
}

export function unchanged(task: BotBuildTask): BotBuildTaskLifecycleResult {
  return { ok: true, changed: false, task, blocker: null };
}

export function refuseChange(code: LifecycleBlocker['code'], details: ReasonDetails = {}): BotBuildTaskLifecycleResult {
  return { ok: false, changed: false, task: null, blocker: { code, details } };
}

function refreshSameStatus(task: BotBuildTask, transition: BotBuildTaskTransition): BotBuildTaskLifecycleResult {
  const { to, reason, evidence } = transition;
  // Comes before the shape checks, so a finished task stays as it is even when the new reason is
  // malformed.
  if ((!reason && !evidence) || isTerminalTask(task)) return unchanged(task);
  if (reason && !isReasonLike(reason)) return refuseChange(ERROR.REASON_INVALID, { to });
  if (evidence && !isReasonLike(evidence)) return refuseChange(ERROR.EVIDENCE_INVALID, { to });
  // Lacking grounds are no refusal here: ready again with a reason but no evidence leaves the task
  // as it was.
  if (lacksReason(transition) || lacksEvidence(transition)) return unchanged(task);
  const holdRefusal = checkHoldBoundary(to, transition);
  if (holdRefusal) return holdRefusal;

  const { lifecycle } = task;
  const grounds = groundsOf(transition);
  // Both must match for the task to count as the same, which lets a repeated refresh report no
  // change.
  const isSame =
    isSameReasonLike(grounds.reason, lifecycle.reason) && isSameReasonLike(grounds.evidence, lifecycle.evidence);
  return isSame ? unchanged(task) : changedTo({ ...task, lifecycle: { ...lifecycle, ...grounds } });
}

/** Only a cancellation holds a task, and only the owner lets it go. */
function checkHoldBoundary(
  from: BotBuildTaskStatus,
  { to, reason }: BotBuildTaskTransition,
): BotBuildTaskLifecycleResult | null {
  if (from !== 'held' && to !== 'held') return null;
  // A held task that stays held needs the cancellation code too; held to waiting needs the resume
  // code.
  const requiredReasonCode = to === 'held' ? BOT_BUILD_TASK_HOLD_REASON_CODE : BOT_BUILD_TASK_RESUME_REASON_CODE;
  if (reason?.code === requiredReasonCode) return null;
  // The required code goes into the details so that the caller can tell this refusal from one by
  // the matrix.
  return refuseChange(ERROR.TRANSITION_NOT_ALLOWED, { from, to, requiredReasonCode });
}

function lacksReason({ to, reason }: BotBuildTaskTransition): boolean {
  return !reason && REASON_REQUIRED_STATUSES.includes(to);
}

function lacksEvidence({ to, evidence }: BotBuildTaskTransition): boolean {
  return !evidence && EVIDENCE_REQUIRED_STATUSES.includes(to);
}

function groundsOf({ reason, evidence }: BotBuildTaskTransition) {
  return { reason: normalizeReasonLike(reason), evidence: normalizeReasonLike(evidence) };
}

function changedTo(task: BotBuildTask): BotBuildTaskLifecycleResult {
  return { ok: true, changed: true, task, blocker: null };
}

function isLifecycle(lifecycle: unknown): boolean {
  // The history must be an array because a later change spreads it into the new one.
  return isRecord(lifecycle) && STATUS_VALUES.includes(lifecycle.status) && Array.isArray(lifecycle.history);
}
