/*
 * Puts a guard in front of the app settings store: a setter first asks the guard for a refusal,
 * and only without one hands the raw value to the store, logs the outcome and returns the store's
 * answer unchanged. The two setters ask the guard different questions, so a state that stops one
 * may let the other through. Reading asks no guard and answers the settings in effect.
 */
import { createLogger } from '../../logging/logger.ts';
import type { AppSettings, createAppSettings } from '../../modules/appSettings/appSettings.ts';
import type { SettingsAnswer } from './settingsAnswer.ts';
import type { SettingsCommandGuard } from './settingsGuard.ts';

type AppAnswer = SettingsAnswer<{ settings: AppSettings }>;

/** The choices that belong to this device alone. */
export type AppSettingsCommands = {
  getAppSettingsCommand(): { success: true; settings: AppSettings };
  /** The page's own language, so inspection mode leaves it free. */
  setLanguageCommand(language: unknown): AppAnswer;
  /** Holds from the coordinator's next decision. */
  setCombineVillageVisitsCommand(enabled: unknown): AppAnswer;
};

export type AppSettingsCommandsDeps = {
  settings: Pick<ReturnType<typeof createAppSettings>, 'effective' | 'setLanguage' | 'setCombineVillageVisits'>;
  guard: Pick<SettingsCommandGuard, 'refuseChange' | 'refuseSave'>;
};

const log = createLogger('APP SETTINGS', '🌐');
const visitLog = createLogger('VILLAGE VISITS', '🏘️');

export function createAppSettingsCommands({ settings, guard }: AppSettingsCommandsDeps): AppSettingsCommands {
  return {
    getAppSettingsCommand: () => ({ success: true, settings: settings.effective() }),
    setLanguageCommand(language) {
      const refusal = guard.refuseSave();
      if (refusal) return refusal;
      const answer = settings.setLanguage(language);
      if (answer.success) log.info('Language updated.');
      else log.warn(`Language update failed: ${answer.message}`, '🌐');
      return answer;
    },
    setCombineVillageVisitsCommand(enabled) {
      // Stricter than the refuseSave of the language: inspection mode refuses this change as well,
      // before the store sees the value.
      const refusal = guard.refuseChange();
      if (refusal) return refusal;
      const answer = settings.setCombineVillageVisits(enabled);
      if (answer.success)
        visitLog.info(`Combine village visits: ${answer.settings.combineVillageVisits ? 'ON' : 'OFF'}.`);
      else visitLog.warn(`Update failed: ${answer.message}`, '🏘️');
      return answer;
    },
  };
}
