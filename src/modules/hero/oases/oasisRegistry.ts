/*
 * Merges readings of the map into the stored oases and tiles. The functions return new state
 * objects and leave the given ones as they were, so the caller must keep the result. An oasis is
 * built up from several readings, whereas a tile's record is replaced whole by the newest one.
 */
import { toTwoDecimals } from '../../../utils/numbers.ts';
import { asInteger, asText, isRecord } from '../../../utils/readers.ts';
import { type Coordinates, wrappedDistance } from '../../../utils/worldMap.ts';
import { isOasisKind, TILE_KIND, type TileObservation } from '../map/tileObservation.ts';
import type { DiscoveryState, TileRecord } from '../state/discoveryState.ts';
import type { OasesState, OasisRecord } from '../state/oasesState.ts';

/** The village from which distances are measured. */
export type CentreVillage = Coordinates & { id: string };

export type TileSourceCounts = { fromBodies: number; fromClicks: number };

export const UNPROVEN_WORLD = { mapIdProven: false, provenAt: null, provenByMapId: null } as const;

/** The files are checked at their top level only: an entry that is no record counts as absent. */
export function entryOf<Entry>(entries: Readonly<Record<string, Entry>>, key: number | string): Entry | undefined {
  return isRecord(entries[key]) ? entries[key] : undefined;
}

/** A dialog and the map's data each see a part of an oasis: what this reading cannot see keeps its last value. */
export function withOasis(
  state: OasesState,
  seen: TileObservation,
  { scanVillage }: { scanVillage: CentreVillage },
): OasesState {
  const { mapId, x, y, kind, observedAt, sourceCode } = seen;
  // A tile that is no oasis leaves the state as it is, including an older oasis entry under the
  // same id.
  if (!isOasisKind(kind)) return state;
  const known: Partial<OasisRecord> = entryOf(state.oases, mapId) ?? {};
  // False is a proof as much as true; only null means that this reading could not tell. Source and
  // time therefore change together with the mark, and otherwise stay those of the reading that set
  // it.
  const provesListing = seen.farmListed !== null;
  // An empty record is a reading too: `{}` is truthy and replaces an older count, while null keeps
  // the known animals with their own time.
  const herd = seen.animals ? { animals: seen.animals, animalsAt: observedAt } : known;
  // For an oasis that is not free, animals and their time are both set to null, so an old herd
  // does not return when it becomes free again.
  const isFree = kind === TILE_KIND.UNOCCUPIED_OASIS;
  // Built field by field, so a field not named here is lost at the next reading. That is why
  // `hoverAttemptedAt` is carried over explicitly, and only when it is a string.
  const oasis: OasisRecord = {
    mapId,
    x,
    y,
    kind,
    typeClass: seen.typeClass ?? known.typeClass ?? null,
    bonus: seen.bonus ?? known.bonus ?? null,
    farmListed: seen.farmListed ?? known.farmListed ?? null,
    farmListedSource: provesListing ? sourceCode : (known.farmListedSource ?? null),
    farmListedAt: provesListing ? observedAt : (known.farmListedAt ?? null),
    distance: {
      villageId: scanVillage.id,
      fields: toTwoDecimals(wrappedDistance(scanVillage, seen)),
      dialogFields: seen.distanceFields ?? known.distance?.dialogFields ?? null,
    },
    animals: isFree ? (herd.animals ?? null) : null,
    animalsAt: isFree ? (herd.animalsAt ?? null) : null,
    lastRaid: seen.lastRaid ?? known.lastRaid ?? null,
    lastBounty: seen.lastBounty ?? known.lastBounty ?? null,
    firstSeenAt: asText(known.firstSeenAt) ?? observedAt,
    lastCheckedAt: observedAt,
    ...(typeof known.hoverAttemptedAt === 'string' && { hoverAttemptedAt: known.hoverAttemptedAt }),
    sourceCode,
  };
  return { ...state, oases: { ...state.oases, [mapId]: oasis } };
}

export function withHoverAttempts(state: OasesState, mapIds: readonly number[], hoverAttemptedAt: string): OasesState {
  // Map ids without a stored oasis are dropped: an attempt alone does not say enough to create an
  // entry.
  const stamped = mapIds.flatMap((mapId) => {
    const oasis = entryOf(state.oases, mapId);
    return oasis ? [[mapId, { ...oasis, hoverAttemptedAt }]] : [];
  });
  return stamped.length === 0 ? state : { ...state, oases: { ...state.oases, ...Object.fromEntries(stamped) } };
}

export function withTile(
  discovery: DiscoveryState,
  { mapId, x, y, kind, checkedAt, source }: TileRecord & { mapId: number },
): DiscoveryState {
  return { ...discovery, tiles: { ...discovery.tiles, [mapId]: { x, y, kind, checkedAt, source } } };
}

export function withTileSourceCounts(discovery: DiscoveryState, added: TileSourceCounts, day: string): DiscoveryState {
  // Counts of another day are dropped, not added to: 3 earlier and 2 new make 5 on the same day,
  // but 2 on the next. A stored count that is no integer is taken as 0.
  const earlier = discovery.tileSources?.day === day ? discovery.tileSources : null;
  const sum = (key: keyof TileSourceCounts) => (asInteger(earlier?.[key]) ?? 0) + added[key];
  return { ...discovery, tileSources: { day, fromBodies: sum('fromBodies'), fromClicks: sum('fromClicks') } };
}
