/*
 * Covers the three stages of a construction's timing: building it from one observation, projecting
 * it onto a given moment, and keeping the newest one per key. All times are offsets from one fixed
 * instant, so no test depends on the real clock.
 */
import { expect, test } from 'vitest';
import {
  type ConstructionTiming,
  createConstructionTiming,
  createConstructionTimingTracker,
  projectConstructionTiming,
} from './constructionTiming.ts';

const OBSERVED_AT = '2026-03-01T10:00:00.000Z';
const TEN = Date.parse(OBSERVED_AT);

// `finish` and `start` are milliseconds relative to `TEN`. A readable `finishesAt` wins over
// `remainingSeconds`, which is why the fourth row ends at 0 instead of 90,000; its start is then
// dropped because it does not lie before the end.
test.each([
  { seen: { remainingSeconds: 90 }, finish: 90_000, start: null, why: 'counted from the look at the game' },
  { seen: { remainingSeconds: 90, startedAt: TEN - 10_000 }, finish: 90_000, start: -10_000, why: 'a start was seen' },
  { seen: { remainingSeconds: 90, startedAt: TEN + 1 }, finish: 90_000, start: null, why: 'it starts after the look' },
  {
    seen: { remainingSeconds: 90, startedAt: TEN, finishesAt: TEN },
    finish: 0,
    start: null,
    why: 'it starts as it ends',
  },
  { seen: { remainingSeconds: 90, finishesAt: 'soon' }, finish: 90_000, start: null, why: 'the given end is no time' },
])('a construction ends at $finish and starts at $start: $why', ({ seen, finish, start }) => {
  expect(createConstructionTiming({ observedAt: OBSERVED_AT, ...seen })).toEqual({
    observedAtMs: TEN,
    finishAtMs: TEN + finish,
    startAtMs: start === null ? null : TEN + start,
  });
});

// Each row lacks one thing the end is computed from: a remaining time, one that is not negative,
// or the moment of the look.
test.each([
  { remainingSeconds: null, observedAt: OBSERVED_AT },
  { remainingSeconds: -1, observedAt: OBSERVED_AT },
  { remainingSeconds: 90, observedAt: null },
])('nothing is known of a construction seen as %j', (seen) => {
  expect(createConstructionTiming(seen)).toBeNull();
});

// The span is 100 s, from 10 s before the look to 90 s after it, so progress at the look is 10 /
// 100 = 0.1. At 89,500 ms half a second is left, which rounds up to 0:00:01 and is not yet
// complete.
test.each([
  { after: 0, text: '0:01:30', progress: 0.1, complete: false },
  { after: 89_500, text: '0:00:01', progress: 0.995, complete: false },
  { after: 90_000, text: '0:00:00', progress: 1, complete: true },
  { after: 500_000, text: '0:00:00', progress: 1, complete: true },
])('$after ms after the look it shows $text', ({ after, text, progress, complete }) => {
  const timing = { finishAtMs: TEN + 90_000, startAtMs: TEN - 10_000 };
  expect(projectConstructionTiming(timing, TEN + after)).toMatchObject({ text, progress, complete });
});

test('a tracker keeps the newest timing until a read as new shows none', () => {
  const { track } = createConstructionTimingTracker();
  const seenAt = (observedAtMs: number): ConstructionTiming => {
    return { observedAtMs, finishAtMs: observedAtMs + 60_000, startAtMs: null };
  };
  expect(track('one', seenAt(2000))).toEqual(seenAt(2000));
  expect(track('one', seenAt(1000)), 'a late answer').toEqual(seenAt(2000));
  expect(track('one', null, 1999), 'an older read without it').toEqual(seenAt(2000));
  expect(track('one', null), 'a read of unknown age').toEqual(seenAt(2000));
  expect(track('other', null)).toBeNull();
  // A read exactly as old as the kept timing already counts as new enough to end it. The entry is
  // deleted, so the next line can bring in a timing from 1000 that was refused before.
  expect(track('one', null, 2000)).toBeNull();
  expect(track('one', seenAt(1000)), 'forgotten').toEqual(seenAt(1000));
});
