/*
 * Describes the market settings to the general settings commands, as a section that is saved as a
 * whole record. It replaces the store's update with a full write, and tells which patches concern
 * the workspace and which stay on this device. Its details join the defaults, limits and incoming
 * notice with one view of the village switches.
 */
import type { Config } from '../../config/config.ts';
import {
  MARKET_DEVICE_LOCAL_FIELDS,
  MARKET_SETTINGS_LIMITS,
  type MarketSettings,
  type MarketSettingsLimits,
} from '../../modules/market/settings/marketFields.ts';
import type { MarketConfig, MarketSettingsStore } from '../../modules/market/settings/marketSettings.ts';
import {
  type MarketVillageSwitchRows,
  projectMarketVillageSwitches,
} from '../../modules/market/settings/villageSwitchRows.ts';
import { keysOutside } from '../../modules/settingsTransfer/records.ts';
import type { IncomingNotice } from '../../modules/storage/recordSettings.ts';
import type { SettingsSection } from './settingsCommands.ts';

export type MarketSettingsDetails = {
  defaults: Readonly<MarketSettings>;
  limits: MarketSettingsLimits;
  villages: MarketVillageSwitchRows;
  incomingNotice: IncomingNotice | null;
};

export type MarketSettingsSectionDeps = {
  settings: MarketSettingsStore;
  config: Pick<Config, 'market' | 'villages'>;
  isVillagesReady: () => boolean;
};

export function createMarketSettingsSection({
  settings,
  config,
  isVillagesReady,
}: MarketSettingsSectionDeps): SettingsSection<MarketSettings, MarketConfig, MarketSettingsDetails> {
  return {
    // Taken for a change, a whole record would bring back the village entries that it has dropped.
    settings: { ...settings, update: saveWhole },
    config,
    label: 'MARKET SETTINGS',
    emoji: '🏪',
    sharedKey: 'market',
    savesWhole: true,
    // One field outside the device's own list is enough to make the patch a shared one; a patch of
    // local fields alone is not.
    isShared: (patch) => keysOutside(patch, MARKET_DEVICE_LOCAL_FIELDS).length > 0,
    describeUpdate: ({ enabled, mode }) => `Updated: enabled=${enabled} mode=${mode}.`,
    describeReset: 'Reset to defaults (MARKET off, dry-run).',
    // Until the villages are ready the switch rows are built from an empty list rather than from
    // the config.
    getDetails: () => ({
      defaults: settings.defaults,
      limits: MARKET_SETTINGS_LIMITS,
      villages: projectMarketVillageSwitches(settings.effective(), isVillagesReady() ? config.villages : []),
      incomingNotice: settings.incomingNotice(),
    }),
  };

  function saveWhole(whole: unknown) {
    const saved = settings.write(whole, config);
    // Only a successful write resets the note about a fall back to defaults; after a failed one
    // the earlier notice stays.
    if (saved.success) settings.noteIncoming({ fellBackToDefaults: false });
    return saved;
  }
}
