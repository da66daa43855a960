import { FRAME } from '../../../game/frame.ts';
import { eachResource, type PerResource } from '../../../utils/resources.ts';

/** What the game's inputs and icons call the resources. */
export const PAGE_RESOURCE_NAMES = {
  wood: 'lumber',
  clay: 'clay',
  iron: 'iron',
  crop: 'crop',
} as const satisfies PerResource<string>;

export const ACTIVE_VILLAGE_NAME_SELECTOR = `${FRAME.activeVillageBox} #villageName`;
export const SEND_TAB_SELECTOR = '.contentNavi a.tabItem[href*="gid=17"][href*="t=5"]';
export const OFFER_TAB_SELECTOR = '.contentNavi a[href*="gid=17"][href*="t=2"]';

export const SEND_RESOURCES_CONTEXT_SELECTORS = {
  building: '#build.gid17',
  sendResources: '#marketplaceSendResources',
} as const;

export const OFFER_TAB_CONTEXT_SELECTORS = {
  content: '#content.buildMarketOffer',
  merchants: '#marketplaceOffer .merchantsInformation .available .value',
} as const;

const FORM_ROOT = SEND_RESOURCES_CONTEXT_SELECTORS.sendResources;

export const MARKET_SEND_SELECTORS = {
  x: `${FORM_ROOT} input[name="x"]`,
  y: `${FORM_ROOT} input[name="y"]`,
  amount: eachResource((key) => `${FORM_ROOT} input[name="${PAGE_RESOURCE_NAMES[key]}"]`),
  send: `${FORM_ROOT} .actionButtons button.send`,
} as const;
