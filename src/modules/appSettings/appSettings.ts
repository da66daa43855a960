/*
 * Keeps the app's language and its switch for combined visits in one JSON file. A setter checks
 * its value, then the change is merged into the stored record, saved and read back, and that
 * reading also renews the remembered switch. Unusable stored values read as defaults; refused
 * values and writes that throw come back as results with an error code.
 */
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import { createListeners } from '../../utils/listeners.ts';
import { type JsonRecord, oneOf } from '../../utils/readers.ts';
import { createJsonStore } from '../storage/jsonStore.ts';
import type { SettingsResult } from '../storage/settings.ts';

/**
 * The type, the check and the refusal message all derive from this list, so a language is added
 * here alone.
 */
export const ALLOWED_LANGUAGES = ['uk', 'en', 'pl', 'de', 'tr', 'es'] as const;
export type Language = (typeof ALLOWED_LANGUAGES)[number];
export const DEFAULT_LANGUAGE: Language = 'en';

export type AppSettings = {
  language: Language;
  /** Whether one stay in a village serves every module that has work there. */
  combineVillageVisits: boolean;
};

/** What belongs to the app as a whole rather than to one module, in "app.json". */
export function createAppSettings(folder: () => string) {
  const log = createLogger('APP SETTINGS', '💾');
  const file = createJsonStore({ folder, fileName: 'app.json', label: 'APP SETTINGS', content: 'app settings' });
  const saves = createListeners<[]>();
  // Null means not read yet; the first question about the switch then reads the file. Each call of
  // effective() sets it.
  let combineVillageVisits: boolean | null = null;

  const store = {
    load(): JsonRecord {
      try {
        // Caught here so that reading settings works even when the folder can't be determined;
        // change() can still fail afterwards, on the save.
        return file.load();
      } catch (error) {
        log.warn(`No settings folder (${safeErrorMessage(error)}); continuing with no persisted app settings.`);
        return {};
      }
    },
    save(settings: JsonRecord): boolean {
      const isSaved = file.save(settings);
      // Listeners are told after the write, so one that reads the settings finds the new ones. A
      // save that throws never gets here.
      saves.notify();
      return isSaved;
    },
  };

  function effective(): AppSettings {
    const stored = store.load();
    // Strictly the boolean: a stored "true" or 1 leaves the switch off.
    combineVillageVisits = stored.combineVillageVisits === true;
    return { language: asLanguage(stored.language) ?? DEFAULT_LANGUAGE, combineVillageVisits };
  }

  function change(patch: Partial<AppSettings>): SettingsResult<AppSettings> {
    try {
      // The record is loaded afresh and the patch laid over it, so keys this code doesn't know
      // stay in the file: {"other":1} with the switch set keeps "other".
      store.save({ ...store.load(), ...patch });
    } catch (error) {
      return { success: false, error: 'persistence-failed', message: safeErrorMessage(error) ?? 'not saved' };
    }
    return { success: true, settings: effective() };
  }

  return {
    store,
    onSaved: saves.add,
    effective,
    setLanguage(value: unknown): SettingsResult<AppSettings> {
      const language = asLanguage(value);
      if (language) return change({ language });
      const message = `language must be one of: ${ALLOWED_LANGUAGES.join(', ')}.`;
      return { success: false, error: 'invalid-language', message };
    },
    setCombineVillageVisits(value: unknown): SettingsResult<AppSettings> {
      if (typeof value === 'boolean') return change({ combineVillageVisits: value });
      const message = 'combineVillageVisits must be true or false.';
      return { success: false, error: 'invalid-combine-village-visits', message };
    },
    reloadCombineVillageVisits: () => effective().combineVillageVisits,
    /** Remembered since it was last read or changed: the worker loops ask all the time. */
    isCombineVillageVisitsOn: () => combineVillageVisits ?? effective().combineVillageVisits,
  };
}

function asLanguage(raw: unknown): Language | null {
  return typeof raw === 'string' ? oneOf(ALLOWED_LANGUAGES)(raw.trim().toLowerCase()) : null;
}
