import {
  NPC_SETTINGS_DEFAULTS,
  type NpcConfig,
  type NpcSettingsStore,
} from '../../modules/npcExchange/settings/npcSettings.ts';
import type { NpcSettings } from '../../modules/npcExchange/settings/npcSettingsFields.ts';
import type { SettingsSection } from './settingsCommands.ts';

export function createNpcSettingsSection(
  settings: NpcSettingsStore,
  config: NpcConfig,
): SettingsSection<NpcSettings, NpcConfig, object> {
  return {
    settings: {
      defaults: NPC_SETTINGS_DEFAULTS,
      effective: settings.getEffectiveNpcSettings,
      validatePatch: settings.validateNpcSettingsPatch,
      update: settings.updateNpcSettings,
      reset: settings.resetNpcSettings,
    },
    config,
    label: 'NPC SETTINGS',
    emoji: '🪙',
    sharedKey: 'npcExchange',
    getDetails: () => ({}),
  };
}
