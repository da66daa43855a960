/*
 * Computes the next smart visit from one reading of the capital, the rules and the previous visit.
 * Missing or outdated data are sorted out first, then a threshold already reached, then crop that
 * does not rise; what remains is a linear forecast of the moment the target is met. Failed or
 * mistaken visits lead to longer waits, so that the same wrong reading does not cause a visit
 * every few minutes. Apart from the random function it is handed, the result depends on nothing
 * but its inputs.
 */
import { HOUR_MS, MINUTE_MS } from '../../../utils/durations.ts';
import { drawInteger } from '../../../utils/numbers.ts';
import type { VillageResourceSnapshot } from '../../liveStatus/liveStatusStore.ts';
import type { ScheduleMode } from '../settings/npcSettingsFields.ts';
import { computeNpcCropTarget, type ValidAutoConfig } from './autoConfig.ts';
import type { NpcCheckStatus } from './workerState.ts';

export type NpcVisitReason =
  | 'timer'
  | 'forecast'
  | 'threshold-reached'
  | 'threshold-reached-backoff'
  | 'retry-backoff'
  | 'max-interval'
  | 'no-data'
  | 'stale'
  | 'crop-not-rising'
  | 'threshold-unreachable';

export type NpcVisitPlan = {
  scheduleMode: ScheduleMode;
  nextCheckAt: number;
  reason: NpcVisitReason;
  /** When the crop is expected at the threshold. */
  forecastAt: number | null;
  basedOnObservedAt: string | null;
};

/** What the forecast needs of the capital. */
export type CapitalReading = Pick<VillageResourceSnapshot, 'observedAt' | 'resources' | 'capacity' | 'production'>;

export type NpcPreviousVisit = {
  completedAt: number;
  status: NpcCheckStatus;
  /** Of the plan that led to it. */
  reason: NpcVisitReason;
  observationRecorded: boolean;
};

export type VisitPlanInputs = {
  nowMs: number;
  rules: ValidAutoConfig;
  maxIntervalMinutes: number;
  capitalSnapshot: CapitalReading | null;
  previousVisit: NpcPreviousVisit | null;
  random: () => number;
};

export const SMART_MIN_VISIT_GAP_MS = 120_000;
export const SMART_VISIT_JITTER_MS = 60_000;

const THRESHOLD_CLAIMING_REASONS: readonly NpcVisitReason[] = ['threshold-reached', 'threshold-reached-backoff'];
/**
 * Visits after which the reading can be relied on again, provided the observation was recorded.
 * Any other status counts as failed here.
 */
const SNAPSHOT_REFRESHING_STATUSES: readonly NpcCheckStatus[] = ['executed', 'skipped-below-threshold'];

/** When to look at the capital next. Doubtful data lead to the ordinary timer, never to an assumed full granary. */
export function planNpcVisit(inputs: VisitPlanInputs): NpcVisitPlan {
  const { nowMs, rules, maxIntervalMinutes, capitalSnapshot: reading, previousVisit, random } = inputs;
  const plan = (reason: NpcVisitReason, nextCheckAt: number, forecastAt: number | null = null): NpcVisitPlan => ({
    scheduleMode: 'smart',
    nextCheckAt,
    reason,
    forecastAt,
    basedOnObservedAt: reading?.observedAt ?? null,
  });
  const byTimer = () => nowMs + drawInteger(rules.min, rules.max, random) * MINUTE_MS;
  const jitter = () => Math.floor(random() * SMART_VISIT_JITTER_MS);

  if (!reading) return plan('no-data', byTimer());
  const observedAt = Date.parse(reading.observedAt);
  const { crop } = reading.resources;
  const { granary } = reading.capacity;
  if (Number.isNaN(observedAt) || crop === null || granary === null) return plan('no-data', byTimer());
  // Limit of trust in the reading, counted from its observation and not from now.
  const latest = observedAt + maxIntervalMinutes * MINUTE_MS;
  if (nowMs > latest) return plan('stale', byTimer());

  // The minimum interval wins over the limit: with 5 minutes of trust left and a minimum of 10,
  // the answer is 10 minutes from now.
  const bound = (time: number) => Math.max(Math.min(time, latest), nowMs + rules.min * MINUTE_MS);
  // Never in the past, and at least two minutes after the previous visit.
  const actFloor = Math.max(nowMs, previousVisit ? previousVisit.completedAt + SMART_MIN_VISIT_GAP_MS : nowMs);
  const target = computeNpcCropTarget(granary, rules);
  if (granary <= 0 || target > granary) return plan('threshold-unreachable', bound(latest));
  if (crop >= target) {
    // Crop at the target calls for a visit at once, unless the last visit failed or found the
    // stock too low after such a claim; then the reading is doubtful and the timer interval
    // applies.
    return previousVisit && needsThresholdBackoff(previousVisit)
      ? plan('threshold-reached-backoff', bound(byTimer()))
      : plan('threshold-reached', actFloor + jitter());
  }

  const { netCrop, netCropObservedAt } = reading.production;
  // An observation time without a value means the production was known once, hence 'stale' rather
  // than 'no-data'.
  if (netCrop === null) return plan(netCropObservedAt === null ? 'no-data' : 'stale', byTimer());
  // From here on netCrop is positive, so the division below cannot meet zero or run backwards.
  if (netCrop <= 0) return plan('crop-not-rising', bound(latest));
  // For example, 1,000 missing crop at 2,000 an hour gives 30 minutes, counted from the
  // observation, so the age of the reading is already allowed for.
  const forecastAt = observedAt + Math.ceil(((target - crop) * HOUR_MS) / netCrop);
  const visitAt = forecastAt + jitter();
  if (visitAt >= latest) return plan('max-interval', bound(latest), forecastAt);
  if (previousVisit && hasFailed(previousVisit)) {
    const retryAt = bound(byTimer());
    // After a failure the forecast holds only if it is later than the retry; an earlier one is
    // held back.
    if (visitAt < retryAt) return plan('retry-backoff', retryAt, forecastAt);
  }
  // A forecast already in the past, or too close to the previous visit, is lifted to the floor.
  return plan('forecast', Math.max(actFloor, visitAt), forecastAt);
}

function hasFailed({ status, observationRecorded }: NpcPreviousVisit): boolean {
  return !SNAPSHOT_REFRESHING_STATUSES.includes(status) || !observationRecorded;
}

function needsThresholdBackoff(visit: NpcPreviousVisit): boolean {
  // The plan promised a full enough granary and the visit found otherwise, although it may have
  // gone through without a failure.
  const wasMistaken = visit.status === 'skipped-below-threshold' && THRESHOLD_CLAIMING_REASONS.includes(visit.reason);
  return hasFailed(visit) || wasMistaken;
}
