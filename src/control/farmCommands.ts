/*
 * Changes two farm settings, in the local store or, while shared mode is active, through the
 * workspace. Both commands leave everything alone when inspection is read-only. In shared mode,
 * publish validates a patch of one field and hands the local save over as a callback, so the
 * commands read the value back afterwards instead of assuming that it changed. The strategy is
 * read from config and the send-all switch from the settings store.
 */
import type { InspectionPolicy } from '../application/inspectionPolicy.ts';
import { CONTROL_SOURCE, logControlSwitch } from '../application/moduleSwitches.ts';
import type { Config } from '../config/config.ts';
import type { FarmingStrategy } from '../config/farm.ts';
import type { FarmSettings, FarmSettingsStore } from '../modules/farm/farmSettings.ts';
import { asFarmingStrategy } from '../modules/farm/farmSettingsFields.ts';
import { FARM_SECTION_KEY } from './settings/farmSettingsSection.ts';
import type { SharedSettings } from './settings/sharedSettings.ts';

/** The farm settings that have a control of their own. Each command answers what is in force afterwards. */
export type FarmCommands = {
  toggleSendAllEnabledCommand(): Promise<boolean>;
  setFarmingStrategyCommand(strategy: unknown): Promise<FarmingStrategy>;
};

export type FarmCommandsDeps = {
  config: Pick<Config, 'farmingStrategy'>;
  settings: Pick<FarmSettingsStore, 'getSendAllEnabled' | 'setSendAllEnabled' | 'setFarmingStrategy' | 'validatePatch'>;
  inspectionPolicy: Pick<InspectionPolicy, 'isReadOnly'>;
  shared: SharedSettings;
};

export function createFarmCommands({ config, settings, inspectionPolicy, shared }: FarmCommandsDeps): FarmCommands {
  return {
    async toggleSendAllEnabledCommand() {
      const sendAllEnabled = !settings.getSendAllEnabled();
      // Negating the flipped value again gives the one still in force.
      if (inspectionPolicy.isReadOnly()) return !sendAllEnabled;
      if (shared.isSharedModeActive()) {
        await publish({ sendAllEnabled }, () => settings.setSendAllEnabled(sendAllEnabled));
        // Read again, because publish may end without saving.
        return settings.getSendAllEnabled();
      }
      settings.setSendAllEnabled(sendAllEnabled);
      logControlSwitch('FARM SEND ALL', sendAllEnabled, CONTROL_SOURCE.OPERATOR);
      return sendAllEnabled;
    },
    async setFarmingStrategyCommand(raw) {
      const farmingStrategy = asFarmingStrategy(raw);
      // A value that asFarmingStrategy does not recognise is ignored, and the caller gets the
      // current strategy instead of an error.
      if (inspectionPolicy.isReadOnly() || !farmingStrategy) return config.farmingStrategy;
      if (shared.isSharedModeActive()) {
        await publish({ farmingStrategy }, () => settings.setFarmingStrategy(farmingStrategy, config));
      } else {
        settings.setFarmingStrategy(farmingStrategy, config);
        console.log(`🎯 Farming strategy changed to: ${farmingStrategy}`);
      }
      return config.farmingStrategy;
    },
  };

  /** Whatever the workspace answers shows in what is then in force. */
  async function publish<T>(patch: Partial<FarmSettings>, save: () => T): Promise<void> {
    // An invalid patch ends quietly before anything is published, and the caller then reads the
    // old value.
    const verdict = settings.validatePatch(patch);
    if (!verdict.valid) return;
    await shared.publishSection({
      sectionKey: FARM_SECTION_KEY,
      nextValue: verdict.value,
      // The save runs only if publishSection calls this function.
      commitLocal: () => ({ success: true, value: save() }),
    });
  }
}
