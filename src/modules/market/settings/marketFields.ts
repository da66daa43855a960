/*
 * Holds the shape, defaults, limits and error codes of the MARKET settings, and answers what one
 * village may do. The types are derived from marketDefaults and from the constants here, so a
 * field added to the defaults reaches them by itself. The two functions at the end supply the
 * values that a stored village entry leaves out.
 */
import { type MarketOfferTemplate, marketDefaults } from '../../../config/market.ts';

export type MarketSettings = ReturnType<typeof marketDefaults>;
export type MarketMode = MarketSettings['mode'];
export type OffersMode = MarketSettings['offersMode'];
export type MarketSettingsLimits = typeof MARKET_SETTINGS_LIMITS;

/**
 * The freeze is shallow: the objects inside, such as villages, can still be changed, so copy them
 * before altering anything.
 */
export const MARKET_SETTINGS_DEFAULTS: Readonly<MarketSettings> = Object.freeze(marketDefaults());

/**
 * Each end is checked against its own limits first, and the order within a pair is checked
 * separately. For checkIntervalMinutes the limits hold for both numbers of the pair.
 */
export const MARKET_SETTINGS_LIMITS = {
  starvationAlertHours: { min: 1, max: 72 },
  starvationTargetHours: { min: 1, max: 96 },
  donorReservePercent: { min: 0, max: 90 },
  marginMinPercent: { min: 0, max: 100 },
  marginMaxPercent: { min: 0, max: 100 },
  needDelayMinMinutes: { min: 1, max: 120 },
  needDelayMaxMinutes: { min: 1, max: 120 },
  starvationMinDelaySeconds: { min: 30, max: 1_800 },
  donorGapMinMinutes: { min: 1, max: 60 },
  donorGapMaxMinutes: { min: 1, max: 60 },
  checkIntervalMinutes: { min: 1, max: 120 },
  storageThresholdPercent: { min: 1, max: 100 },
  offersCheckMinMinutes: { min: 5, max: 720 },
  offersCheckMaxMinutes: { min: 5, max: 720 },
} as const;

export const MARKET_SETTINGS_MODES = ['dry-run', 'live'] as const;
export const MARKET_OFFERS_MODES = ['off', 'dry-run', 'live'] as const;
/** Offers call wood as the game's page does. */
export const MARKET_OFFER_RESOURCES = ['lumber', 'clay', 'iron', 'crop'] as const;
/**
 * This list also decides which fields a strict check accepts and which ones are compared to find
 * duplicate rows.
 */
export const MARKET_OFFER_TEMPLATE_FIELDS = [
  'giveResource',
  'giveAmount',
  'wantResource',
  'wantAmount',
  'positions',
] as const;

/** Whether a device acts, and for real, is never another device's to say. */
export const MARKET_DEVICE_LOCAL_FIELDS = ['enabled', 'mode', 'offersMode'] as const satisfies (keyof MarketSettings)[];

export const MAX_OFFER_TEMPLATES = 20;
export const MAX_OFFER_POSITIONS = 10;
export const MAX_OFFER_AMOUNT = 10_000_000;
export const MAX_MARKET_VILLAGE_ENTRIES = 500;

export const MARKET_SETTINGS_ERROR = {
  STRUCTURE: 'invalid-market-structure',
  UNKNOWN_FIELD: 'unknown-market-setting',
  WRITE_FAILED: 'market-settings-write-failed',
} as const;

export const MARKET_INCOMING_NOTICE = { INVALID_USED_DEFAULTS: 'shared-market-invalid-defaults-used' } as const;

/** A village without an entry gives and receives, and offers nothing. */
export function villageSwitches({ villages }: Pick<MarketSettings, 'villages'>, villageId: string) {
  // The defaults work per field as well, so { give: false } still receives and does not offer.
  const { give = true, receive = true, offers = false } = villages[villageId] ?? {};
  return { give, receive, offers };
}

export function villageOfferTemplates(
  { villages }: Pick<MarketSettings, 'villages'>,
  villageId: string,
): readonly MarketOfferTemplate[] {
  // An entry may exist without rows, so both a missing village and a missing list give an empty
  // list.
  return villages[villageId]?.offerTemplates ?? [];
}
