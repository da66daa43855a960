/*
 * Runs the worker loop on a fake clock and checks what it sleeps, logs, reports and records around
 * cycles and pauses. Each test starts a worker through one helper, which supplies default options
 * and reads shared variables that a test may change while the loop runs. Console lines and
 * schedule reports are gathered in arrays, so whole sequences can be compared. Time stands still
 * until a test advances it, so awaiting a sleeping worker would hang unless its signal is aborted
 * first.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createConfig } from '../config/config.ts';
import type { GamePage } from '../utils/gamePage.ts';
import type { LongBreakModuleState } from './longBreaks.ts';
import type { WorkerCycleResult } from './sleepPlan.ts';
import { createWorkerLoop, type WorkerOptions, type WorkerSchedule } from './workerLoop.ts';

const MINUTE = 60_000;

let lines: string[];
let reports: WorkerSchedule[];
let stop: AbortController;
/**
 * The loop's surroundings read this and `breakEndsAt` afresh at each look, so a test ends a pause
 * in mid-run by assigning here.
 */
let covered: boolean;
let breakEndsAt: number;
const health = {
  beginCycle: vi.fn(() => true),
  endCycle: vi.fn(() => true),
  recordOk: vi.fn(() => true),
  recordError: vi.fn(() => true),
};

beforeEach(() => {
  // With the clock starting at 0, an instant and a duration are the same number: a break ending at
  // 20 minutes also has 20 minutes left.
  vi.useFakeTimers({ now: 0 });
  vi.clearAllMocks();
  lines = [];
  reports = [];
  stop = new AbortController();
  covered = false;
  breakEndsAt = 0;
  for (const level of ['log', 'warn', 'error'] as const) {
    // All three levels share one array, so the order between an error, a log and a warning can be
    // asserted too.
    vi.spyOn(console, level).mockImplementation((line) => void lines.push(line));
  }
  // Vitest runs the returned function after the test. Aborting ends a loop that would otherwise go
  // on.
  return () => {
    stop.abort();
    vi.useRealTimers();
  };
});

/**
 * The promise settles only when the loop ends, so tests that leave it running discard it with
 * `void`. The given options are spread last and win over the defaults.
 */
function start(worker: Partial<WorkerOptions<WorkerCycleResult>> = {}): Promise<void> {
  const farm = (): LongBreakModuleState => ({ mode: 'own', onBreak: true, resumeAt: breakEndsAt, nextBreakAt: null });
  const runAutonomousWorker = createWorkerLoop({
    config: createConfig({}),
    longBreaks: {
      isOnLongBreak: () => Date.now() < breakEndsAt,
      getLongBreakModuleStates: () => ({ farm: farm(), build: farm(), military: farm(), hero: farm(), market: farm() }),
    },
    shouldWorkerPauseForPageCover: () => covered,
    healthRecorder: health,
  });
  return runAutonomousWorker({
    name: '🌾 FARM',
    page: {} as GamePage,
    signal: stop.signal,
    isEnabled: () => true,
    // Equal bounds take the chance out of the draw: the idle delay is exactly 240,000 ms.
    getInterval: () => [4, 4],
    runCycle: async () => null,
    onScheduled: (schedule) => reports.push(schedule),
    longBreakModule: 'farm',
    telemetryModuleKey: 'farm',
    ...worker,
  });
}

// The rows cover no result, a fraction that is cut off, 500 ms raised to the 8,000 ms minimum, and
// NaN, which falls back to the interval as if no delay were given.
test.each([
  { result: null, delayMs: 4 * MINUTE, next: 'check in ~4.0 min' },
  { result: { nextDelayMs: 90_000.7, nextLabel: 'yield retry' }, delayMs: 90_000, next: 'yield retry in ~1.5 min' },
  { result: { nextDelayMs: 500 }, delayMs: 8_000, next: 'check in ~8s' },
  { result: { nextDelayMs: Number.NaN }, delayMs: 4 * MINUTE, next: 'check in ~4.0 min' },
])('after $result it sleeps $delayMs ms', async ({ result, delayMs, next }) => {
  const runCycle = vi.fn(async () => {
    // The 1,250 ms show up as "1.3s", because 1.25 is rounded up to one decimal.
    await new Promise((resolve) => setTimeout(resolve, 1_250));
    return result;
  });
  void start({ runCycle });
  // Stops one millisecond before the sleep ends; the single millisecond advanced further down must
  // then start the second cycle.
  await vi.advanceTimersByTimeAsync(1_250 + delayMs - 1);
  expect(runCycle).toHaveBeenCalledTimes(1);
  expect(lines).toEqual([`🌾 FARM worker cycle completed in 1.3s. Next ${next}.`]);
  expect(reports).toEqual([{ paused: false, delayMs, label: next.slice(0, next.indexOf(' in ')) }]);
  await vi.advanceTimersByTimeAsync(1);
  expect(runCycle).toHaveBeenCalledTimes(2);
});

