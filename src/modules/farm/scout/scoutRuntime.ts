/*
 * Works off the scout queue in a single loop that starts when orders come in and ends when nothing
 * is queued or sending is not allowed. Each round checks the permission, then whether the page may
 * be held, and only then takes an item, sends it and settles the outcome with a pause. The promise
 * of the running loop, the abort handle of the latest pause and the count of yields are shared by
 * the functions below. A stop empties the queue and cuts the pause short, while a send under way
 * has to ask checkStop itself.
 */
import { ActionQueue } from '../../../core/actionQueue.ts';
import { createQueueProcessor } from '../../../core/queueProcessor.ts';
import { formatDeferral, type PageHoldCheck, readHoldDeferral } from '../../../core/reservationGate.ts';
import { drawShortRetryDelayMs, MAX_SHORT_YIELD_RETRIES } from '../../../core/shortRetry.ts';
import { createTask, TASK_TYPES } from '../../../core/tasks.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { readOr } from '../../../utils/readOr.ts';
import { wait } from '../../../utils/wait.ts';
import { SCOUT_RUNTIME_CODE as CODE, SCOUT_SEND_CODE, type ScoutCode } from './scoutCodes.ts';
import {
  createScoutQueue,
  refused,
  type ScoutItem,
  type ScoutOrder,
  type ScoutOutcome,
  type ScoutQueue,
} from './scoutQueue.ts';
import { scoutLog } from './scoutSend.ts';
import type { ScoutSettings } from './scoutSettings.ts';

/** Has no worker and no switch: it sends, one at a time, for as long as anything is queued. */
export type ScoutRuntime = Pick<ScoutQueue, 'cancel' | 'snapshot'> & {
  enqueue(orders: readonly ScoutOrder[]): ScoutOutcome;
  checkStop(): ScoutCode | null;
  /** Drops what waits; a send under way ends at its next stop check. */
  stop(): void;
  whenIdle(): Promise<void>;
};

export type ScoutRuntimeDeps = {
  getSettings(): ScoutSettings;
  isBotRunning(): boolean;
  getSendRefusal(): ScoutCode | null;
  getPage(): GamePage | null;
  canStartPageHold: PageHoldCheck;
  runSend(page: GamePage, item: ScoutItem): Promise<ScoutOutcome>;
};

