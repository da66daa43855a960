import { VILLAGE_VIEWS } from '../../../game/frame.ts';

export const HERO_PAGE_SELECTORS = {
  portrait: 'a#heroImageButton[href="/hero"]',
  heroPage: '#heroV2',
  tabs: '#heroV2 .contentNavi a.tabItem',
  attributes: '#heroV2 .heroAttributes',
  resourceView: VILLAGE_VIEWS.resource.selector,
  resourceViewBody: 'body.village1',
  adventureButton: 'a.layoutButton.adventure[href="/hero/adventures"]',
  adventurePage: '#heroAdventure',
  exploreButtons: '#heroAdventure table.adventureList > tbody > tr > td.button > button',
  adventureStarted: '#heroAdventure .adventureStarted',
} as const;

export const RESOURCE_VIEW_PATHNAME = '/dorf1.php';

/** The tabs have no address and are translated: only their number and order tell which one is Attributes. */
export const HERO_TAB_LAYOUTS: readonly number[] = [3, 4];
export const ATTRIBUTES_TAB_INDEX = 1;
