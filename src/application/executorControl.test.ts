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
  const authorizeStart = createExecutorStart({ prepareGameplayStart: async () => answer });
  expect(await authorizeStart({ shouldAbort: () => false })).toEqual(decision);
});

test('a loss of control is over only when the bot has stopped', async () => {
  const print = vi.spyOn(console, 'error').mockImplementation(() => {});
  const happened: string[] = [];
  const onAuthorityLost = createAuthorityLossHandler({
    runtimeState: { setLastErrorMessage: (message) => happened.push(message) },
    stop: async () => {
      await null;
      happened.push('stopped');
    },
    tellOwner: () => happened.push('told'),
  });
  await onAuthorityLost({ code: 'CONTROL_LOST', isIntended: false });
  expect(happened).toEqual(['gameplay-blocked-executor-not-held:CONTROL_LOST', 'told', 'stopped']);
  expect(print).toHaveBeenCalledWith(
    '⛔ EXECUTOR | CONTROL_LOST Gameplay stops now; another device may hold control of this account.',
  );
  print.mockRestore();
});
