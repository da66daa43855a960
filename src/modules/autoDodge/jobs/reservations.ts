import type { PageReservation } from '../../../core/reservationGate.ts';
import { clamp } from '../../../utils/numbers.ts';
import type { DodgeJob } from './dodgeJob.ts';
import { resolveDispatchLateness } from './timing.ts';

/** The stretch of time in which one dodge has the game page. */
export type DodgePageReservation = PageReservation & ReservedJob;

type ReservedJob = Pick<
  DodgeJob,
  'jobKey' | 'attackKey' | 'status' | 'dispatchAt' | 'dueToleranceSeconds' | 'attackArrivalAt'
> & {
  /** The village was emptied for another attack of the same wave. */
  isRepeat: boolean;
};
type Window = Pick<PageReservation, 'startAt' | 'endAt'>;

export const DODGE_DURATION_HISTORY_SIZE = 5;

const DEFAULT_EXPECTED_DODGE_DURATION_MS = 45_000;
const MIN_EXPECTED_DODGE_DURATION_MS = 30_000;
const MAX_EXPECTED_DODGE_DURATION_MS = 180_000;
const EXPECTED_DODGE_DURATION_FACTOR = 1.5;
const RESERVATION_MARGIN_MS = 15_000;

/** No reservation opens earlier than this before its dispatch. */
export const MAX_RESERVATION_LEAD_MS = MAX_EXPECTED_DODGE_DURATION_MS + RESERVATION_MARGIN_MS;

export function resolveExpectedDodgeDurationMs(durationHistoryMs: readonly number[]): number {
  if (durationHistoryMs.length === 0) return DEFAULT_EXPECTED_DODGE_DURATION_MS;
  const expected = Math.round(EXPECTED_DODGE_DURATION_FACTOR * Math.max(...durationHistoryMs));
  return clamp(expected, MIN_EXPECTED_DODGE_DURATION_MS, MAX_EXPECTED_DODGE_DURATION_MS);
}

/** The earliest landing is placed first, unless more dodges get the page in time when the earliest departure is. */
export function buildPageReservations(
  jobs: readonly ReservedJob[],
  expectedDurationMs: number,
): DodgePageReservation[] {
  const byDeparture = placeInTurn([...jobs].sort(inOrderOf('dispatchAt', 'attackArrivalAt')), expectedDurationMs);
  const byLanding = placeInTurn([...jobs].sort(inOrderOf('attackArrivalAt', 'dispatchAt')), expectedDurationMs);
  return countInTime(byDeparture) > countInTime(byLanding) ? byDeparture : byLanding;
}

/** One that has begun keeps its place, also when it comes too late. */
function countInTime(placed: readonly DodgePageReservation[]): number {
  return placed.filter((one) => resolveDispatchLateness(one, one.startAt) !== 'too-late').length;
}

/**
 * A later dodge queues behind an earlier one, even when that makes it late. One that would only get the page when it is
 * too late takes none of it.
 */
function placeInTurn(jobs: readonly ReservedJob[], expectedDurationMs: number): DodgePageReservation[] {
  const placed: DodgePageReservation[] = [];
  for (const job of jobs) {
    const { jobKey, attackKey, status, dispatchAt, dueToleranceSeconds, attackArrivalAt, isRepeat } = job;
    const from = (startAt: number): Window => {
      const window = { startAt, endAt: Math.max(dispatchAt, startAt) + expectedDurationMs };
      const inTheWay = placed.filter((other) => overlap(other, window));
      return inTheWay.length === 0 ? window : from(Math.min(...inTheWay.map(({ endAt }) => endAt)));
    };
    const window = from(dispatchAt - expectedDurationMs - RESERVATION_MARGIN_MS);
    if (status === 'scheduled' && resolveDispatchLateness(job, window.startAt) === 'too-late') continue;
    placed.push({ jobKey, attackKey, status, dispatchAt, dueToleranceSeconds, attackArrivalAt, isRepeat, ...window });
  }
  return placed;
}

export function findReservationConflictIn(
  reservations: readonly DodgePageReservation[],
  { now, expectedDurationMs }: { now: number; expectedDurationMs: number },
): DodgePageReservation | null {
  const hold = { startAt: now, endAt: now + (expectedDurationMs > 0 ? expectedDurationMs : 0) };
  return reservations.find((reservation) => overlap(reservation, hold)) ?? null;
}

const overlap = (one: Window, other: Window): boolean => one.startAt < other.endAt && one.endAt > other.startAt;

type Moment = 'dispatchAt' | 'attackArrivalAt';

/** Repeats come last. */
const inOrderOf =
  (first: Moment, second: Moment) =>
  (a: ReservedJob, b: ReservedJob): number =>
    Number(a.isRepeat) - Number(b.isRepeat) ||
    a[first] - b[first] ||
    a[second] - b[second] ||
    a.jobKey.localeCompare(b.jobKey);
