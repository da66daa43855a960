import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import { formatCoordinates } from '../../parts/format.ts';

type VillageRecord = StatusSnapshot['villages'][number];
type Coordinates = { x: number; y: number };

/** A village of the account, with its place on the map once the game has shown it. */
export type KnownVillage = VillageRecord & { coordinates: Coordinates | null };

export type VillageOption = {
  id: string;
  name: string;
  /** Empty while they are not known. */
  coordinates: string;
  isCapital: boolean;
  enabled: boolean;
  selected: boolean;
};

export function shellKnownVillages(status: StatusSnapshot | null): KnownVillage[] {
  const seen = new Map(
    status?.liveStatus?.sidebarVillages.map(({ villageId, coordinates }) => [villageId, coordinates]),
  );
  return (status?.villages ?? [])
    .filter(({ availableInSidebar }) => availableInSidebar)
    .map((village) => ({ ...village, coordinates: seen.get(village.id) ?? null }));
}

/** The selected village while it is there, else the preferred one, else the first. */
export function resolveSelectedVillageId(
  villages: readonly { id: string }[],
  selectedId: string | null,
  preferredId: string | null = null,
): string | null {
  const isThere = (id: string | null) => villages.some((village) => village.id === id);
  if (isThere(selectedId)) return selectedId;
  return isThere(preferredId) ? preferredId : (villages[0]?.id ?? null);
}

export function getShellVillageOptions(villages: readonly KnownVillage[], selectedId: string | null): VillageOption[] {
  const effectiveId = resolveSelectedVillageId(villages, selectedId);
  return villages.map(({ id, name, coordinates, isCapital, enabled }) => ({
    id,
    name: name.trim() || id,
    coordinates: coordinates ? formatCoordinates(coordinates) : '',
    isCapital,
    enabled,
    selected: id === effectiveId,
  }));
}
