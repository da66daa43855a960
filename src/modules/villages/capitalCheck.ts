/*
 * Runs one capital check at a time as a background task under the page lock, and answers each
 * refusal with a reason. A cycle first makes sure that there is a page, that no check is running
 * and that no reservation stands against it. Then the discovery goes through the queue, and its
 * answer is checked for proof and for an unchanged world before the capital is applied. The queue
 * and the busy flag belong to one runtime, so two runtimes would not hold each other back.
 */
import { ActionQueue } from '../../core/actionQueue.ts';
import type { WithPageLock } from '../../core/pageLock.ts';
import { createQueueProcessor } from '../../core/queueProcessor.ts';
import { formatDeferral, type PageHoldCheck, readHoldDeferral } from '../../core/reservationGate.ts';
import { createTask } from '../../core/tasks.ts';
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import type { AppliedCapital } from './provenCapital.ts';

/** What the player's own profile page says about the capital. */
export type CapitalDiscovery = {
  /** True only when it is proven. */
  success: boolean;
  capitalId: string | null;
  reason: string | null;
  /** What was seen instead. */
  diagnostic?: string | null;
};

export type CapitalCheckResult =
  AppliedCapital | { ok: false; reason: string; retryAtMs?: number; diagnostic?: string };

/** The owner's check which village is the capital, as page work of the lowest priority. */
export type CapitalCheckRuntime = {
  capitalCheckActionQueue: ActionQueue;
  runCapitalCheckQueueCycle(page: GamePage | null): Promise<CapitalCheckResult>;
};

export type CapitalCheckDeps = {
  /** Runs while the page lock is held. */
  discoverCapital: (page: GamePage) => Promise<CapitalDiscovery>;
  applyProvenCapital: (capitalId: string) => AppliedCapital;
  /** Names the selected world: a capital proven on one is never written into another. */
  getSelectedGameWorldUrl: () => string | null;
  withPageLock?: WithPageLock;
  canStartPageHold: PageHoldCheck;
};

const log = createLogger('VILLAGES', '🏰');

export function createCapitalCheckRuntime({
  discoverCapital,
  applyProvenCapital,
  getSelectedGameWorldUrl,
  withPageLock,
  canStartPageHold,
}: CapitalCheckDeps): CapitalCheckRuntime {
  const queue = new ActionQueue();
  let isChecking = false;

  return {
    capitalCheckActionQueue: queue,
    async runCapitalCheckQueueCycle(page) {
      if (!page) return { ok: false, reason: 'no-active-page' };
      // There is no await between this test and setting the flag, so two calls can't both pass.
      // The queue is looked at too, because it is handed out and may hold a task.
      if (isChecking || !queue.isEmpty()) return { ok: false, reason: 'refresh-in-progress' };
      const deferral = readHoldDeferral(canStartPageHold, Date.now());
      if (deferral) {
        log.info(`Capital check not started: ${formatDeferral(deferral)}`);
        // The caller gets the time of the deferral along with its reason, so it can tell when to
        // ask again.
        return { ok: false, reason: deferral.reason, retryAtMs: deferral.retryAtMs };
      }
      isChecking = true;
      try {
        // The await matters: without it the finally block would clear the flag while the check is
        // still running.
        return await check(page);
      } finally {
        isChecking = false;
      }
    },
  };

  async function check(page: GamePage): Promise<CapitalCheckResult> {
    // Taken before the task is queued, since the wait for the lock and the page work leave time
    // for another world to be selected.
    const worldKey = getSelectedGameWorldUrl();
    queue.enqueue(createTask({ type: 'VILLAGE_CAPITAL', priority: 'BACKGROUND', payload: { kind: 'capital-check' } }));
    const handlers = { VILLAGE_CAPITAL: () => discoverCapital(page) };
    const outcome = await createQueueProcessor({ queue, handlers, withPageLock }).processNext();
    // A run that found no task counts as a failure too, as there is no result to read.
    if (outcome.status !== 'ok') {
      const error = outcome.status === 'error' ? outcome.error : 'no task';
      log.error(`Capital check task failed: ${safeErrorMessage(error)}`, '🏰');
      return { ok: false, reason: 'queue-task-failed' };
    }
    const { success, capitalId, reason, diagnostic } = outcome.result;
    // Success without an id is not accepted as proof. The diagnostic is added only when it has
    // text, so the key is otherwise absent.
    if (!success || !capitalId) {
      return { ok: false, reason: reason || 'capital-discovery-failed', ...(diagnostic && { diagnostic }) };
    }
    // Compared after the last await, so the selection can't change between this line and the
    // marking.
    if (getSelectedGameWorldUrl() !== worldKey) return { ok: false, reason: 'world-changed' };
    return applyProvenCapital(capitalId);
  }
}
