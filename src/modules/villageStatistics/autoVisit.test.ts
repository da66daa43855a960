/*
 * Drives the automatic statistics visit on a faked clock, with the real schedule but mocked
 * permission and visit. Log lines are caught in a list and compared as text. Time moves only
 * through passMinutes, which also lets pending promises run, so a mocked answer has to be set
 * before the minutes in which it is used.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Range } from '../../config/timing.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { createStatisticsAutoVisit, type VisitAnswer } from './autoVisit.ts';
import { createStatisticsAutoVisitSchedule, drawAutoVisitDelayMs } from './autoVisitSchedule.ts';

/**
 * Only checked for being there and handed on to visit, so an empty object will do.
 */
const page = {} as GamePage;
const MINUTE_MS = 60_000;

const lines: string[] = [];

beforeEach(() => {
  // Noon in local time, because the report prints the local clock; a UTC instant would make the
  // expected 14:50 depend on the time zone.
  vi.useFakeTimers({ now: new Date(2030, 0, 1, 12) });
  lines.length = 0;
  vi.spyOn(console, 'log').mockImplementation((line) => lines.push(line));
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * With both ends equal the random draw has no effect, and a visit is due after exactly 60 minutes.
 */
function setUp(interval: Range = [60, 60]) {
  const canVisit = vi.fn((): VisitAnswer => ({ ok: true }));
  const visit = vi.fn(async (): Promise<VisitAnswer> => ({ ok: true }));
  const schedule = createStatisticsAutoVisitSchedule({ getIntervalMinutes: () => interval });
  const autoVisit = createStatisticsAutoVisit({ schedule, canVisit, getPage: () => page, visit });
  const stop = new AbortController();
  const run = () => autoVisit.run({ signal: stop.signal });
  return {
    autoVisit,
    run,
    stop,
    canVisit,
    visit,
    passMinutes: (m: number) => vi.advanceTimersByTimeAsync(m * MINUTE_MS),
  };
}

test('draws within the interval', () => {
  expect(drawAutoVisitDelayMs([60, 180], () => 0)).toBe(60 * MINUTE_MS);
  expect(drawAutoVisitDelayMs([60, 180], () => 1)).toBe(180 * MINUTE_MS);
});

test('comes first after a whole interval, and a visit by hand puts it off', async () => {
  const { autoVisit, run, visit, passMinutes } = setUp();
  // Null, as a visit by hand doesn't start a schedule that isn't running.
  expect(autoVisit.noteVisit()).toBeNull();
  void run();
  await passMinutes(50);
  // At 12:50 this moves the due time from 13:00 to 13:50. The loop still wakes at 13:00, finds 50
  // minutes left and waits again.
  autoVisit.noteVisit();
  await passMinutes(59);
  expect(visit).not.toHaveBeenCalled();
  expect(lines).toEqual([]);
  await passMinutes(1);
  expect(visit).toHaveBeenCalledExactlyOnceWith(page);
  expect(lines).toEqual(['🗺️ VILLAGE OVERVIEW | automatic statistics visit: updated; next visit in ~60 min (14:50).']);
});

test('says why it did not update, and keeps its rhythm', async () => {
  const { run, canVisit, visit, passMinutes } = setUp();
  void run();
  canVisit.mockReturnValueOnce({ ok: false, reason: 'automation-stopped' });
  await passMinutes(60);
  expect(visit).not.toHaveBeenCalled();
  visit.mockResolvedValueOnce({ ok: false, reason: 'refresh-in-progress' });
  await passMinutes(60);
  visit.mockRejectedValueOnce(new Error('gone'));
  await passMinutes(60);
  expect(lines.map((line) => /visit: (.*);/.exec(line)?.[1])).toEqual([
    'not updated (automation-stopped)',
    'not updated (refresh-in-progress)',
    'not updated (visit-failed)',
  ]);
});

test('ends after the visit under way', async () => {
  const { autoVisit, run, stop, visit, passMinutes } = setUp();
  visit.mockImplementation(async () => {
    await new Promise((resolve) => setTimeout(resolve, MINUTE_MS));
    return { ok: true };
  });
  const ended = vi.fn();
  void run().then(ended);
  await passMinutes(60);
  stop.abort();
  // The abort clears the due time at once, while run has to wait for the visit to finish.
  expect(autoVisit.getNextDueAtMs()).toBeNull();
  await passMinutes(0.5);
  expect(ended).not.toHaveBeenCalled();
  await passMinutes(0.5);
  expect(ended).toHaveBeenCalled();
  // The finished visit goes unreported: planning the next one would set the stopped schedule going
  // again.
  expect(lines).toEqual([]);
});
