/*
 * Decides which villages the page lists and under which name and place. Places are gathered first,
 * since each row copies its coordinates when it is added; the stored villages follow, then the
 * overview's.
 */
import { formatCoordinates } from '../../../parts/format.ts';
import type { VillagesSources } from './sources.ts';

export type PageVillage = {
  villageId: string;
  name: string;
  isCapital: boolean;
  /** Empty until the game has shown them. */
  coordinatesText: string;
  selected: boolean;
};

/** The stored villages in their order, then those that only the game's overview names. */
export function collectPageVillages({
  villages,
  liveStatus,
  overview,
  selectedVillageId,
}: Omit<VillagesSources, 'hub' | 'build' | 'attackGroups'>): PageVillage[] {
  const places = new Map<string, string>();
  for (const { villageId, coordinates } of [...(liveStatus?.sidebarVillages ?? []), ...(overview?.villages ?? [])]) {
    // The first place found is kept, so the sidebar outranks the overview, which just fills gaps.
    if (coordinates && !places.has(villageId)) places.set(villageId, formatCoordinates(coordinates));
  }

  const listed = new Map<string, PageVillage>();
  const list = (villageId: string, name: string | null, isCapital: boolean) => {
    // The first entry for an id wins, so the overview cannot replace a stored name or capital
    // mark.
    if (listed.has(villageId)) return;
    const coordinatesText = places.get(villageId) ?? '';
    const selected = villageId === selectedVillageId;
    listed.set(villageId, { villageId, name: name || villageId, isCapital, coordinatesText, selected });
  };

  // Without this set, a stored village that left the sidebar would return through an older
  // overview.
  const lost = new Set(villages.filter((village) => !village.availableInSidebar).map(({ id }) => id));
  for (const { id, name, isCapital, availableInSidebar } of villages) if (availableInSidebar) list(id, name, isCapital);
  for (const { villageId, name } of overview?.overview?.villages ?? []) {
    if (!lost.has(villageId)) list(villageId, name, false);
  }
  return [...listed.values()];
}
