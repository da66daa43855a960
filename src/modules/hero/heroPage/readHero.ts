import { toIso } from '../../../utils/isoTime.ts';
import { heroLog } from '../heroLog.ts';
import type { HeroHomeRecord, HeroInputs, HeroReadRecord } from '../state/decisionState.ts';
import { HERO_STATUS } from '../state/heroSnapshot.ts';
import type { HeroStore } from '../state/heroStore.ts';
import { type HomeVillage, homeRecordOf, type OwnVillage, resolveHeroHomeVillage } from './heroHome.ts';
import type { HeroPageAdapter } from './heroPageAdapter.ts';
import { parseHeroAttributesEvidence } from './parsers/attributes.ts';
import { isTopBarAway } from './parsers/topBar.ts';

export type ReusableHeroRead = HeroInputs & { heroRead: HeroReadRecord };

export type ReadHeroOptions = {
  heroPage: Pick<HeroPageAdapter, 'readTopBarHint' | 'openHeroAttributes'>;
  store: Pick<HeroStore, 'saveHeroSnapshot' | 'saveHeroAwayRead'>;
  villages: readonly OwnVillage[];
  shouldStop: () => string | null;
  /** Whether the hero page is opened although the top bar shows him away. */
  readWhenAway?: boolean;
  /** A recent read that spares the hero page, as long as the top bar does not speak against it. */
  reuse?: ReusableHeroRead | null;
  now?: () => number;
};

export type HeroReadResult =
  | { kind: 'stopped'; stopped: string; phase: 'top-bar' | 'hero-page' }
  | { kind: 'away-hint'; awayHint: true }
  | { kind: 'unproven'; pageUnproven: true; attemptedAt: string; awayHint: boolean }
  | HeroPageRead;

export type HeroPageRead = ReusableHeroRead & {
  kind: 'read';
  reused: boolean;
  awayHint: boolean;
  /** By the top bar or by the page. */
  away: boolean;
  homeVillage: HomeVillage | null;
  home: HeroHomeRecord | null;
};

/** The top bar first, then the hero page; what that proves is stored as the newest that is known of him. */
export async function readHero(options: ReadHeroOptions): Promise<HeroReadResult> {
  const { heroPage, store, villages, shouldStop, readWhenAway = true, reuse = null, now = Date.now } = options;
  const stoppedAtOnce = shouldStop();
  if (stoppedAtOnce) return { kind: 'stopped', stopped: stoppedAtOnce, phase: 'top-bar' };

  const topBar = await heroPage.readTopBarHint();
  const awayHint = isTopBarAway(topBar.evidence);
  if (awayHint && !readWhenAway) return { kind: 'away-hint', awayHint };
  if (reuse && topBar.ok && !awayHint) return pageRead(reuse, { reused: true, awayHint });

  const stopped = shouldStop();
  if (stopped) return { kind: 'stopped', stopped, phase: 'hero-page' };
  const attemptedAt = toIso(now());
  const opened = await heroPage.openHeroAttributes();
  const { ok, reason, heroState, details: heroDetails } = parseHeroAttributesEvidence(opened.evidence);
  if (!ok) {
    heroLog.info(`hero page unproven: ${opened.reason ?? reason}`);
    return { kind: 'unproven', pageUnproven: true, attemptedAt, awayHint };
  }

  storeRead(store, { heroState, heroDetails });
  const { observedAt, homeMapId } = heroState;
  const heroRead = { attemptedAt, observedAt, homeMapId, homeVillageName: heroDetails.homeVillageName };
  // The first bar may be as old as the page it stood on.
  const isStillHinted = awayHint && isTopBarAway((await heroPage.readTopBarHint()).evidence);
  return pageRead({ heroState, heroDetails, heroRead }, { reused: false, awayHint: isStillHinted });

  function pageRead(
    read: ReusableHeroRead,
    { reused, awayHint }: Pick<HeroPageRead, 'reused' | 'awayHint'>,
  ): HeroPageRead {
    const { heroState, heroDetails, heroRead } = read;
    return {
      kind: 'read',
      reused,
      heroState,
      heroDetails,
      heroRead,
      awayHint,
      away: awayHint || heroState.status === HERO_STATUS.AWAY,
      homeVillage: resolveHeroHomeVillage({ heroState, villages }).village,
      home: homeRecordOf({ ...heroState, homeVillageName: heroDetails.homeVillageName }, villages),
    };
  }
}

/** The read holds whether or not it can be kept. */
function storeRead(store: ReadHeroOptions['store'], { heroState, heroDetails }: HeroInputs): void {
  const snapshot = store.saveHeroSnapshot(heroState);
  if (!snapshot.ok) heroLog.info(`hero snapshot not stored: ${snapshot.error}`);
  if (!heroDetails.away) return;
  const awayRead = store.saveHeroAwayRead({ ...heroDetails.away, observedAt: heroState.observedAt });
  if (!awayRead.ok) heroLog.info(`hero away read not stored: ${awayRead.error}`);
}
