/*
 * Checks a patch of unknown shape against the current settings of a village and returns either the
 * complete new settings or the first refusal. Two tables hold one check per field, and overlay
 * walks through a table, laying each accepted value over a copy of the settings. The military
 * object is checked by the same function with its own table, so a patch may name just a part of
 * it. The order of the entries matters, because a later check can depend on values accepted before
 * it.
 */
import { asBoolean, asWholeNumber, isRecord, type JsonRecord, oneOf, within } from '../../utils/readers.ts';
import { refuse, type Verdict } from '../storage/settings.ts';
import { validateResourceShares, validateTrainingBuildings } from './trainingBuildingChecks.ts';
import {
  getActiveTrainingBuildings,
  MAX_RESOURCE_SHARE_TOTAL,
  type ResourceMode,
  sumOfActiveShares,
} from './villageMilitary.ts';
import { VALID_MAX_FIELD_LEVEL_MODES, type VillageSettings } from './villageSettingsView.ts';

/** In the order in which the fields are checked; each check sees what the ones before it changed. */
type Checks<S> = { readonly [K in keyof S]: (raw: unknown, settings: S) => Verdict<S[K]> };

const VALID_RESOURCE_MODES: readonly ResourceMode[] = ['economy', 'military'];
const DEFAULT_RESOURCE_MODE: ResourceMode = 'economy';

const VALID_MILITARY_MODES = ['dry-run', 'live'] as const;
const MIN_MAX_FIELD_LEVEL = 0;
const MAX_MAX_FIELD_LEVEL = 20;
const MIN_CROP_THRESHOLD = -1_000_000;
const MAX_CROP_THRESHOLD = 1_000_000;

const MILITARY_CHECKS: Checks<VillageSettings['military']> = {
  enabled: (raw) => must(asBoolean(raw), 'invalid-military-enabled', 'military.enabled must be a boolean.'),
  mode: (raw) => mustBeOneOf(VALID_MILITARY_MODES, raw, 'invalid-military-mode', 'military.mode'),
  // Null or an empty text means the default 'economy', so the owner can clear the field.
  resourceMode: (raw) =>
    mustBeOneOf(
      VALID_RESOURCE_MODES,
      isEmpty(raw) ? DEFAULT_RESOURCE_MODE : raw,
      'invalid-military-resource-mode',
      'military.resourceMode',
    ),
  // Null is a valid value here, meaning no threshold. It has to bypass must, which takes null for
  // a refusal. A text such as '12x' is not empty and is refused.
  cropThreshold: (raw) =>
    isEmpty(raw)
      ? { valid: true, value: null }
      : must(
          within(MIN_CROP_THRESHOLD, MAX_CROP_THRESHOLD, asWholeNumber)(raw),
          'invalid-military-crop-threshold',
          `military.cropThreshold must be empty or an integer between ${MIN_CROP_THRESHOLD} and ${MAX_CROP_THRESHOLD}.`,
        ),
  trainingBuildings: validateTrainingBuildings,
  // Has to come after trainingBuildings, so that the sum uses the buildings of the same patch.
  // Shares of 60 for barracks:19 and 50 for stable:20 give 110 and are refused if both are
  // enabled; with only the barracks enabled the total is 60 and they pass.
  resourceShares(raw, military) {
    const verdict = validateResourceShares(raw);
    if (!verdict.valid) return verdict;
    const total = sumOfActiveShares(verdict.value, getActiveTrainingBuildings(military));
    if (total <= MAX_RESOURCE_SHARE_TOTAL) return verdict;
    return refuse(
      'military-resource-shares-over-100',
      `The resource shares of the enabled training buildings add up to ${total}%; ` +
        `at most ${MAX_RESOURCE_SHARE_TOTAL}% is allowed.`,
    );
  },
};

const CHECKS: Checks<VillageSettings> = {
  enabled: (raw) => must(asBoolean(raw), 'invalid-enabled', 'enabled must be a boolean.'),
  maxFieldLevel: (raw) =>
    must(
      within(MIN_MAX_FIELD_LEVEL, MAX_MAX_FIELD_LEVEL, asWholeNumber)(raw),
      'invalid-max-field-level',
      `maxFieldLevel must be an integer between ${MIN_MAX_FIELD_LEVEL} and ${MAX_MAX_FIELD_LEVEL}.`,
    ),
  maxFieldLevelMode: (raw) =>
    mustBeOneOf(VALID_MAX_FIELD_LEVEL_MODES, raw, 'invalid-max-field-level-mode', 'maxFieldLevelMode'),
  // Starts from the current military settings, so fields that the patch leaves out keep their
  // values.
  military: (raw, { military }) =>
    isRecord(raw)
      ? overlay(military, raw, MILITARY_CHECKS)
      : refuse('invalid-military-patch', 'military must be an object.'),
};

/** The village's settings with the patch laid over them, or the first thing wrong with the patch. */
export function validatePatch(patch: unknown, current: VillageSettings): Verdict<VillageSettings> {
  if (!isRecord(patch)) return refuse('invalid-patch', 'Patch must be an object.');
  return overlay(current, patch, CHECKS);
}

/**
 * Goes by the names in the table, not those in the patch: other names in the patch are ignored,
 * and its own order of fields has no effect. Working on a copy leaves current untouched when a
 * later field is refused.
 */
function overlay<S extends object>(current: S, patch: JsonRecord, checks: Checks<S>): Verdict<S> {
  const settings = { ...current };
  for (const name of Object.keys(checks) as (keyof S & string)[]) {
    // A missing field keeps its value, while one given as null still goes to its check;
    // maxFieldLevel: null is thus refused, not skipped.
    if (!Object.hasOwn(patch, name)) continue;
    const verdict = checks[name](patch[name], settings);
    if (!verdict.valid) return verdict;
    settings[name] = verdict.value;
  }
  return { valid: true, value: settings };
}

/**
 * Takes null as the sign that a reader did not accept the value. The strict comparison lets false
 * and 0 through as proper values.
 */
function must<T>(value: T | null, error: string, message: string): Verdict<T> {
  return value === null ? refuse(error, message) : { valid: true, value };
}

function mustBeOneOf<T extends string>(values: readonly T[], raw: unknown, error: string, field: string): Verdict<T> {
  return must(oneOf(values)(raw), error, `${field} must be one of: ${values.join(', ')}.`);
}

/**
 * A missing value or a text of spaces doesn't count as empty here and goes on to the reader of the
 * field.
 */
function isEmpty(raw: unknown): boolean {
  return raw === null || raw === '';
}
