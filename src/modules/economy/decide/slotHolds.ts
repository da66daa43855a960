/*
 * Works out which other task in a village's queue stands in the way of a given task's slots. A
 * generator walks the ordered queue and marks each other task as earlier or later, and both
 * searches stop at the first match. Whether a task holds its slots follows from its lifecycle and
 * its latest press since it was resumed, and the slots it holds include the one it pressed. All of
 * it is computed from the arguments, so the answer is only as current as the task metadata passed
 * in.
 */
import {
  CANCELLATION_UNCONFIRMED_REASON_CODE,
  isAttemptAwaitingCancellationCheck,
  isCancellationCheckRetired,
  readPendingCancellationMarker,
} from '../tasks/attemptCancellation.ts';
import { type BotBuildTask, isTerminalTask } from '../tasks/botBuildTask.ts';
import type { BuildAttemptRecord } from '../tasks/buildAttempt.ts';
import type { ReasonDetails } from '../tasks/reasonLike.ts';
import {
  type BotBuildTaskMeta,
  hasUnresolvedAttempt,
  readPressedAttemptsSinceResume,
  type TaskMetaById,
} from '../tasks/taskMeta.ts';
import { resolveActionReservedSlotIds } from '../village/buildSlotReservation.ts';
import {
  EARLIER_TASK_ON_SLOT_HELD_REASON_CODE,
  LATER_TASK_ON_SLOT_HELD_REASON_CODE,
  readGamePageBlock,
} from './gamePageBlock.ts';

type SlotHolderPosition = (typeof SLOT_HOLDER_POSITION)[keyof typeof SLOT_HOLDER_POSITION];

/**
 * The slotIds are the overlap of both tasks, not everything the holder occupies.
 */
export type SlotHold = { holderTaskId: string; position: SlotHolderPosition; slotIds: number[] };

/**
 * When otherHolding is false, the other task is either merely ahead on that slot or has a press
 * whose outcome is still open.
 */
export type EffectiveSlotConflict = {
  otherTaskId: string;
  effectiveSlotId: number;
  otherHolding: boolean;
  position: SlotHolderPosition;
};

type TaskInQueue = { orderedTasks: readonly BotBuildTask[]; taskMetaById: TaskMetaById; task: BotBuildTask };
/**
 * A task may have no metadata entry, so the helpers here accept undefined as well as null.
 */
type Meta = BotBuildTaskMeta | null | undefined;

const SLOT_HOLDER_POSITION = { EARLIER: 'earlier', LATER: 'later' } as const;

export const EFFECTIVE_SLOT_SHARED_REASON_CODE = 'effective-slot-shared';

export function readTaskSlotIds(task: BotBuildTask): number[] {
  return resolveActionReservedSlotIds(task.action).slotIds;
}

/** A task whose construction vanished from the game's queue keeps its slots, so that no other orders that level again. */
export function isTaskHoldingItsSlots(task: BotBuildTask, taskMeta: Meta): boolean {
  // Finished tasks release their slots whatever their last press says.
  if (isTerminalTask(task)) return false;
  const { status, reason } = task.lifecycle;
  // Being held is enough by itself and is tested before the press, so a retired check does not
  // free a held task's slots.
  if (status === 'held') return true;
  const latest = readLatestPress(taskMeta);
  // This has to come before the reason code is read: a retired check releases the slots even if
  // the lifecycle still names the unconfirmed cancellation.
  if (isCancellationCheckRetired(latest)) return false;
  return reason?.code === CANCELLATION_UNCONFIRMED_REASON_CODE || readPendingCancellationMarker(latest) !== null;
}

export function isTaskAwaitingCancellationCheck(task: BotBuildTask, taskMeta: Meta): boolean {
  return !isTerminalTask(task) && isAttemptAwaitingCancellationCheck(readLatestPress(taskMeta));
}

