/*
 * Gathers the resource fields that belong to one group and sums up their levels, their common
 * limit and any doubt about the game's queue. One unknown value makes the figure built from it
 * null, so a caller never gets a minimum over only some of the fields.
 */
import { type ResourceGroup, resolveResourceGroupBuildingKeys } from '../../../game/catalog/buildAction.ts';
import { catalogLookup } from '../../../game/catalog/catalogLookup.ts';
import { isResourceFieldSlotId } from '../../../game/catalog/slotDomain.ts';
import type { ReconciledSlot } from '../village/reconciledBuildState.ts';
import {
  type DirectVillage,
  maxLevelIn,
  refuseUnclearQueue,
  slotsOf,
  type UnclearQueueRefusal,
} from './directVillage.ts';

/** The fields of one resource, or all of them. */
export type FieldGroup = {
  readonly fields: readonly ReconciledSlot[];
  /** Null unless the level of every field is known. */
  readonly lowestLevel: number | null;
  readonly highestLevel: number | null;
  /** What every one of them can reach. */
  readonly maxLevel: number | null;
  readonly unclearQueue: UnclearQueueRefusal | null;
};

export function describeFieldGroup(place: DirectVillage, group: ResourceGroup): FieldGroup {
  // A group that resolves to no keys gives no fields and null levels, not an exception.
  const buildingKeys: readonly string[] = resolveResourceGroupBuildingKeys(group) ?? [];
  const findEntry = catalogLookup(place.catalog);
  const fields = slotsOf(place).filter(
    ({ slotId, buildingKey }) => isResourceFieldSlotId(slotId) && buildingKeys.includes(buildingKey ?? ''),
  );
  // These are observed levels; what the game has queued is not counted in.
  const levels = fields.map(({ observedLevel }) => observedLevel);
  const maxima = fields.map(({ buildingKey }) => maxLevelIn(place, findEntry(buildingKey ?? '')));
  const scope = { buildingKey: null, buildingKeys, slotIds: fields.map(({ slotId }) => slotId) };
  return {
    fields,
    lowestLevel: ofAllKnown(Math.min, levels),
    highestLevel: ofAllKnown(Math.max, levels),
    maxLevel: ofAllKnown(Math.min, maxima),
    unclearQueue: refuseUnclearQueue(place, scope, { group }),
  };
}

/**
 * The length check matters because Math.min of nothing is Infinity. Levels 3, 4 and 5 give a
 * lowest of 3, but 3, null and 5 give null.
 */
function ofAllKnown(pick: (...levels: number[]) => number, levels: readonly (number | null)[]): number | null {
  return levels.length > 0 && levels.every((level) => level !== null) ? pick(...levels) : null;
}
