/*
 * Checks the page gate against one fixed reservation, 40 to 90 seconds after a fixed now, and
 * against planners that are absent or throw. The tests of the planned dodge share one gate,
 * including the hold lengths it has learned.
 */
import { describe, expect, test } from 'vitest';
import { createPageReservationGate, formatDeferral, readHoldDeferral } from './reservationGate.ts';

describe('a planned dodge', () => {
  const now = Date.UTC(2031, 4, 6, 12);
  const reservation = { jobKey: 'dodge-1', startAt: now + 40_000, endAt: now + 90_000 };
  // A draw of 0 gives the shortest retry pause, 2 seconds, so the retry falls at 90 + 2 = 92
  // seconds after now.
  const gate = createPageReservationGate({ random: () => 0 });
  // Two stretches overlap when each begins before the other ends. A hold of 60 seconds passes the
  // start at 40 and conflicts; one of 10 seconds does not.
  gate.setConflictFinder(({ now: at, expectedDurationMs }) =>
    reservation.startAt < at + expectedDurationMs && reservation.endAt > at ? reservation : null,
  );

  test('holds back work that would run into it, and says until when', () => {
    const deferral = readHoldDeferral(gate.forKey('MILITARY'), now);
    expect(deferral).toEqual({
      deferred: true,
      reason: 'dodge-reserved',
      retryAtMs: now + 92_000,
      retryInMs: 92_000,
      expectedHoldMs: 60_000,
      reservation,
    });
    expect(deferral && formatDeferral(deferral)).toBe(
      'page reserved for an AutoDodge until 2031-05-06T12:01:30.000Z; retry in 92s',
    );
  });

  test('lets short work start, also once it has learned that the work is short', () => {
    expect(gate.canStartHold({ key: 'LIVE_STATUS', now })).toEqual({
      deferred: false,
      expectedHoldMs: 10_000,
      reservation: null,
    });
    expect(readHoldDeferral(gate.forKey('HERO'), now)).not.toBeNull();
    // The check before this line must come first: it shows that HERO is held back until the gate
    // has learned of a 20 second hold.
    gate.noteHold('HERO', 20_000);
    expect(readHoldDeferral(gate.forKey('HERO'), now)).toBeNull();
  });

  test('never stops other work because its planner fails', () => {
    const broken = createPageReservationGate();
    expect(broken.canStartHold({ key: 'FARM' }).deferred).toBe(false);
    broken.setConflictFinder(() => {
      throw new Error('no jobs');
    });
    expect(broken.canStartHold({ key: 'FARM' }).deferred).toBe(false);
    expect(readHoldDeferral(null, now)).toBeNull();
  });
});
