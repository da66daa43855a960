import type { VillageRecord } from '../../config/village.ts';
import { asInteger } from '../../utils/readers.ts';
import { buildSafeDefaultVillage } from './defaultVillage.ts';
import type { SidebarVillage } from './sidebarSet.ts';
import { toStoredVillage } from './villageStore.ts';

export type VillageName = { id: string; name: string };

export type VillageListChanges = {
  added: VillageName[];
  renamed: { id: string; from: string; to: string }[];
  /** Back in the sidebar. */
  returned: VillageName[];
  /** No longer in the sidebar; kept with all their settings, out of every module's way. */
  missing: VillageName[];
  /** Gone, and their data with them. */
  removed: VillageName[];
};

export type VillageLists = { runtimeVillages: VillageRecord[]; persistedVillages: VillageRecord[] };

export type MergedVillages = VillageLists & {
  changes: VillageListChanges;
  /** There were villages, and not one of them is left: the world has begun anew under its old address. */
  isNewRound: boolean;
};

export type VillageListMerge = {
  runtimeVillages: readonly VillageRecord[];
  persistedVillages: readonly VillageRecord[];
  observedVillages: readonly SidebarVillage[];
  /** Villages whose data was dropped. */
  removedIds?: ReadonlySet<string>;
};

/**
 * Brings both lists in step with the sidebar. A village that stays keeps its record of this run, one that comes back
 * takes its stored settings, and what is stored never changes because a village is out of sight.
 */
export function reconcileVillageList({
  runtimeVillages,
  persistedVillages,
  observedVillages,
  removedIds = new Set(),
}: VillageListMerge): MergedVillages {
  const runtimeById = byId(runtimeVillages);
  const storedById = byId(persistedVillages);
  const observedIds = new Set(observedVillages.map(({ id }) => id));
  const runtime: VillageRecord[] = [];
  const stored: VillageRecord[] = [];
  const changes: VillageListChanges = { added: [], renamed: [], returned: [], missing: [], removed: [] };

  for (const observed of observedVillages) {
    const { id } = observed;
    const current = runtimeById.get(id);
    const saved = storedById.get(id);
    const previous = current ?? saved;
    const name = observed.name ?? (previous?.name || id);
    const storedBase = saved ?? (current ? toStoredVillage(current) : buildSafeDefaultVillage(id, name));
    const isPresent = current !== undefined && !isHidden(current);
    const runtimeBase = isPresent ? current : { ...storedBase, isCapital: previous?.isCapital === true };

    if (!previous) changes.added.push({ id, name });
    else if (!isPresent) changes.returned.push({ id, name });
    if (previous?.name && previous.name !== name) changes.renamed.push({ id, from: previous.name, to: name });

    const seen = { id, name, ...placeOf(observed, previous) };
    runtime.push({ ...runtimeBase, ...seen, availableInSidebar: true });
    stored.push({ ...storedBase, ...seen });
  }

  for (const [id, village] of runtimeById) {
    if (observedIds.has(id)) continue;
    const saved = storedById.get(id);
    if (removedIds.has(id)) {
      changes.removed.push({ id, name: village.name || saved?.name || id });
    } else if (isHidden(village)) {
      runtime.push(village);
      if (saved) stored.push(saved);
    } else {
      runtime.push(hideVillage(village));
      stored.push(saved ?? toStoredVillage(village));
      changes.missing.push({ id, name: village.name || id });
    }
  }

  for (const [id, village] of storedById) {
    if (observedIds.has(id) || runtimeById.has(id)) continue;
    if (removedIds.has(id)) changes.removed.push({ id, name: village.name || id });
    else stored.push(village);
  }

  const isNewRound = runtimeById.size + storedById.size > 0 && changes.added.length === observedVillages.length;
  return { runtimeVillages: runtime, persistedVillages: stored, changes, isNewRound };
}

export function isHidden({ availableInSidebar }: VillageRecord): boolean {
  return availableInSidebar === false;
}

export function hideVillage(village: VillageRecord): VillageRecord {
  return { ...village, enabled: false, availableInSidebar: false };
}

function byId(villages: readonly VillageRecord[]): Map<string, VillageRecord> {
  return new Map(villages.map((village) => [village.id, village]));
}

/** Half a pair of coordinates says nothing. */
function placeOf(...sources: (Pick<VillageRecord, 'x' | 'y'> | undefined)[]): Pick<VillageRecord, 'x' | 'y'> {
  for (const source of sources) {
    const x = asInteger(source?.x);
    const y = asInteger(source?.y);
    if (x !== null && y !== null) return { x, y };
  }
  return { x: null, y: null };
}
