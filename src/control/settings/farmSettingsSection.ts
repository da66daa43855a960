/*
 * Describes the farm settings to the general settings commands and adds, as details, the targets
 * that are stored as switched off for the selected world. The host is asked for at every reading,
 * so a change of world shows up the next time.
 */
import type { FarmConfig, FarmSettings, FarmSettingsStore } from '../../modules/farm/farmSettings.ts';
import type { DeactivatedTarget, DeactivatedTargets } from '../../modules/farm/startAll/deactivatedTargets.ts';
import type { SettingsSection } from './settingsCommands.ts';

export type FarmSettingsDetails = {
  /** What the farm has switched off in the selected world; not available when that can't be told. */
  deactivatedTargets: { available: boolean; entries: DeactivatedTarget[] };
};

export type FarmSettingsSectionDeps = {
  settings: FarmSettingsStore;
  config: FarmConfig;
  loadDeactivatedTargets: DeactivatedTargets['loadDeactivatedTargets'];
  /** The host of the selected game world. */
  getWorldHost: () => string | null;
};

export const FARM_SECTION_KEY = 'farm';

export function createFarmSettingsSection({
  settings,
  config,
  loadDeactivatedTargets,
  getWorldHost,
}: FarmSettingsSectionDeps): SettingsSection<FarmSettings, FarmConfig, FarmSettingsDetails> {
  return {
    settings,
    config,
    label: 'FARM SETTINGS',
    emoji: '🌾',
    sharedKey: FARM_SECTION_KEY,
    getDetails() {
      const host = getWorldHost();
      // Without a host nothing is loaded, and the answer is available false with an empty list,
      // which differs from available true with no entries.
      const stored = host === null ? null : loadDeactivatedTargets(host);
      return { deactivatedTargets: { available: stored?.ok ?? false, entries: stored?.entries ?? [] } };
    },
  };
}
