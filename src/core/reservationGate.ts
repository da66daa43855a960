import { toIso } from '../utils/isoTime.ts';
import { drawInteger } from '../utils/numbers.ts';
import { createHoldEstimates } from './holdEstimates.ts';

/** A stretch of time in which a planned dodge needs the game page. */
export type PageReservation = { jobKey: string; startAt: number; endAt: number };

/** The first reservation that a hold of this length, begun now, would run into. */
export type ReservationConflictFinder = (hold: { now: number; expectedDurationMs: number }) => PageReservation | null;

export type HoldDeferral = {
  deferred: true;
  reason: typeof DODGE_RESERVED_REASON;
  retryAtMs: number;
  retryInMs: number;
  expectedHoldMs: number;
  reservation: PageReservation;
};

type HoldAnswer = { deferred: false; expectedHoldMs: number; reservation: null } | HoldDeferral;

/** Whether one module may start a hold of the page now. */
export type PageHoldCheck = (options?: { now?: number }) => HoldAnswer;

/** Keeps modules from starting page work that would still run when a dodge needs the page. */
export type PageReservationGate = {
  canStartHold(hold: { key: string; now?: number }): HoldAnswer;
  /** The same question for one module's kind of hold, to be handed to that module. */
  forKey(key: string): PageHoldCheck;
  expectedHoldMs(label: string): number;
  /** Learns from a hold that has ended. */
  noteHold(label: string, durationMs: number): void;
  /** Until somebody plans dodges there is nothing to run into. */
  setConflictFinder(finder: ReservationConflictFinder | null): void;
};

export const DODGE_RESERVED_REASON = 'dodge-reserved';

const RETRY_PAUSE_MS = [2_000, 8_000] as const;

export function createPageReservationGate({ random = Math.random } = {}): PageReservationGate {
  const estimates = createHoldEstimates();
  let findConflict: ReservationConflictFinder | null = null;

  return {
    canStartHold,
    forKey:
      (key) =>
      ({ now } = {}) =>
        canStartHold({ key, now }),
    expectedHoldMs: estimates.expectedMs,
    noteHold: estimates.note,
    setConflictFinder(finder) {
      findConflict = finder;
    },
  };

  function canStartHold({ key, now = Date.now() }: { key: string; now?: number }): HoldAnswer {
    const expectedHoldMs = estimates.expectedMs(key);
    const conflict = conflictOf(now, expectedHoldMs);
    if (!conflict) return { deferred: false, expectedHoldMs, reservation: null };
    const { jobKey, startAt, endAt } = conflict;
    const retryAtMs = Math.max(now, endAt) + drawInteger(...RETRY_PAUSE_MS, random);
    return {
      deferred: true,
      reason: DODGE_RESERVED_REASON,
      retryAtMs,
      retryInMs: retryAtMs - now,
      expectedHoldMs,
      reservation: { jobKey, startAt, endAt },
    };
  }

  /** A dodge planner that fails must not stop all other work. */
  function conflictOf(now: number, expectedDurationMs: number): PageReservation | null {
    try {
      return findConflict?.({ now, expectedDurationMs }) ?? null;
    } catch {
      return null;
    }
  }
}

/** The gate's deferral, or null when the hold may start; a check that is missing or fails never holds work back. */
export function readHoldDeferral(canStartPageHold: PageHoldCheck | null | undefined, now: number): HoldDeferral | null {
  try {
    const answer = canStartPageHold?.({ now });
    return answer?.deferred && Number.isFinite(answer.retryAtMs) ? answer : null;
  } catch {
    return null;
  }
}

export function formatDeferral({ reservation, retryInMs }: HoldDeferral): string {
  const seconds = Math.max(0, Math.round(retryInMs / 1_000));
  return `page reserved for an AutoDodge until ${toIso(reservation.endAt)}; retry in ${seconds}s`;
}

/** The process's one gate; the page lock tells it about every hold. */
export const pageReservationGate = createPageReservationGate();
