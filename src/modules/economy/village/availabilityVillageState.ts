import { isCitySlotId, isResourceFieldBuildingKey, isResourceFieldSlotId } from '../../../game/catalog/slotDomain.ts';
import { isUsableState, type ProjectedVillageState } from './projectedVillageState.ts';

export type AvailabilitySlot = {
  readonly slotId: number;
  readonly gid: number | null;
  readonly special: boolean;
  readonly empty: boolean;
  readonly buildingKey: string | null;
  readonly observedLevel: number | null;
};

export type AvailabilityVillageState = { readonly slots: readonly AvailabilitySlot[] };

/** Without a state the village is unknown. */
export type VillageState = AvailabilityVillageState | null | undefined;

export function toAvailabilityVillageState(
  projectedState: ProjectedVillageState | null | undefined,
): AvailabilityVillageState | null {
  if (!isUsableState(projectedState)) return null;
  return {
    slots: projectedState.slots.map(
      ({ slotId, special, observed, projectedEmpty, projectedBuildingKey, projectedLevel }) => ({
        slotId,
        gid: projectedEmpty || observed.empty ? null : observed.gid,
        special,
        empty: projectedEmpty,
        buildingKey: projectedEmpty ? null : projectedBuildingKey,
        observedLevel: projectedEmpty ? 0 : projectedLevel,
      }),
    ),
  };
}

/** The highest level of the building in the village, 0 when it does not stand there, null when it was not read. */
export function getObservedBuildingLevel(village: VillageState, buildingKey: string): number | null {
  if (!village) return null;
  // Every village has its fields, so none at all means that they were not read.
  if (isResourceFieldBuildingKey(buildingKey) && !village.slots.some((slot) => isResourceFieldSlotId(slot.slotId))) {
    return null;
  }
  return highestLevel(slotsHolding(village, buildingKey));
}

export function hasObservedBuilding(village: VillageState, buildingKey: string): boolean | null {
  const level = getObservedBuildingLevel(village, buildingKey);
  if (level === null) return null;
  return level > 0 || slotsHolding(village, buildingKey).some((slot) => slot.observedLevel === null);
}

/** Whether a new building finds a place; null when that cannot be told. */
export function hasCompatibleEmptySlot(village: VillageState): boolean | null {
  const slots = citySlots(village);
  const empty = slots.filter((slot) => slot.empty);
  if (empty.some((slot) => !slot.special)) return true;
  return slots.length > 0 && empty.length === 0 ? false : null;
}

export function slotsHolding(village: VillageState, buildingKey: string): AvailabilitySlot[] {
  return village?.slots.filter((slot) => !slot.empty && slot.buildingKey === buildingKey) ?? [];
}

export function citySlots(village: VillageState): AvailabilitySlot[] {
  return village?.slots.filter((slot) => isCitySlotId(slot.slotId)) ?? [];
}

export function highestLevel(slots: readonly AvailabilitySlot[]): number {
  return Math.max(0, ...slots.map((slot) => slot.observedLevel ?? 0));
}
