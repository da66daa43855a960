/*
 * Puts market values into words: amounts, resources, offers, modes, village names and the codes
 * that the market modules report. Code texts are looked up in stages, from the narrowest
 * vocabulary to the widest, and end with the raw code when no stage knows it. offerCodeText hands
 * over to codeText, which hands over to readFailureText. Because of that order, a new text for a
 * code belongs in the first stage that should win.
 */
import type { MarketOfferTemplate, MarketResource } from '../../../../src/config/market.ts';
import type { ResourceSet } from '../../../../src/modules/market/resourceSet.ts';
import type { OffersMode } from '../../../../src/modules/market/settings/marketFields.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { findCodeText } from '../../../parts/codeText.ts';
import { formatLiveAmount, NOTHING } from '../../../parts/format.ts';
import { LIVE_RESOURCE_KEYS } from '../../../parts/liveVillage.ts';

/** When a line is written, and what the villages are called then. */
export type Moment = { nowMs: number; villages: readonly { id: string; name: string | null }[] };

/**
 * A code that is not listed gives undefined here, so the lookups test the key before they
 * translate it.
 */
type Keys = Readonly<Record<string, TextKey>>;

/**
 * The literal types must survive, because translate takes known text keys and not just any string.
 */
const MODE_KEYS = {
  off: 'market.offers.mode.offShort',
  'dry-run': 'market.mode.dryRunShort',
  live: 'market.mode.liveShort',
} as const;

/** The codes whose key is not simply their name. */
const OFFER_CODE_KEYS: Keys = {
  'offer-unverified-pause': 'market.offerCode.unverifiedPause',
  'offer-refusal-cooldown': 'market.offerCode.refusalCooldown',
  'create-dialog-already-open': 'market.offerCode.dialogAlreadyOpen',
  'create-offer-button-missing': 'market.offerCode.createButtonMissing',
  'create-dialog-not-opened': 'market.offerCode.dialogNotOpened',
  'offer-stock-bar-mismatch': 'market.offerCode.stockBarMismatch',
  'offer-stock-unknown': 'market.offerCode.stockUnknown',
  'offer-tab-not-settled': 'market.offerCode.tabNotSettled',
  'offer-merchants-unreadable': 'market.offerCode.merchantsUnreadable',
  'offer-context-missing': 'market.offerCode.contextMissing',
  'offer-evaluate-failed': 'market.offerCode.evaluateFailed',
  'offer-capacity-unreadable': 'market.offerCode.capacityUnreadable',
  'offer-table-without-rows': 'market.offerCode.tableWithoutRows',
  'offer-row-unreadable': 'market.offerCode.rowUnreadable',
  'offers-mode-not-live': 'market.offerCode.modeNotLive',
  'offer-row-removed': 'market.offerCode.rowRemoved',
  'market-not-allowed': 'market.offerCode.marketOff',
};

/**
 * Also the last stage for send and offer codes, so a text added here shows up for those too unless
 * an earlier stage has its own.
 */
const READ_FAILURE_KEYS: Keys = {
  'village-activation-failed': 'market.offerCode.villageActivationFailed',
  'village-not-in-list': 'market.readFailure.villageNotInList',
  'market-building-view-failed': 'market.readFailure.buildingViewFailed',
  'market-slot-failed': 'market.readFailure.slotFailed',
  'market-send-tab-not-found': 'market.readFailure.sendTabNotFound',
  'market-send-tab-click-failed': 'market.readFailure.sendTabClickFailed',
  'market-send-context-not-confirmed': 'market.readFailure.sendContextNotConfirmed',
  'market-village-mismatch': 'market.readFailure.villageMismatch',
  'market-navigation-unexpected-error': 'market.readFailure.navigationError',
  'send-resources-context-not-confirmed': 'market.readFailure.pageNotRecognised',
  'send-resources-read-failed': 'market.readFailure.pageReadFailed',
  'market-page-inconsistent': 'market.readFailure.pageInconsistent',
  'market-page-unverified': 'market.readFailure.pageUnverified',
  'market-page-foreign-village': 'market.readFailure.foreignVillage',
  'market-page-stock-mismatch': 'market.readFailure.stockMismatch',
};

/**
 * Rounds before formatting: 12.6 is formatted as 13. Math.round takes halves upwards, so -2.5
 * becomes -2.
 */
export function formatAmount(value: number): string {
  return formatLiveAmount(Math.round(value));
}

/**
 * Two vocabularies meet here. Only lumber differs from its dictionary key, which is wood; the
 * other names are used as they come.
 */
export function resourceName(resource: MarketResource | keyof ResourceSet): string {
  return translate(`shell.resources.${resource === 'lumber' ? 'wood' : resource}`);
}

/**
 * Lists the positive amounts in the order of LIVE_RESOURCE_KEYS. A missing, zero or negative
 * amount is left out, and a null set or one with nothing positive in it gives the NOTHING
 * placeholder instead of an empty text.
 */
export function formatResources(resources: ResourceSet | null | undefined): string {
  const parts = LIVE_RESOURCE_KEYS.flatMap((key) => {
    const amount = resources?.[key] ?? 0;
    return amount > 0 ? [`${resourceName(key)} ${formatAmount(amount)}`] : [];
  });
  return parts.join(', ') || NOTHING;
}

export function formatOfferTemplate(offer: Omit<MarketOfferTemplate, 'positions'>): string {
  const given = `${formatAmount(offer.giveAmount)} ${resourceName(offer.giveResource)}`;
  return `${given} → ${formatAmount(offer.wantAmount)} ${resourceName(offer.wantResource)}`;
}

export function modeText(mode: OffersMode): string {
  return translate(MODE_KEYS[mode]);
}

/**
 * A reason without a text is shown as its raw code. A missing one stays null rather than becoming
 * a placeholder, which leaves it to the caller how an absent reason looks.
 */
export function needText(reason: string | null | undefined): string | null {
  return findCodeText('market.reason.', reason) ?? reason ?? null;
}

export function codeText(code: string): string {
  // A send or an offer can also fail on the way to the marketplace.
  return findCodeText('market.code.', code) ?? readFailureText(code);
}

/**
 * The special table comes first, then a key that matches the code's name, then the general market
 * codes. For example, market-slot-failed is not in the special table, so unless a text exists
 * under its own name it ends up at the slot text among the read failures.
 */
export function offerCodeText(code: string): string {
  const key = OFFER_CODE_KEYS[code];
  return key ? translate(key) : (findCodeText('market.offerCode.', code) ?? codeText(code));
}

/**
 * Null and the empty string read as unknown. An unlisted code is returned untranslated, so that
 * the reader still sees which one it was.
 */
export function readFailureText(code: string | null): string {
  if (!code) return translate('common.unknown');
  const key = READ_FAILURE_KEYS[code];
  return key ? translate(key) : code;
}

/** A village's name of today comes before the one that was written down. */
export function nameOrId({ villages }: Moment, id: string | null | undefined, name?: string | null): string | null {
  // Empty names must fall through as well as null ones, hence || and not ??. With id 7, no listed
  // name and a written name of blanks, the result is #7; without an id it is null.
  return villages.find((village) => village.id === id)?.name || name?.trim() || (id ? `#${id}` : null);
}

/**
 * With one end missing, the other stands alone without an arrow.
 */
export function routeText(donor: string | null, receiver: string | null): string {
  return [donor, receiver].filter(Boolean).join(' → ') || NOTHING;
}
