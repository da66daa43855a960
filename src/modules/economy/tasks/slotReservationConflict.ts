/*
 * Decides whether a new action can join the queued work on its slots. The action is described in
 * the same form as the existing reservations, which are then compared with it slot by slot. The
 * first slot that refuses ends the search and is reported with the reason and the reservation
 * behind it; null means that the action may be queued. Nothing is changed here, so the caller acts
 * on the answer.
 */
import { BUILD_ACTION_TYPE, RESOURCE_GROUP } from '../../../game/catalog/buildAction.ts';
import type { ConcreteBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import { resolveActionReservedSlotIds } from '../village/buildSlotReservation.ts';
import type { BotBuildTask } from './botBuildTask.ts';
import {
  collectActiveSlotReservations,
  describeSlotWork,
  type SlotReservation,
  type SlotWork,
} from './slotReservations.ts';

export type SlotReservationConflict = Refusal & {
  readonly slotId: number;
  /**
   * All slots of the candidate that hold reservations, including those that would allow it.
   * `slotId` is the first one that refuses.
   */
  readonly conflictingSlotIds: readonly number[];
  readonly candidate: SlotWork;
};

type Refusal = {
  readonly reason: (typeof SLOT_RESERVATION_CONFLICT_REASON)[keyof typeof SLOT_RESERVATION_CONFLICT_REASON];
  /**
   * Set only when the target is not higher; null for the other reasons.
   */
  readonly highestQueuedTargetLevel: number | null;
  readonly existing: SlotReservation;
};

const SLOT_RESERVATION_CONFLICT_REASON = {
  CONSTRUCT_ON_RESERVED_SLOT: 'construct-on-reserved-slot',
  DIFFERENT_BUILDING: 'different-building',
  TARGET_NOT_HIGHER: 'target-not-higher',
} as const;

const REASON = SLOT_RESERVATION_CONFLICT_REASON;

/** Queued work on a slot may only be continued: by the same building, to a higher level. */
export function findSlotReservationConflict({
  existingTasks,
  action,
}: {
  existingTasks: readonly BotBuildTask[];
  action: ConcreteBuildAction;
}): SlotReservationConflict | null {
  const candidate = describeSlotWork(action);
  // A touching task also brings its reservations on slots outside the candidate, so they are still
  // picked out by slot below.
  const reservations = collectActiveSlotReservations(existingTasks.filter((task) => touches(task, candidate)));
  const reservationsOn = (slotId: number) => reservations.filter((reservation) => reservation.slotId === slotId);
  const conflictingSlotIds = candidate.slotIds.filter((slotId) => reservationsOn(slotId).length > 0);
  for (const slotId of conflictingSlotIds) {
    const refusal = findContinuationRefusal(candidate, reservationsOn(slotId));
    if (refusal) return { slotId, conflictingSlotIds, ...refusal, candidate };
  }
  return null;
}

function touches(task: BotBuildTask, { slotIds }: SlotWork): boolean {
  return resolveActionReservedSlotIds(task.action).slotIds.some((slotId) => slotIds.includes(slotId));
}

/**
 * The order of the tests decides which reason is reported: construction first, then the building,
 * then the level.
 */
function findContinuationRefusal(candidate: SlotWork, reservations: readonly SlotReservation[]): Refusal | null {
  const [first] = reservations;
  if (!first) return null;
  // Constructing is refused even for the same building and a higher level, since the slot is
  // already spoken for.
  if (candidate.actionType === BUILD_ACTION_TYPE.CONSTRUCT_BUILDING) {
    return { reason: REASON.CONSTRUCT_ON_RESERVED_SLOT, highestQueuedTargetLevel: null, existing: first };
  }
  const other = reservations.find((reservation) => !isSameReservedBuilding(candidate, reservation));
  if (other) return { reason: REASON.DIFFERENT_BUILDING, highestQueuedTargetLevel: null, existing: other };
  // On equal targets the earlier reservation is kept as the one reported.
  const highest = reservations.reduce((top, next) => (next.targetLevel > top.targetLevel ? next : top));
  // The target must exceed the highest one queued. With 3 and 5 queued, 6 passes and 5 is refused.
  if (candidate.targetLevel > highest.targetLevel) return null;
  return { reason: REASON.TARGET_NOT_HIGHER, highestQueuedTargetLevel: highest.targetLevel, existing: highest };
}

/** Work on all fields raises whatever field stands on a slot. */
function isSameReservedBuilding(a: SlotWork, b: SlotWork): boolean {
  // Apart from work on all fields, two missing keys do not count as the same building.
  if (a.resourceGroup === RESOURCE_GROUP.ALL || b.resourceGroup === RESOURCE_GROUP.ALL) return true;
  return a.reservedBuildingKey !== null && a.reservedBuildingKey === b.reservedBuildingKey;
}
