import { type HomeVillage, homeFromStoredRead, resolveHeroHomeVillage } from '../heroPage/heroHome.ts';
import { timeOf } from '../timing/isoTime.ts';
import type { HeroContext } from './heroContext.ts';

/** Until his page was read once, any village is only a guess at his home, and no move on the map is spent on it. */
export type HeroHome = { village: HomeVillage | null; isUnknown: boolean };

/** The stored home counts only while the same village still stands on its tile. */
export function resolveHome({ store, getVillages }: HeroContext): HeroHome {
  const read = store.readDecision();
  if (!read.ok) return { village: null, isUnknown: true };
  const villages = getVillages();
  const stored = homeFromStoredRead(read.state, villages);
  const { village } = resolveHeroHomeVillage({ heroState: stored && { homeMapId: stored.mapId }, villages });
  if (village && village.id === String(stored?.villageId)) {
    return { village: { ...village, name: village.name || (stored?.name ?? '') }, isUnknown: false };
  }
  return { village: null, isUnknown: timeOf(read.state.heroRead?.observedAt) === null };
}
