/*
 * Wraps a hero store so that its readers see which oases stand on a farm list. Reading overlays
 * marks derived from the lists, and writing puts the stored marks back in their place. The two are
 * tied together by the source code on each mark and by the oases last read or written, which the
 * wrapper remembers. Other store methods pass through unchanged.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { isRecord } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import { type Coordinates, mapIdOf } from '../../../utils/worldMap.ts';
import type { HeroStore } from '../state/heroStore.ts';
import type { OasesState, OasisRecord } from '../state/oasesState.ts';
import { timeOf } from '../timing/isoTime.ts';
import { entryOf } from './oasisRegistry.ts';

/** The farm lists of the selected world, as the farm last read them whole. */
export type FarmListTargetsRead =
  { ok: true; lists: Readonly<Record<string, { readAt: string; rows: readonly Coordinates[] }>> } | { ok: false };

/** By map id: when a list that holds the tile was last read. */
type Membership = Map<number, number>;

const FARM_LIST_INDEX_SOURCE_CODE = 'farm-list-index';

/** The index never forgets a deleted list, and a listed oasis is not looked at again: nothing else ends a mark. */
const FARM_LIST_MARK_MAX_AGE_MS = 72 * 3_600_000;

/** Marks oases that stand on a farm list as they are read, and never lets the marks into the file. */
export function withFarmListMembership(
  store: HeroStore,
  getFarmListTargets: () => FarmListTargetsRead | null,
  { now = Date.now }: { now?: () => number } = {},
): HeroStore {
  // The marks as the file holds them, before any overlay. Writing needs them to undo the overlay,
  // so a read should come first; without one, overlaid marks are written as null.
  let stored: OasesState['oases'] = {};
  return {
    ...store,
    readOases() {
      const read = store.readOases();
      if (!read.ok) return read;
      stored = read.state.oases;
      const nowMs = now();
      // Without farm list data the membership is empty, but the overlay still runs and lets old
      // marks lapse.
      const membership = membershipFromFarmListTargets(readOr(getFarmListTargets, null), nowMs);
      return { ...read, state: overlayFarmListMembership(read.state, membership, nowMs) };
    },
    writeOases(state) {
      const stripped = stripFarmListMembership(state, stored);
      const write = store.writeOases(stripped);
      // A failed write leaves the file as it was, so the remembered marks must stay too.
      if (write.ok) stored = stripped.oases;
      return write;
    },
  };
}

function membershipFromFarmListTargets(read: FarmListTargetsRead | null, nowMs: number): Membership {
  const membership: Membership = new Map();
  for (const { readAt, rows } of Object.values(read?.ok ? read.lists : {})) {
    const readMs = timeOf(readAt);
    // A list without a usable time proves nothing. One read exactly 72 hours ago still counts.
    if (readMs === null || nowMs - readMs > FARM_LIST_MARK_MAX_AGE_MS) continue;
    // A row without a map id becomes an empty array, which flatMap drops.
    for (const mapId of rows.flatMap(({ x, y }) => mapIdOf(x, y) ?? [])) {
      // If several lists hold the tile, the latest reading counts: read at 10:00 and at 14:00, it
      // is marked as of 14:00.
      membership.set(mapId, Math.max(readMs, membership.get(mapId) ?? readMs));
    }
  }
  return membership;
}

function overlayFarmListMembership(state: OasesState, membership: Membership, nowMs: number): OasesState {
  return withEachOasis(state, (oasis) => {
    const readMs = membership.get(oasis.mapId);
    // A stored false is proof as well as a stored true, but neither counts without a readable
    // time.
    const provenMs = typeof oasis.farmListed === 'boolean' ? timeOf(oasis.farmListedAt) : null;
    // The newer evidence wins. An oasis seen as unlisted at 14:00 stays so against a list read at
    // 12:00; at equal times the stored mark stands.
    if (readMs !== undefined && (provenMs === null || provenMs < readMs)) {
      return { ...oasis, farmListed: true, farmListedSource: FARM_LIST_INDEX_SOURCE_CODE, farmListedAt: toIso(readMs) };
    }
    const isOutdated = provenMs !== null && nowMs - provenMs > FARM_LIST_MARK_MAX_AGE_MS;
    // Only a true mark lapses with age; a stored false is kept.
    if (!oasis.farmListed || !isOutdated) return oasis;
    // The source is set although the mark is now null, because stripping goes by it to restore the
    // stored mark on a write.
    return { ...oasis, farmListed: null, farmListedSource: FARM_LIST_INDEX_SOURCE_CODE, farmListedAt: null };
  });
}

function stripFarmListMembership(state: OasesState, stored: OasesState['oases']): OasesState {
  return withEachOasis(state, (oasis, key) => {
    // A mark from any other source, such as a new reading, goes into the file as it is.
    if (oasis.farmListedSource !== FARM_LIST_INDEX_SOURCE_CODE) return oasis;
    // An oasis that the file did not hold yet gets null for all three fields.
    const { farmListed = null, farmListedSource = null, farmListedAt = null } = entryOf(stored, key) ?? {};
    return { ...oasis, farmListed, farmListedSource, farmListedAt };
  });
}

/**
 * Builds a new state and leaves the given one unchanged. Entries that are not records are carried
 * over as they are, so a write does not lose them.
 */
function withEachOasis(state: OasesState, change: (oasis: OasisRecord, key: string) => OasisRecord): OasesState {
  const entries = Object.entries(state.oases).map(([key, oasis]) => [
    key,
    isRecord(oasis) ? change(oasis, key) : oasis,
  ]);
  return { ...state, oases: Object.fromEntries(entries) };
}
