/*
 * Describes the attack protection settings to the general settings commands, passing store and
 * config on as they are; there are no extra details to show, so that part is an empty record.
 */
import type {
  AttackProtectionSettingsStore,
  ProtectionConfig,
} from '../../modules/attackProtection/attackProtectionSettings.ts';
import type { AttackProtectionSettings } from '../../modules/attackProtection/protectionFields.ts';
import type { SettingsSection } from './settingsCommands.ts';

export function createAttackProtectionSection(
  settings: AttackProtectionSettingsStore,
  config: ProtectionConfig,
): SettingsSection<AttackProtectionSettings, ProtectionConfig, object> {
  return {
    settings,
    config,
    label: 'ATTACK PROTECTION SETTINGS',
    emoji: '🛡️',
    sharedKey: 'attackProtection',
    getDetails: () => ({}),
  };
}
