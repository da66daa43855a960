import { asInteger, isRecord } from '../../../utils/readers.ts';
import {
  HERO_DEFAULTS,
  HERO_SETTINGS_ERROR,
  HERO_SETTINGS_NOTICE,
  type HeroSettings,
  type HeroSettingsNotice,
} from './heroSettingsTypes.ts';
import { clashingPairs } from './oasisSettingRules.ts';
import { mergeValidated } from './settingsMerge.ts';

export type HeroSettingsLoadError = typeof HERO_SETTINGS_ERROR.UNREADABLE | typeof HERO_SETTINGS_ERROR.INVALID;

export type LoadedHeroSettings = {
  /** The defaults when the file is of no use. */
  settings: HeroSettings;
  error: HeroSettingsLoadError | null;
  notice: HeroSettingsNotice | null;
  /** The dotted paths of stored fields that fell back to their defaults. */
  resetFields: string[];
};

export const HERO_SETTINGS_REVISION = 2;

/** What earlier revisions saved as their defaults: the owner never chose these. */
const SUPERSEDED_BUDGET_DEFAULTS = [
  { field: 'movesPerDay', values: [12, 30] },
  { field: 'clicksPerDay', values: [60, 150] },
] as const;

export function defaultHeroSettings(error: HeroSettingsLoadError | null): LoadedHeroSettings {
  return { settings: structuredClone(HERO_DEFAULTS), error, notice: null, resetFields: [] };
}

/** A stored file loses only the fields that are wrong; unknown ones may be a newer version's and are passed over. */
export function normalizeHeroSettings(raw: unknown): LoadedHeroSettings {
  if (!isRecord(raw)) return defaultHeroSettings(raw == null ? null : HERO_SETTINGS_ERROR.INVALID);
  const { settings, errors } = mergeValidated(HERO_DEFAULTS, raw);
  const resetFields = errors.flatMap(({ field, code }) => (field && code !== 'unknown-field' ? [field] : []));
  const defaults = HERO_DEFAULTS.features.oases;
  const oases = { ...settings.features.oases };

  if ((asInteger(raw.settingsRevision) ?? 0) < HERO_SETTINGS_REVISION) {
    for (const { field, values } of SUPERSEDED_BUDGET_DEFAULTS) {
      if (values.some((value) => value === oases[field])) oases[field] = defaults[field];
    }
  }
  for (const field of clashingPairs(oases).flatMap(({ perSession, perDay }) => [perSession, perDay])) {
    oases[field] = defaults[field];
    resetFields.push(`features.oases.${field}`);
  }

  return {
    settings: { ...settings, features: { ...settings.features, oases } },
    error: null,
    notice: resetFields.length > 0 ? HERO_SETTINGS_NOTICE.FIELDS_RESET : null,
    resetFields: [...new Set(resetFields)],
  };
}
