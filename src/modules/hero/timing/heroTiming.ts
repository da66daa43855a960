import { checkTiming, type HeroTimingTable, isRange, type TimingCheck } from './timingValues.ts';

export type { HeroTimingTable };

/** What the hero's work paces itself by: whole numbers of at least 1, ranges lowest first. */
export type HeroTiming = Readonly<
  Pick<HeroTimingTable, (typeof HERO_TIMING_RANGE_KEYS)[number] | (typeof HERO_TIMING_DURATION_KEYS)[number]>
>;

const HERO_TIMING_RANGE_KEYS = [
  'discoveryIntervalMinutes',
  'discoveryRetryMinutes',
  'decisionIntervalMinutes',
  'followUpDelaySeconds',
  'yieldRetrySeconds',
  'movePauseMs',
  'tilePauseMs',
  'typeDelayMs',
  'recentrePollMs',
  'mapHoverPauseMs',
  'animalsStaleHours',
  'dragDurationMs',
  'dragHoldMs',
] as const;

const HERO_TIMING_DURATION_KEYS = [
  'mapOpenTimeoutMs',
  'recentreTimeoutMs',
  'responseTimeoutMs',
  'dialogOpenTimeoutMs',
  'dialogCloseTimeoutMs',
  'sessionLockCapMs',
  'heroPageTimeoutMs',
  'heroClickDeadlineMs',
  'adventureExploreClickDeadlineMs',
  'autoDodgeWindowMinutes',
  'passiveResponseTimeoutMs',
] as const;

/** Nothing that sends the hero acts on a reading of him that is older. */
export const PENDING_TTL_MS = 600_000;

/** A follow-up must come well within the life of what it follows up. */
const FOLLOW_UP_MAX_SECONDS = 300;

/** The adventure table is drawn after the rest of its page. */
export const ADVENTURE_RENDER_SETTLE = { timeoutMs: 5_000, pollMs: 100 } as const;

const FOLLOW_UP_KEYS = ['followUpDelaySeconds', 'yieldRetrySeconds'] as const;

export function normalizeHeroTiming(table: HeroTimingTable): TimingCheck<HeroTiming> {
  const check = checkTiming(table, { ranges: HERO_TIMING_RANGE_KEYS, durations: HERO_TIMING_DURATION_KEYS });
  const tooLate = FOLLOW_UP_KEYS.filter((key) => isRange(table[key]) && table[key][1] > FOLLOW_UP_MAX_SECONDS);
  return tooLate.length === 0 ? check : { ok: false, timing: null, invalid: [...check.invalid, ...tooLate] };
}
