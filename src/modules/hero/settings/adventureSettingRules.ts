/*
 * Checks the adventure settings field by field and assembles the rules for adventures from two
 * branches of the hero settings. The numeric limits stand apart from the checks, so both draw on
 * the same bounds.
 */
import {
  ADVENTURE_ORDERS,
  type AdventureSettings,
  type HeroSettings,
  type OasisSettings,
} from './heroSettingsTypes.ts';
import { isBoolean, isOneOf, isWithin, type SettingLimit, type SettingRules } from './settingRules.ts';

/** All that the owner says about adventures: their own settings, and two that they share with oasis raids. */
export type AdventureRules = AdventureSettings & Pick<OasisSettings, 'minHealthPercent' | 'avoidAutoDodgeWindows'>;

export const ADVENTURE_SETTING_LIMITS = {
  minHealthHardPercent: { type: 'integer', min: 1, max: 100 },
  maxDurationMinutes: { type: 'integer', min: 1, max: 600 },
} as const satisfies Record<string, SettingLimit>;

export const ADVENTURE_SETTING_RULES: SettingRules<AdventureSettings> = {
  enabled: isBoolean,
  minHealthHardPercent: isWithin(ADVENTURE_SETTING_LIMITS.minHealthHardPercent),
  maxDurationMinutes: isWithin(ADVENTURE_SETTING_LIMITS.maxDurationMinutes),
  order: isOneOf(ADVENTURE_ORDERS),
};

/**
 * Names the two shared fields one by one, so that other oasis settings, such as an enabled switch,
 * cannot overwrite those of adventures.
 */
export function adventureRulesOf({ features: { oases, adventures } }: HeroSettings): AdventureRules {
  const { minHealthPercent, avoidAutoDodgeWindows } = oases;
  return { ...adventures, minHealthPercent, avoidAutoDodgeWindows };
}
