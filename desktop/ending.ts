import { once } from 'node:events';

const SIGNALS = ['SIGINT', 'SIGTERM', 'SIGHUP'] as const;
/** The package manager passes on the interrupt that the terminal has already sent to everybody. */
const ECHO_MS = 500;

/** When the program is to end. */
export type Ending = { signal: AbortSignal; ended: Promise<unknown>; end(): void };

/** Ends the program when it is interrupted: cleanly the first time, at once the second. */
export function endOnInterrupt(onInterrupt: () => void): Ending {
  const ending = new AbortController();
  const { signal } = ending;
  const end = () => ending.abort();
  let interruptedAt: number | null = null;

  const interrupt = () => {
    if (interruptedAt === null) {
      interruptedAt = performance.now();
      onInterrupt();
      end();
    } else if (performance.now() - interruptedAt > ECHO_MS) {
      // Browsers end with the process.
      process.exit(130);
    }
  };
  for (const name of SIGNALS) process.on(name, interrupt);
  return { signal, ended: once(signal, 'abort'), end };
}
