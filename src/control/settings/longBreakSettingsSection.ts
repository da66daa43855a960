/*
 * Describes the long break settings to the general settings commands, as a section that is saved
 * as a whole record. Its details put the defaults and the store's notice about incoming settings
 * beside the values.
 */
import type { Config } from '../../config/config.ts';
import type { LongBreakSettings } from '../../config/longBreak.ts';
import type { LongBreakSettingsStore } from '../../modules/longBreaks/longBreakSettings.ts';
import type { IncomingNotice } from '../../modules/storage/recordSettings.ts';
import type { SettingsSection } from './settingsCommands.ts';

export type LongBreakDetails = { defaults: Readonly<LongBreakSettings>; incomingNotice: IncomingNotice | null };

type LongBreakConfig = Pick<Config, 'humanBehavior'>;

export function createLongBreakSettingsSection(
  settings: LongBreakSettingsStore,
  config: LongBreakConfig,
): SettingsSection<LongBreakSettings, LongBreakConfig, LongBreakDetails> {
  return {
    settings,
    config,
    label: 'LONG BREAK SETTINGS',
    emoji: '☕',
    sharedKey: 'longBreak',
    savesWhole: true,
    // The notice is fetched at each call, so the details don't keep showing an old one.
    getDetails: () => ({ defaults: settings.defaults, incomingNotice: settings.incomingNotice() }),
  };
}
