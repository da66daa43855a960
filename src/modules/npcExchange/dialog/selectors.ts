/*
 * Holds the selectors by which the other dialog code finds the marketplace, the merchant's dialog
 * and its controls. Some are built from others or from the game's shared ones, so a change to
 * `NPC_TABLE_SELECTOR` also moves the resource icons.
 */
import { BUILD_PAGE, buildPageOf, PAGE_TABS } from '../../../game/buildPage.ts';
import { DIALOG, DIALOG_CANCEL } from '../../../game/dialogs.ts';
import { MARKETPLACE } from '../../navigation/openBuilding.ts';
import type { PerNpcResource } from '../amounts.ts';

/** Either one marks the marketplace's page. */
export const MARKETPLACE_CONTEXT_SELECTORS = [
  `${BUILD_PAGE.content}.buildMarket`,
  buildPageOf(MARKETPLACE.gid),
] as const;
export const MANAGEMENT_TAB_SELECTOR = `${PAGE_TABS.bar} a[href*="gid=17"][href*="t=0"]`;
/**
 * Matches the button by its exact English value; a button labelled otherwise is not found.
 */
export const NPC_EXCHANGE_BUTTON_SELECTOR = 'div.npcMerchant button[value="Exchange resources"]';

export const DIALOG_SELECTOR = `div.dialogWrapper div${DIALOG.exchange}`;
/**
 * The `:has` ties the cancel button to the wrapper that contains the exchange dialog, so another
 * dialog's button does not match.
 */
export const DIALOG_CANCEL_BUTTON_SELECTOR = `div.dialogWrapper:has(div${DIALOG.exchange}) ${DIALOG_CANCEL}`;
export const DIALOG_VILLAGE_ID_INPUT_SELECTOR = 'div.dialogWrapper input[name="villageId"]';
export const NPC_TABLE_SELECTOR = 'table#npc';
export const DISTRIBUTE_BUTTON_SELECTOR = '#submitText button[value="Distribute remaining resources."]';
/**
 * Serves for the press and for the price, which is read from this button's `coins` attribute.
 */
export const REDEEM_BUTTON_SELECTOR = '#npc_market_button';

/** The crop's icon is never pressed, so it has no selector. */
export const RESOURCE_ANCHOR_SELECTORS = {
  lumber: `${NPC_TABLE_SELECTOR} thead a:has(i.r1)`,
  clay: `${NPC_TABLE_SELECTOR} thead a:has(i.r2)`,
  iron: `${NPC_TABLE_SELECTOR} thead a:has(i.r3)`,
} as const;

/**
 * The ids count from 0 in the order lumber, clay, iron, crop, whereas the icon classes above start
 * at 1.
 */
export const ORIGINAL_RESOURCE_SELECTORS: PerNpcResource<string> = {
  lumber: '#org0',
  clay: '#org1',
  iron: '#org2',
  crop: '#org3',
};
export const DESIRED_INPUT_SELECTORS: PerNpcResource<string> = {
  lumber: 'input[name="desired0"]',
  clay: 'input[name="desired1"]',
  iron: 'input[name="desired2"]',
  crop: 'input[name="desired3"]',
};
export const SUM_SELECTOR = '#sum';
export const NEW_SUM_SELECTOR = '#newsum';
export const REMAIN_SELECTOR = '#remain';