export function createScoutRuntime(deps: ScoutRuntimeDeps): ScoutRuntime {
  const { getSettings, isBotRunning, getSendRefusal } = deps;
  const queue = createScoutQueue({ getMaxQueued: () => getSettings().maxQueued });
  const tasks = new ActionQueue();
  // Set while a loop runs; it keeps a second enqueue from starting another one beside it.
  let draining: Promise<void> | null = null;
  let pausing: AbortController | null = null;
  // Counts across items and goes back to 0 as soon as a send ends in any other way than by
  // yielding.
  let yieldsInARow = 0;

  return {
    cancel: queue.cancel,
    snapshot: queue.snapshot,
    checkStop: () => (isBotRunning() ? getSendRefusal() : CODE.BOT_STOPPED),
    whenIdle: async () => draining ?? undefined,
    enqueue(orders) {
      const outcome = queue.enqueueAll(orders);
      // Not awaited, so the caller learns that the orders were accepted without waiting for the
      // sends.
      if (outcome.ok) startDrain();
      return outcome;
    },
    stop() {
      // The queue is emptied before the pause is aborted, so the loop finds nothing left to send
      // when it wakes.
      const dropped = queue.dropQueued(CODE.BOT_STOPPED);
      pausing?.abort();
      if (dropped > 0) scoutLog.info(`Bot stopped: ${droppedText(dropped)}`);
    },
  };

  function startDrain(): void {
    draining ??= drain()
      .catch((error) => {
        // Items left in the queue would make the step below start the loop again, perhaps into the
        // same error.
        const dropped = queue.dropQueued(SCOUT_SEND_CODE.UNEXPECTED);
        scoutLog.warn(`Queue stopped unexpectedly (${safeErrorMessage(error)}); ${droppedText(dropped)}`);
      })
      .finally(() => {
        // Has to come first, because startDrain does nothing while this is set.
        draining = null;
        // Queued while this one was ending.
        if (queue.hasQueued() && isBotRunning()) startDrain();
      });
  }

  async function drain(): Promise<void> {
    while (queue.hasQueued() && maySend()) {
      const deferral = readHoldDeferral(deps.canStartPageHold, Date.now());
      if (deferral) {
        scoutLog.info(`Next send not started: ${formatDeferral(deferral)}.`);
        // Waits at least 1 ms, even if the retry time has passed by now. The next round then asks
        // again whether sending is allowed, as that may have changed during the wait.
        await pause(Math.max(1, deferral.retryAtMs - Date.now()));
        continue;
      }
      // Taken only after the checks, so an item is never left marked as sending while the page is
      // reserved.
      const item = queue.takeNext();
      if (item) await settle(item, await send(item));
    }
  }

  /** Drops the queue when it may not. */
  function maySend(): boolean {
    if (!isBotRunning()) {
      queue.dropQueued(CODE.BOT_STOPPED);
      return false;
    }
    const refusal = getSendRefusal();
    // The queue is dropped inside the log message, so this line does more than log and cannot
    // simply be removed.
    if (refusal) scoutLog.info(`Sending is no longer allowed (${refusal}): ${droppedText(queue.dropQueued(refusal))}`);
    return refusal === null;
  }

  async function send(item: ScoutItem): Promise<ScoutOutcome> {
    const page = readOr(deps.getPage, null);
    // The item ends as failed and is not put back; the next one follows after the pause.
    if (!page) return refused(CODE.NO_PAGE);
    tasks.enqueue(createTask({ type: TASK_TYPES.FARM_SCOUT, payload: item }));
    const handlers = { FARM_SCOUT: () => deps.runSend(page, item) };
    const outcome = await createQueueProcessor({ queue: tasks, handlers }).processNext();
    if (outcome.status === 'ok') return outcome.result;
    scoutLog.warn(`Send task failed: ${outcome.status === 'error' ? safeErrorMessage(outcome.error) : 'no result'}`);
    // An error thrown in runSend arrives here as an outcome, so it fails this item and the loop
    // goes on.
    return refused(SCOUT_SEND_CODE.UNEXPECTED);
  }

  /** Only a send that gave way is tried again: of one that failed, the scouts may have left. */
  async function settle({ id }: ScoutItem, outcome: ScoutOutcome): Promise<void> {
    if (outcome.code !== SCOUT_SEND_CODE.YIELDED) {
      yieldsInARow = 0;
      queue.finish(id, outcome);
      // The last send is followed by no pause, so the loop can end at once.
      if (queue.hasQueued()) await pauseAsSet();
      return;
    }
    queue.putBack(id);
    yieldsInARow += 1;
    // With a maximum of 3, the fourth yield in a row gets the normal pause. The count is not reset
    // here, so a fifth would get it too.
    if (yieldsInARow > MAX_SHORT_YIELD_RETRIES) {
      scoutLog.info(`Send yielded ${yieldsInARow} times in a row; retry after the normal pause.`);
      return pauseAsSet();
    }
    const delayMs = drawShortRetryDelayMs();
    scoutLog.info(`Send yielded; retry in ${Math.round(delayMs / 1_000)}s.`);
    return pause(delayMs);
  }

  function pauseAsSet(): Promise<void> {
    const { pauseMinSeconds, pauseMaxSeconds } = getSettings();
    return pause(pauseMinSeconds * 1_000, pauseMaxSeconds * 1_000);
  }

  async function pause(minMs: number, maxMs = minMs): Promise<void> {
    // A stop that came during the send would wait this one out.
    if (!isBotRunning()) return;
    // Each pause needs a new controller, since an aborted one stays aborted and would end the next
    // wait too.
    pausing = new AbortController();
    await wait(minMs, maxMs, { signal: pausing.signal });
  }
}

function droppedText(count: number): string {
  return `${count} queued scout send(s) dropped.`;
}
