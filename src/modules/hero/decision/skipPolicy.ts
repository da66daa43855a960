/*
 * Checks an oasis against the owner's rules on farm lists, recent raids and least reward. The age
 * of the last raid comes from lastOwnRaid, which weighs the sent runs against the text on the map
 * and keeps the later time. The result holds the figures beside the reasons, so a caller can
 * explain a refusal. A caller may also pass its own reward estimator in place of the conservative
 * one.
 */
import { HOUR_MS } from '../../../utils/durations.ts';
import { asFiniteNumber } from '../../../utils/readers.ts';
import { conservativeRewardEstimator, type RewardEstimator } from '../combat/reward.ts';
import type { OasisSettings } from '../settings/heroSettingsTypes.ts';
import type { OasisRecord } from '../state/oasesState.ts';
import { isSentRun, type RunRecord } from '../state/runRecords.ts';
import { timeOf } from '../timing/isoTime.ts';

type SkipReason = (typeof SKIP_REASON)[keyof typeof SKIP_REASON];

/** Which of the owner's rules object to an oasis, and what they judged by. */
export type SkipPreview = { reasons: SkipReason[]; lastRaidAgeHours: number | null; expectedReward: number | null };

type JudgedOasis = Pick<OasisRecord, 'mapId' | 'farmListed' | 'lastRaid' | 'animals'>;
type SkipRules = Pick<OasisSettings, 'excludeFarmListOases' | 'skipRecentOwnRaidHours' | 'minExpectedRewardResources'>;
type SkipOptions = { nowMs: number; runs: readonly RunRecord[]; rewardEstimator?: RewardEstimator | undefined };

type OwnRaid =
  { ms: number; source: (typeof LAST_RAID_SOURCE)[keyof typeof LAST_RAID_SOURCE] } | { ms: null; source: null };

export const SKIP_REASON = {
  FARM_LIST: 'farm-list',
  RECENT_OWN_RAID: 'recent-own-raid',
  LOW_REWARD: 'low-reward',
  REWARD_UNKNOWN: 'reward-unknown',
} as const;

export const LAST_RAID_SOURCE = { MAP: 'map', RUN: 'run' } as const;

/**
 * The pattern covers the whole trimmed text, so any other date format gives no match and the raid
 * time stays unknown.
 */
const LAST_RAID_TEXT = /^(\d\d)\.(\d\d)\.(\d\d), (\d\d):(\d\d)$/;

/** What is not known adds no reason; only a reward that is not known never passes a minimum. */
export function previewOasisSkipReasons(
  entry: JudgedOasis,
  { excludeFarmListOases, skipRecentOwnRaidHours, minExpectedRewardResources: leastReward }: SkipRules,
  { nowMs, runs, rewardEstimator = conservativeRewardEstimator }: SkipOptions,
): SkipPreview {
  const raidMs = lastOwnRaid(entry, runs).ms;
  // A raid time ahead of the clock counts as age 0, hence as recent, rather than as a negative
  // age.
  const ageHours = raidMs === null ? null : Math.max(0, nowMs - raidMs) / HOUR_MS;
  const expectedReward = asFiniteNumber(rewardEstimator.estimate(entry.animals).total);
  // Limits are strict: with 6 hours set, an age of 5.96 is skipped and 6 is not. The age is
  // rounded only for display, so that 5.96 is shown as 6. Setting the hours or the least reward to
  // 0 turns that rule off.
  return {
    reasons: [
      excludeFarmListOases && entry.farmListed === true && SKIP_REASON.FARM_LIST,
      ageHours !== null && ageHours < skipRecentOwnRaidHours && SKIP_REASON.RECENT_OWN_RAID,
      leastReward > 0 && expectedReward === null && SKIP_REASON.REWARD_UNKNOWN,
      expectedReward !== null && expectedReward < leastReward && SKIP_REASON.LOW_REWARD,
    ].filter((reason) => reason !== false),
    lastRaidAgeHours: ageHours === null ? null : Math.round(ageHours * 10) / 10,
    expectedReward,
  };
}

export function lastOwnRaid(
  { mapId, lastRaid }: Pick<JudgedOasis, 'mapId' | 'lastRaid'>,
  runs: readonly RunRecord[],
): OwnRaid {
  let latest: OwnRaid = { ms: null, source: null };
  const offer = (ms: number | null, source: NonNullable<OwnRaid['source']>) => {
    // Only a strictly later time replaces the one held. Runs are offered before the map's text, so
    // on a tie the run stays the source and no time zone has to be assumed.
    if (ms !== null && (latest.ms === null || ms > latest.ms)) latest = { ms, source };
  };
  for (const run of runs) if (isSentRun(run) && run.mapId === mapId) offer(timeOf(run.sentAt), LAST_RAID_SOURCE.RUN);
  offer(parseLastRaidText(lastRaid?.text), LAST_RAID_SOURCE.MAP);
  return latest;
}

/** "05.03.26, 14:05": the game shows the account's time zone, which is taken for this device's. */
export function parseLastRaidText(text: unknown): number | null {
  const numbers = typeof text === 'string' ? LAST_RAID_TEXT.exec(text.trim())?.slice(1).map(Number) : undefined;
  if (!numbers) return null;
  const [day = 0, month = 0, year = 0, hour = 0, minute = 0] = numbers;
  const date = new Date(2000 + year, month - 1, day, hour, minute);
  // Date rolls impossible values over instead of failing: "31.02.26, 10:00" becomes 3 March.
  // Reading the parts back and comparing them turns such a text into null.
  const carried = [date.getDate(), date.getMonth() + 1, date.getFullYear() - 2000, date.getHours(), date.getMinutes()];
  return carried.every((value, index) => value === numbers[index]) ? date.getTime() : null;
}
