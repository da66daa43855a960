import { BUILD_ACTION_TYPE, RESOURCE_GROUP_BUILDING_KEY } from '../../../game/catalog/buildAction.ts';
import type { ConcreteBuildAction } from '../../../game/catalog/concreteBuildAction.ts';

/** What slot reservations read of a bot build task. */
export type SlotReservingTask = {
  readonly id: string;
  readonly action: ConcreteBuildAction;
  readonly lifecycle: { readonly status: string };
};

/** A task in any other status holds its slots: a failed or held one may still go on. */
const TERMINAL_RESERVATION_STATUSES: readonly string[] = ['completed', 'skipped'];

export function isReservingTask(task: SlotReservingTask): boolean {
  return !TERMINAL_RESERVATION_STATUSES.includes(task.lifecycle.status);
}

/** The physical slots an action works on, ascending; unresolved when it names none. */
export function resolveActionReservedSlotIds(action: ConcreteBuildAction): { resolved: boolean; slotIds: number[] } {
  const named =
    action.type === BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL ? action.affectedSlotIds : [action.slotId];
  const slotIds = [...new Set(named.filter(Number.isInteger))].sort((a, b) => a - b);
  return { resolved: slotIds.length > 0, slotIds };
}

/** The one building those slots will hold; null for work on fields of several types. */
export function resolveReservedBuildingKey(action: ConcreteBuildAction): string | null {
  if (action.type !== BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL) return action.buildingKey || null;
  return action.group === 'all' ? null : RESOURCE_GROUP_BUILDING_KEY[action.group];
}
