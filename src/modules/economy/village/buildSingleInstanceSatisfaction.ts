import { BUILD_ACTION_TYPE } from '../../../game/catalog/buildAction.ts';
import type { BuildingCatalogEntry } from '../../../game/catalog/buildingCatalog.ts';
import { catalogLookup } from '../../../game/catalog/catalogLookup.ts';
import type { ResourceGroupBuildAction, SingleSlotBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import type { ReconciledSlot } from './reconciledBuildState.ts';

export type ObservedSlot = Pick<ReconciledSlot, 'slotId' | 'empty' | 'buildingKey' | 'observedLevel'>;

type Action = SingleSlotBuildAction | ResourceGroupBuildAction;
type Slots<Slot> = readonly Slot[] | null | undefined;
type Catalog = readonly BuildingCatalogEntry[] | null;
type Instance<Slot> = Slot & { observedLevel: number };

/** For the construction of a building that a village may have only once: the one other slot where it stands. */
export function findSingleInstanceElsewhere<Slot extends ObservedSlot>(
  action: Action,
  slots: Slots<Slot>,
  catalog?: Catalog,
): Instance<Slot> | null {
  if (action.type !== BUILD_ACTION_TYPE.CONSTRUCT_BUILDING || !slots) return null;
  if (!catalogLookup(catalog)(action.buildingKey)?.singleInstance) return null;
  if (!slots.some(({ slotId }) => slotId === action.slotId)) return null;
  const [instance, ...others] = slots.filter((slot) => !slot.empty && slot.buildingKey === action.buildingKey);
  if (!instance || others.length > 0 || instance.slotId === action.slotId) return null;
  return hasLevel(instance) ? instance : null;
}

/** Where the building stands at its target already, so that the task is done. */
export function findSingleInstanceSatisfyingSlot<Slot extends ObservedSlot>(
  action: Action,
  slots: Slots<Slot>,
  catalog?: Catalog,
): Instance<Slot> | null {
  const instance = findSingleInstanceElsewhere(action, slots, catalog);
  return instance && instance.observedLevel >= action.targetLevel ? instance : null;
}

/** Where it stands below its target, so that the task goes on there as an upgrade. */
export function findSingleInstanceRetargetSlot<Slot extends ObservedSlot>(
  action: Action,
  slots: Slots<Slot>,
  catalog?: Catalog,
): Instance<Slot> | null {
  const instance = findSingleInstanceElsewhere(action, slots, catalog);
  return instance && instance.observedLevel >= 1 && instance.observedLevel < action.targetLevel ? instance : null;
}

function hasLevel<Slot extends ObservedSlot>(slot: Slot): slot is Instance<Slot> {
  return Number.isInteger(slot.observedLevel);
}
