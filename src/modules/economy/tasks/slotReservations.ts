/*
 * Derives from the tasks which slots are spoken for, and by what work. Tasks that do not reserve
 * are filtered out first; the rest are described and spread into one reservation per slot. The
 * projection for the screen folds these by slot and lists work without a slot separately. Nothing
 * is stored, so the result is only as current as the tasks passed in.
 */
import type { ConcreteBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import type { BuildPlanSourceKind } from '../planning/buildPlanSource.ts';
import {
  isReservingTask,
  resolveActionReservedSlotIds,
  resolveReservedBuildingKey,
} from '../village/buildSlotReservation.ts';
import type { BotBuildTask, BotBuildTaskStatus } from './botBuildTask.ts';

/** What an action does, and on which slots. */
export type SlotWork = {
  readonly actionType: ConcreteBuildAction['type'];
  /**
   * Null for a group, which names its fields through `resourceGroup`.
   */
  readonly buildingKey: string | null;
  readonly resourceGroup: string | null;
  readonly targetLevel: number;
  /**
   * The key by which work is compared across action types: a wood group and a single woodcutter
   * share it.
   */
  readonly reservedBuildingKey: string | null;
  /**
   * Empty when the work names no slot.
   */
  readonly slotIds: readonly number[];
};

type ReservedWork = SlotWork & {
  readonly taskId: string;
  readonly villageId: string;
  readonly lifecycleStatus: BotBuildTaskStatus;
  readonly sourceKind: BuildPlanSourceKind | null;
  readonly provenance: typeof SLOT_RESERVATION_PROVENANCE.DURABLE_TASK;
  readonly multiSlot: boolean;
};

/** One task's hold on one slot. */
export type SlotReservation = ReservedWork & { readonly slotId: number };

type UnresolvedSlotWork = ReservedWork & { readonly slotId: null };

/** A slot's first reservation, with all that follow it. */
export type ReservedSlot = SlotReservation & {
  /**
   * Includes the first reservation itself, so `reservationCount` is at least one.
   */
  readonly all: readonly SlotReservation[];
  readonly reservationCount: number;
  /**
   * The highest over all reservations, while the inherited `targetLevel` belongs to the first.
   */
  readonly highestTargetLevel: number;
};

export type DurableSlotReservationProjection = {
  readonly bySlotId: Readonly<Record<string, ReservedSlot>>;
  readonly reservedSlotIds: readonly number[];
  readonly unresolvedWork: readonly UnresolvedSlotWork[];
};

const SLOT_RESERVATION_PROVENANCE = { DURABLE_TASK: 'durable-bot-build-task' } as const;

export function collectActiveSlotReservations(tasks: readonly BotBuildTask[]): SlotReservation[] {
  // Work without slots yields nothing here and appears only among the unresolved work.
  return reservedWorkOf(tasks).flatMap((work) => work.slotIds.map((slotId) => ({ ...work, slotId })));
}

/** Work that names no slot, and is never pinned to one. */
function collectUnresolvedSlotWork(tasks: readonly BotBuildTask[]): UnresolvedSlotWork[] {
  return reservedWorkOf(tasks)
    .filter((work) => work.slotIds.length === 0)
    .map((work) => ({ ...work, slotId: null }));
}

export function projectDurableSlotReservationsForUi(tasks: readonly BotBuildTask[]): DurableSlotReservationProjection {
  const bySlotId: Record<string, ReservedSlot> = {};
  for (const reservation of collectActiveSlotReservations(tasks)) {
    const known = bySlotId[reservation.slotId];
    const all = [...(known?.all ?? []), reservation];
    const highestTargetLevel = Math.max(known?.highestTargetLevel ?? 0, reservation.targetLevel);
    // Spreading `known` keeps the first task's fields, so the order of tasks matters. Targets 3
    // and then 5 on one slot leave `targetLevel` at 3, with a highest level of 5 and a count of 2.
    bySlotId[reservation.slotId] = { ...(known ?? reservation), all, reservationCount: all.length, highestTargetLevel };
  }
  // Whole-number keys are listed in ascending order whatever the order of insertion, so slots met
  // as 26, 2, 4 come out as 2, 4, 26.
  return {
    bySlotId,
    reservedSlotIds: Object.keys(bySlotId).map(Number),
    unresolvedWork: collectUnresolvedSlotWork(tasks),
  };
}

/**
 * Serves both new actions and queued tasks, so that conflict detection compares like with like.
 */
export function describeSlotWork(action: ConcreteBuildAction): SlotWork {
  return {
    actionType: action.type,
    buildingKey: 'group' in action ? null : action.buildingKey,
    resourceGroup: 'group' in action ? action.group : null,
    targetLevel: action.targetLevel,
    reservedBuildingKey: resolveReservedBuildingKey(action),
    slotIds: resolveActionReservedSlotIds(action).slotIds,
  };
}

function reservedWorkOf(tasks: readonly BotBuildTask[]): ReservedWork[] {
  return tasks.filter(isReservingTask).map(({ id, villageId, lifecycle, action, source }) => {
    const work = describeSlotWork(action);
    return {
      taskId: id,
      villageId,
      lifecycleStatus: lifecycle.status,
      ...work,
      sourceKind: source?.kind ?? null,
      provenance: SLOT_RESERVATION_PROVENANCE.DURABLE_TASK,
      multiSlot: work.slotIds.length > 1,
    };
  });
}
