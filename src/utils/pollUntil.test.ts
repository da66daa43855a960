import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pollUntil } from './pollUntil.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  { doneAfter: 1, looks: 1, why: 'at once' },
  { doneAfter: 3, looks: 3, why: 'on the way' },
  { doneAfter: 6, looks: 6, why: 'with the last look, when the time is over' },
  { doneAfter: 9, looks: 6, why: 'never in time' },
])('looks $looks times when the value will do $why', async ({ doneAfter, looks }) => {
  let look = 0;
  const options = { timeoutMs: 500, pauseMs: [100, 100] } as const;
  const last = pollUntil(
    () => ++look,
    (value) => value >= doneAfter,
    options,
  );
  await vi.runAllTimersAsync();
  expect(await last).toBe(looks);
});
