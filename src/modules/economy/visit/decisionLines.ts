/*
 * Turns the state of a build visit into single log lines, from the list of candidates through
 * selection and precheck to the final outcome. The exported loggers take the running cycle and
 * write through its log, while the private helpers each shape one field or group of fields and
 * return undefined, an empty string or an empty object when there is nothing to tell. Two
 * functions do more than log: selecting a task also stores its id in the cycle's selection, and
 * the final decision rereads the task from the store and publishes it as activity.
 */
import { BUILD_ACTION_TYPE, RESOURCE_GROUP } from '../../../game/catalog/buildAction.ts';
import { asRecord, asText } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import { RESOURCE_KEYS } from '../../../utils/resources.ts';
import { decisionLine, formatLogValue, joinLogValues, type LogValue, NOT_AVAILABLE } from '../decide/decisionLine.ts';
import type { CancellationDetails } from '../decide/externalCancellation.ts';
import {
  BUILD_EXECUTION_REVALIDATION_CODE,
  type RevalidationResult,
} from '../decide/revalidation/revalidationResult.ts';
import type { VillageRead } from '../decide/villageRead.ts';
import { CANCELLATION_DESTROYED_EVIDENCE_CODE } from '../tasks/attemptCancellation.ts';
import type { BotBuildTask, BotBuildTaskStatus } from '../tasks/botBuildTask.ts';
import type { ReasonDetails } from '../tasks/reasonLike.ts';
import type { BuildCapacityObservation } from '../village/buildCapacity.ts';
import { formatUnclearQueueEntries, type UnclearQueueEntrySummary } from '../village/buildUnclearQueueEntries.ts';
import { publishBuildTaskDecisionActivity } from './buildActivity.ts';
import type { Cycle, TaskSelectionReport } from './cycle.ts';
import type { DurableOrchestrationResult } from './orchestrationResult.ts';

/** A task with all that was found out about it, just before its decision is carried out. */
export type JudgedTask = {
  task: BotBuildTask;
  read: VillageRead;
  revalidation: RevalidationResult;
  capacity: BuildCapacityObservation;
};

type Fields = Record<string, LogValue>;

const GROUP = BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL;

/**
 * Failed shares the label of blocked, so the two can be told apart only by the reason and result
 * on the line. A status missing here falls through to the completed or undecided branch of
 * logFinalDecision.
 */
const STOPPED_LINE: { readonly [status in BotBuildTaskStatus]?: string } = {
  waiting: 'TASK WAITING',
  blocked: 'TASK BLOCKED',
  failed: 'TASK BLOCKED',
  held: 'TASK HELD',
};

/**
 * The mode and the walk fields appear only when a task was selected, because spreading an
 * undefined or null value adds no keys. A walk that skipped nothing prints none, since the joined
 * text of an empty list is empty and falsy.
 */
export function formatBuildTaskCandidatesLine(villageId: string, report: TaskSelectionReport): string {
  const { candidates, selectedTaskId, orderMode = 'strict', walk } = report;
  const walked = walk && {
    checked: walk.checked,
    rule: walk.rule,
    skipped: walk.skipped.map(({ taskId, reason }) => joinLogValues([taskId, reason], ':')).join(',') || 'none',
  };
  return decisionLine('TASK CANDIDATES', {
    village: villageId,
    candidates,
    selected: selectedTaskId ?? 'none',
    ...(selectedTaskId && { mode: orderMode, ...walked }),
  });
}

/** From here on the visit is about this task. */
export function selectTask(cycle: Cycle, { id, action, lifecycle }: BotBuildTask): void {
  // Stored before the line is written, so later steps that read the cycle's selection find this
  // task. A group action has no single slot or building, so its group stands in for both.
  cycle.selection.taskId = id;
  const target =
    action.type === GROUP
      ? { slot: `group:${action.group}`, building: `group:${action.group}` }
      : { slot: action.slotId, building: action.buildingKey };
  cycle.log(decisionLine('TASK SELECT', { id, village: cycle.scope.villageId, ...target, status: lifecycle.status }));
}

/**
 * Approval is written as a fixed word and not read from the task, so a caller must have settled
 * approval before it calls this.
 */
export function logPrecheck(cycle: Cycle, { task, read, revalidation, capacity }: JudgedTask): void {
  const { identity, resources } = read.observation;
  const { effectiveSlotId, chosenSlotId, selectionRule, netCrop } = revalidation.evidence;
  const isAllFields = task.action.type === GROUP && task.action.group === RESOURCE_GROUP.ALL;
  // The amounts follow the order of RESOURCE_KEYS, which fixes what each place between the slashes
  // means. Optional access lets this line run without resources; the field below then stays empty
  // instead of showing a row of blanks.
  const stock = RESOURCE_KEYS.map((key) => resources?.[key]);
  cycle.log(
    decisionLine('PRECHECK', {
      id: task.id,
      expectedDid: cycle.scope.villageId,
      activeDid: identity.villageId,
      travianQueue: capacity.actualQueue.count,
      capacity: capacity.capacity.state,
      ...describeQueueLimit(read),
      slotState: describeSlotState(task, read),
      ...(effectiveSlotId !== undefined && { effectiveSlot: effectiveSlotId }),
      resources: resources && joinLogValues(stock, '/'),
      ...(isAllFields && {
        evenField: joinLogValues([chosenSlotId, selectionRule], ':'),
        netCrop: formatLogValue(netCrop),
      }),
      ...describeQueuedNextLevel(revalidation),
      approval: 'approved',
      decision: revalidation.decision,
    }),
  );
}

