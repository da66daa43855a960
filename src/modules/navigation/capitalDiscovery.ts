import { BUILD_PAGE } from '../../game/buildPage.ts';
import { FRAME, readActiveVillageId, VILLAGE_VIEWS } from '../../game/frame.ts';
import { LOOK_PAUSE_MS } from '../../game/waitForAddress.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { pollUntil } from '../../utils/pollUntil.ts';
import { readProfileInPage } from './profile.page.ts';
import { type KnownVillage, type ProfileCapitalDoubt, proveProfileCapital } from './profileCapital.ts';
import { clickWithProvenEffect } from './provenClick.ts';
import type { SwitchVillage } from './villageSwitch.ts';
import type { VillageViews } from './villageViews.ts';

type CapitalDiscovery = {
  /** Whether the view and the village that were open are open again. */
  restored: boolean;
  accountTribeId: number | null;
} & (
  | { success: true; capitalId: string; reason: null }
  | {
      success: false;
      capitalId: null;
      reason: ProfileCapitalDoubt | 'profile-link-not-found' | 'profile-link-click-failed' | 'profile-page-not-loaded';
      /** What the profile showed instead. */
      diagnostic?: string;
    }
);

/** The caller holds the page. */
export type DiscoverCapitalVillageId = (
  page: GamePage,
  options: { knownVillages: readonly KnownVillage[] },
) => Promise<CapitalDiscovery>;

const OWN_PROFILE_LINK = `${FRAME.playerName} a[href*="/profile/"]`;
/** On top of the time that a press has to take effect. */
const PROFILE_TIMEOUT_MS = 15_000;

/** Reads on the player's own profile page which village is the capital, and goes back to where the page was. */
export function createCapitalDiscovery({
  navigateToVillageView,
  switchVillage,
}: {
  navigateToVillageView: VillageViews['navigateToVillageView'];
  switchVillage: SwitchVillage;
}): DiscoverCapitalVillageId {
  return async function discoverCapitalVillageId(page, { knownVillages }) {
    const failed = { success: false, capitalId: null, accountTribeId: null } as const;
    const link = page.locator(OWN_PROFILE_LINK);
    if ((await link.count()) === 0) return { ...failed, reason: 'profile-link-not-found', restored: true };

    const view = page.url().includes(VILLAGE_VIEWS.building.urlFragment) ? 'building' : 'resource';
    const villageId = await readActiveVillageId(page);
    const press = await clickWithProvenEffect(page, link);
    if (!press.clicked) return { ...failed, reason: 'profile-link-click-failed', restored: true };
    const profile = await pollUntil(
      () => page.evaluate(readProfileInPage, BUILD_PAGE.content).catch(() => null),
      Boolean,
      {
        timeoutMs: PROFILE_TIMEOUT_MS,
        pauseMs: LOOK_PAUSE_MS,
      },
    );
    const back = await navigateToVillageView(page, view);
    const restored = back.ok && (villageId === null || (await switchVillage(page, villageId)).success);
    if (!profile) return { ...failed, reason: 'profile-page-not-loaded', restored };
    return { ...proveProfileCapital(profile, knownVillages), restored };
  };
}
