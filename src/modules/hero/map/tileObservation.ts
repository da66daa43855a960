import type { Coordinates } from '../../../utils/worldMap.ts';
import type { AnimalCounts, OasisRecord } from '../state/oasesState.ts';

export type TileKind = (typeof TILE_KIND)[keyof typeof TILE_KIND];

export type MapTile = Coordinates & { mapId: number };

export type OasisBonus = NonNullable<OasisRecord['bonus']>[number];

/** One tile as it was read. Null is what that reading cannot see or did not prove. */
export type TileObservation = MapTile & {
  kind: TileKind;
  typeClass: string | null;
  /** Empty when the dialog proved that there are none. */
  animals: AnimalCounts | null;
  bonus: OasisBonus[] | null;
  distanceFields: number | null;
  farmListed: boolean | null;
  /** Where the dialog's raid link leads. */
  linkMapId: number | null;
  lastRaid: OasisRecord['lastRaid'];
  lastBounty: OasisRecord['lastBounty'];
  observedAt: string;
  sourceCode: string;
};

export const TILE_KIND = {
  UNOCCUPIED_OASIS: 'unoccupied-oasis',
  OCCUPIED_OASIS: 'occupied-oasis',
  VILLAGE: 'village',
  ABANDONED_VALLEY: 'abandoned-valley',
  LANDSCAPE: 'landscape',
  UNKNOWN: 'unknown',
} as const;

export const OASIS_KINDS = [TILE_KIND.UNOCCUPIED_OASIS, TILE_KIND.OCCUPIED_OASIS] as const;

export const TILE_DIALOG_SOURCE_CODE = 'tile-dialog';
export const MAP_POSITION_SOURCE_CODE = 'map-position';

export function isOasisKind(kind: TileKind): kind is (typeof OASIS_KINDS)[number] {
  return OASIS_KINDS.some((oasisKind) => oasisKind === kind);
}

/** Whether the tile needs no further look. */
export function isCompleteObservation({ kind, animals }: TileObservation): boolean {
  return kind !== TILE_KIND.UNKNOWN && (kind !== TILE_KIND.UNOCCUPIED_OASIS || animals !== null);
}
