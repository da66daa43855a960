import { BUILD_ACTION_TYPE } from '../../../game/catalog/buildAction.ts';
import type { ConcreteBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import type { BuildCapacityObservation } from '../village/buildCapacity.ts';
import { decisionLine, joinLogValues } from './decisionLine.ts';
import { isBlockedOnGamePage } from './gamePageBlock.ts';
import {
  BUILD_EXECUTION_REVALIDATION_CODE as CODE,
  describeRevalidationSkip,
  isResourceShortfallRevalidation,
  QUEUED_NEXT_LEVEL_ACTION_TYPES,
  type RevalidationReason,
  type RevalidationResult,
  readFirstReason,
} from './revalidation/revalidationResult.ts';
import { readTaskSlotIds } from './slotHolds.ts';

export type FreeQueueLane = {
  free: boolean;
  refusal: StrictLookAheadRefusal | null;
  count: number | null;
  limit: number | null;
};

export type LookAheadClassification = {
  doable: boolean;
  /** Before the head's construction ends, so the village must not be left alone until then. */
  mayBecomeDoable: boolean;
  reason: string | null;
  pendingSlotIds: readonly number[];
};

export type StrictLookAheadRefusal = (typeof REFUSAL)[keyof typeof REFUSAL];

/** Why the task right after the head does not take a lane that the head can't use. */
export const STRICT_LOOK_AHEAD_REFUSAL = {
  QUEUE_LIMIT_UNKNOWN: 'queue-limit-unknown',
  NO_FREE_LANE: 'no-free-lane',
  NO_NEXT_TASK: 'no-next-task',
  SHARES_HEAD_SLOT: 'shares-head-slot',
  SHARES_HEAD_EFFECTIVE_SLOT: 'shares-head-effective-slot',
  APPROVAL_FAILED: 'approval-failed',
  SLOT_HELD: 'slot-held',
  BLOCKED_ON_GAME_PAGE: 'blocked-on-game-page',
  NEXT_IN_QUEUE: 'next-in-queue',
  CANCELLATION_CHECK_PENDING: 'cancellation-check-pending',
  VIEW_NOT_READ: 'view-not-read',
} as const;

/** Why a task waits whose press the game's queue has proven. */
export const ATTEMPT_OBSERVED_PENDING_REASON_CODE = 'attempt-observed-pending';

const REFUSAL = STRICT_LOOK_AHEAD_REFUSAL;
const OWN_CONSTRUCTION_WAITS: readonly unknown[] = [
  ATTEMPT_OBSERVED_PENDING_REASON_CODE,
  CODE.PENDING_CONSTRUCTION_AT_SLOT,
];
const SHORTAGES: readonly unknown[] = [CODE.RESOURCE_INSUFFICIENT, CODE.RESOURCE_BALANCE_UNKNOWN];

export function isStrictHeadWaitingOnItsOwnConstruction(task: BotBuildTask, revalidation: RevalidationResult): boolean {
  return (
    isSingleSlotTask(task) &&
    revalidation.decision === 'waiting' &&
    readFirstReason(revalidation)?.code === CODE.PENDING_CONSTRUCTION_AT_SLOT
  );
}

export function isStoredTaskWaitingOnItsOwnConstruction(task: BotBuildTask): boolean {
  const { status, reason } = task.lifecycle;
  return isSingleSlotTask(task) && status === 'waiting' && OWN_CONSTRUCTION_WAITS.includes(reason?.code);
}

/** Any later read may find enough for that level, so such a wait never ties the village to the construction's end. */
export function isQueuedNextLevelShortOfResources(reason: RevalidationReason | null): boolean {
  return (
    reason?.code === CODE.PENDING_CONSTRUCTION_AT_SLOT &&
    SHORTAGES.includes(reason.details.queuedNextLevelShortfall?.reason)
  );
}

/** A queued level of 2 shows that a construction's building stands; nothing goes on top of a first level. */
function canQueueNextLevelOfType({ type }: ConcreteBuildAction, queuedTargetLevel: number): boolean {
  return type === BUILD_ACTION_TYPE.CONSTRUCT_BUILDING
    ? queuedTargetLevel >= 2
    : QUEUED_NEXT_LEVEL_ACTION_TYPES.has(type);
}

/** By stored data alone; whether it is pressed is still decided on a fresh read. */
export function canStoredHeadQueueItsNextLevel(head: BotBuildTask, queuedTargetLevel: number | null): boolean {
  return (
    isStoredTaskWaitingOnItsOwnConstruction(head) &&
    queuedTargetLevel !== null &&
    canQueueNextLevelOfType(head.action, queuedTargetLevel) &&
    queuedTargetLevel < head.action.targetLevel
  );
}

export function readStrictLookAheadTask(activeTasks: readonly BotBuildTask[], head: BotBuildTask): BotBuildTask | null {
  const place = activeTasks.findIndex(({ id }) => id === head.id);
  return place === -1 ? null : (activeTasks[place + 1] ?? null);
}

export function readFreeQueueLane(capacity: BuildCapacityObservation | null | undefined): FreeQueueLane {
  const count = capacity?.actualQueue.count ?? null;
  const limit = capacity?.constructionQueueLimit.limit ?? null;
  if (limit === null) return { free: false, refusal: REFUSAL.QUEUE_LIMIT_UNKNOWN, count, limit };
  const free = count !== null && count < limit;
  return { free, refusal: free ? null : REFUSAL.NO_FREE_LANE, count, limit };
}

/** Null when the task may go on to its revalidation. */
export function screenStrictLookAheadTask({
  head,
  next,
  approvalOk,
  slotHeld,
  headEffectiveSlotId = null,
}: {
  head: BotBuildTask;
  next: BotBuildTask | null;
  approvalOk: boolean;
  slotHeld: boolean;
  headEffectiveSlotId?: number | null;
}): StrictLookAheadRefusal | null {
  if (!next) return REFUSAL.NO_NEXT_TASK;
  if (sharesSlots(head, next)) return REFUSAL.SHARES_HEAD_SLOT;
  if (readTaskSlotIds(next).some((slotId) => slotId === headEffectiveSlotId)) return REFUSAL.SHARES_HEAD_EFFECTIVE_SLOT;
  if (!approvalOk) return REFUSAL.APPROVAL_FAILED;
  if (slotHeld) return REFUSAL.SLOT_HELD;
  if (isBlockedOnGamePage(next)) return REFUSAL.BLOCKED_ON_GAME_PAGE;
  return isStoredTaskWaitingOnItsOwnConstruction(next) ? REFUSAL.NEXT_IN_QUEUE : null;
}

export function sharesSlots(left: BotBuildTask, right: BotBuildTask): boolean {
  const slotIds = readTaskSlotIds(left);
  return readTaskSlotIds(right).some((slotId) => slotIds.includes(slotId));
}

/** Of all refusals only a lack of resources can clear between two reads with no construction ending. */
export function classifyStrictLookAheadRevalidation(revalidation: RevalidationResult): LookAheadClassification {
  const doable = revalidation.decision === 'safe-candidate';
  return {
    doable,
    mayBecomeDoable:
      doable ||
      isResourceShortfallRevalidation(revalidation) ||
      isQueuedNextLevelShortOfResources(readFirstReason(revalidation)),
    reason: doable ? null : describeRevalidationSkip(revalidation),
    pendingSlotIds: collectRevalidationBlockedSlotIds(revalidation),
  };
}

/** The slots whose constructions a task is proven to wait for. Only they may put the next visit off. */
export function collectRevalidationBlockedSlotIds({ warnings, blockers }: RevalidationResult): number[] {
  return [...new Set([...warnings, ...blockers].flatMap(collectPendingSlotIds))];
}

export function formatStrictLookAheadLine(
  villageId: string,
  fields: {
    headTaskId: string;
    nextTaskId: string | null;
    pressed: boolean;
    reason: string | null;
    lane: FreeQueueLane;
  },
): string {
  return decisionLine('LOOKAHEAD', {
    village: villageId,
    head: fields.headTaskId,
    next: fields.nextTaskId,
    decision: fields.pressed ? 'press' : 'skip',
    reason: fields.reason,
    queue: joinLogValues([fields.lane.count, fields.lane.limit], '/'),
  });
}

function collectPendingSlotIds(reason: RevalidationReason): readonly number[] {
  if (reason.code === CODE.PREREQUISITE_UNDER_CONSTRUCTION) return reason.details.pendingSlotIds;
  if (reason.code !== CODE.PENDING_CONSTRUCTION_AT_SLOT || isQueuedNextLevelShortOfResources(reason)) return [];
  return [reason.details.slotId];
}

function isSingleSlotTask({ action }: BotBuildTask): boolean {
  return action.type !== BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL;
}
