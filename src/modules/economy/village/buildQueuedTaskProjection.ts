/*
 * Replays the queued build tasks, in the order given, over the slots of a projected village and
 * records what became of each. A task that still holds its slots is flattened into a record, then
 * raised on the slots left by the tasks before it, so it meets the building and level an earlier
 * one set. A refused task changes no slot and does not stop those behind it. The state passed in
 * is not modified.
 */
import { RESOURCE_FIELD_BUILDING_KEYS } from '../../../game/catalog/buildAction.ts';
import { oneOf } from '../../../utils/readers.ts';
import {
  isReservingTask,
  resolveActionReservedSlotIds,
  resolveReservedBuildingKey,
  type SlotReservingTask,
} from './buildSlotReservation.ts';
import { isUsableState, type ProjectedSlot, type ProjectedVillageState } from './projectedVillageState.ts';

const QUEUED_TASK_PROJECTION_SKIP_REASON = {
  SLOT_UNRESOLVED: 'queued-task-slot-unresolved',
  ACTION_INCOMPLETE: 'queued-task-action-incomplete',
  SLOT_UNKNOWN: 'queued-task-slot-unknown',
  BUILDING_IDENTITY_MISMATCH: 'queued-task-building-identity-mismatch',
  LEVEL_UNKNOWN: 'queued-task-level-unknown',
} as const;

type QueuedTaskSkipReason =
  (typeof QUEUED_TASK_PROJECTION_SKIP_REASON)[keyof typeof QUEUED_TASK_PROJECTION_SKIP_REASON];

type QueuedTaskRecord = {
  readonly taskId: string;
  readonly actionType: string;
  readonly buildingKey: string | null;
  readonly targetLevel: number;
  readonly slotIds: readonly number[];
};

type SkippedTaskRecord = QueuedTaskRecord & SkipCause;

export type QueuedTaskProjections = {
  readonly applied: readonly QueuedTaskRecord[];
  readonly skipped: readonly SkippedTaskRecord[];
};

export type QueuedTaskProjectionResult = QueuedTaskProjections &
  (
    | { ok: true; reason: null; state: ProjectedVillageState }
    | { ok: false; reason: 'projected-state-invalid'; state: null }
  );

/** `slotId` names the slot that refused, when one did. */
type SkipCause = { readonly reason: QueuedTaskSkipReason; readonly slotId?: number };

const SKIP = QUEUED_TASK_PROJECTION_SKIP_REASON;

const asFieldKey = oneOf(RESOURCE_FIELD_BUILDING_KEYS);

/** Lays the bot's queued tasks on a village, so that new plans continue after them instead of repeating them. */
export function applyQueuedBuildTasksToProjectedState({
  projectedState,
  tasks,
}: {
  projectedState: ProjectedVillageState | null;
  tasks: readonly SlotReservingTask[];
}): QueuedTaskProjectionResult {
  if (!isUsableState(projectedState)) {
    return { ok: false, reason: 'projected-state-invalid', state: null, applied: [], skipped: [] };
  }
  const applied: QueuedTaskRecord[] = [];
  const skipped: SkippedTaskRecord[] = [];
  let slots = projectedState.slots;
  for (const task of tasks.filter(isReservingTask)) {
    const record = describeTask(task);
    const raised = raiseSlots(slots, record);
    // Only a refusal carries a reason, which tells the two results apart; spreading it adds the
    // cause, and the slot where one refused, to the record.
    if ('reason' in raised) {
      skipped.push({ ...record, ...raised });
    } else {
      applied.push(record);
      slots = raised.slots;
    }
  }
  // With no reserving task the same state object comes back. Skipped tasks alone still give a new
  // one, so that the refusals travel with the state.
  const state =
    applied.length + skipped.length === 0
      ? projectedState
      : { ...projectedState, slots, queuedTasks: { applied, skipped } };
  return { ok: true, reason: null, state, applied, skipped };
}

function describeTask({ id, action }: SlotReservingTask): QueuedTaskRecord {
  return {
    taskId: id,
    actionType: action.type,
    buildingKey: resolveReservedBuildingKey(action),
    targetLevel: action.targetLevel,
    slotIds: resolveActionReservedSlotIds(action).slotIds,
  };
}

/** All of the task's slots or none. A task for all fields names no building: each field rises as what it is. */
function raiseSlots(
  slots: readonly ProjectedSlot[],
  { slotIds, buildingKey, targetLevel }: QueuedTaskRecord,
): { slots: readonly ProjectedSlot[] } | SkipCause {
  if (slotIds.length === 0) return { reason: SKIP.SLOT_UNRESOLVED };
  if (targetLevel < 1) return { reason: SKIP.ACTION_INCOMPLETE };
  // Changes go into a copy, so a refusal at the third slot discards what was raised on the first
  // two.
  const raised = [...slots];
  for (const slotId of slotIds) {
    const index = slots.findIndex((slot) => slot.slotId === slotId);
    // An unknown id gives index -1, and reading that yields undefined.
    const slot = slots[index];
    if (!slot) return { reason: SKIP.SLOT_UNKNOWN, slotId };
    const wanted = buildingKey ?? asFieldKey(slot.projectedBuildingKey);
    // An empty slot takes whichever building is named. Once a first task has put an academy on it,
    // a later one for a cranny is a mismatch.
    if (!wanted || (!slot.projectedEmpty && slot.projectedBuildingKey !== wanted)) {
      return { reason: SKIP.BUILDING_IDENTITY_MISMATCH, slotId };
    }
    if (slot.projectedLevel === null) return { reason: SKIP.LEVEL_UNKNOWN, slotId };
    // A level is never lowered: a slot at 7 with a target of 5 stays at 7, and the task still
    // counts as applied.
    raised[index] = {
      ...slot,
      projectedEmpty: false,
      projectedBuildingKey: wanted,
      projectedLevel: Math.max(slot.projectedLevel, targetLevel),
    };
  }
  return { slots: raised };
}
