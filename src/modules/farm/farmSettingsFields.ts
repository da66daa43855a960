/*
 * Turns raw values for the farm settings into typed ones, or refuses them with an error code and a
 * message. The table has one check for each setting, and the settings store is given the whole
 * table. A check sees one value at a time, so a rule between two fields, such as the order of the
 * interval bounds, has to be kept by the store. Numbers share one factory that differs only by its
 * bounds.
 */
import type { FarmingStrategy } from '../../config/farm.ts';
import { asDecimal, asFilledText, asText, oneOf } from '../../utils/readers.ts';
import { type FieldCheck, type FieldChecks, refuse } from '../storage/settings.ts';
import type { FarmSettings, SendAllStartMode } from './farmSettings.ts';
import { normalizeFarmListNameForCompare } from './oasisFarmLists.ts';

type Bounds = readonly [min: number, max: number];

/**
 * The type check proves that each entry is a FarmingStrategy, but not that the list is complete: a
 * strategy added to the type is refused until it is added here. The refusal message lists them in
 * this order.
 */
const ALLOWED_FARM_STRATEGIES = ['roi', 'bounty', 'hybrid'] as const satisfies readonly FarmingStrategy[];
const ALLOWED_SEND_ALL_START_MODES = ['per-list', 'start-all'] as const;

/**
 * Both ends are allowed in these ranges.
 */
const INTERVAL_MINUTES: Bounds = [3, 1440];
const COOLDOWN_MINUTES: Bounds = [1, 1440];
const FARM_LIST_COUNT: Bounds = [0, 100];
const MAX_YELLOW_SWORD_LIST_ITEMS = 50;
const MAX_YELLOW_SWORD_NAME_LENGTH = 100;

/**
 * Case and outer spaces don't count, so ' ROI ' gives 'roi'; 'loot' gives null.
 */
export function asFarmingStrategy(raw: unknown): FarmingStrategy | null {
  return oneOf(ALLOWED_FARM_STRATEGIES)(asText(raw)?.trim().toLowerCase());
}

export const FARM_SETTINGS_FIELDS: FieldChecks<FarmSettings> = {
  farmingStrategy(raw) {
    const value = asFarmingStrategy(raw);
    if (value) return { valid: true, value };
    return refuse('invalid-farming-strategy', `farmingStrategy must be one of: ${ALLOWED_FARM_STRATEGIES.join(', ')}.`);
  },
  sendAllEnabled(raw, field) {
    if (typeof raw === 'boolean') return { valid: true, value: raw };
    return refuse(`invalid-${field}`, `${field} must be a boolean.`);
  },
  // The raw value is compared as it is, unlike the strategy: 'Per-List' is refused.
  sendAllStartMode(raw) {
    const value = oneOf<SendAllStartMode>(ALLOWED_SEND_ALL_START_MODES)(raw);
    if (value) return { valid: true, value };
    return refuse(
      'invalid-send-all-start-mode',
      `sendAllStartMode must be one of: ${ALLOWED_SEND_ALL_START_MODES.join(', ')}.`,
    );
  },
  intervalMinMinutes: numberWithin(INTERVAL_MINUTES),
  intervalMaxMinutes: numberWithin(INTERVAL_MINUTES),
  recentlySentCooldownMinutes: numberWithin(COOLDOWN_MINUTES),
  farmListCount: numberWithin(FARM_LIST_COUNT, { isWhole: true }),
  yellowSwordFarmListNames(raw) {
    const refuseList = (message: string) => refuse('invalid-yellow-sword-list', `yellowSwordFarmListNames ${message}`);
    const refuseEntry = (message: string) => refuse('invalid-yellow-sword-list-entry', message);
    if (!Array.isArray(raw)) return refuseList('must be an array.');
    // Checked before the loop, so an oversized list is refused without reading its entries.
    if (raw.length > MAX_YELLOW_SWORD_LIST_ITEMS) {
      return refuseList(`must contain at most ${MAX_YELLOW_SWORD_LIST_ITEMS} entries.`);
    }
    const names = new Map<string, string>();
    for (const entry of raw) {
      if (typeof entry !== 'string') return refuseEntry('Each Farm List name must be a string.');
      const name = asFilledText(entry);
      if (name === null) return refuseEntry('Farm List names cannot be empty.');
      if (name.length > MAX_YELLOW_SWORD_NAME_LENGTH) {
        return refuseEntry(`Farm List names must be at most ${MAX_YELLOW_SWORD_NAME_LENGTH} characters.`);
      }
      // Names are compared in normalized form but kept as typed, less their outer spaces. With '
      // Oasis A ' and 'oasis a ', the second meets the key of the first and the whole list is
      // refused.
      const compared = normalizeFarmListNameForCompare(name);
      if (names.has(compared)) {
        return refuse('duplicate-yellow-sword-list-entry', `Duplicate Farm List name (case-insensitive): "${name}".`);
      }
      names.set(compared, name);
    }
    // A Map keeps the order of insertion, so the names come out in the order given.
    return { valid: true, value: [...names.values()] };
  },
};

/**
 * Builds a check whose error code and message take the name of the field it is called for. Text is
 * read too: '8.5' becomes 8.5.
 */
function numberWithin([min, max]: Bounds, { isWhole = false } = {}): FieldCheck<number> {
  return (raw, field) => {
    const refuseNumber = (message: string) => refuse(`invalid-${field}`, `${field} ${message}`);
    const value = asDecimal(raw);
    if (value === null) return refuseNumber('must be a finite number.');
    // Comes before the range, so 7.5 lists is answered with the integer message and 101 with the
    // range message.
    if (isWhole && !Number.isInteger(value)) return refuseNumber('must be an integer.');
    if (value < min || value > max) return refuseNumber(`must be at least ${min} and at most ${max}.`);
    return { valid: true, value };
  };
}
