/*
 * Merges a loosely typed record, from a stored file or a patch, into complete hero settings,
 * collecting errors along the way instead of stopping at the first. The outer fields are settled
 * first, then the two features by their rule tables, with the inner helpers adding to one shared
 * error list. What the errors mean is left to the caller: a patch is refused for them, while a
 * load keeps the merged result.
 */
import { isRecord, type JsonRecord } from '../../../utils/readers.ts';
import { ADVENTURE_SETTING_RULES } from './adventureSettingRules.ts';
import { HERO_MODE, type HeroFieldError, type HeroSettings } from './heroSettingsTypes.ts';
import { OASIS_SETTING_RULES } from './oasisSettingRules.ts';
import { isOneOf, type SettingRules } from './settingRules.ts';

export type MergedSettings = { settings: HeroSettings; errors: HeroFieldError[] };

export const isHeroMode = isOneOf(Object.values(HERO_MODE));

export function isServerKey(value: unknown): value is string {
  return typeof value === 'string' && /^[A-Za-z0-9._-]{1,200}$/.test(value);
}

/**
 * Null has to pass, since dry-run settings are stored with a null key and are read back through
 * this test.
 */
const isArmedKey = (value: unknown): value is string | null => value === null || isServerKey(value);

/** Lays a source over the base field by field; what is unknown or fails its rule is named and keeps the base's value. */
export function mergeValidated(base: HeroSettings, source: JsonRecord): MergedSettings {
  const errors: HeroFieldError[] = [];

  // A stored file's `enabled` and `settingsRevision` are no part of the base, so they are reported
  // here too; a load passes over that code, while a patch holding them is refused.
  refuseUnknown('', source, base);
  const mode = take('', source, 'mode', isHeroMode, base.mode);
  const armedKey = take('', source, 'liveArmedServerKey', isArmedKey, base.liveArmedServerKey);
  const features = section('', source, 'features');
  refuseUnknown('features.', features, base.features);
  const oases = mergeFeature('oases', OASIS_SETTING_RULES, base.features.oases);
  const adventures = mergeFeature('adventures', ADVENTURE_SETTING_RULES, base.features.adventures);

  // Outside live mode even a valid key is dropped, so switching to a dry run also disarms the
  // hero.
  const liveArmedServerKey = mode === HERO_MODE.LIVE ? armedKey : null;
  // Cloning keeps the result from sharing its lists and ranges with the base, which may be the
  // defaults themselves, or with the source.
  return { settings: structuredClone({ mode, liveArmedServerKey, features: { oases, adventures } }), errors };

  function mergeFeature<S extends object>(name: string, rules: SettingRules<S>, kept: S): S {
    const path = `features.${name}.`;
    const given = section('features.', features, name);
    refuseUnknown(path, given, rules);
    const merged = { ...kept };
    for (const field in rules) merged[field] = take(path, given, field, rules[field], kept[field]);
    return merged;
  }

  function take<T>(path: string, from: JsonRecord, key: string, accepts: (value: unknown) => value is T, kept: T): T {
    // An absent field keeps the base's value without an error, whereas one present as undefined is
    // put to its test.
    if (!Object.hasOwn(from, key)) return kept;
    const value = from[key];
    if (accepts(value)) return value;
    errors.push({ field: path + key, code: 'invalid-value' });
    return kept;
  }

  function section(path: string, from: JsonRecord, key: string): JsonRecord {
    // A missing section counts as empty and changes nothing; one of the wrong type is named once
    // and its fields keep the base's values.
    const value = Object.hasOwn(from, key) ? from[key] : {};
    if (isRecord(value)) return value;
    errors.push({ field: path + key, code: 'not-an-object' });
    return {};
  }

  function refuseUnknown(path: string, given: JsonRecord, known: object): void {
    for (const key of Object.keys(given)) {
      if (!Object.hasOwn(known, key)) errors.push({ field: path + key, code: 'unknown-field' });
    }
  }
}
