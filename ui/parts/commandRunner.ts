/** Runs one command at a time and never queues: another one is turned away meanwhile. */
export type CommandRunner<Name extends string, Options, Outcome> = {
  runCommand(name: Name, options?: Options): Promise<RunnerAnswer<Outcome>>;
  /** Whether this command runs; without a name, whether any does. */
  isPending(name?: Name): boolean;
};

/**
 * `accepted` tells only whether the command was started. A command that threw is accepted as well,
 * with a `FailedCommand` as its outcome.
 */
export type RunnerAnswer<Outcome> =
  { accepted: true; outcome: Outcome | FailedCommand } | { accepted: false; reason: 'command-in-progress' };

type FailedCommand = { success: false; reason: string };

export type CommandRunnerDeps<Name extends string, Options, Outcome> = {
  executeCommand(name: Name, options?: Options): Outcome | Promise<Outcome>;
  onSettled?: () => unknown;
};

export function createCommandRunner<Name extends string, Options, Outcome>({
  executeCommand,
  onSettled,
}: CommandRunnerDeps<Name, Options, Outcome>): CommandRunner<Name, Options, Outcome> {
  let pending: Name | null = null;

  return {
    isPending: (name) => (name === undefined ? pending !== null : pending === name),
    async runCommand(name, options) {
      // No await stands between this check and the assignment, so two calls in the same tick
      // cannot both pass.
      if (pending !== null) return { accepted: false, reason: 'command-in-progress' };
      pending = name;
      try {
        // The await is needed: without it a rejection would bypass the catch, and `finally` would
        // free the runner while the command still runs.
        return { accepted: true, outcome: await executeCommand(name, options) };
      } catch (error) {
        const reason = (error instanceof Error && error.message) || 'command-failed';
        return { accepted: true, outcome: { success: false, reason } };
      } finally {
        // Cleared before `onSettled`, so that the callback sees an idle runner and may start the
        // next command.
        pending = null;
        onSettled?.();
      }
    },
  };
}
