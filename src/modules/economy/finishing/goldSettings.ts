/*
 * Keeps the gold settings in a JSON file and hands them out only when the whole set is valid.
 * Loading and saving share one validator, built from a table with a reader for each field, so both
 * hold to the same limits. A missing file means the defaults, with gold off; a broken one gives
 * null settings, which the decision rules answer with a refusal. A separate comparison tells
 * whether a change could open the way for a finish refused before.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { asBoolean, asInteger, asRecord, type Reader, recordOf, within } from '../../../utils/readers.ts';
import { readJsonFile, writeJsonFile } from '../../storage/jsonFile.ts';

export type FinishWithGoldSettings = Readonly<{ enabled: boolean } & Record<GoldNumberField, number>>;

export type GoldNumberField = keyof typeof BUILD_GOLD_SETTINGS_LIMITS;

/** Read from the file at each use. One that can't be proven valid is never taken for the defaults. */
export type BuildGoldSettingsStore = {
  loadBuildGoldSettings(): LoadedGoldSettings;
  saveBuildGoldSettings(values: unknown): SavedGoldSettings;
};

type LoadedGoldSettings =
  | { ok: true; settings: FinishWithGoldSettings; source: 'defaults' | 'stored' }
  | { ok: false; settings: null; error: 'build-gold-settings-unreadable' | 'build-gold-settings-invalid' };

type SavedGoldSettings =
  | { ok: true; settings: FinishWithGoldSettings; errors: [] }
  | { ok: false; error: 'build-gold-settings-invalid' | 'build-gold-settings-write-failed'; errors: GoldFieldError[] };

export type GoldFieldError = { field: string; code: string };

export const BUILD_GOLD_SETTINGS_DEFAULTS: FinishWithGoldSettings = {
  enabled: false,
  dailyCapGold: 50,
  reserveGold: 20,
  secondEntryWaitMinutes: 30,
};

/**
 * A finish costs 2 gold, so with a daily cap of 0 or 1 none fits, while a reserve of 0 lets the
 * balance be used up.
 */
export const BUILD_GOLD_SETTINGS_LIMITS = {
  dailyCapGold: { min: 0, max: 10_000 },
  reserveGold: { min: 0, max: 1_000_000 },
  secondEntryWaitMinutes: { min: 0, max: 1_440 },
} as const;

/**
 * A file with any other version loads as invalid; nothing is converted.
 */
const SCHEMA_VERSION = 1;

/**
 * Serves both as the list of known fields and as their readers, so a field added here makes every
 * stored file without it invalid. The table is built when the module loads, which is why the
 * limits must stand above it.
 */
const FIELDS = {
  enabled: asBoolean,
  dailyCapGold: wholeNumber('dailyCapGold'),
  reserveGold: wholeNumber('reserveGold'),
  secondEntryWaitMinutes: wholeNumber('secondEntryWaitMinutes'),
};

export function createBuildGoldSettingsStore(folder: () => string): BuildGoldSettingsStore {
  // The folder is asked for at each use, so the store follows if it changes.
  const path = () => join(folder(), 'buildGold.json');

  return {
    loadBuildGoldSettings() {
      if (!existsSync(path())) return { ok: true, settings: BUILD_GOLD_SETTINGS_DEFAULTS, source: 'defaults' };
      const stored = readJsonFile(path());
      if (stored.state !== 'loaded') return { ok: false, settings: null, error: 'build-gold-settings-unreadable' };
      // The version is split off first, or the validator would refuse it as an unsupported field.
      // Content that isn't a record becomes an empty one and fails on every field.
      const { schemaVersion, ...values } = asRecord(stored.value) ?? {};
      const { settings } = validate(values);
      return settings && schemaVersion === SCHEMA_VERSION
        ? { ok: true, settings, source: 'stored' }
        : { ok: false, settings: null, error: 'build-gold-settings-invalid' };
    },

    saveBuildGoldSettings(values) {
      const { settings, errors } = validate(values);
      if (!settings) return { ok: false, error: 'build-gold-settings-invalid', errors };
      try {
        writeJsonFile(path(), { schemaVersion: SCHEMA_VERSION, ...settings });
        return { ok: true, settings, errors: [] };
      } catch {
        // The field errors stay empty because the values were fine and only the writing failed.
        return { ok: false, error: 'build-gold-settings-write-failed', errors: [] };
      }
    },
  };
}

/** Whether the new settings may allow a finish that the old ones refused. */
export function didBuildGoldSettingsLoosen(
  previous: FinishWithGoldSettings | null,
  next: FinishWithGoldSettings,
): boolean {
  if (!next.enabled) return false;
  // One looser value is enough, even if another got stricter: a cap raised from 50 to 60 counts
  // although the reserve rose from 20 to 40. Unknown old settings count as off.
  return (
    !previous?.enabled ||
    next.dailyCapGold > previous.dailyCapGold ||
    next.reserveGold < previous.reserveGold ||
    next.secondEntryWaitMinutes < previous.secondEntryWaitMinutes
  );
}

function validate(raw: unknown): { settings: FinishWithGoldSettings | null; errors: GoldFieldError[] } {
  const values = asRecord(raw) ?? {};
  // Compares with null, so false and 0 are valid values. A missing field reads as invalid and
  // nothing is filled in from the defaults, so a save must bring the full set.
  const errors = [
    ...Object.keys(values)
      .filter((field) => !Object.hasOwn(FIELDS, field))
      .map((field) => ({ field, code: 'unsupported-field' })),
    ...Object.entries(FIELDS)
      .filter(([field, read]) => read(values[field]) === null)
      .map(([field]) => ({ field, code: `invalid-${field}` })),
  ];
  return { settings: errors.length === 0 ? recordOf<FinishWithGoldSettings>(FIELDS)(values) : null, errors };
}

function wholeNumber(field: GoldNumberField): Reader<number> {
  const { min, max } = BUILD_GOLD_SETTINGS_LIMITS[field];
  return within(min, max, asInteger);
}