/** Tells of the task as the store holds it now, not as the visit meant to leave it. */
export function logFinalDecision(
  cycle: Cycle,
  id: string,
  { code, details }: DurableOrchestrationResult,
  destruction?: CancellationDetails,
): void {
  // A store without an envelope leaves no task to find. Then nothing is published, and the line
  // ends up as undecided with no status, while the result code is still logged.
  const tasks = readOr(() => cycle.taskStore.loadScopedQueue(cycle.scope).envelope?.tasks, null);
  const task = tasks?.find((stored) => stored.id === id);
  if (task) publishBuildTaskDecisionActivity(cycle.scope, task);

  const unclear = formatUnclearQueueEntries(readResultUnclearQueueEntries(details));
  const result = `${code}${describeExternalDestruction(destruction)}${unclear ? ` unclear=${unclear}` : ''}`;
  const status = task?.lifecycle.status;
  // The order of the branches matters little for known statuses, as none is in both groups, but
  // the last one also catches a status that is still active and a task that is gone.
  const stopped = status && STOPPED_LINE[status];
  if (stopped) cycle.log(decisionLine(stopped, { id, reason: describeLifecycleReason(task), result }));
  else if (status === 'completed' || status === 'skipped') cycle.log(decisionLine('COMPLETE', { id, result }));
  else cycle.log(decisionLine('TASK UNDECIDED', { id, status, result }, '⚠️ '));
}

function describeQueueLimit({ observation: { constructionQueueLimit: limit } }: VillageRead): Fields {
  // Only a proven limit is printed as a number. Otherwise the field carries the reason why it is
  // not available, or nothing at all when the read has no limit evidence.
  if (limit?.state === 'proven') return { queueLimit: limit.limit, plus: String(limit.evidence.plusActive) };
  return { queueLimit: limit?.evidence && `${NOT_AVAILABLE}:${limit.evidence.reason}` };
}

function describeSlotState({ action }: BotBuildTask, { reconciled }: VillageRead): LogValue {
  // Slots are looked up in the reconciled read by id. A slot that is not there has no observed
  // level, and formatLogValue decides how that gap is shown.
  const slotOf = (id: number) => reconciled.slots.find(({ slotId }) => slotId === id);
  const levelOf = (id: number) => `L${formatLogValue(slotOf(id)?.observedLevel)}`;
  // A group lists each affected slot with its level: slots 1 and 4 at levels 3 and 2 give
  // 1:L3,4:L2.
  if (action.type === GROUP) return action.affectedSlotIds.map((id) => `${id}:${levelOf(id)}`).join(',');
  const slot = slotOf(action.slotId);
  // A slot that was not found yields undefined, which is kept apart from a slot that was read and
  // found empty.
  return slot && (slot.empty ? 'empty' : `${formatLogValue(slot.buildingKey)} ${levelOf(slot.slotId)}`);
}

function describeQueuedNextLevel({ evidence: { nextAttempt }, warnings: [warning] }: RevalidationResult): Fields {
  // A known queued level wins over any warning. With level 5 queued and level 6 attempted the
  // field reads 5->6.
  if (nextAttempt?.queuedTargetLevel !== undefined) {
    return { nextLevel: `${nextAttempt.queuedTargetLevel}->${nextAttempt.attemptedTargetLevel}` };
  }
  if (warning?.code !== BUILD_EXECUTION_REVALIDATION_CODE.PENDING_CONSTRUCTION_AT_SLOT) return {};
  // Only the first warning is looked at. A refusal of the next level is told before a shortfall,
  // so at most one of the two fields appears.
  const { queuedNextLevelRefused: refused, queuedNextLevelShortfall: short } = warning.details;
  if (refused) return { nextLevelRefused: joinLogValues([refused.queuedTargetLevel, refused.reason], ':') };
  return short ? { nextLevelShort: `${short.level}:${short.reason}` } : {};
}

function describeLifecycleReason({ lifecycle: { reason } }: BotBuildTask): LogValue {
  const cause = asText(reason?.details.reason);
  return cause ? `${reason?.code}:${cause}` : reason?.code;
}

function describeExternalDestruction(destruction: CancellationDetails | undefined): string {
  // The text begins with a space when there is something to tell and is empty otherwise, so the
  // caller can append it straight to the result code.
  if (!destruction) return '';
  const { observedLevel, attemptedTargetLevel } = destruction;
  const levels = `observedLevel=${formatLogValue(observedLevel)} attemptedTargetLevel=${attemptedTargetLevel}`;
  return ` detection=${CANCELLATION_DESTROYED_EVIDENCE_CODE} ${levels}`;
}

function readResultUnclearQueueEntries(details: ReasonDetails): UnclearQueueEntrySummary[] {
  // The same list can sit at four depths of the details, depending on which step made the result.
  // The places are tried from the outermost details inward, only the first blocker counts, and an
  // empty list does not stop the search. With no filled list the result is an empty array.
  const [firstBlocker] = Array.isArray(details.blockers) ? details.blockers : [];
  const places = [details, asRecord(firstBlocker)?.details, details.reasonDetails, asRecord(details.reason)?.details];
  const lists = places.map((place) => asRecord(place)?.unclearQueueEntries).filter(Array.isArray);
  return lists.find((list) => list.length > 0) ?? [];
}
