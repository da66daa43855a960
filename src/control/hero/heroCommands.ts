/*
 * Answers the hero's screen: one command reads the overview, one sets the mode and one saves
 * settings. Both changes ask the guard first, then validate, then hand the result to the settings
 * store, which has the last word and may still refuse. Answers to a successful change are built
 * from what the store returned and not from the request. The requests arrive as unknown, so their
 * shape is checked here at run time.
 */
import {
  isSharedOperationalControlActive,
  type SharedOperationalState,
} from '../../application/sharedOperationalState.ts';
import { createLogger } from '../../logging/logger.ts';
import type { HeroRuntime } from '../../modules/hero/heroRuntime.ts';
import type { HeroSettingsSave, HeroSettingsStore } from '../../modules/hero/settings/heroSettings.ts';
import {
  HERO_DEFAULTS,
  HERO_MODE,
  HERO_SETTINGS_ERROR,
  type HeroSettings,
} from '../../modules/hero/settings/heroSettingsTypes.ts';
import { OASIS_SETTING_LIMITS } from '../../modules/hero/settings/oasisSettingRules.ts';
import { HERO_PACING_KEYS, toStoredPacing } from '../../modules/hero/settings/pacing.ts';
import { fieldsOf, isRecord, type JsonRecord } from '../../utils/readers.ts';
import { readOr } from '../../utils/readOr.ts';
import type { SettingsRefusal } from '../settings/settingsAnswer.ts';
import type { SettingsCommandGuard } from '../settings/settingsGuard.ts';
import {
  HERO_DECISION_SETTING_KEYS,
  type HeroModeAnswer,
  type HeroOverview,
  type HeroSettingsAnswer,
} from './heroAnswers.ts';

export type HeroCommandsDeps = {
  runtime: HeroRuntime;
  settings: HeroSettingsStore;
  isHeroEnabled: () => boolean;
  /**
   * Returns the refusal to pass on to the caller, or null when the change may go ahead.
   */
  guard: Pick<SettingsCommandGuard, 'refuseChange'>;
  sharedOperationalState: Pick<SharedOperationalState, 'isSharedControlActive' | 'isPending' | 'isModuleSupported'>;
};

/**
 * These are the names that a save accepts at its top level. The type is widened to string so that
 * includes() can be asked about any key of a request.
 */
const EDITABLE_KEYS: readonly string[] = [...HERO_DECISION_SETTING_KEYS, ...HERO_PACING_KEYS];

const log = createLogger('HERO SETTINGS', '🦸');
const onOrOff = (isOn: boolean) => (isOn ? 'ON' : 'OFF');

