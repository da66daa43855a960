import type { VillageRecord } from '../../../config/village.ts';
import type { InactivePlayersResponse, ListedPlayer, ReadyResponse, VillageIndexRow } from './inactiveResponse.ts';

export type OwnVillage = Pick<VillageRecord, 'id' | 'name' | 'x' | 'y'>;

export type OwnPlayer = { uid: number; aid: number };

/** Data by which troops may be led, and whose they are. */
export type OwnWorldData = ReadyResponse & { own: OwnPlayer };

export type OwnWorld = ({ state: 'ready' } & OwnPlayer) | { state: 'world-mismatch' | 'own-coordinates-unknown' };

/** A host outlives its round, so data are this world's only when they show the own villages where these stand. */
export function verifyOwnWorld(villageIndex: readonly VillageIndexRow[], ownVillages: readonly OwnVillage[]): OwnWorld {
  if (ownVillages.length === 0 || ownVillages.some(({ x, y }) => x === null || y === null)) {
    return { state: 'own-coordinates-unknown' };
  }
  const wanted = vidsOf(ownVillages);
  const rows = villageIndex.filter((row) => wanted.has(row[0]));
  const owners = new Map<number, OwnPlayer & { count: number }>();
  for (const village of ownVillages) {
    const row = rows.find(([vid]) => String(vid) === village.id);
    // The snapshot may be older than the village.
    if (!row) continue;
    const [, x, y, uid, aid] = row;
    if (x !== village.x || y !== village.y) return { state: 'world-mismatch' };
    const owner = owners.get(uid) ?? { uid, aid, count: 0 };
    owners.set(uid, { ...owner, count: owner.count + 1 });
  }
  // By majority: a village just conquered still stands under its former owner.
  const [first, second] = [...owners.values()].sort((a, b) => b.count - a.count);
  if (!first || first.count === second?.count) return { state: 'world-mismatch' };
  return { state: 'ready', uid: first.uid, aid: first.aid };
}

export function ofOwnWorld(
  response: InactivePlayersResponse | null,
  ownVillages: readonly OwnVillage[],
): OwnWorldData | null {
  if (response?.status !== 'ready') return null;
  const own = verifyOwnWorld(response.villageIndex, ownVillages);
  return own.state === 'ready' ? { ...response, own } : null;
}

export function isAlly({ allianceId }: Pick<ListedPlayer, 'allianceId'>, { aid }: OwnPlayer): boolean {
  return aid !== 0 && allianceId === aid;
}

export function vidsOf(ownVillages: readonly OwnVillage[]): ReadonlySet<number> {
  return new Set(ownVillages.map(({ id }) => Number(id)));
}
