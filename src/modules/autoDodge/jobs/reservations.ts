/*
 * Estimates how long a dodge will need the page and finds the first reservation that a hold
 * starting now would run into. The estimate follows the durations passed in, within fixed bounds.
 */
import type { PageReservation } from '../../../core/reservationGate.ts';
import { clamp } from '../../../utils/numbers.ts';
import type { DodgeJob } from './dodgeJob.ts';

/** The stretch of time in which one dodge has the game page. */
export type DodgePageReservation = PageReservation &
  Pick<DodgeJob, 'attackKey' | 'status' | 'dispatchAt' | 'attackArrivalAt'>;

type Window = Pick<PageReservation, 'startAt' | 'endAt'>;

export const DODGE_DURATION_HISTORY_SIZE = 5;

const DEFAULT_EXPECTED_DODGE_DURATION_MS = 45_000;
const MIN_EXPECTED_DODGE_DURATION_MS = 30_000;
const MAX_EXPECTED_DODGE_DURATION_MS = 180_000;
export const EXPECTED_DODGE_DURATION_FACTOR = 1.5;
export const RESERVATION_MARGIN_MS = 15_000;

/** No reservation opens earlier than this before its dispatch. */
export const MAX_RESERVATION_LEAD_MS = MAX_EXPECTED_DODGE_DURATION_MS + RESERVATION_MARGIN_MS;

/**
 * Goes by the slowest known dodge, not the average: 20 s and 40 s give 60 s. A lone 10 s would
 * give 15 s and is raised to 30 s.
 */
export function resolveExpectedDodgeDurationMs(durationHistoryMs: readonly number[]): number {
  if (durationHistoryMs.length === 0) return DEFAULT_EXPECTED_DODGE_DURATION_MS;
  const expected = Math.round(EXPECTED_DODGE_DURATION_FACTOR * Math.max(...durationHistoryMs));
  return clamp(expected, MIN_EXPECTED_DODGE_DURATION_MS, MAX_EXPECTED_DODGE_DURATION_MS);
}

export function findReservationConflictIn(
  reservations: readonly DodgePageReservation[],
  { now, expectedDurationMs }: { now: number; expectedDurationMs: number },
): DodgePageReservation | null {
  // A negative or NaN duration counts as 0, so the hold can't end before it starts.
  const hold = { startAt: now, endAt: now + (expectedDurationMs > 0 ? expectedDurationMs : 0) };
  return reservations.find((reservation) => overlap(reservation, hold)) ?? null;
}

/**
 * Windows that merely touch don't overlap: one may start in the millisecond in which the other
 * ends.
 */
const overlap = (one: Window, other: Window): boolean => one.startAt < other.endAt && one.endAt > other.startAt;
