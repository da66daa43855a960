/*
 * Keeps the hero's settings in one JSON file and hands out the store through which they are read
 * and changed. A load turns whatever the file holds into complete settings; a save loads the
 * current ones, lays the patch over them and writes the whole result, unless something in it is
 * refused. The module's on/off switch sits in the same file under `enabled` but is handled apart
 * from the settings, so each kind of write has to carry over what the other one owns.
 */
import { CodedError } from '../../../utils/errors.ts';
import { asBoolean, asRecord, type JsonRecord } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import { createJsonStore } from '../../storage/jsonStore.ts';
import {
  HERO_MODE,
  HERO_SETTINGS_ERROR,
  type HeroFieldError,
  type HeroSettings,
  type HeroSettingsNotice,
} from './heroSettingsTypes.ts';
import { isHeroMode, isServerKey } from './settingsMerge.ts';
import { validateHeroSettingsPatch } from './settingsPatch.ts';
import {
  defaultHeroSettings,
  HERO_SETTINGS_REVISION,
  type HeroSettingsLoadError,
  type LoadedHeroSettings,
  normalizeHeroSettings,
} from './storedSettings.ts';

export type HeroSettingsSave =
  | { ok: true; settings: HeroSettings; notice: HeroSettingsNotice | null }
  | { ok: false; error: typeof HERO_SETTINGS_ERROR.PATCH_INVALID; errors: HeroFieldError[] }
  | { ok: false; error: typeof HERO_SETTINGS_ERROR.STORED_UNUSABLE; cause: HeroSettingsLoadError }
  | { ok: false; error: typeof HERO_SETTINGS_ERROR.WRITE_FAILED };

/** The owner's choices for the hero, read afresh at every use. A file of no use is never written over. */
export type HeroSettingsStore = {
  loadHeroSettings(): LoadedHeroSettings;
  /** Neither arms live mode nor switches the module on. */
  saveHeroSettings(patch: unknown): HeroSettingsSave;
  /** The only way into live mode, and only for the named world. */
  saveHeroMode(mode: unknown, options?: { serverKey?: string | null }): HeroSettingsSave;
  getHeroEnabledPreference(): boolean;
  /** Throws when the switch can't be kept. */
  setHeroEnabledPreference(value: boolean): boolean;
};

const HERO_SETTINGS_FILE_NAME = 'hero.json';

export function createHeroSettings(folder: () => string): HeroSettingsStore {
  const file = createJsonStore({
    folder,
    fileName: HERO_SETTINGS_FILE_NAME,
    label: 'HERO SETTINGS',
    content: 'HERO settings',
  });

  function loadHeroSettings(): LoadedHeroSettings {
    const stored = file.inspect();
    if (stored.state === 'unreadable') return defaultHeroSettings(HERO_SETTINGS_ERROR.UNREADABLE);
    // A state other than 'loaded' passes null, which gives the defaults without an error, so a
    // save can still go ahead. A file that was read but holds no object gives the defaults with an
    // error.
    return normalizeHeroSettings(stored.state === 'loaded' ? stored.value : null);
  }

  /** Null when the file is of no use. */
  function readRaw(): JsonRecord | null {
    const stored = file.inspect();
    if (stored.state === 'unreadable') return null;
    return stored.state === 'loaded' ? asRecord(stored.value ?? {}) : {};
  }

  function write(content: object): boolean {
    // The write counts as failed when this yields null, which is also the fallback handed to
    // `readOr`.
    return readOr(() => file.save(content), null) !== null;
  }

  function save(patch: unknown, allowLive: boolean): HeroSettingsSave {
    const current = loadHeroSettings();
    // With an error, `current.settings` are just the defaults; going on would replace the owner's
    // file with defaults plus the patch.
    if (current.error) return { ok: false, error: HERO_SETTINGS_ERROR.STORED_UNUSABLE, cause: current.error };
    const verdict = validateHeroSettingsPatch(patch, current.settings, { allowLive });
    if (!verdict.ok) return refusal(verdict.errors);

    // The validated settings don't contain the switch, so it is fetched from the file and put
    // back; otherwise saving a setting would lose it.
    const enabled = asBoolean(readRaw()?.enabled) ?? undefined;
    // The revision marks the budgets as chosen under the current defaults. Without it a saved
    // `movesPerDay` of 30 would be taken for an older default at the next load and become 100.
    if (!write({ ...verdict.value, settingsRevision: HERO_SETTINGS_REVISION, enabled })) {
      return { ok: false, error: HERO_SETTINGS_ERROR.WRITE_FAILED };
    }
    return { ok: true, settings: verdict.value, notice: verdict.notice };
  }

  return {
    loadHeroSettings,
    saveHeroSettings: (patch) => save(patch, false),
    saveHeroMode(mode, { serverKey = null } = {}) {
      if (!isHeroMode(mode)) return refusal([{ field: 'mode', code: 'invalid-value' }]);
      const isLive = mode === HERO_MODE.LIVE;
      if (isLive && !isServerKey(serverKey)) return refusal([{ field: 'liveArmedServerKey', code: 'invalid-value' }]);
      // For a dry run `allowLive` is false, so validation puts the base's key in place of this
      // null; the merge then still clears it, because the mode isn't live.
      return save({ mode, liveArmedServerKey: isLive ? serverKey : null }, isLive);
    },
    // Nothing but a stored `true` counts as on: a missing switch, another value or an unusable
    // file reads as off.
    getHeroEnabledPreference: () => readOr(() => readRaw()?.enabled === true, false),
    setHeroEnabledPreference(enabled) {
      const raw = readRaw();
      if (!raw) throw failure(HERO_SETTINGS_ERROR.STORED_UNUSABLE);
      // An unchanged switch costs no write. Spreading `raw` keeps the settings beside it just as
      // they were stored.
      if (raw.enabled !== enabled && !write({ ...raw, enabled })) throw failure(HERO_SETTINGS_ERROR.WRITE_FAILED);
      return enabled;
    },
  };
}

function refusal(errors: HeroFieldError[]): HeroSettingsSave {
  return { ok: false, error: HERO_SETTINGS_ERROR.PATCH_INVALID, errors };
}

const failure = (code: string) => new CodedError(code, code);
