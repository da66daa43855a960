/*
 * Describes the NPC exchange settings to the general settings commands, with the store and config
 * unchanged and an empty record for the details, as there is nothing more to show.
 */
import type { NpcConfig, NpcSettingsStore } from '../../modules/npcExchange/settings/npcSettings.ts';
import type { NpcSettings } from '../../modules/npcExchange/settings/npcSettingsFields.ts';
import type { SettingsSection } from './settingsCommands.ts';

export function createNpcSettingsSection(
  settings: NpcSettingsStore,
  config: NpcConfig,
): SettingsSection<NpcSettings, NpcConfig, object> {
  return {
    settings,
    config,
    label: 'NPC SETTINGS',
    emoji: '🪙',
    sharedKey: 'npcExchange',
    getDetails: () => ({}),
  };
}
