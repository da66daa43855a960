/*
 * Turns raw MARKET settings into a verdict: complete settings, or the list of what is wrong with
 * them. A stored file and an owner's change both end in the same judge, which fills gaps from the
 * defaults, reads each field and then compares fields with each other. One check object travels
 * through all readers, including those for villages and offer rows, and collects their errors.
 * Readers return a filler after a refusal and carry on, so one pass reports several errors.
 */
import type { Range } from '../../../config/timing.ts';
import { asInteger, isRecord, type JsonRecord, listOf, within } from '../../../utils/readers.ts';
import { createRecordCheck, type RecordVerdict, recordVerdict } from '../../storage/recordCheck.ts';
import {
  MARKET_OFFERS_MODES,
  MARKET_SETTINGS_DEFAULTS,
  MARKET_SETTINGS_ERROR,
  MARKET_SETTINGS_LIMITS,
  MARKET_SETTINGS_MODES,
  type MarketSettings,
  type MarketSettingsLimits,
} from './marketFields.ts';
import { type MarketCheck, readOfferRows } from './offerRowChecks.ts';
import { readVillageEntries } from './villageEntryChecks.ts';

/**
 * The check interval has limits too, but it is a pair of numbers and needs its own reader.
 */
type WholeField = Exclude<keyof MarketSettingsLimits, 'checkIntervalMinutes'>;

/**
 * The lower field, the upper field and the error code to use when the lower one is greater.
 */
const ORDERED_PAIRS = [
  ['marginMinPercent', 'marginMaxPercent', 'invalid-margin-range'],
  ['needDelayMinMinutes', 'needDelayMaxMinutes', 'invalid-need-delay-range'],
  ['donorGapMinMinutes', 'donorGapMaxMinutes', 'invalid-donor-gap-range'],
] as const;

/** A file or another device: what is missing takes its default, what is unknown is dropped. */
export function validateMarketSettings(raw: unknown): RecordVerdict<MarketSettings> {
  return isRecord(raw) ? judge(raw, { strict: false }) : refuseStructure('The MARKET settings must be an object.');
}

/** The owner's change. It names single villages, and null for one removes its entry. */
export function validateMarketSettingsPatch(patch: unknown, base: MarketSettings): RecordVerdict<MarketSettings> {
  if (!isRecord(patch)) return refuseStructure('A MARKET settings change must be an object.');
  const unknown = Object.keys(patch)
    .filter((field) => !Object.hasOwn(MARKET_SETTINGS_DEFAULTS, field))
    .map((field) => ({ field, error: MARKET_SETTINGS_ERROR.UNKNOWN_FIELD, message: 'This is not a MARKET setting.' }));
  // Unknown names end the check early, so wrong values in the same change are not reported until
  // the names are right.
  if (unknown.length > 0) return recordVerdict(unknown, base);

  // When villages is not a record this is false, which spreads to nothing. The wrong value then
  // stays in the patch and is refused by the village reader.
  const villages = isRecord(patch.villages) && { villages: mergeVillages(base.villages, patch.villages) };
  // The merged villages must come last, or the patch's few villages would replace the whole stored
  // map. The change is judged together with the base, so a new minimum is compared with the
  // maximum already in force.
  return judge({ ...base, ...patch, ...villages }, { strict: true });
}

/**
 * Merges field by field within a village: { give: false } changed by { receive: false } becomes {
 * give: false, receive: false }. The base stays as it was, because the result is built in a new
 * map.
 */
function mergeVillages(base: MarketSettings['villages'], changes: JsonRecord): JsonRecord {
  const merged = new Map<string, unknown>(Object.entries(base));
  for (const [id, change] of Object.entries(changes)) {
    // Something that is neither null nor a record, such as 7, is put in unchanged so that the
    // entry check can refuse it under its village id.
    if (change === null) merged.delete(id);
    else merged.set(id, isRecord(change) ? { ...base[id], ...change } : change);
  }
  return Object.fromEntries(merged);
}

