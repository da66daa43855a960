import type { Config } from '../../config/config.ts';
import { type FarmingStrategy, farmDefaults } from '../../config/farm.ts';
import { timingDefaults } from '../../config/timing.ts';
import { defineSettings, refuse } from '../storage/settings.ts';
import { asFarmingStrategy, FARM_SETTINGS_FIELDS } from './farmSettingsFields.ts';

export type FarmSettings = {
  /** Which targets come first when each one is chosen by itself. */
  farmingStrategy: FarmingStrategy;
  /** Whether whole lists are sent, less their unsafe targets. */
  sendAllEnabled: boolean;
  sendAllStartMode: SendAllStartMode;
  intervalMinMinutes: number;
  intervalMaxMinutes: number;
  /** How long a target that was raided is left alone. */
  recentlySentCooldownMinutes: number;
  /** The most lists one cycle handles. */
  farmListCount: number;
  /** Lists in which a target whose last raid was won with losses may still be raided. */
  yellowSwordFarmListNames: string[];
};

/** Each list by its own start button, or all by the game's one. */
export type SendAllStartMode = 'per-list' | 'start-all';

export type FarmConfig = Pick<
  Config,
  'farmingStrategy' | 'timing' | 'recentlySentCooldownMinutes' | 'accountFarmListCount' | 'farmSafety'
>;

export const FARM_SETTINGS_DEFAULTS: Readonly<FarmSettings> = Object.freeze(
  settingsOf(farmDefaults(), timingDefaults()),
);

export type FarmSettingsStore = ReturnType<typeof createFarmSettings>;

/** The owner's farm settings and the module's on/off preference, in "farm.json"; read afresh on every call. */
export function createFarmSettings(folder: () => string) {
  const settings = defineSettings<FarmSettings, FarmConfig>({
    folder,
    fileName: 'farm.json',
    label: 'FARM SETTINGS',
    content: 'FARM settings',
    subject: 'FARM',
    defaults: FARM_SETTINGS_DEFAULTS,
    fields: FARM_SETTINGS_FIELDS,
    conflict: ({ intervalMinMinutes, intervalMaxMinutes }) =>
      intervalMinMinutes < intervalMaxMinutes
        ? null
        : refuse('invalid-interval-range', 'intervalMinMinutes must be strictly less than intervalMaxMinutes.'),
    resetTogether: ['intervalMinMinutes', 'intervalMaxMinutes'],
    keptOnReset: ['farmEnabled'],
    project: projectFarmSettings,
  });
  const { store } = settings;

  function keep(patch: Partial<FarmSettings> | { farmEnabled: boolean }): void {
    store.save({ ...store.load(), ...patch });
  }

  return {
    ...settings,
    getSendAllEnabled: () => settings.effective().sendAllEnabled,
    getSendAllStartMode: () => settings.effective().sendAllStartMode,
    setSendAllEnabled(value: unknown): boolean {
      const sendAllEnabled = Boolean(value);
      keep({ sendAllEnabled });
      return sendAllEnabled;
    },
    /** Answers the strategy now in force: the old one when the new one is none. */
    setFarmingStrategy(raw: unknown, config?: Pick<Config, 'farmingStrategy'>): FarmingStrategy {
      const farmingStrategy = asFarmingStrategy(raw);
      if (!farmingStrategy) return config?.farmingStrategy ?? FARM_SETTINGS_DEFAULTS.farmingStrategy;
      keep({ farmingStrategy });
      if (config) config.farmingStrategy = farmingStrategy;
      return farmingStrategy;
    },
    getFarmEnabledPreference: () => store.load().farmEnabled === true,
    setFarmEnabledPreference(value: unknown): boolean {
      const farmEnabled = Boolean(value);
      keep({ farmEnabled });
      return farmEnabled;
    },
  };
}

function settingsOf(
  farm: ReturnType<typeof farmDefaults>,
  { farmInterval: [intervalMinMinutes, intervalMaxMinutes] }: ReturnType<typeof timingDefaults>,
): FarmSettings {
  return {
    farmingStrategy: farm.farmingStrategy,
    sendAllEnabled: false,
    sendAllStartMode: 'per-list',
    intervalMinMinutes,
    intervalMaxMinutes,
    recentlySentCooldownMinutes: farm.recentlySentCooldownMinutes,
    farmListCount: farm.accountFarmListCount,
    yellowSwordFarmListNames: farm.farmSafety.oasisFarmListNames,
  };
}

function projectFarmSettings(config: FarmConfig, settings: FarmSettings): void {
  config.farmingStrategy = settings.farmingStrategy;
  config.timing.farmInterval = [settings.intervalMinMinutes, settings.intervalMaxMinutes];
  config.recentlySentCooldownMinutes = settings.recentlySentCooldownMinutes;
  config.accountFarmListCount = settings.farmListCount;
  config.farmSafety.oasisFarmListNames = [...settings.yellowSwordFarmListNames];
}
