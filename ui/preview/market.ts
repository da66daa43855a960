/*
 * Plays the market's back end for the settings and status commands. createMarketPreview holds the
 * settings in a closure: a valid patch or a reset replaces them, and later reads show the result.
 * The market's past is built once by marketAtWork, with times fixed at creation, and each status
 * answer lays the current enabled flag and mode over it. offersRead supplies the reading of one
 * village's offers within that past.
 */
import type { MarketOfferTemplate } from '../../src/config/market.ts';
import type { CommandOperations } from '../../src/control/commandObjectTypes.ts';
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import type { MarketSnapshot, MarketStatus } from '../../src/modules/market/marketStatusTypes.ts';
import type { LastOfferRead } from '../../src/modules/market/offers/offersTypes.ts';
import { validateMarketSettingsPatch } from '../../src/modules/market/settings/marketChecks.ts';
import {
  MARKET_SETTINGS_DEFAULTS,
  MARKET_SETTINGS_LIMITS,
  type MarketSettings,
  villageSwitches,
} from '../../src/modules/market/settings/marketFields.ts';

/**
 * The template type expands to getMarketSettings, setMarketSettings and resetMarketSettings.
 */
type MarketOperations = Pick<CommandOperations, `${'get' | 'set' | 'reset'}MarketSettings` | 'getMarketStatus'>;

const MINUTE = 60_000;

export const WOOD_FOR_CROP: MarketOfferTemplate = {
  giveResource: 'lumber',
  giveAmount: 1_000,
  wantResource: 'crop',
  wantAmount: 1_500,
  positions: 3,
};
const IRON_FOR_CLAY: MarketOfferTemplate = {
  giveResource: 'iron',
  giveAmount: 750,
  wantResource: 'clay',
  wantAmount: 750,
  positions: 1,
};

/**
 * Also the base of marketAtWork, which spreads it first and overrides what a working market would
 * have filled.
 */
export const MARKET_OFF: MarketSnapshot = {
  enabled: false,
  mode: 'dry-run',
  running: false,
  state: 'off',
  nextCycleAtMs: null,
  breakUntilMs: null,
  plannedSends: [],
  nextWake: null,
  lastStatus: null,
  lastCycleAt: null,
  lastPlans: [],
  offers: { mode: 'off', effectiveMode: 'off', villages: [], checks: [] },
};

/** A market that was at work until a moment ago, with the real checks of its settings. */
export function createMarketPreview({ villages }: StatusSnapshot): MarketOperations {
  // With a single village, other falls back to home, so donor and receiver are the same. With
  // none, both are empty strings and past stays null.
  const [home = '', other = home] = villages.map(({ id }) => id);
  const past = villages.length > 0 ? marketAtWork(home, other, Date.now()) : null;
  let settings: MarketSettings = {
    ...MARKET_SETTINGS_DEFAULTS,
    offersMode: 'dry-run',
    villages: { [home]: { give: true, receive: true, offers: true, offerTemplates: [WOOD_FOR_CROP, IRON_FOR_CLAY] } },
  };

  return {
    getMarketSettings: () => ({
      success: true,
      settings,
      defaults: MARKET_SETTINGS_DEFAULTS,
      limits: MARKET_SETTINGS_LIMITS,
      villages: {
        rows: villages.map(({ id, name }) => ({
          id,
          name,
          x: null,
          y: null,
          available: true,
          ...villageSwitches(settings, id),
        })),
        unlistedVillageIds: [],
      },
      incomingNotice: null,
    }),
    setMarketSettings(patch) {
      // The patch is checked against the current settings, and the verdict's value becomes the new
      // whole. A failed check returns before the assignment and leaves the settings as they were.
      const verdict = validateMarketSettingsPatch(patch, settings);
      if (!verdict.valid) return { success: false, error: verdict.error, errors: verdict.errors };
      settings = verdict.value;
      return { success: true, settings };
    },
    resetMarketSettings() {
      // Replaces the whole object, so the offer templates set up for the home village go as well.
      settings = MARKET_SETTINGS_DEFAULTS;
      return { success: true, settings };
    },
    getMarketStatus() {
      // Without villages there is no past to show, and the command fails instead of answering with
      // an empty status.
      if (!past) throw new Error('Nothing was read yet.');
      const { enabled, mode } = settings;
      // The overrides come after past, or the recorded values would win. The state is only ever
      // idle or off here.
      return { success: true, status: { ...past, enabled, mode, state: enabled ? 'idle' : 'off' } };
    },
  };
}

