/*
 * Keeps the exchange settings in a JSON file and carries them into the running configuration. The
 * common settings store is given the fields and defaults, and this code adds what is special to
 * the exchange: a rule across two fields, the reading of incomplete or damaged files, and the
 * projection onto the configuration. Upgrading a stored record and saving the switch go through
 * the same two helpers, so both settle a doubtful limit or mode alike.
 */
import type { Config } from '../../../config/config.ts';
import { npcExchangeDefaults } from '../../../config/npcExchange.ts';
import { createLogger } from '../../../logging/logger.ts';
import type { JsonRecord } from '../../../utils/readers.ts';
import { defineSettings, refuse } from '../../storage/settings.ts';
import { asScheduleMode, NPC_SETTINGS_FIELDS, type NpcSettings, type ScheduleMode } from './npcSettingsFields.ts';

export type NpcConfig = Pick<Config, 'npcExchange'>;

export type NpcSettingsStore = ReturnType<typeof createNpcSettings>;

/**
 * Shared by all stores and therefore frozen; settingsOf freezes the nested amounts, which
 * Object.freeze does not reach here.
 */
export const NPC_SETTINGS_DEFAULTS: Readonly<NpcSettings> = Object.freeze(settingsOf(npcExchangeDefaults()));

const log = createLogger('NPC SETTINGS', '🪙');

/** The owner's settings of the exchange and its automatic switch, in "npc.json"; read afresh on every call. */
export function createNpcSettings(folder: () => string) {
  // Modes already warned about, kept for each store, since repeated reads would otherwise repeat
  // the warning.
  const reportedModes = new Set<string>();
  const settings = defineSettings<NpcSettings, NpcConfig>({
    folder,
    fileName: 'npc.json',
    label: 'NPC SETTINGS',
    content: 'NPC settings',
    subject: 'NPC',
    defaults: NPC_SETTINGS_DEFAULTS,
    fields: NPC_SETTINGS_FIELDS,
    // Equal bounds are refused too: 40 and 40 conflict, 39 and 40 do not.
    conflict: ({ checkIntervalMinMinutes: min, checkIntervalMaxMinutes: max }) =>
      min < max
        ? null
        : refuse(
            'invalid-checkIntervalRange',
            'checkIntervalMinMinutes must be strictly less than checkIntervalMaxMinutes.',
          ),
    resetTogether: ['checkIntervalMinMinutes', 'checkIntervalMaxMinutes'],
    // The later spreads win over the stored values; a null from unknownLimitOf adds nothing and
    // leaves the stored limit.
    upgradeStored: (stored) => ({ ...stored, ...unknownLimitOf(stored), scheduleMode: scheduleModeOf(stored) }),
    // Without it the file would read as an older release's.
    writtenOnReset: { scheduleMode: NPC_SETTINGS_DEFAULTS.scheduleMode },
    keptOnReset: ['autoEnabled'],
    project: projectNpcSettings,
  });
  const { store } = settings;

  return {
    ...settings,
    getAutoNpcEnabledPreference: () => store.load().autoEnabled === true,
    setAutoNpcEnabledPreference(autoEnabled: boolean): void {
      const stored = store.load();
      // Limit and mode are settled before the write, because it changes how the file reads next
      // time: it becomes readable and is no longer empty. Otherwise a lost limit would turn into
      // no limit, and a fresh install into the timer.
      store.save({ ...stored, ...unknownLimitOf(stored), scheduleMode: scheduleModeOf(stored), autoEnabled });
    },
    /** For a writer that brings no schedule mode: the device keeps its own. */
    withEffectiveScheduleMode: (written: JsonRecord): JsonRecord =>
      written.scheduleMode === undefined ? { ...written, scheduleMode: scheduleModeOf(store.load()) } : written,
  };

  /** A limit that can't be read is the lowest until the owner sets it anew: nobody knows what stood there. */
  function unknownLimitOf({ dailyMaxSpendGold }: JsonRecord): Pick<NpcSettings, 'dailyMaxSpendGold'> | null {
    // The file's state is asked separately because a missing limit passes the field check as "no
    // limit", so the record alone would not show that the file was unreadable. A readable file
    // with 12.5 fails the check and gives 0.
    const isKnown =
      store.inspect().state !== 'unreadable' &&
      NPC_SETTINGS_FIELDS.dailyMaxSpendGold(dailyMaxSpendGold, 'dailyMaxSpendGold').valid;
    return isKnown ? null : { dailyMaxSpendGold: 0 };
  }

  // An empty record gives the default mode, { autoEnabled: true } gives 'timer', and 'fast' gives
  // 'timer' with a warning.
  function scheduleModeOf(stored: JsonRecord): ScheduleMode {
    if (stored.scheduleMode === undefined) {
      // A file without the mode was written when there was only the timer.
      return Object.keys(stored).length > 0 ? 'timer' : NPC_SETTINGS_DEFAULTS.scheduleMode;
    }
    const mode = asScheduleMode(stored.scheduleMode);
    // The JSON text serves as the key, so an object or array read anew is still recognised by its
    // content.
    const written = JSON.stringify(stored.scheduleMode);
    if (!mode && !reportedModes.has(written)) {
      reportedModes.add(written);
      log.warn(`Unknown scheduleMode ${written}; using the timer schedule.`);
    }
    return mode ?? 'timer';
  }
}

/**
 * Freezes the given amounts themselves, not copies, so the argument must not be a configuration in
 * use.
 */
function settingsOf({ auto, targetDistribution }: Config['npcExchange']): NpcSettings {
  return {
    dailyMaxSpendGold: null,
    checkIntervalMinMinutes: auto.checkIntervalMinutesRange.min,
    checkIntervalMaxMinutes: auto.checkIntervalMinutesRange.max,
    minimumCropToExchange: auto.minimumCropToExchange,
    cropFillPercentToExchange: auto.cropFillPercentToExchange,
    distributionMode: targetDistribution.mode,
    ratioWeights: Object.freeze(targetDistribution.ratioWeights),
    exactTargets: Object.freeze(targetDistribution.exactTargets),
    scheduleMode: auto.scheduleMode,
  };
}

/**
 * Changes the configuration in place and copies the amounts, so that later changes there do not
 * reach the settings or the frozen defaults. The spend limit, the exchange mode and auto.enabled
 * are not touched.
 */
function projectNpcSettings({ npcExchange }: NpcConfig, settings: NpcSettings): void {
  const { auto } = npcExchange;
  auto.checkIntervalMinutesRange = { min: settings.checkIntervalMinMinutes, max: settings.checkIntervalMaxMinutes };
  auto.minimumCropToExchange = settings.minimumCropToExchange;
  auto.cropFillPercentToExchange = settings.cropFillPercentToExchange;
  auto.scheduleMode = settings.scheduleMode;
  npcExchange.targetDistribution = {
    mode: settings.distributionMode,
    ratioWeights: { ...settings.ratioWeights },
    exactTargets: { ...settings.exactTargets },
  };
}
