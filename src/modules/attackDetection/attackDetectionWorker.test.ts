import { expect, test, vi } from 'vitest';
import { createConfig } from '../../config/config.ts';
import { createAttackDetectionWorker } from './attackDetectionWorker.ts';

const MINUTE = 60_000;

test.each([
  { why: 'longer than the settings allow', sleepsMs: 60 * MINUTE, isOn: true, deferredForDodge: false, wakes: true },
  { why: 'short enough', sleepsMs: 1 * MINUTE, isOn: true, deferredForDodge: false, wakes: false },
  { why: 'long for the sake of a dodge', sleepsMs: 60 * MINUTE, isOn: true, deferredForDodge: true, wakes: false },
  { why: 'short, but detection is off', sleepsMs: 1 * MINUTE, isOn: false, deferredForDodge: false, wakes: true },
])('saved settings end a sleep that is $why: $wakes', async ({ sleepsMs, isOn, deferredForDodge, wakes }) => {
  // Must come before the worker starts, since both the sleep and followSettings go by the clock.
  vi.useFakeTimers();
  const config = createConfig({});
  // Allows 300 seconds: a sleep of 60 minutes ends too late and is cut, one of 1 minute is left
  // alone.
  config.attackDetection.baseScanIntervalMaxSeconds = 5 * 60;
  const woken = vi.fn();
  const withdrawAlerts = vi.fn();
  const worker = createAttackDetectionWorker({
    config,
    runtime: {
      runAttackDetectionQueueCycle: vi.fn(),
      withdrawAlerts,
      getAttackDetectionCadenceStatus: () => ({ ...CADENCE, deferredForDodge }),
    },
    runAutonomousWorker: async ({ scheduler, signal }) => {
      scheduler?.endCycle();
      await scheduler?.sleep(sleepsMs, { signal });
      woken();
    },
    isEnabled: () => isOn,
  });
  void worker.start({} as never, { signal: new AbortController().signal });
  // Brings the loop into its sleep; the two advances add up to 2 seconds, too little for even the
  // short sleep to end by itself.
  await vi.advanceTimersByTimeAsync(1_000);
  worker.followSettings();
  await vi.advanceTimersByTimeAsync(1_000);
  expect(woken).toHaveBeenCalledTimes(Number(wakes));
  // By the switch, and by the scan that was under way then.
  expect(withdrawAlerts).toHaveBeenCalledTimes(isOn ? 0 : 2);
  vi.useRealTimers();
});

/**
 * Declared below the test, yet set by the time the test's callback reads it.
 */
const CADENCE = { nextCheckAt: null, monitoringMode: null, retryCause: null };
