/*
 * Shared values for the adventure tests: rules, gate inputs and builders for list rows and whole
 * list reads. The builders fill in every field and let a test override just what its case is
 * about.
 */
import type { LiveGateInput } from '../gate/liveGate.ts';
import { adventureRulesOf } from '../settings/adventureSettingRules.ts';
import { HERO_DEFAULTS } from '../settings/heroSettingsTypes.ts';
import type { AdventureRow } from '../state/adventureState.ts';

/**
 * Starts from the default settings and forces adventures on, whatever the default says.
 */
export const RULES = { ...adventureRulesOf(HERO_DEFAULTS), enabled: true };

export const NO_DODGE = { snapshot: { scheduledCount: 0, executingCount: 0, nearestJob: null }, windowMinutes: 15 };

export const ARMED: LiveGateInput = {
  mode: 'live',
  serverKey: 'ts1',
  armedServerKey: 'ts1',
  inspection: false,
  maxSendsPerDay: 0,
  leaveFailed: false,
};

/**
 * `changes` is spread last and so wins. `durationText` doesn't follow the seconds; a test that
 * needs both to agree must pass it.
 */
export function row(travelingDurationSeconds: number, changes: Partial<AdventureRow> = {}): AdventureRow {
  return {
    number: 0,
    place: 'forest',
    placeLabel: null,
    distance: 1,
    travelingDurationSeconds,
    durationText: '0:10:00',
    danger: 'normal',
    difficultyRaw: null,
    exploreEnabled: true,
    ...changes,
  };
}

export function listOf(adventures: AdventureRow[], observedAt: string, hero: object = {}) {
  const journey = { regenerationTimeLeft: 0, arrivalIn: null, arrivalAt: null, homeVillage: null };
  // `hero` comes last, so it can replace the journey fields as well as the status.
  const summary = { status: 100, homeIconShown: true, isRegenerating: false, ...journey, ...hero };
  return { observedAt, state: 'LIST', hero: summary, adventures, started: null } as const;
}
