import { BUILD_ACTION_TYPE, type BuildAction, SLOT_PREFERENCE_MODE } from '../../../game/catalog/buildAction.ts';
import type { BuildingCatalogEntry } from '../../../game/catalog/buildingCatalog.ts';
import { isOrdinaryCitySlotId } from '../../../game/catalog/slotDomain.ts';
import { holds, type ProjectedVillageState } from '../village/projectedVillageState.ts';

/** The one level that would bring a building forward next. */
export type Candidate = { readonly action: BuildAction; readonly currentLevel: number };

type Instance = { slotId: number; level: number };

/** How deep resolutions may nest before they give up. */
export const RECURSION_DEPTH_BACKSTOP = 8;

/** The single levels this building could ever take in this village: no resolution needs more steps. */
export function computeMaxCandidateSteps(state: ProjectedVillageState, entry: BuildingCatalogEntry | null): number {
  if (!entry?.maxLevel) return 1;
  const { key, maxLevel } = entry;
  const headroom = instancesOf(state, key).reduce((sum, { level }) => sum + Math.max(0, maxLevel - level), 0);
  const emptySlots = state.slots.filter(
    (slot) => slot.projectedEmpty && !slot.special && isOrdinaryCitySlotId(slot.slotId),
  );
  return Math.max(1, headroom + emptySlots.length * maxLevel);
}

/** The lowest instance goes up first; only when all stand at the top is a further one proposed. */
export function chooseBuildingCandidate(
  state: ProjectedVillageState,
  buildingKey: string,
  entry: BuildingCatalogEntry | null,
): Candidate {
  const lowest = instancesOf(state, buildingKey)
    .filter(({ level }) => level < (entry?.maxLevel ?? 0))
    .sort((a, b) => a.level - b.level || a.slotId - b.slotId)[0];
  if (lowest) {
    const { slotId, level } = lowest;
    const type = BUILD_ACTION_TYPE.UPGRADE_BUILDING_TO_LEVEL;
    return { action: { type, slotId, buildingKey, targetLevel: level + 1 }, currentLevel: level };
  }
  const type = BUILD_ACTION_TYPE.CONSTRUCT_BUILDING;
  const slotPreference = { mode: SLOT_PREFERENCE_MODE.AUTO };
  return { action: { type, buildingKey, targetLevel: 1, slotPreference }, currentLevel: 0 };
}

function instancesOf(state: ProjectedVillageState, buildingKey: string): Instance[] {
  return state.slots.flatMap((slot) =>
    holds(slot, buildingKey) && slot.projectedLevel !== null
      ? [{ slotId: slot.slotId, level: slot.projectedLevel }]
      : [],
  );
}