/**
 * The open offers and the rows must tally: two wood offers against 3 positions leave 1 missing,
 * and one iron offer against 1 position leaves none. The missing one isn't planned, because its
 * reason is below-reserve, so plannedOffers is 0.
 */
export function offersRead(villageId: string, readAt: number): LastOfferRead {
  const row = { planned: 0, merchantsPerOffer: 1, reasonDetail: null };
  return {
    villageId,
    villageName: null,
    readAt,
    reason: null,
    merchants: { available: 5, total: 10, capacityPerMerchant: 1_000 },
    openOffers: [WOOD_FOR_CROP, WOOD_FOR_CROP, IRON_FOR_CLAY].map((offer) => ({
      offered: { resource: offer.giveResource, amount: offer.giveAmount },
      wanted: { resource: offer.wantResource, amount: offer.wantAmount },
      merchants: 1,
    })),
    rows: [
      { ...row, rowIndex: 0, rowKey: 'a', template: WOOD_FOR_CROP, openCount: 2, missing: 1, reason: 'below-reserve' },
      { ...row, rowIndex: 1, rowKey: 'b', template: IRON_FOR_CLAY, openCount: 1, missing: 0, reason: null },
    ],
    plannedOffers: 0,
  };
}

/**
 * The figures are tied together. A stock of 4,800 crop shrinking by 1,200 an hour lasts 4 hours,
 * hence starvesAtMs at 240 minutes. The active delivery and the newest journal entry are the same
 * shipment, so they share cargo, villages and the arrival in 14 minutes.
 */
function marketAtWork(home: string, other: string, now: number): MarketStatus {
  const at = (minutes: number) => now + minutes * MINUTE;
  const cargo = { reason: 'starvation', resources: { wood: 0, clay: 0, iron: 0, crop: 3_000 } };
  // A base for the journal entries, each of which spreads it before its own fields. The order
  // matters for the skipped entry, whose donorId of null has to replace home.
  const send = { ...cargo, mode: 'live', donorId: home, receiverId: other } as const;
  const offer = { ...WOOD_FOR_CROP, mode: 'dry-run', villageId: home, openCount: 0 } as const;
  const detail = { donorReadFailures: [{ donorId: home, readFailureReason: 'market-page-inconsistent' }] };
  // The journal runs from newest to oldest. Its last entry, 1,600 minutes back, is 26 hours and 40
  // minutes old and so falls on an earlier day. The total of 132 is larger than the list, as if
  // only the latest entries were sent along.
  return {
    ...MARKET_OFF,
    executionAllowed: true,
    nextCycleAtMs: at(6),
    lastCycleAt: at(-2),
    lastResult: { status: 'decided', mode: 'live', plans: 1, skips: 1, pageReads: 2, sent: 1 },
    plannedSends: [
      {
        receiverVillageId: home,
        receiverName: null,
        donorVillageId: null,
        donorName: null,
        reason: 'build-shortage',
        notBeforeMs: at(4),
      },
    ],
    activeDeliveries: [
      {
        ...cargo,
        id: 'a',
        donorVillageId: home,
        receiverVillageId: other,
        buildTaskId: null,
        status: 'sent',
        arrivalAtMs: at(14),
      },
    ],
    starvation: [
      {
        villageId: other,
        name: null,
        netCropPerHour: -1_200,
        cropStock: 4_800,
        observedAtMs: now,
        hoursLeft: 4,
        starvesAtMs: at(240),
      },
    ],
    starvationKnown: true,
    offers: {
      mode: 'dry-run',
      effectiveMode: 'dry-run',
      villages: [offersRead(home, at(-9))],
      checks: [{ villageId: home, nextCheckAtMs: at(48), early: null }],
    },
    journal: {
      ok: true,
      error: null,
      total: 132,
      entries: [
        { ...send, status: 'sent', createdAt: at(-2), arrivalAtMs: at(14) },
        { ...offer, status: 'would-offer', createdAt: at(-9), count: 2 },
        { ...send, status: 'skipped', createdAt: at(-31), donorId: null, code: 'no-donor', detail, wakeAtMs: at(-16) },
        { ...send, status: 'refused', createdAt: at(-75), code: 'incoming-attack' },
        { ...send, status: 'unverified', createdAt: at(-1_600), verification: 'no-new-outgoing-row' },
      ],
    },
  };
}
