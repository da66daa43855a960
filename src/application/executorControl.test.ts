/*
 * Follows the executor's answers to a start and its losses of control through to the decision, the
 * stored error, the owner's notice and the stop. Both loss cases share one list, so the order of
 * these effects is checked as well as their content.
 */
import { expect, test, vi } from 'vitest';
import { createAuthorityLossHandler, createExecutorStart } from './executorControl.ts';

test.each([
  { answer: { ok: true, code: 'executor-not-required' }, decision: { ok: true } },
  {
    answer: { ok: false, code: 'CONTROL_HELD_ELSEWHERE' },
    decision: {
      ok: false,
      code: 'gameplay-blocked-executor-not-held:CONTROL_HELD_ELSEWHERE',
      log: '⛔ EXECUTOR | CONTROL_HELD_ELSEWHERE Gameplay automation will not start on this device.',
    },
  },
])('a start answered with $answer', async ({ answer, decision }) => {
  // A permitted start drops the executor's code, so the first case expects `ok` alone.
  const authorizeStart = createExecutorStart({ prepareGameplayStart: async () => answer });
  expect(await authorizeStart({ shouldAbort: () => false })).toEqual(decision);
});

test.each([
  {
    code: 'NETWORK_ERROR',
    isIntended: false,
    told: ['told'],
    reason: 'gameplay-blocked-executor-not-held:NETWORK_ERROR',
  },
  { code: 'CONTROL_LOST', isIntended: true, told: [], reason: null },
])('a loss of control by $code is over only when the bot has stopped', async ({ code, isIntended, told, reason }) => {
  const print = vi.spyOn(console, 'error').mockImplementation(() => {});
  const happened: unknown[] = [];
  const onAuthorityLost = createAuthorityLossHandler({
    runtimeState: { setLastErrorMessage: (message) => happened.push(message) },
    stop: async (why) => {
      // The reason is noted one turn later: a handler that didn't wait for the stop would resolve
      // with this entry still absent.
      await null;
      happened.push(why);
    },
    tellOwner: () => happened.push('told'),
  });
  await onAuthorityLost({ code, isIntended });
  // Even an intended loss stores its error message first; it differs by leaving the owner untold
  // and stopping with null.
  expect(happened).toEqual([`gameplay-blocked-executor-not-held:${code}`, ...told, reason]);
  expect(print).toHaveBeenCalledWith(
    `⛔ EXECUTOR | ${code} Gameplay stops now; another device may hold control of this account.`,
  );
  print.mockRestore();
});
