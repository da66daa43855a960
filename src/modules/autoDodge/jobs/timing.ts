import type { DetectedAttack } from './dodgeJob.ts';
import { WAVE_MS } from './waves.ts';

/** "late-sendable": past the tolerance, yet the troops can still get away. */
export type Lateness = 'waiting' | 'due' | 'late-sendable' | 'too-late';

export type DodgeJobTiming = { dispatchAt: number; dueToleranceSeconds: number; attackArrivalAt: number };

export type SecondsRange = { min: number; max: number };

type Answer<T> = ({ success: true } & T) | { success: false; reason: string };

/** Troops never leave later than this before the attack lands. */
export const AUTO_DODGE_MIN_LEAD_SECONDS = 10;
export const AUTO_DODGE_SCHEDULER_TICK_SECONDS = 3;

/** Time enough for another form, however short the way. */
const SHORTEST_SAFE_LEAD_SECONDS = 60;

const NO_ARRIVAL =
  'No absolute arrival timestamp available (detectedAt/secondsUntilArrival missing or invalid) ' +
  'and no Travian/server-time resolver exists in this project to convert the display-only arrival time';

/** Counted from the countdown: the clock time that the game shows is in a time zone we don't know. */
export function resolveAttackArrivalAt({
  detectedAt,
  secondsUntilArrival,
}: Pick<DetectedAttack, 'detectedAt' | 'secondsUntilArrival'>): Answer<{
  arrivalAt: number;
  source: 'detectedAt+secondsUntilArrival';
}> {
  const seconds = secondsUntilArrival ?? Number.NaN;
  const arrivalAt = (detectedAt ?? Number.NaN) + seconds * 1000;
  if (!Number.isFinite(arrivalAt) || seconds < 0) return { success: false, reason: NO_ARRIVAL };
  return { success: true, arrivalAt, source: 'detectedAt+secondsUntilArrival' };
}

export function resolveDispatchLateness(
  { dispatchAt, dueToleranceSeconds, attackArrivalAt }: DodgeJobTiming,
  now: number,
): Lateness {
  if (now < dispatchAt) return 'waiting';
  if (now > attackArrivalAt - AUTO_DODGE_MIN_LEAD_SECONDS * 1000) return 'too-late';
  return now - dispatchAt <= dueToleranceSeconds * 1000 ? 'due' : 'late-sendable';
}

/** Whole seconds above 0, the smaller first. */
export function normalizeSendBeforeAttackSecondsRange(range: SecondsRange): Answer<SecondsRange> {
  const refuse = (why: string, shown: SecondsRange) =>
    ({ success: false, reason: `Invalid sendBeforeAttackSecondsRange (${why}): ${JSON.stringify(shown)}` }) as const;
  const min = Math.round(range.min);
  const max = Math.round(range.max);
  if (!Number.isFinite(min + max)) return refuse('min/max must be finite numbers', range);
  if (min <= 0 || max <= 0) return refuse('min/max must be greater than zero', { min, max });
  return { success: true, min: Math.min(min, max), max: Math.max(min, max) };
}

/** The longest lead with which troops are home only after the attack, and others that may land close behind it. */
export function resolveLongestSafeLead(outboundSeconds: number): number {
  return Math.max(SHORTEST_SAFE_LEAD_SECONDS, 2 * outboundSeconds - WAVE_MS / 1000);
}

/** The leads that an attack so many seconds away still leaves; null when not even the shortest. */
export function resolveFeasibleSendBeforeAttackRange(
  { min, max }: SecondsRange,
  remainingEtaSeconds: number,
): SecondsRange | null {
  const feasibleMax = Math.floor(Math.min(max, remainingEtaSeconds - AUTO_DODGE_MIN_LEAD_SECONDS));
  return feasibleMax < min ? null : { min, max: feasibleMax };
}
