/*
 * Holds a prepared run until its dispatch time, sleeping in short steps so that interruptions are
 * noticed. Troops read too early are read again afterwards, and if the dispatch time still lies
 * ahead, another round follows. The rounds draw on one budget, run.spent.waitMs.
 */
import { wait } from '../../../utils/wait.ts';
import { MAX_RESERVATION_LEAD_MS } from '../jobs/reservations.ts';
import { type Ending, type Interruption, interrupted, tooLate } from './dodgeResult.ts';
import { type DodgeRun, isSendable, latenessOf } from './dodgeRun.ts';
import { isReady, type Ready, revalidate } from './prepare.ts';

const IN_LOCK_WAIT_POLL_MS = 500;
/** For all rounds together. */
const MAX_IN_LOCK_WAIT_MS = MAX_RESERVATION_LEAD_MS;
/** A clock that steps back makes for another round. */
const MAX_WAIT_ROUNDS = 3;

/** Keeps the page until the dispatch time, and answers the troops as they stand then. */
export async function waitForDispatch(run: DodgeRun, prepared: Ready, round = 1): Promise<Ready | Ending> {
  const waitedBeforeMs = run.spent.waitMs;
  const interruption = await waitUntilDispatch(run);
  if (interruption) return { ...interrupted(interruption), ownTroops: prepared.troops };

  // Any sleep makes the reading old, and so does one taken before the dispatch time even if no
  // sleep was needed.
  const isStale = run.spent.waitMs > waitedBeforeMs || prepared.readAt < run.timing.dispatchAt;
  const ready = isStale ? await revalidate(run) : prepared;
  if (!isReady(ready)) return ready;

  const lateness = latenessOf(run);
  if (lateness === 'waiting' && round < MAX_WAIT_ROUNDS && run.spent.waitMs < MAX_IN_LOCK_WAIT_MS) {
    return waitForDispatch(run, ready, round + 1);
  }
  return isSendable(lateness) ? ready : { ...tooLate('late-after-prepare'), ownTroops: ready.troops };
}

async function waitUntilDispatch(run: DodgeRun): Promise<Interruption | null> {
  const { timing, spent } = run;
  const leftMs = () => timing.dispatchAt - Date.now();
  run.hurryIfNeeded();
  // With 20 s of the budget left and 30 s to go, it gives up at once instead of holding the page
  // in vain.
  if (leftMs() > MAX_IN_LOCK_WAIT_MS - spent.waitMs) return 'wait-too-long';
  while (leftMs() > 0 && spent.waitMs < MAX_IN_LOCK_WAIT_MS) {
    const interruption = run.checkInterruption({ allowYield: true });
    if (interruption) return interruption;
    const plannedFor = timing.dispatchAt;
    const sleptAt = Date.now();
    await wait(Math.min(leftMs(), IN_LOCK_WAIT_POLL_MS));
    // A clock set back during the sleep would give a negative span and hand budget back.
    spent.waitMs += Math.max(0, Date.now() - sleptAt);
    // Only the game's own countdown tells whether time has passed as well.
    if (timing.dispatchAt !== plannedFor) return 'clock-set';
    // Comes after the comparison, so a dispatch time moved by this hook is not mistaken for a set
    // clock.
    run.hurryIfNeeded();
  }
  return null;
}
