import type {
  AttackProtectionSettingsStore,
  ProtectionConfig,
} from '../../modules/attackProtection/attackProtectionSettings.ts';
import type { AttackProtectionSettings } from '../../modules/attackProtection/protectionFields.ts';
import { refusalOf, type SettingsSection, toSharedSection } from './settingsCommands.ts';
import type { SharedSection } from './sharedSettings.ts';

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

/** What another device sends is judged more leniently than what the owner types. */
export function toSharedAttackProtection(
  settings: AttackProtectionSettingsStore,
  config: ProtectionConfig,
): SharedSection {
  return {
    ...toSharedSection(createAttackProtectionSection(settings, config)),
    write(value) {
      const verdict = settings.validateIncomingAttackProtectionSettingsPatch(value);
      return verdict.valid ? settings.update(verdict.value, config) : refusalOf(verdict);
    },
  };
}
