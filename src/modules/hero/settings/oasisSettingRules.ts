/*
 * Decides which values each oasis setting may take and which settings have to agree with each
 * other. The limits feed the range tests, and the rules hold one test per field, which the merge
 * runs over a stored file or a patch. The check across fields stands apart because it needs
 * complete settings: for a patch a clash becomes an error, while a load resets both fields of the
 * pair.
 */
import type { HeroFieldError, OasisSettings } from './heroSettingsTypes.ts';
import { isStoredPacing } from './pacing.ts';
import { isBoolean, isOneOf, isWithin, type SettingLimit, type SettingRules } from './settingRules.ts';

/**
 * A step is counted from zero, not from `min`. In floating point 0.3 / 0.1 comes to
 * 2.9999999999999996, which passes as 3 thanks to the tolerance in `isWithin`.
 */
export const OASIS_SETTING_LIMITS = {
  radiusFields: { type: 'integer', min: 1, max: 20 },
  movesPerSession: { type: 'integer', min: 1, max: 20 },
  movesPerDay: { type: 'integer', min: 1, max: 100 },
  clicksPerSession: { type: 'integer', min: 1, max: 100 },
  clicksPerDay: { type: 'integer', min: 1, max: 500 },
  minHealthPercent: { type: 'integer', min: 1, max: 100 },
  maxPredictedLossPoints: { type: 'integer', min: 0, max: 100 },
  minHealthAfterPercent: { type: 'integer', min: 1, max: 100 },
  minWinMargin: { type: 'number', min: 0.3, max: 5, step: 0.1 },
  maxSendsPerDay: { type: 'integer', min: 0, max: 50 },
  skipRecentOwnRaidHours: { type: 'integer', min: 0, max: 168 },
  minExpectedRewardResources: { type: 'integer', min: 0, max: 1_000_000 },
} as const satisfies Record<string, SettingLimit>;

const MOST_SCAN_VILLAGES = 20;

/**
 * The parameter type ties `limited` to the names in the table, so a rule can't ask for a limit
 * that isn't there.
 */
const limited = (field: keyof typeof OASIS_SETTING_LIMITS) => isWithin(OASIS_SETTING_LIMITS[field]);

/**
 * The merge walks these keys in order and reports a key outside them as unknown, so a new oasis
 * field can't be stored or patched without an entry here.
 */
export const OASIS_SETTING_RULES: SettingRules<OasisSettings> = {
  enabled: isBoolean,
  eventType: isOneOf(['raid']),
  scope: isOneOf(['home-village', 'all-villages']),
  scanVillageIds: isVillageIdList,
  radiusFields: limited('radiusFields'),
  movesPerSession: limited('movesPerSession'),
  movesPerDay: limited('movesPerDay'),
  clicksPerSession: limited('clicksPerSession'),
  clicksPerDay: limited('clicksPerDay'),
  minHealthPercent: limited('minHealthPercent'),
  maxPredictedLossPoints: limited('maxPredictedLossPoints'),
  minHealthAfterPercent: limited('minHealthAfterPercent'),
  minWinMargin: limited('minWinMargin'),
  maxSendsPerDay: limited('maxSendsPerDay'),
  avoidAutoDodgeWindows: isBoolean,
  rankBy: isOneOf(['resourcesPerHour']),
  excludeFarmListOases: isBoolean,
  skipRecentOwnRaidHours: limited('skipRecentOwnRaidHours'),
  minExpectedRewardResources: limited('minExpectedRewardResources'),
  decisionIntervalMinutes: isStoredPacing('decisionIntervalMinutes'),
  discoveryIntervalMinutes: isStoredPacing('discoveryIntervalMinutes'),
};

/** A session's budget may not exceed the day's. */
const CROSS_FIELD_PAIRS = [
  { perSession: 'clicksPerSession', perDay: 'clicksPerDay', code: 'exceeds-clicks-per-day' },
  { perSession: 'movesPerSession', perDay: 'movesPerDay', code: 'exceeds-moves-per-day' },
] as const;

/**
 * Equal budgets pass: 20 clicks a session with 20 a day is fine, with 19 a day the clicks pair is
 * returned.
 */
export function clashingPairs(oases: OasisSettings) {
  return CROSS_FIELD_PAIRS.filter(({ perSession, perDay }) => oases[perSession] > oases[perDay]);
}

/**
 * The session's field is named even when the patch changed the day's. Lowering `movesPerDay` to 3
 * while `movesPerSession` is 4 reports `features.oases.movesPerSession`.
 */
export function oasisCrossFieldErrors(oases: OasisSettings): HeroFieldError[] {
  return clashingPairs(oases).map(({ perSession, code }) => ({ field: `features.oases.${perSession}`, code }));
}

function isVillageIdList(value: unknown): value is readonly string[] {
  if (!Array.isArray(value) || value.length > MOST_SCAN_VILLAGES) return false;
  // A repeated id makes the set smaller than the list, so ['12', '12'] is refused. One bad entry,
  // such as the number 12 instead of a string, rejects the whole list.
  return new Set(value).size === value.length && value.every((id) => typeof id === 'string' && /^\d{1,12}$/.test(id));
}
