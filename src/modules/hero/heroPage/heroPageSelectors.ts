import { PAGE_TABS } from '../../../game/buildPage.ts';
import { VILLAGE_VIEWS } from '../../../game/frame.ts';

const HERO_PAGE = '#heroV2';
const ADVENTURE_PAGE = '#heroAdventure';
const ADVENTURE_TABLE = `${ADVENTURE_PAGE} table.adventureList`;
const ADVENTURE_ROWS = `${ADVENTURE_TABLE} > tbody > tr`;
const EXPLORE_CELL = 'td.button';

export const HERO_PAGE_SELECTORS = {
  portrait: 'a#heroImageButton[href="/hero"]',
  heroPage: HERO_PAGE,
  tabs: `${HERO_PAGE} ${PAGE_TABS.bar} a${PAGE_TABS.tab}`,
  attributes: `${HERO_PAGE} .heroAttributes`,
  resourceView: VILLAGE_VIEWS.resource.selector,
  resourceViewBody: 'body.village1',
  adventureButton: 'a.layoutButton.adventure[href="/hero/adventures"]',
  /** Where the hero is, on both of his pages, and within it when he arrives. */
  heroState: '.heroState',
  arrivalTimer: '.timerReact',
  adventurePage: ADVENTURE_PAGE,
  /** The call in the page's script that brings the list. */
  adventuresCall: 'HeroAdventure.render(',
  adventureTable: ADVENTURE_TABLE,
  adventureRows: ADVENTURE_ROWS,
  /** Within a row. */
  exploreCell: EXPLORE_CELL,
  exploreButtons: `${ADVENTURE_ROWS} > ${EXPLORE_CELL} > button`,
  adventureStarted: `${ADVENTURE_PAGE} .adventureStarted`,
} as const;

export type HeroPageSelectors = Readonly<Record<keyof typeof HERO_PAGE_SELECTORS, string>>;

export const RESOURCE_VIEW_PATHNAME = '/dorf1.php';

/** The tabs have no address and are translated: only their number and order tell which one is Attributes. */
export const HERO_TAB_LAYOUTS: readonly number[] = [3, 4];
export const ATTRIBUTES_TAB_INDEX = 1;
