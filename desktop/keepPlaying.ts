import { createLogger } from '../src/logging/logger.ts';
import { MINUTE_MS, SECOND_MS } from '../src/utils/durations.ts';
import { safeErrorMessage } from '../src/utils/errors.ts';
import { wait } from '../src/utils/wait.ts';

type Watched = {
  getStatus(): { bot: { state: string; reason?: string } };
  startAgain(): Promise<unknown>;
};

/** What brings a playing bot down, and has nothing to do with its owner. */
const CRASHES: readonly unknown[] = ['browser-gone', 'worker-failed'];
/**
 * What another start gets over, once the internet, the proxy, the control plane or the game is back. A login that was
 * sent is not among them, or the password would go out again and again.
 */
export const PASSING_FAILURES: readonly unknown[] = [
  'gameplay-blocked-executor-not-held:NETWORK_ERROR',
  'gameplay-blocked-executor-not-held:SERVER_ERROR',
  'gameplay-blocked-executor-not-held:executor-lease-lapsed',
  'proxy-unreachable',
  'proxy-timeout',
  'proxy-tunnel-refused',
  'lobby-unreachable',
  'page-not-recognised',
  'selected-world-not-listed',
  'world-entry-failed',
  'login-form-not-found',
  'browser-launch-failed',
  'previous-run-not-over',
];
const NEXT_LOOK_MS = [5 * SECOND_MS, 15 * SECOND_MS] as const;
const NEXT_TRY_MS = [2 * MINUTE_MS, 4 * MINUTE_MS] as const;
/** After so long a crash has nothing to do with the one before. */
const PLAYED_WELL_MS = 5 * MINUTE_MS;

const log = createLogger('APPLICATION', '🤖');

/**
 * Starts the bot again after a crash, and after whatever else passes by itself. With a window only a crash begins that: a
 * start of the owner's own fails before his eyes, and a game window that he has closed stays closed.
 */
export async function keepPlaying(
  { getStatus, startAgain }: Watched,
  { hasWindow, signal }: { hasWindow: boolean; signal?: AbortSignal },
): Promise<void> {
  let goesOnAlone = !hasWindow;
  let lastCrashAt = Number.NEGATIVE_INFINITY;

  while (!signal?.aborted) {
    await wait(...NEXT_LOOK_MS, { signal });
    const end = findEnd();
    // An attack may be about to land: only a crash that comes back at once has to wait.
    const isNewCrash = end === 'crash' && Date.now() - lastCrashAt > PLAYED_WELL_MS;
    if (end && !isNewCrash) await wait(...NEXT_TRY_MS, { signal });
    // Whoever stops or starts it meanwhile leaves another reason, or none.
    if (signal?.aborted || !findEnd()) continue;
    await startAgain().catch((error: unknown) => log.error(`No new start: ${safeErrorMessage(error)}`));
    if (end === 'crash') lastCrashAt = Date.now();
  }

  /** What ended the play, if another start is all that it takes to go on. */
  function findEnd(): 'crash' | 'failure' | null {
    const { state, reason } = getStatus().bot;
    const isCrash = CRASHES.includes(reason) || (!hasWindow && reason === 'browser-closed');
    if (isCrash) goesOnAlone = true;
    else if (hasWindow && (state === 'running' || state === 'stopped')) goesOnAlone = false;
    if (isCrash) return 'crash';
    return goesOnAlone && PASSING_FAILURES.includes(reason) ? 'failure' : null;
  }
}
