/*
 * Checks that the command runner admits one command at a time and turns a thrown value into an
 * ordinary outcome. The first test holds a command open through a promise it resolves by hand, so
 * that it can look at the runner while it is busy.
 */
import { expect, test, vi } from 'vitest';
import { createCommandRunner } from './commandRunner.ts';

test('turns a second command away at once, and settles the first one alone', async () => {
  // The promise executor replaces this placeholder synchronously inside the first `runCommand`, so
  // `resolve` is the real one when it is called below.
  let resolve = (_: string) => {};
  const executeCommand = vi.fn(() => new Promise<string>((done) => (resolve = done)));
  const onSettled = vi.fn();
  const runner = createCommandRunner<'one' | 'two', never, string>({ executeCommand, onSettled });

  const first = runner.runCommand('one');
  expect(await runner.runCommand('two')).toEqual({ accepted: false, reason: 'command-in-progress' });
  expect([runner.isPending(), runner.isPending('one'), runner.isPending('two')]).toEqual([true, true, false]);
  resolve('done');

  expect(await first).toEqual({ accepted: true, outcome: 'done' });
  expect(runner.isPending()).toBe(false);
  expect(executeCommand).toHaveBeenCalledOnce();
  // The refused command must not settle anything, hence one call for two commands.
  expect(onSettled).toHaveBeenCalledOnce();
});

test.each([
  { thrown: new Error('bridge closed'), reason: 'bridge closed' },
  { thrown: new Error(), reason: 'command-failed' },
  { thrown: 'odd', reason: 'command-failed' },
])('a thrown $thrown becomes the refusal "$reason"', async ({ thrown, reason }) => {
  const runner = createCommandRunner<'one', never, never>({
    executeCommand() {
      throw thrown;
    },
  });
  // `accepted` stays true although the command threw: it was started, and only its outcome failed.
  expect(await runner.runCommand('one')).toEqual({ accepted: true, outcome: { success: false, reason } });
});
