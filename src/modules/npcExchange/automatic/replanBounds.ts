/*
 * Limits how far a re-planned check may move within one countdown. Moving earlier is free, while
 * moving later needs evidence that the crop itself is slower. Small shifts either way are dropped,
 * and the countdown's ceiling holds throughout.
 */
import {
  type NpcVisitPlan,
  type NpcVisitReason,
  SMART_MIN_VISIT_GAP_MS,
  SMART_VISIT_JITTER_MS,
} from './visitForecast.ts';

export type ReplanBounds = {
  nowMs: number;
  /** The time that is planned. */
  currentAt: number;
  intervalMinMs: number;
  /** No plan of this countdown passes it. */
  ceilingAt: number;
  lastForecastAt: number | null;
  lastProposedAt: number;
};

const REPLAN_DEAD_BAND_MS = 60_000;
const SMART_ACT_FLOOR_WINDOW_MS = SMART_MIN_VISIT_GAP_MS + SMART_VISIT_JITTER_MS;
/**
 * Their times are counted from the present, so each new reading would push the visit further away;
 * they may bring it forward but not delay it.
 */
const NOW_RELATIVE_REASONS: readonly NpcVisitReason[] = [
  'timer',
  'no-data',
  'stale',
  'threshold-reached',
  'threshold-reached-backoff',
  'retry-backoff',
];

/** The capital may be read anew every minute; that must not put its visit off for ever. */
export function boundReplannedCheck(proposal: NpcVisitPlan, bounds: ReplanBounds): NpcVisitPlan {
  const { currentAt, ceilingAt } = bounds;
  let { nextCheckAt, reason } = proposal;
  if (nextCheckAt > currentAt && !mayPostpone(proposal, bounds)) nextCheckAt = currentAt;
  // A plan already beyond the ceiling is not pulled back by it.
  const latest = Math.max(currentAt, ceilingAt);
  if (nextCheckAt > latest) {
    nextCheckAt = latest;
    if (reason === 'forecast') reason = 'max-interval';
  }
  if (Math.abs(nextCheckAt - currentAt) <= REPLAN_DEAD_BAND_MS) nextCheckAt = currentAt;
  return { ...proposal, nextCheckAt, reason };
}

function mayPostpone({ nextCheckAt, reason, forecastAt }: NpcVisitPlan, bounds: ReplanBounds): boolean {
  const { nowMs, intervalMinMs, lastForecastAt, lastProposedAt } = bounds;
  if (NOW_RELATIVE_REASONS.includes(reason)) return false;
  // Within this window, at least three minutes, the visit is too close to be put off.
  if (nextCheckAt <= nowMs + Math.max(intervalMinMs, SMART_ACT_FLOOR_WINDOW_MS)) return false;
  // If the forecast has hardly slipped, a later time stems from something other than the crop.
  if (forecastAt !== null && lastForecastAt !== null && forecastAt - lastForecastAt < REPLAN_DEAD_BAND_MS) return false;
  return nextCheckAt - lastProposedAt > REPLAN_DEAD_BAND_MS;
}
