/*
 * Records in one list what the setup commands ask of the session and the application, and compares
 * it for the different lifecycle states. The fakes push a line instead of acting, so an expected
 * list shows the order of the calls as well as those that must not happen.
 */
import { expect, test, vi } from 'vitest';
import type { LifecycleState } from './runtimeState.ts';
import { createSessionSetupCommands } from './sessionSetupCommands.ts';

function createCommands(state: LifecycleState) {
  const calls: string[] = [];
  const commands = createSessionSetupCommands({
    session: {
      getSessionSetupState: vi.fn(),
      clearWorldSelectionRequired: () => calls.push('question dropped'),
      selectGameWorld(wuid, workspaceId) {
        calls.push(`select ${wuid} for ${workspaceId}`);
        // Only 'w1' is accepted. The empty world is enough because the commands look at success
        // and pass the result on.
        return wuid === 'w1'
          ? { success: true, selectedWorld: {} as never }
          : { success: false, reason: 'invalid-wuid' };
      },
    },
    application: {
      start: async () => calls.push('start'),
      stop: async () => calls.push('stop'),
    },
    runtimeState: { getLifecycleState: () => state },
    getWorkspaceId: () => 'home',
    onWorldSelected: () => calls.push('old world forgotten'),
  });
  return { commands, calls };
}

// The first 'start' comes from continuing, which leaves the open question alone. Retrying drops
// the question before it starts, so the order of the last two entries matters.
test.each(['auth-failed', 'stopped', 'error'] as const)(
  'a bot that is %s can be started again from the setup',
  async (state) => {
    const { commands, calls } = createCommands(state);
    await commands.continueSessionEstablishmentCommand();
    await commands.retrySessionEstablishmentCommand();
    expect(calls).toEqual(['start', 'question dropped', 'start']);
  },
);

test.each(['starting', 'running', 'stopping'] as const)('a bot that is %s refuses the setup', async (state) => {
  const { commands, calls } = createCommands(state);
  const refusal = {
    code: 'session-setup-not-allowed',
    message: `Session setup cannot continue while the bot is ${state}.`,
  };
  await expect(commands.continueSessionEstablishmentCommand()).rejects.toMatchObject(refusal);
  await expect(commands.retrySessionEstablishmentCommand()).rejects.toMatchObject(refusal);
  // Both refusals must come before any side effect, so the list is still empty here.
  expect(calls).toEqual([]);
  // Cancelling is not bound to the state: it works where the other two are refused, and drops the
  // question before it stops the bot.
  expect(await commands.cancelSessionEstablishmentCommand()).toEqual({ success: true });
  expect(calls).toEqual(['question dropped', 'stop']);
});

// 'w9' reaches the session but is turned down, so the old world is forgotten only after 'w1'.
test('only a world that was taken makes the old one forgotten', () => {
  const { commands, calls } = createCommands('auth-failed');
  commands.selectGameWorldCommand('w9');
  commands.selectGameWorldCommand('w1');
  expect(calls).toEqual(['select w9 for home', 'select w1 for home', 'old world forgotten']);
});
