/*
 * Keeps the scout queue's size and the range of its pauses in a JSON file, and hands them out
 * checked. Reading and updating share one validation, which gives settings only when no field has
 * an error. Reading lays the stored fields over the defaults before the check, while an update
 * must stand on its own and is saved only after it has passed.
 */
import { farmDefaults } from '../../../config/farm.ts';
import { timingDefaults } from '../../../config/timing.ts';
import { createLogger } from '../../../logging/logger.ts';
import { createProblemLog } from '../../../logging/problemLog.ts';
import { asInteger, asRecord, isRecord } from '../../../utils/readers.ts';
import type { StoredJson } from '../../storage/jsonFile.ts';
import { createJsonStore } from '../../storage/jsonStore.ts';

/**
 * Whole numbers within `SCOUT_SETTINGS_LIMITS`, with the shortest pause not above the longest.
 */
export type ScoutSettings = { maxQueued: number; pauseMinSeconds: number; pauseMaxSeconds: number };

/**
 * Holds only the fields that failed. 'min-above-max' is put on `pauseMinSeconds` alone, though it
 * concerns both pauses.
 */
export type ScoutSettingsErrors = Partial<
  Record<keyof ScoutSettings, 'not-integer' | 'out-of-range' | 'min-above-max'>
>;

export type ScoutSettingsLimits = typeof SCOUT_SETTINGS_LIMITS;

/** Of this device, for every world. */
export type ScoutSettingsStore = {
  /** Read afresh each time; one stored field that is wrong brings all the defaults. */
  getEffectiveScoutSettings(): ScoutSettings;
  /** Takes all three fields, as numbers or as they were typed. */
  updateScoutSettings(
    input: unknown,
  ):
    | { success: true; settings: ScoutSettings }
    | { success: false; error: 'invalid-scout-settings' | 'persistence-failed'; errors: ScoutSettingsErrors };
};

/**
 * Both ends are allowed, and both pause fields share `pauseSeconds`.
 */
export const SCOUT_SETTINGS_LIMITS = { maxQueued: { min: 1, max: 50 }, pauseSeconds: { min: 5, max: 600 } };

const LABEL = 'FARM SCOUT SETTINGS';

export function createScoutSettings(folder: () => string): ScoutSettingsStore {
  const store = createJsonStore({ folder, fileName: 'farmScout.json', label: LABEL, content: 'scout settings' });
  const tellProblem = createProblemLog(createLogger(LABEL, '💾'));
  // The defaults are taken once, when the store is created; the pair holds the shortest pause
  // first.
  const [pauseMinSeconds, pauseMaxSeconds] = timingDefaults().farmScout.pauseBetweenSendsSeconds;
  const defaults = { maxQueued: farmDefaults().farmScout.maxQueued, pauseMinSeconds, pauseMaxSeconds };

  return {
    getEffectiveScoutSettings() {
      const stored = store.inspect();
      // Told on every read, with null when nothing is wrong.
      tellProblem(problemOf(stored));
      const record = stored.state === 'loaded' ? asRecord(stored.value) : null;
      // A stored file with only `maxQueued` 10 keeps the default pauses, but a stored pause of 700
      // fails the check and drops the 10 as well. The defaults go out as a copy, so a caller
      // cannot change them.
      return validateScoutSettings({ ...defaults, ...record }).settings ?? { ...defaults };
    },
    updateScoutSettings(input) {
      // Nothing is filled in from the defaults here: a missing field is an error.
      const { settings, errors } = validateScoutSettings(input);
      if (!settings) return { success: false, error: 'invalid-scout-settings', errors };
      try {
        store.save(settings);
        return { success: true, settings };
      } catch {
        // `errors` is empty in this case, as the fields were fine and only the saving failed.
        return { success: false, error: 'persistence-failed', errors };
      }
    },
  };
}

/** No settings unless every field holds. */
function validateScoutSettings(input: unknown): { settings: ScoutSettings | null; errors: ScoutSettingsErrors } {
  const errors: ScoutSettingsErrors = {};
  const read = (field: keyof ScoutSettings, { min, max }: { min: number; max: number }): number => {
    const raw = asRecord(input)?.[field];
    // Typed text counts when it is digits with optional blanks around them, so ' 30 ' gives 30;
    // anything else is left to `asInteger`.
    const value = typeof raw === 'string' && /^\s*\d+\s*$/.test(raw) ? Number(raw) : asInteger(raw);
    if (value !== null && value >= min && value <= max) return value;
    errors[field] = value === null ? 'not-integer' : 'out-of-range';
    // NaN compares as false, so a field that failed keeps its own error below and is not also
    // called 'min-above-max'. It never gets out, since any error withholds the settings.
    return Number.NaN;
  };
  const settings = {
    maxQueued: read('maxQueued', SCOUT_SETTINGS_LIMITS.maxQueued),
    pauseMinSeconds: read('pauseMinSeconds', SCOUT_SETTINGS_LIMITS.pauseSeconds),
    pauseMaxSeconds: read('pauseMaxSeconds', SCOUT_SETTINGS_LIMITS.pauseSeconds),
  };
  // 40 and 20 fail here, while 20 and 20 pass as a fixed pause.
  if (settings.pauseMinSeconds > settings.pauseMaxSeconds) errors.pauseMinSeconds = 'min-above-max';
  return { settings: Object.keys(errors).length === 0 ? settings : null, errors };
}

/**
 * A missing file is no problem, only a device with nothing saved. Wrong values inside a proper
 * object are not reported here either.
 */
function problemOf(stored: StoredJson): string | null {
  if (stored.state === 'unreadable') return `Persisted file could not be read (${stored.message}); using the defaults.`;
  if (stored.state === 'missing' || isRecord(stored.value)) return null;
  return 'Persisted file root is not an object; using the defaults.';
}
