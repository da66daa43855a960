/*
 * Puts the codes for skipped villages, failed page reads and held-back offers into words. There is
 * one table for each kind of code. Receiver and donor texts are exported as plain tables, while
 * read failures and offer reasons go through describe functions that share describeCode and add
 * the code in brackets. The tables stay apart because the same code can need other words:
 * 'no-marketplace' and 'stock-unknown' each appear in two of them with different texts.
 */
import type { DonorSkipCode, ReceiverSkipCode } from '../decide/decisionTypes.ts';
import type { MarketOfferReason } from '../offers/offerDecision.ts';
import type { OfferVillageReason } from '../offers/offersTypes.ts';
import type { MarketReadFailure } from '../page/marketplaceRead.ts';

/**
 * Record demands a text for each code in the union, so a new code without one fails the type
 * check.
 */
type Texts<Code extends string> = Readonly<Record<Code, string>>;

/**
 * Phrases without a capital or full stop, so that they fit inside a longer line. The offer village
 * table takes them over as well.
 */
const READ_FAILURE_TEXT: Texts<MarketReadFailure> = {
  'village-activation-failed': 'could not switch to the village',
  'no-marketplace': 'there is no Marketplace in this village',
  'market-building-view-failed': 'could not open the village buildings view',
  'market-slot-failed': 'could not open the Marketplace building',
  'market-send-tab-not-found': 'the Send resources tab was not found',
  'market-send-tab-click-failed': 'the Send resources tab did not open',
  'market-send-context-not-confirmed': 'the page that opened is not the Send resources tab',
  'market-offer-tab-not-found': 'the Offer tab was not found',
  'market-offer-tab-click-failed': 'the Offer tab did not open',
  'market-offer-context-not-confirmed': 'the page that opened is not the Offer tab',
  'market-village-mismatch': 'the Marketplace page opened for another village',
  'market-navigation-unexpected-error': 'an unexpected error while opening the Marketplace',
  'send-resources-context-not-confirmed': 'the Send resources page was not recognised',
  'send-resources-read-failed': 'the Send resources page could not be read',
  'market-page-inconsistent': 'the page did not finish loading (merchant count does not match the Marketplace level)',
  'market-page-unverified': 'could not prove the page belongs to this village (stock bar or village name unreadable)',
  'market-page-foreign-village': 'the page shows another village',
  'market-page-stock-mismatch': 'the stock in the send form differs from the stock bar, so the page was not trusted',
};

/**
 * Reasons why a village gets nothing now. 'its' means the receiver, so these texts need the
 * village named before them.
 */
export const RECEIVER_SKIP_TEXT: Texts<ReceiverSkipCode> = {
  'receive-disabled': 'receiving is switched off for this village',
  'receiver-stock-unknown': 'its stock or storage capacity is unknown (no fresh village data)',
  'receiver-coordinates-unknown': 'its map coordinates are unknown',
  'build-cost-exceeds-capacity': 'the BUILD cost is larger than its warehouse or granary',
  pacing: 'waiting the configured delay before sending',
  'incoming-attack': 'an incoming attack could land before or soon after a delivery',
  'attack-data-unavailable': 'attack data is unavailable, so BUILD deliveries wait',
  'delivery-in-transit': 'a MARKET delivery is already on the way',
  'receiver-read-failed': 'its own Marketplace page could not be read',
  'no-donor': 'no donor village can give',
};

/**
 * Kept shorter than the receiver texts. In the two pair entries and the refused one, 'this
 * village' is the receiver, not the donor that the reason belongs to.
 */
export const DONOR_SKIP_TEXT: Texts<DonorSkipCode> = {
  'give-disabled': 'giving is switched off',
  'coordinates-unknown': 'map coordinates unknown',
  'no-marketplace': 'no Marketplace',
  'read-failed': 'Marketplace read failed',
  'donor-gap': 'sent recently, waits the gap between sends',
  'donor-cooldown': 'paused after an unproductive read',
  'unverified-pair': 'an earlier send to this village is unverified',
  'refused-pair-cooldown': 'an earlier send to this village was refused, waits',
  'is-receiver': 'needs resources itself',
  'merchants-unreadable': 'merchants unreadable',
  'no-free-merchants': 'no free merchants',
  'stock-unknown': 'stock unknown',
  'capacity-unknown': 'storage capacity unknown',
  'reserve-unknown': 'reserve unknown (cost of its next BUILD task unknown)',
  'nothing-above-reserve': 'nothing above its reserve',
};

/**
 * An offer visit can fail while the Marketplace is being opened or while the Offer tab is read, so
 * the read failures are spread in first. A code repeated below them would take the later text.
 */
const OFFER_VILLAGE_TEXT: Texts<OfferVillageReason> = {
  ...READ_FAILURE_TEXT,
  'offer-context-missing': 'the Offer tab was not confirmed on the page',
  'offer-evaluate-failed': 'the Offer tab could not be read',
  'offer-merchants-unreadable': 'the merchants could not be read',
  'offer-capacity-unreadable': 'the merchant capacity could not be read',
  'offer-table-without-rows': 'the own offers table had no rows',
  'offer-row-unreadable': 'an own offer row could not be read',
  'offer-tab-not-settled': 'the Offer tab did not settle (reads kept changing)',
  'offer-stock-unknown': 'the village stock is unknown',
  'offer-stock-bar-mismatch': 'the stock bar showed another village',
};

/**
 * Reasons that hold back a single offer row, whereas the table above explains why the village's
 * Offer tab could not be used.
 */
const OFFER_ROW_TEXT: Texts<MarketOfferReason> = {
  'below-reserve': 'the stock would drop below the village reserve',
  'below-threshold': 'the stock is below the warehouse threshold',
  'no-merchants': 'not enough free merchants',
  'stock-unknown': 'the village stock is unknown',
  'capacity-unknown': 'the warehouse capacity is unknown',
  'reserve-unknown': 'the village reserve is unknown',
  'offer-unverified-pause': 'the row is paused after an unverified offer',
  'offer-refusal-cooldown': 'the row is paused after a refused attempt',
};

/**
 * The one describe function here that accepts undefined, so a failure without a code still gives a
 * readable line.
 */
export const describeReadFailure = (code: MarketReadFailure | undefined): string =>
  describeCode(READ_FAILURE_TEXT, code);

export const describeOfferVillageReason = (code: OfferVillageReason): string => describeCode(OFFER_VILLAGE_TEXT, code);

/**
 * The numbers are placed directly after the text, so they must bring their own leading space: ' (1
 * of 3)' with 'no-merchants' gives 'not enough free merchants (1 of 3) [no-merchants]'.
 */
export const describeOfferRowReason = (code: MarketOfferReason, numbers = ''): string =>
  describeCode(OFFER_ROW_TEXT, code, numbers);

/**
 * The code stays in brackets after the words, so a line can be traced back to its exact reason
 * even where two texts are alike. Without a code the numbers are left out too.
 */
function describeCode<Code extends string>(texts: Texts<Code>, code: Code | undefined, numbers = ''): string {
  return code ? `${texts[code]}${numbers} [${code}]` : 'unknown reason [unknown]';
}
