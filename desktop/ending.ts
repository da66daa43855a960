import { once } from 'node:events';
import { inspect } from 'node:util';

const SIGNALS = ['SIGINT', 'SIGTERM', 'SIGHUP'] as const;
/** The package manager passes on the interrupt that the terminal has already sent to everybody. */
const ECHO_MS = 500;

/** When the program is to end. */
export type Ending = {
  signal: AbortSignal;
  ended: Promise<unknown>;
  end(): void;
  /** Tells what went wrong, and ends the program in good order all the same. */
  fail(problem: string): void;
  exitCode(): 0 | 1;
};

/** Ends the program cleanly on an error that nobody caught and on an interrupt; on a second interrupt at once. */
export function watchForEnd(say: (text: string) => void): Ending {
  const ending = new AbortController();
  const { signal } = ending;
  const end = () => ending.abort();
  let interruptedAt: number | null = null;
  let hasFailed = false;

  const fail = (problem: string) => {
    hasFailed = true;
    say(problem);
    end();
  };
  const failOn = (error: unknown) => fail(`stopping after an unexpected error: ${inspect(error)}`);
  // Telling of output that can't be written would fail the same way, again and again.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});
  process.on('unhandledRejection', failOn).on('uncaughtException', failOn);

  const interrupt = () => {
    if (interruptedAt === null) {
      interruptedAt = performance.now();
      say('stopping');
      end();
    } else if (performance.now() - interruptedAt > ECHO_MS) {
      // Browsers end with the process.
      process.exit(130);
    }
  };
  for (const name of SIGNALS) process.on(name, interrupt);
  return { signal, ended: once(signal, 'abort'), end, fail, exitCode: () => (hasFailed ? 1 : 0) };
}