test('a failing cycle and a failing report are told and survived', async () => {
  const runCycle = vi.fn().mockRejectedValueOnce(new Error('lost page')).mockResolvedValue(null);
  const onScheduled = () => {
    throw new Error('no listener');
  };
  void start({ runCycle, onScheduled });
  // The first cycle fails at 0 and the second starts exactly when the idle delay is over. That one
  // logs as well, hence only the first three lines are compared.
  await vi.advanceTimersByTimeAsync(4 * MINUTE);
  expect(runCycle).toHaveBeenCalledTimes(2);
  expect(lines.slice(0, 3)).toEqual([
    '🌾 FARM worker error: lost page',
    '🌾 FARM worker cycle completed in 0.0s. Next check in ~4.0 min.',
    '🌾 FARM worker schedule report failed: no listener',
  ]);
  expect(health.recordError).toHaveBeenCalledTimes(1);
  expect(health.recordOk).toHaveBeenCalledTimes(1);
});

// The three causes overlap at first, and the break hides the other two. Five minutes beyond its
// end leave time for the next look to find the cover, and then the switched-off state. Exactly
// three reports prove that repeated looks with the same cause stay silent.
test('pauses for a long break, then for a cover, then while off, and tells each once', async () => {
  let enabled = false;
  const runCycle = vi.fn(async () => null);
  breakEndsAt = 20 * MINUTE;
  covered = true;
  void start({ runCycle, isEnabled: () => enabled });
  await vi.advanceTimersByTimeAsync(25 * MINUTE);
  covered = false;
  await vi.advanceTimersByTimeAsync(MINUTE);

  const pause = { paused: true, delayMs: null, label: 'paused' };
  expect(reports).toEqual([
    { ...pause, reason: 'long-break', resumeInMs: 20 * MINUTE },
    { ...pause, reason: 'page-covered', resumeInMs: null },
    { ...pause, reason: 'off', resumeInMs: null },
  ]);
  expect(lines).toEqual(['🌾 FARM worker paused (OFF).']);
  expect(health.beginCycle).not.toHaveBeenCalled();

  enabled = true;
  // Four seconds is the longest gap between two looks while off, so one look must have happened by
  // then.
  await vi.advanceTimersByTimeAsync(4_000);
  expect(runCycle).toHaveBeenCalledTimes(1);
});

test('ends at once when stopped, asleep or after the running cycle', async () => {
  const asleep = start();
  await vi.advanceTimersByTimeAsync(1_000);
  // The worker is one second into a four-minute sleep. Nothing advances the clock any more, so the
  // await returns only if the abort cuts the sleep short.
  stop.abort();
  await asleep;

  // An aborted controller stays aborted; with the old one the loop would end before its first
  // cycle.
  stop = new AbortController();
  reports = [];
  const working = start({ runCycle: async () => stop.abort() as undefined });
  await working;
  expect(reports).toEqual([]);
});

test('a wake scheduler is asked around every cycle', async () => {
  const calls: unknown[] = [];
  const note =
    (name: string) =>
    (...details: unknown[]) =>
      void calls.push([name, ...details]);
  breakEndsAt = MINUTE;
  void start({
    runCycle: async () => {
      note('cycle')();
      return { nextDelayMs: 5 };
    },
    scheduler: {
      beginCycle: note('beginCycle'),
      endCycle: note('endCycle'),
      // Keeps just two fields, as the pause object also carries the range for looking again. When
      // work resumes the argument is null, which gives the two `undefined` entries below.
      notePaused: (pause) => note('notePaused')(pause?.reason, pause?.resumeAtMs),
      // Receives the raw 5 ms next to the 8,000 ms minimum: the loop passes both on and leaves it
      // to the scheduler to weigh them.
      planNext(cycle) {
        note('planNext')(cycle);
        return { delayMs: 30_000, label: 'first check' };
      },
      sleep: async (delayMs) => {
        note('sleep')(delayMs);
        // Aborting inside the sleep ends the loop after a single round.
        stop.abort();
      },
    },
  });
  await vi.advanceTimersByTimeAsync(2 * MINUTE);
  expect(calls).toEqual([
    ['notePaused', 'long-break', MINUTE],
    ['notePaused', undefined, undefined],
    ['beginCycle'],
    ['cycle'],
    ['endCycle'],
    ['planNext', { idleDelayMs: 4 * MINUTE, cycleResult: { nextDelayMs: 5 }, minSleepMs: 8_000 }],
    ['sleep', 30_000],
  ]);
  expect(lines).toEqual(['🌾 FARM worker cycle completed in 0.0s. Next first check in ~30s.']);
});
