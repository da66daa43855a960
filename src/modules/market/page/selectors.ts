/*
 * Holds the selectors by which the market code finds its tabs, fields and numbers, and the mapping
 * from resource keys to the names the page uses. Selectors are composed from shared roots, so
 * changing a root moves whatever is built on it. `SEND_PAGE_LANDMARKS` gathers those of the send
 * tab into one object, which `readSendResourcesPage` hands to the extractor running in the page.
 */
import { BUILD_PAGE, buildPageOf, PAGE_TABS } from '../../../game/buildPage.ts';
import { FRAME } from '../../../game/frame.ts';
import { eachResource, type PerResource, RESOURCE_KEYS } from '../../../utils/resources.ts';
import { MARKETPLACE } from '../../navigation/openBuilding.ts';
import type { SendPageLandmarks } from './sendPage.page.ts';

/** What the game's inputs and icons call the resources. */
export const PAGE_RESOURCE_NAMES = {
  wood: 'lumber',
  clay: 'clay',
  iron: 'iron',
  crop: 'crop',
} as const satisfies PerResource<string>;

export const ACTIVE_VILLAGE_NAME_SELECTOR = `${FRAME.activeVillageBox} #villageName`;
/** Carries the active village's id. */
export const ACTIVE_VILLAGE_ID_SELECTOR = `${ACTIVE_VILLAGE_NAME_SELECTOR} input[data-did]`;
/**
 * The tab is recognised by its link parameters, not by its label, so the page's language doesn't
 * matter.
 */
export const SEND_TAB_SELECTOR = `${PAGE_TABS.bar} a${PAGE_TABS.tab}[href*="gid=17"][href*="t=5"]`;
export const OFFER_TAB_SELECTOR = `${PAGE_TABS.bar} a[href*="gid=17"][href*="t=2"]`;

export const SEND_RESOURCES_CONTEXT_SELECTORS = {
  building: buildPageOf(MARKETPLACE.gid),
  sendResources: '#marketplaceSendResources',
} as const;

/** The merchants' numbers, over deliveries and offers alike. */
export const MERCHANTS = {
  available: '.merchantsInformation .available .value',
  capacity: '.merchantsInformation .capacity .value',
} as const;
export const OFFER_TAB_ROOT = '#marketplaceOffer';

/**
 * The merchants' number is looked up under the offer root, because the bare `MERCHANTS` selectors
 * match on either tab.
 */
export const OFFER_TAB_CONTEXT_SELECTORS = {
  content: `${BUILD_PAGE.content}.buildMarketOffer`,
  merchants: `${OFFER_TAB_ROOT} ${MERCHANTS.available}`,
} as const;

const FORM_ROOT = SEND_RESOURCES_CONTEXT_SELECTORS.sendResources;

/**
 * Fields are scoped to the send form, so an input called "x" elsewhere on the page can't be taken
 * for the target's. `amount` is keyed by our resource keys: `wood` leads to the input named
 * "lumber".
 */
export const MARKET_SEND_SELECTORS = {
  x: `${FORM_ROOT} input[name="x"]`,
  y: `${FORM_ROOT} input[name="y"]`,
  amount: eachResource((key) => `${FORM_ROOT} input[name="${PAGE_RESOURCE_NAMES[key]}"]`),
  send: `${FORM_ROOT} .actionButtons button.send`,
} as const;

/**
 * Plain strings throughout, since the object is passed into the page. `amounts` is keyed by the
 * page's names, unlike `amount`: the extractor uses those keys both for its results and to
 * recognise the icons of a delivery.
 */
export const SEND_PAGE_LANDMARKS: SendPageLandmarks = {
  ...SEND_RESOURCES_CONTEXT_SELECTORS,
  ...MERCHANTS,
  anyBuilding: BUILD_PAGE.build,
  villageName: ACTIVE_VILLAGE_NAME_SELECTOR,
  villageId: ACTIVE_VILLAGE_ID_SELECTOR,
  ownPlayerName: `${FRAME.activeVillageBox} ${FRAME.playerName}`,
  ...MARKET_SEND_SELECTORS,
  amounts: Object.fromEntries(
    RESOURCE_KEYS.map((key) => [PAGE_RESOURCE_NAMES[key], MARKET_SEND_SELECTORS.amount[key]]),
  ),
};