/** What the hero's screen asks. His settings belong to this device: nothing here reaches a workspace. */
export function createHeroCommands({
  runtime,
  settings,
  isHeroEnabled,
  guard,
  sharedOperationalState,
}: HeroCommandsDeps) {
  return {
    getHeroOverviewCommand(): HeroOverview {
      const loaded = settings.loadHeroSettings();
      const sharedControlActive = isSharedOperationalControlActive(sharedOperationalState);
      // The table of limits may hold settings that this screen cannot edit; those are dropped
      // before the limits are sent.
      const limits = Object.entries(OASIS_SETTING_LIMITS).filter(([key]) => EDITABLE_KEYS.includes(key));
      // The limits are cloned, so a caller that alters its answer cannot alter the shared table.
      // All the runtime's views are taken within a single inOneLook call.
      return {
        enabled: isHeroEnabled(),
        mode: loaded.settings.mode,
        settingsError: loaded.error,
        settingsFieldsReset: [...loaded.resetFields],
        sharedControlActive,
        serverSupportsModule: sharedControlActive ? sharedOperationalState.isModuleSupported('hero') : null,
        ...oasisSettingsOf(loaded.settings),
        decisionSettingLimits: structuredClone(Object.fromEntries(limits)),
        decisionSettingDefaults: oasisSettingsOf(HERO_DEFAULTS).decisionSettings,
        ...runtime.inOneLook(() => viewsOf(runtime)),
      };
    },

    // Only live mode needs the confirmation. Any other value, even an invalid one, goes to the
    // store, which refuses what is not a mode: a null request ends as an invalid-value error on
    // "mode".
    setHeroModeCommand(request: unknown): HeroModeAnswer {
      const refusal = guard.refuseChange();
      if (refusal) return refusal;
      const { mode, confirmation } = fieldsOf(request);
      const arming = mode === HERO_MODE.LIVE ? runtime.checkLiveArming(confirmation) : null;
      if (arming && !arming.ok) return { success: false, error: arming.error, blockers: arming.blockers };
      // The key of the world that passed the check is saved with live mode, and this ties the mode
      // to that world. Every other mode is saved with null.
      const saved = settings.saveHeroMode(mode, { serverKey: arming?.serverKey ?? null });
      if (!saved.ok) return refusalOf(saved);
      log.info(`Mode set to ${saved.settings.mode}.`);
      return { success: true, mode: saved.settings.mode };
    },

    // Saves all or nothing: unknown names are refused before the store is called, and one bad
    // value makes the store refuse the whole request.
    saveHeroSettingsCommand(values: unknown): HeroSettingsAnswer {
      const refusal = guard.refuseChange();
      if (refusal) return refusal;
      if (!isRecord(values)) return unknownFieldsRefusal([]);
      // The default stands in for a missing oases alone; an explicit null stays null and is
      // refused below. What is left in edited are the flat decision settings and pauses.
      const { adventures, oases = {}, ...edited } = values;
      const unknown = unknownFields(edited, oases);
      if (!isRecord(oases) || unknown.length > 0) return unknownFieldsRefusal(unknown);

      // A pause equal to its default is turned into null, so it goes on following the
      // configuration. With a default of [45, 75], sending [45, 75] stores null.
      const stored = toStoredPacing(edited, runtime.getPacingOverview().defaults);
      // By now oases can hold nothing but enabled, so spreading it last overrides no edited
      // setting. The adventures key is left out when it was not sent; when it was, its fields are
      // judged by the store, since the name check above does not look inside it.
      const features = { oases: { ...stored, ...oases }, ...(adventures !== undefined && { adventures }) };
      const saved = settings.saveHeroSettings({ features });
      if (!saved.ok) return refusalOf(saved);

      const { oases: savedOases, adventures: adventureSettings } = saved.settings.features;
      const { enabled, minHealthHardPercent, maxDurationMinutes, order } = adventureSettings;
      if (Object.keys(edited).length > 0) log.info('Oasis decision settings updated.');
      // Asks whether the switch was sent, not whether it is on, so that switching off is logged
      // too.
      if ('enabled' in oases) log.info(`Oases ${onOrOff(savedOases.enabled)}.`);
      if (adventures !== undefined) {
        const rules = `hard floor ${minHealthHardPercent} % | max ${maxDurationMinutes} min | order ${order}`;
        log.info(`Adventures ${onOrOff(enabled)} | ${rules}.`);
      }
      // Read after the save, so that the answer shows the pauses now in force.
      const pacing = runtime.getPacingOverview();
      return { success: true, ...oasisSettingsOf(saved.settings), adventureSettings: { ...adventureSettings }, pacing };
    },
  };
}

/**
 * Only the live view has a fallback, so a failed read there shows as unavailable while the rest of
 * the screen still gets its data.
 */
function viewsOf(runtime: HeroRuntime) {
  return {
    oases: runtime.getOasisOverview(),
    decision: runtime.getDecisionOverview(),
    adventures: runtime.getAdventuresOverview(),
    live: readOr(() => ({ available: true, ...runtime.getLiveOverview() }) as const, { available: false } as const),
    schedule: runtime.getScheduleOverview(),
    pacing: runtime.getPacingOverview(),
  };
}

function oasisSettingsOf({
  features: { oases },
}: HeroSettings): Pick<HeroOverview, 'oasesEnabled' | 'decisionSettings'> {
  return { oasesEnabled: oases.enabled, decisionSettings: pick(oases, HERO_DECISION_SETTING_KEYS) };
}

/**
 * Copies the named keys into a new object; the values themselves are not cloned. The cast is
 * needed because Object.fromEntries forgets which keys it was given.
 */
function pick<T, Key extends keyof T>(record: T, keys: readonly Key[]): Pick<T, Key> {
  return Object.fromEntries(keys.map((key) => [key, record[key]])) as Pick<T, Key>;
}

/**
 * Lists unknown top-level names first, then those within oases with a prefix. For { clicksPerDay:
 * 1, oases: { radiusFields: 2 } } the result is clicksPerDay and oases.radiusFields: the radius is
 * editable, but only at the top level. An oases that is no record counts as one unknown field.
 */
function unknownFields(edited: JsonRecord, oases: unknown): string[] {
  const inOases = isRecord(oases) ? Object.keys(oases).map((key) => `oases.${key}`) : ['oases'];
  return [
    ...Object.keys(edited).filter((key) => !EDITABLE_KEYS.includes(key)),
    ...inOases.filter((field) => field !== 'oases.enabled'),
  ];
}

/**
 * The list may be empty, for a request that was no record at all. It is a refusal all the same.
 */
function unknownFieldsRefusal(fields: string[]): SettingsRefusal {
  const errors = fields.map((field) => ({ field, code: 'unknown-field' }));
  return { success: false, error: HERO_SETTINGS_ERROR.PATCH_INVALID, errors };
}

/**
 * Not every failed save carries errors for single fields; those without get an empty list, so the
 * caller can always loop over it.
 */
function refusalOf(saved: HeroSettingsSave & { ok: false }): SettingsRefusal {
  return { success: false, error: saved.error, errors: 'errors' in saved ? saved.errors : [] };
}
