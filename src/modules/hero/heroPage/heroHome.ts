import type { VillageRecord } from '../../../config/village.ts';
import { mapIdOf } from '../../../utils/worldMap.ts';
import type { DecisionState, HeroHomeRecord, HeroReadRecord } from '../state/decisionState.ts';
import { onlyOne } from './parsers/heroText.ts';

export type OwnVillage = Pick<VillageRecord, 'id' | 'name' | 'x' | 'y'>;
export type HomeVillage = { id: string; name: string; x: number; y: number };

export type HomeResolution =
  { village: HomeVillage; code: null } | { village: null; code: typeof HERO_HOME_CODE.UNRESOLVED };

/** What a read of the hero page said of his home. */
type HomeRead = Pick<HeroReadRecord, 'homeMapId' | 'homeVillageName' | 'observedAt'>;

export const HERO_HOME_CODE = { UNRESOLVED: 'HERO_HOME_UNRESOLVED' } as const;

/** The one own village on the hero's home tile. Names change, and never decide. */
export function resolveHeroHomeVillage({
  heroState,
  villages,
}: {
  heroState: Pick<HomeRead, 'homeMapId'> | null;
  villages: readonly OwnVillage[];
}): HomeResolution {
  const homeMapId = heroState?.homeMapId;
  const onHomeTile = villages.flatMap(({ id, name, x, y }) =>
    homeMapId && id.trim() && x !== null && y !== null && mapIdOf(x, y) === homeMapId ? [{ id, name, x, y }] : [],
  );
  const village = onlyOne(onHomeTile);
  return village ? { village, code: null } : { village, code: HERO_HOME_CODE.UNRESOLVED };
}

export function homeRecordOf(read: HomeRead, villages: readonly OwnVillage[]): HeroHomeRecord | null {
  const { village } = resolveHeroHomeVillage({ heroState: read, villages });
  if (!village || !read.homeMapId) return null;
  const name = village.name || (read.homeVillageName ?? null);
  return { villageId: village.id, mapId: read.homeMapId, name, resolvedAt: read.observedAt ?? null };
}

export function homeFromStoredRead(
  { home, heroRead }: Pick<DecisionState, 'home' | 'heroRead'>,
  villages: readonly OwnVillage[],
): HeroHomeRecord | null {
  return home ?? (heroRead ? homeRecordOf(heroRead, villages) : null);
}

/** A page that names no home, as while he is dead, does not replace the one that is known. */
export function homeAfterRead(
  { home, heroState }: { home: HeroHomeRecord | null; heroState: Pick<HomeRead, 'homeMapId'> },
  stored: Pick<DecisionState, 'home' | 'heroRead'>,
  villages: readonly OwnVillage[],
): HeroHomeRecord | null {
  return heroState.homeMapId ? home : homeFromStoredRead(stored, villages);
}
