/*
 * Gathers the shapes that the hero's commands answer with, and the one list of decision settings
 * that his screen may edit. The union of key names and the picked settings type are both derived
 * from that list, so the overview and the save answer cannot drift from it. The two answers to a
 * change are unions on success: a caller has to check it before reading the new values.
 */
import type {
  AdventuresOverview,
  DecisionOverview,
  LiveOverview,
  OasisOverview,
  PacingOverview,
  ScheduleOverview,
  Section,
} from '../../modules/hero/overviews/overviewTypes.ts';
import type { AdventureSettings, HeroMode, OasisSettings } from '../../modules/hero/settings/heroSettingsTypes.ts';
import type { SettingLimit } from '../../modules/hero/settings/settingRules.ts';
import type { SettingsRefusal } from '../settings/settingsAnswer.ts';

export type HeroDecisionSettingKey = (typeof HERO_DECISION_SETTING_KEYS)[number];
export type HeroDecisionSettings = Pick<OasisSettings, HeroDecisionSettingKey>;

/** All that the hero's screen shows. */
export type HeroOverview = {
  enabled: boolean;
  mode: HeroMode;
  /**
   * Null when the settings loaded without an error, since it is copied straight from the store's
   * load result.
   */
  settingsError: string | null;
  /** Stored fields that were invalid, and count as their defaults. */
  settingsFieldsReset: string[];
  sharedControlActive: boolean;
  /** Null outside a shared workspace. */
  serverSupportsModule: boolean | null;
  oasesEnabled: boolean;
  decisionSettings: HeroDecisionSettings;
  decisionSettingLimits: Partial<Record<HeroDecisionSettingKey, SettingLimit>>;
  decisionSettingDefaults: HeroDecisionSettings;
  oases: OasisOverview;
  decision: DecisionOverview;
  adventures: AdventuresOverview;
  live: Section<LiveOverview>;
  schedule: ScheduleOverview;
  pacing: PacingOverview;
};

/**
 * A refusal from the check before live mode carries blockers; the other refusals leave them out,
 * hence the optional field.
 */
export type HeroModeAnswer = { success: true; mode: HeroMode } | (SettingsRefusal & { blockers?: string[] });

export type HeroSettingsAnswer =
  | SettingsRefusal
  | {
      success: true;
      oasesEnabled: boolean;
      decisionSettings: HeroDecisionSettings;
      adventureSettings: AdventureSettings;
      pacing: PacingOverview;
    };

/**
 * The literal names matter: without "as const" the derived key type would widen to string. A key
 * added here also becomes editable and appears in the answers.
 */
export const HERO_DECISION_SETTING_KEYS = [
  'excludeFarmListOases',
  'skipRecentOwnRaidHours',
  'minExpectedRewardResources',
  'minHealthPercent',
  'maxPredictedLossPoints',
  'minHealthAfterPercent',
  'minWinMargin',
  'maxSendsPerDay',
  'avoidAutoDodgeWindows',
  'radiusFields',
] as const;