/** The first other task that holds one of this task's slots. A later one counts too: flexible order may have pressed it. */
export function findAnyTaskHoldingSlots({
  holdingOverrides,
  includeUncheckedPending = false,
  ...queue
}: TaskInQueue & {
  /** By task id, what this visit has already found out. */
  holdingOverrides?: ReadonlyMap<string, boolean> | null;
  /**
   * Widens the search to tasks whose press still awaits its check, for callers that will not check
   * those tasks themselves.
   */
  includeUncheckedPending?: boolean;
}): SlotHold | null {
  const wanted = readTaskSlotIds(queue.task);
  for (const { other, meta, position } of otherTasks(queue)) {
    // An override wins in both directions. False frees the slots although the stored state says
    // held, and the unchecked-pending test is then skipped as well; only a missing entry falls
    // through to the stored state.
    const holds =
      holdingOverrides?.get(other.id) ??
      (isTaskHoldingItsSlots(other, meta) || (includeUncheckedPending && isTaskAwaitingCancellationCheck(other, meta)));
    // The holder's slots include its last pressed one, while the wanted slots are just those of
    // the task's own action. A holder without overlap does not end the search.
    const slotIds = holds ? readHoldingSlotIds(other, meta).filter((slotId) => wanted.includes(slotId)) : [];
    if (slotIds.length > 0) return { holderTaskId: other.id, position, slotIds };
  }
  return null;
}

export function describeSlotHoldReason(
  { holderTaskId, position, slotIds }: SlotHold,
  task: BotBuildTask,
): { code: string; details: ReasonDetails } {
  const gamePageBlock = readGamePageBlock(task);
  // The gamePageBlock key is left out altogether when there is none, since spreading a falsy value
  // adds nothing.
  const rest = { slotIds: [...slotIds], ...(gamePageBlock && { gamePageBlock }) };
  return position === SLOT_HOLDER_POSITION.LATER
    ? { code: LATER_TASK_ON_SLOT_HELD_REASON_CODE, details: { laterTaskId: holderTaskId, ...rest } }
    : { code: EARLIER_TASK_ON_SLOT_HELD_REASON_CODE, details: { earlierTaskId: holderTaskId, ...rest } };
}

/** For a construction that goes on where its building stands already: the task that has that slot before it. */
export function findEffectiveSlotConflict({
  effectiveSlotId,
  ...queue
}: TaskInQueue & { effectiveSlotId: number | null | undefined }): EffectiveSlotConflict | null {
  // Compared by type and not by truthiness, so a slot id of 0 would still be searched.
  if (typeof effectiveSlotId !== 'number') return null;
  for (const { other, meta, position } of otherTasks(queue)) {
    if (isTerminalTask(other)) continue;
    const otherHolding = isTaskHoldingItsSlots(other, meta);
    const isInFlight = otherHolding || isTaskAwaitingCancellationCheck(other, meta) || hasUnresolvedAttempt(meta);
    // An earlier unfinished task has precedence on its own slots even before it presses anything.
    // A later one conflicts only while in flight, and then its pressed slot counts too.
    const isAhead = position === SLOT_HOLDER_POSITION.EARLIER && readTaskSlotIds(other).includes(effectiveSlotId);
    if (isAhead || (isInFlight && readHoldingSlotIds(other, meta).includes(effectiveSlotId))) {
      return { otherTaskId: other.id, effectiveSlotId, otherHolding, position };
    }
  }
  return null;
}

/**
 * The task itself is never yielded; meeting it switches the position. If it is not in the list,
 * the position stays earlier for all tasks.
 */
function* otherTasks({ orderedTasks, taskMetaById, task }: TaskInQueue) {
  let position: SlotHolderPosition = SLOT_HOLDER_POSITION.EARLIER;
  for (const other of orderedTasks) {
    if (other.id === task.id) position = SLOT_HOLDER_POSITION.LATER;
    else yield { other, meta: taskMetaById[other.id], position };
  }
}

/** Its own slots, and the one it last pressed: a construction may have gone on elsewhere as an upgrade. */
function readHoldingSlotIds(task: BotBuildTask, taskMeta: Meta): number[] {
  const own = readTaskSlotIds(task);
  const pressed = readLatestPress(taskMeta)?.nextAttempt.slotId;
  // A task with own slot 20 that last pressed slot 31 holds 20 and 31; if it pressed 20, the list
  // stays as it was.
  return pressed === undefined || own.includes(pressed) ? own : [...own, pressed];
}

function readLatestPress(taskMeta: Meta): BuildAttemptRecord | undefined {
  return readPressedAttemptsSinceResume(taskMeta).at(-1);
}
