/*
 * Gathers the ways through the hero's pages behind one object bound to a single page. The readers
 * and clickers share one set of steps made from that page and its timings, while the top bar is
 * read straight from the page. Failed reads and clicks become results with a reason, so a caller
 * checks ok instead of catching. Leaving goes through the navigation module's header click, which
 * is passed in.
 */
import type { GamePage } from '../../../utils/gamePage.ts';
import type { ClickVillageViewControl } from '../../navigation/headerClick.ts';
import type { ExploreTarget } from '../state/adventureState.ts';
import type { HeroTiming } from '../timing/heroTiming.ts';
import { type AdventureListOpening, openAdventureList } from './adventureListOpening.ts';
import { type AttributesOpening, openHeroAttributes } from './attributesOpening.ts';
import { type ExploreOptions, type ExplorePressResult, pressExplore } from './explorePress.ts';
import { HERO_PAGE_CODE, HERO_PAGE_REASON, type HeroPageReason } from './heroPageCodes.ts';
import { HERO_PAGE_SELECTORS, RESOURCE_VIEW_PATHNAME } from './heroPageSelectors.ts';
import { createHeroPageSteps, type HeroPageSteps } from './heroPageSteps.ts';
import { readTopBarHeroEvidenceInPage, type TopBarHeroEvidence } from './parsers/topBar.page.ts';

/** The hero's pages, for one task under the page lock. Trouble with the page is answered, never thrown. */
export type HeroPageAdapter = {
  readTopBarHint(): Promise<TopBarHintRead>;
  openHeroAttributes(): Promise<AttributesOpening>;
  openAdventureList(): Promise<AdventureListOpening>;
  pressExplore(target: ExploreTarget, options: ExploreOptions): Promise<ExplorePressResult>;
  /** Without a key: on the page that confirms a send, Enter means Confirm. */
  leaveToResourceView(): Promise<PageLeave>;
};

type TopBarHintRead =
  | { ok: true; code: null; reason: null; evidence: TopBarHeroEvidence }
  | { ok: false; code: typeof HERO_PAGE_CODE.TOP_BAR_UNREADABLE; reason: HeroPageReason; evidence: null };

type PageLeave =
  | { ok: true; reason: null; clicked: true }
  | { ok: false; reason: HeroPageReason; clicked: boolean; navReason?: string | null };

/**
 * The header click is handed in by the caller, so this module does not depend on how it is carried
 * out.
 */
export type HeroPageDeps = { timings: HeroTiming; clickVillageViewControl: ClickVillageViewControl };

export function createHeroPageAdapter(
  page: GamePage,
  { timings, clickVillageViewControl }: HeroPageDeps,
): HeroPageAdapter {
  const steps = createHeroPageSteps(page, timings);
  return {
    readTopBarHint: () => readTopBarHint(page),
    openHeroAttributes: () => openHeroAttributes(steps),
    openAdventureList: () => openAdventureList(steps),
    pressExplore: (target, options) => pressExplore(steps, target, options),
    leaveToResourceView: () => leaveToResourceView(steps, clickVillageViewControl),
  };
}

async function readTopBarHint(page: GamePage): Promise<TopBarHintRead> {
  // A failed evaluation and an empty answer both end as null, and so share one refusal.
  const evidence = await page.evaluate(readTopBarHeroEvidenceInPage).catch(() => null);
  if (evidence) return { ok: true, code: null, reason: null, evidence };
  return { ok: false, code: HERO_PAGE_CODE.TOP_BAR_UNREADABLE, reason: HERO_PAGE_REASON.TOP_BAR_UNREADABLE, evidence };
}

async function leaveToResourceView(
  { page, isAt, count, appears }: HeroPageSteps,
  clickHeader: ClickVillageViewControl,
): Promise<PageLeave> {
  const { resourceView, resourceViewBody } = HERO_PAGE_SELECTORS;
  // Refused before any click, so clicked is surely false here.
  if ((await count(resourceView)) !== 1) {
    return { ok: false, reason: HERO_PAGE_REASON.RESOURCE_LINK_NOT_UNIQUE, clicked: false };
  }
  // A throw becomes null, which leaves no reason to tell whether the press took place.
  const press = await clickHeader(page, page.locator(resourceView), { view: 'resource' }).catch(() => null);
  if (!press?.ok) {
    const navReason = press?.reason ?? null;
    // Without a reason, or when the dispatch was not confirmed, the link may have been pressed, so
    // clicked is true. Any other reason counts as not pressed: a refusal with its own code gives
    // RESOURCE_LINK_NOT_PRESSED and clicked false.
    const clicked = navReason === null || navReason === 'dispatch-not-confirmed';
    const reason = clicked ? HERO_PAGE_REASON.RESOURCE_LINK_CLICK_FAILED : HERO_PAGE_REASON.RESOURCE_LINK_NOT_PRESSED;
    return { ok: false, reason, clicked, navReason };
  }
  // The click alone proves nothing: the body of the resource view must appear and the address must
  // match. The wait comes first, so that the address is read after the page had time to change.
  if ((await appears(resourceViewBody)) && isAt(RESOURCE_VIEW_PATHNAME))
    return { ok: true, reason: null, clicked: true };
  // The press was confirmed but the arrival was not, so clicked stays true although the leave
  // failed.
  return { ok: false, reason: HERO_PAGE_REASON.RESOURCE_VIEW_NOT_PROVEN, clicked: true };
}
