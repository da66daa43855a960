import type { BotApplication } from '../src/application/botApplication.ts';
import { createLogger } from '../src/logging/logger.ts';
import { MINUTE_MS, SECOND_MS } from '../src/utils/durations.ts';
import { safeErrorMessage } from '../src/utils/errors.ts';
import { drawInteger } from '../src/utils/numbers.ts';
import { wait } from '../src/utils/wait.ts';

type Watched = Pick<BotApplication<unknown>, 'startAgain' | 'heedFailures' | 'getNextDeparture'> & {
  getStatus(): { bot: { state: string; reason?: string } };
};

/** What no other start gets over: the owner has to sign in, to choose, to let go of something, or he wants it so. */
const OWNERS_TURN: readonly unknown[] = [
  'lobby-login-required',
  'login-credentials-missing',
  'login-refused',
  'world-selection-required',
  'entered-world-host-mismatch',
  'browser-profile-in-use',
  'browser-profile-locked',
  // Tried again, it would take control as soon as the other device lets go, and control never moves by itself.
  ...[
    'CONTROL_HELD_ELSEWHERE',
    'CONTROL_NOT_ELIGIBLE',
    'CONTROL_AWAITING_ASSIGNMENT',
    'executor-awaiting-owner-assignment',
    'DEVICE_REVOKED',
  ].map((code) => `gameplay-blocked-executor-not-held:${code}`),
];
const NEXT_LOOK_MS = [5 * SECOND_MS, 15 * SECOND_MS] as const;
/** An attack may be about to land: only what comes back has to wait, and longer each time. */
const PAUSE_MS = [2 * MINUTE_MS, 4 * MINUTE_MS] as const;
const LONGEST_GROWTH = 4;
/** After so long a failure has nothing to do with the one before. */
const PLAYED_WELL_MS = 5 * MINUTE_MS;
/** What a slow start may take. */
const START_MS = 2 * MINUTE_MS;

const log = createLogger('APPLICATION', '🤖');

export const isOwnersTurn = (reason: unknown): boolean => OWNERS_TURN.includes(reason);

/**
 * Starts the bot again whenever it has stopped by itself, and tells the owner once when that doesn't help. With a window
 * it only does so for a bot that has played: a start of the owner's own fails before his eyes, and a game window that he
 * has closed stays closed.
 */
export async function keepPlaying(
  { getStatus, startAgain, heedFailures, getNextDeparture }: Watched,
  { hasWindow, signal }: { hasWindow: boolean; signal?: AbortSignal },
): Promise<void> {
  let isWanted = !hasWindow;
  let startedAt = Number.NEGATIVE_INFINITY;
  /** Since it last played well. */
  let starts = 0;
  let isTold = false;
  let nextStartAt: number | null = null;

  const tellOwner = heedFailures(() => {
    isWanted = true;
    nextStartAt = null;
    if (Date.now() - startedAt <= PLAYED_WELL_MS) return;
    starts = 0;
    isTold = false;
  });

  while (true) {
    await wait(...NEXT_LOOK_MS, { signal });
    if (signal?.aborted) return;
    const end = findEnd();
    const isHopeless = isOwnersTurn(end) || (hasWindow && end === 'browser-closed');
    if (end && (isHopeless || starts > 1)) tellOnce();
    if (!end || isHopeless) {
      nextStartAt = null;
      continue;
    }
    nextStartAt ??= Date.now() + drawPauseMs(starts);
    if (Date.now() < Math.min(nextStartAt, getNextDeparture() - START_MS)) continue;

    await startAgain().catch((error: unknown) => log.error(`No new start: ${safeErrorMessage(error)}`));
    nextStartAt = null;
    startedAt = Date.now();
    starts += 1;
    if (findEnd()) tellOnce();
  }

  /** Why it stands still although it is to play; null when it isn't so. */
  function findEnd(): string | null {
    const { state, reason = null } = getStatus().bot;
    // Whoever starts or stops it himself sees what becomes of that.
    if (hasWindow && (state === 'running' || (state === 'stopped' && !reason))) isWanted = false;
    return isWanted && ['stopped', 'error', 'auth-failed'].includes(state) ? reason : null;
  }

  function tellOnce(): void {
    if (!isTold) tellOwner();
    isTold = true;
  }
}

function drawPauseMs(starts: number): number {
  return starts === 0 ? 0 : drawInteger(...PAUSE_MS) * Math.min(2 ** (starts - 1), LONGEST_GROWTH);
}
