/*
 * Defines the shape of the hero's settings, the codes for errors and notices about them, and the
 * defaults used where nothing valid is stored. The mode, order and notice types are derived from
 * the constants further down, so the allowed values are listed once. The settings are readonly,
 * which is why code that adjusts them works on a copy.
 */
import type { Range } from '../../../config/timing.ts';

export type HeroMode = (typeof HERO_MODE)[keyof typeof HERO_MODE];
export type AdventureOrder = (typeof ADVENTURE_ORDERS)[number];

export type OasisSettings = Readonly<{
  enabled: boolean;
  eventType: 'raid';
  /** Which villages are scanned while the hero's home is unknown; named ones go first. */
  scope: 'home-village' | 'all-villages';
  /**
   * Up to 20 distinct ids, each a string of 1 to 12 digits; the list may be empty.
   */
  scanVillageIds: readonly string[];
  radiusFields: number;
  /**
   * May equal `movesPerDay` but not exceed it. A patch that breaks this is refused; in a stored
   * file both fields go back to their defaults. The two click budgets are tied in the same way.
   */
  movesPerSession: number;
  movesPerDay: number;
  clicksPerSession: number;
  clicksPerDay: number;
  /** Holds for adventures too. */
  minHealthPercent: number;
  maxPredictedLossPoints: number;
  minHealthAfterPercent: number;
  /**
   * Moves in steps of 0.1 from 0.3 to 5: 1.5 is accepted, 1.55 is not.
   */
  minWinMargin: number;
  /**
   * 0 is accepted here, unlike in the move and click budgets, which start at 1.
   */
  maxSendsPerDay: number;
  avoidAutoDodgeWindows: boolean;
  rankBy: 'resourcesPerHour';
  excludeFarmListOases: boolean;
  /** 0 is off. */
  skipRecentOwnRaidHours: number;
  /** 0 is off. */
  minExpectedRewardResources: number;
  /** Null leaves the configured range in force. */
  decisionIntervalMinutes: Range | null;
  discoveryIntervalMinutes: Range | null;
}>;

export type AdventureSettings = Readonly<{
  enabled: boolean;
  minHealthHardPercent: number;
  /** One way. */
  maxDurationMinutes: number;
  order: AdventureOrder;
}>;

export type HeroSettings = Readonly<{
  mode: HeroMode;
  /** The only game world on which live mode holds; null in a dry run. */
  liveArmedServerKey: string | null;
  features: Readonly<{ oases: OasisSettings; adventures: AdventureSettings }>;
}>;

export type HeroFieldError = {
  /** A dotted path; null for the patch as a whole. */
  field: string | null;
  /**
   * The two `exceeds-` codes are reported against the per-session field, and for a patch only once
   * each field is valid by itself.
   */
  code: 'unknown-field' | 'invalid-value' | 'not-an-object' | 'exceeds-clicks-per-day' | 'exceeds-moves-per-day';
};

export type HeroSettingsNotice = (typeof HERO_SETTINGS_NOTICE)[keyof typeof HERO_SETTINGS_NOTICE];

export const HERO_MODE = { DRY_RUN: 'dry-run', LIVE: 'live' } as const;

export const ADVENTURE_ORDER = { LIST: 'list', SHORTEST: 'shortest' } as const;
/**
 * `AdventureOrder` is taken from this list, so an order added to `ADVENTURE_ORDER` alone doesn't
 * become part of the type.
 */
export const ADVENTURE_ORDERS = [ADVENTURE_ORDER.LIST, ADVENTURE_ORDER.SHORTEST] as const;

/**
 * UNREADABLE and INVALID describe a load; a save that meets either answers STORED_UNUSABLE and
 * passes the load's code on as the cause.
 */
export const HERO_SETTINGS_ERROR = {
  UNREADABLE: 'hero-settings-unreadable',
  INVALID: 'hero-settings-invalid',
  PATCH_INVALID: 'hero-settings-patch-invalid',
  STORED_UNUSABLE: 'hero-settings-stored-unusable',
  WRITE_FAILED: 'hero-settings-write-failed',
} as const;

/**
 * LIVE_MODE_IGNORED accompanies a save that succeeded, FIELDS_RESET a load that replaced stored
 * values.
 */
export const HERO_SETTINGS_NOTICE = {
  LIVE_MODE_IGNORED: 'hero-settings-live-mode-ignored',
  FIELDS_RESET: 'hero-settings-fields-reset',
} as const;

/**
 * Each session budget must stay within its day budget here (4 of 100 moves, 20 of 500 clicks),
 * because a clash in a stored file is settled by putting both fields back to these values.
 */
export const HERO_DEFAULTS: HeroSettings = {
  mode: HERO_MODE.DRY_RUN,
  liveArmedServerKey: null,
  features: {
    oases: {
      enabled: true,
      eventType: 'raid',
      scope: 'home-village',
      scanVillageIds: [],
      radiusFields: 7,
      movesPerSession: 4,
      movesPerDay: 100,
      clicksPerSession: 20,
      clicksPerDay: 500,
      minHealthPercent: 60,
      maxPredictedLossPoints: 20,
      minHealthAfterPercent: 40,
      minWinMargin: 1.5,
      maxSendsPerDay: 6,
      avoidAutoDodgeWindows: true,
      rankBy: 'resourcesPerHour',
      excludeFarmListOases: true,
      skipRecentOwnRaidHours: 12,
      minExpectedRewardResources: 2_000,
      decisionIntervalMinutes: null,
      discoveryIntervalMinutes: null,
    },
    adventures: { enabled: false, minHealthHardPercent: 80, maxDurationMinutes: 60, order: ADVENTURE_ORDER.LIST },
  },
};
