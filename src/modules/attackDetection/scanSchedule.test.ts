/*
 * Checks when the next scan is due, which spans belong to a dodge, and when a loaded document is
 * unfit to be scanned. The functions under test take the time, and the schedule its random source
 * too, as arguments, so no clock is faked and each expected value is exact.
 */
import { expect, test } from 'vitest';
import { findDocumentFault } from './page/passiveScan.ts';
import { collectDodgeWindows, resolveNextScanSchedule, type ScanScheduleOptions } from './scanSchedule.ts';

/**
 * Takes seconds and gives milliseconds, to match the tables.
 */
const span = (start: number, end: number) => ({ start: start * 1_000, end: end * 1_000 });

// Each row overrides the quiet defaults below. A re-check due at 30 s plus 5 s of jitter gives 35.
// One due at 175 s ties with the interval at 180, and the interval wins a tie. A scan wanted at
// 180 inside a window up to 200 moves to 205. Endless windows are capped: 60 + 420 = 480, or 60 +
// 60 = 120 after a scan cut short.
test.each<[Partial<ScanScheduleOptions>, string, number, boolean]>([
  [{}, 'normal', 180, false],
  [{ random: () => 0.999_999 }, 'normal', 420, false],
  [{ pageLoadedAt: -100_000 }, 'normal', 80, false],
  [{ pageLoadedAt: -300_000 }, 'normal', 0, false],
  [{ pageLoadedAt: 300_000 }, 'normal', 180, false],
  [{ recheckDueTimes: [90_000, 30_000] }, 'cancel-window-recheck', 35, false],
  [{ recheckDueTimes: [0] }, 'cancel-window-recheck', 60, false],
  [{ recheckDueTimes: [175_000] }, 'normal', 180, false],
  [{ recheckDueTimes: [0], retryDelaySeconds: [60, 90] }, 'cancel-window-recheck', 60, false],
  [{ retryDelaySeconds: [45, 90] }, 'retry', 45, false],
  [{ dodgeWindows: [span(180, 200)] }, 'normal', 205, true],
  [{ dodgeWindows: [span(182, 300), span(100, 180)] }, 'normal', 305, true],
  [{ dodgeWindows: [span(100, 500), span(400, 4_000)] }, 'normal', 600, true],
  [{ dodgeWindows: [span(0, 4_000)], retryDelaySeconds: [60, 90] }, 'retry', 480, true],
  [{ dodgeWindows: [span(0, 4_000)], retryDelaySeconds: [60, 90], wasCutShort: true }, 'retry', 120, true],
])('%j: a %s scan in %d s', (options, mode, seconds, deferredForDodge) => {
  const cadence = resolveNextScanSchedule({
    now: 0,
    pageLoadedAt: 0,
    baseIntervalSeconds: [180, 420],
    recheckDueTimes: [],
    retryDelaySeconds: null,
    wasCutShort: false,
    dodgeWindows: [],
    // Draws the lower end of every range: 180 s of interval, 5 s of jitter, 60 s of retry delay.
    random: () => 0,
    ...options,
  });
  expect(cadence).toEqual({ mode, delayMs: seconds * 1_000, nextCheckAt: seconds * 1_000, deferredForDodge });
});

// The first reservation lies inside the fixed margins, so 1000 - 90 and 1000 + 60 apply. The
// second reaches beyond them on both sides and keeps its own ends.
test('a dodge keeps scans away around its dispatch, and for all of a longer reservation', () => {
  const reservations = [
    { startAt: 940_000, dispatchAt: 1_000_000, endAt: 1_045_000 },
    { startAt: 805_000, dispatchAt: 1_000_000, endAt: 1_180_000 },
  ];
  expect(collectDodgeWindows({ reservations })).toEqual([span(910, 1_060), span(805, 1_180)]);
});

const DOCUMENT = { timeOrigin: 1_000, activeVillageId: '1', hasVillages: true };

// The document dates from 1,000 ms and may be 300,000 ms old, so 301,000 still passes and one
// millisecond more is stale.
test.each([
  [{ now: 301_000 }, null],
  [{ now: 301_001 }, 'stale-document 5.0 min'],
  [{ now: 999 }, 'document-time-in-future'],
  [{ lastScannedDocument: DOCUMENT }, 'same-document'],
  [{ current: { ...DOCUMENT, timeOrigin: 1_001 } }, 'document-changed'],
  [{ current: { ...DOCUMENT, hasVillages: false } }, 'no-sidebar'],
])('a loaded document with %j: %s', (facts, fault) => {
  const plain = { before: DOCUMENT, current: DOCUMENT, lastScannedDocument: null, maxAgeMs: 300_000, now: 2_000 };
  expect(findDocumentFault({ ...plain, ...facts })).toBe(fault);
});
