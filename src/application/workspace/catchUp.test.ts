/*
 * Checks how long a start is held up when neither the switches nor the settings ever answer.
 */
import { expect, test, vi } from 'vitest';
import { openPlaneInTime } from '../../modules/workspace/planeInTime.fixture.ts';
import { createWorkspaceCatchUp } from './catchUp.ts';

/**
 * Never settles, so only the time limit or the abort can end a wait.
 */
const never = () => new Promise<never>(() => {});

test.each([
  { why: 'five seconds each for switches and settings', isShared: true, stopsAfterMs: 60_000, waitedMs: 10_000 },
  { why: 'not for switches that are its own', isShared: false, stopsAfterMs: 60_000, waitedMs: 5_000 },
  { why: 'no longer than until it is stopped', isShared: true, stopsAfterMs: 1_000, waitedMs: 1_000 },
])('without an answer a start waits $why', async ({ isShared, stopsAfterMs, waitedMs }) => {
  const { pass } = await openPlaneInTime();
  const begunAt = Date.now();
  const run = new AbortController();
  // Shared switches are awaited before the settings: 5,000 + 5,000 = 10,000 ms. Otherwise only the
  // settings count. An abort at 1,000 ms ends the first wait, and the second adds nothing.
  const catchUp = createWorkspaceCatchUp({
    switches: { isSharedControlActive: () => isShared, isPending: () => false, refresh: never },
    settings: { syncNow: never, syncAnew: vi.fn() },
    followWorkspace: () => true,
  });
  const waited = catchUp.beforeBrowser(run.signal).then(() => Date.now() - begunAt);
  await pass(stopsAfterMs);
  run.abort();
  expect(await waited).toBe(waitedMs);
});
