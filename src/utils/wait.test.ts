/*
 * An abort must resolve the wait instead of rejecting it, whether it comes during the wait or
 * before it.
 */
import { expect, test } from 'vitest';
import { wait } from './wait.ts';

test('ends early and quietly when aborted', async () => {
  const controller = new AbortController();
  const waiting = wait(60_000, 60_000, { signal: controller.signal });
  controller.abort(new Error('stopped'));
  await expect(waiting).resolves.toBeUndefined();
  await expect(wait(60_000, 60_000, { signal: controller.signal })).resolves.toBeUndefined();
});