function judge(given: JsonRecord, { strict }: { strict: boolean }): RecordVerdict<MarketSettings> {
  const check: MarketCheck = { ...createRecordCheck(), strict };
  // Only absent keys take a default. A key that is present with null keeps the null and has to
  // pass its check.
  const raw: JsonRecord = { ...MARKET_SETTINGS_DEFAULTS, ...given };
  // NaN stands in for a refused number. Comparisons with NaN are false, so a margin minimum of 140
  // gives one range error and no second one about its order with the maximum.
  const whole = (name: WholeField) => {
    const { min, max } = MARKET_SETTINGS_LIMITS[name];
    return check.wholeNumber(name, raw[name], [min, max], Number.NaN);
  };

  // Older files kept one list of offer rows for the whole account.
  const legacyRows = 'offerTemplates' in raw ? readOfferRows(check, 'offerTemplates', raw.offerTemplates) : [];
  const sends = {
    enabled: check.boolean('enabled', raw.enabled, false),
    mode: check.choice('mode', raw.mode, MARKET_SETTINGS_MODES, 'dry-run'),
    starvationAlertHours: whole('starvationAlertHours'),
    starvationTargetHours: whole('starvationTargetHours'),
    donorReservePercent: whole('donorReservePercent'),
    marginMinPercent: whole('marginMinPercent'),
    marginMaxPercent: whole('marginMaxPercent'),
    needDelayMinMinutes: whole('needDelayMinMinutes'),
    needDelayMaxMinutes: whole('needDelayMaxMinutes'),
    starvationMinDelaySeconds: whole('starvationMinDelaySeconds'),
    donorGapMinMinutes: whole('donorGapMinMinutes'),
    donorGapMaxMinutes: whole('donorGapMaxMinutes'),
  };
  // Equal hours pass. The error is put on the target field even when the alert was the one that
  // changed.
  if (sends.starvationAlertHours > sends.starvationTargetHours) {
    const message = 'starvationTargetHours must not be less than starvationAlertHours.';
    check.refuse('starvationTargetHours', 'invalid-starvation-range', message);
  }
  for (const [low, high, error] of ORDERED_PAIRS) check.order([low, high], sends[low], sends[high], error);

  const settings: MarketSettings = {
    ...sends,
    checkIntervalMinutes: readCheckInterval(check, raw.checkIntervalMinutes),
    villages: readVillageEntries(check, raw.villages, legacyRows),
    offersMode: check.choice('offersMode', raw.offersMode, MARKET_OFFERS_MODES, 'off'),
    useStorageThreshold: check.boolean('useStorageThreshold', raw.useStorageThreshold, false),
    storageThresholdPercent: whole('storageThresholdPercent'),
    offersCheckMinMinutes: whole('offersCheckMinMinutes'),
    offersCheckMaxMinutes: whole('offersCheckMaxMinutes'),
  };
  const { offersCheckMinMinutes: soonest, offersCheckMaxMinutes: latest } = settings;
  check.order(['offersCheckMinMinutes', 'offersCheckMaxMinutes'], soonest, latest, 'invalid-offers-check-range');
  return recordVerdict(check.errors, settings);
}

/**
 * Takes exactly two whole numbers: [5, 10, 15] leaves 15 in the rest and is refused. The limits
 * returned after that are a well-formed filler, and the noted error still makes the verdict
 * invalid.
 */
function readCheckInterval(check: MarketCheck, raw: unknown): Range {
  const field = 'checkIntervalMinutes';
  const { min, max } = MARKET_SETTINGS_LIMITS[field];
  const [low, high, ...more] = listOf(within(min, max, asInteger))(raw) ?? [];
  if (low === undefined || high === undefined || more.length > 0) {
    check.refuse(field, `invalid-${field}`, `${field} must be [min, max] whole minutes from ${min} to ${max}.`);
    return [min, max];
  }
  if (low > high) {
    check.refuse(field, 'invalid-check-interval-range', 'The check interval minimum must not exceed its maximum.');
  }
  return [low, high];
}

function refuseStructure(message: string): RecordVerdict<MarketSettings> {
  const error = { field: 'structure', error: MARKET_SETTINGS_ERROR.STRUCTURE, message };
  return recordVerdict([error], MARKET_SETTINGS_DEFAULTS);
}
