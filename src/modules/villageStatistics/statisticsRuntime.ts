/*
 * Runs one read of the account overview at a time and hands the outcome to a service that keeps
 * it. A call first claims the refresh from the service, then asks whether the page may be held,
 * then queues a task and lets a processor run it. The task's handler checks permission to navigate
 * and collects the snapshot. What comes back is turned into a plain result: a snapshot, or a
 * reason and sometimes a retry time. The claim is given back however the refresh ends.
 */
import { ActionQueue } from '../../core/actionQueue.ts';
import type { WithPageLock } from '../../core/pageLock.ts';
import { createQueueProcessor } from '../../core/queueProcessor.ts';
import { formatDeferral, type PageHoldCheck, readHoldDeferral } from '../../core/reservationGate.ts';
import { createTask } from '../../core/tasks.ts';
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { nowIso } from '../../utils/isoTime.ts';
import { isPageCoveredError } from '../../utils/pageInputGate.ts';
import { type AccountOverviewSnapshot, isUsableAccountOverviewState } from './accountOverview.ts';
import {
  type AccountOverviewProjection,
  type AccountOverviewService,
  createAccountOverviewService,
} from './accountOverviewStore.ts';
import {
  type CollectAccountOverview,
  collectAccountOverview,
  type StatisticsNavigation,
} from './statisticsCollector.ts';
import type { ResolveBuildingName } from './troopTrainingPage.ts';

/** Reads the village statistics of the game when asked, one refresh at a time. */
export type VillageStatisticsRuntime = {
  /**
   * The same queue that each refresh puts its task into, so whoever holds it sees that work
   * pending.
   */
  villageStatisticsActionQueue: ActionQueue;
  /** An automatic refresh keeps only what is usable and reports no failure. */
  runVillageStatisticsRefreshQueueCycle(
    page: GamePage | null,
    options?: { automatic?: boolean },
  ): Promise<StatisticsRefreshResult>;
  /**
   * Asks for the selected world at each call, so a change of world shows in the next projection.
   */
  getAccountOverviewProjection(): AccountOverviewProjection;
  invalidateAccountOverview: AccountOverviewService['invalidate'];
};

/**
 * `retryAtMs` is set only when the page may not be held yet; the other refusals carry just a
 * reason.
 */
type StatisticsRefreshResult =
  { ok: true; snapshot: AccountOverviewSnapshot } | { ok: false; reason: string; retryAtMs?: number };

export type VillageStatisticsDeps = {
  navigationDriver: StatisticsNavigation;
  /** The selected game world. */
  getSelectedGameWorldUrl: () => string | null;
  resolveBuildingName: ResolveBuildingName;
  /** Asked once the page is held: whether the visit may still begin. */
  canNavigate: () => { ok: boolean; reason?: string | null };
  canStartPageHold: PageHoldCheck;
  onOverviewRecorded: (snapshot: AccountOverviewSnapshot) => void;
  collect?: CollectAccountOverview;
  service?: AccountOverviewService;
  now?: () => string;
  withPageLock?: WithPageLock;
};

/**
 * What the queue handler returns. A refused visit is an ordinary result here, so it reaches the
 * caller with its own reason instead of as a task error.
 */
type Visit = { deferred: true; reason: string } | { deferred: false; snapshot: AccountOverviewSnapshot };

const log = createLogger('VILLAGE OVERVIEW', '🗺️');

export function createVillageStatisticsRuntime({
  navigationDriver,
  getSelectedGameWorldUrl,
  resolveBuildingName,
  canNavigate,
  canStartPageHold,
  onOverviewRecorded,
  collect = collectAccountOverview,
  now = nowIso,
  service = createAccountOverviewService({ now }),
  withPageLock,
}: VillageStatisticsDeps): VillageStatisticsRuntime {
  const queue = new ActionQueue();
  // Lives across refreshes, so a page that stays covered through many cycles is logged once. A
  // visit that ends in another way clears it, and the next cover is logged again.
  let isCoverLogged = false;

  return {
    villageStatisticsActionQueue: queue,
    async runVillageStatisticsRefreshQueueCycle(page, { automatic = false } = {}) {
      if (!page) return { ok: false, reason: 'no-active-page' };
      // Stands before the `try` on purpose: a call that was turned away must not reach
      // `endRefresh`, or it would end the refresh that is still running.
      if (!service.beginRefresh()) return { ok: false, reason: 'refresh-in-progress' };
      try {
        // The `await` keeps the claim until the refresh settles. Returning the bare promise would
        // run the `finally` block at once and let a second refresh in.
        return await refresh(page, automatic);
      } finally {
        service.endRefresh();
      }
    },
    getAccountOverviewProjection: () => service.getProjection({ serverHost: getSelectedGameWorldUrl() }),
    invalidateAccountOverview: service.invalidate,
  };

  async function refresh(page: GamePage, automatic: boolean): Promise<StatisticsRefreshResult> {
    // Asked before anything is queued, so a refused start leaves no task behind. It is not
    // recorded as a failure either, even for a refresh that was asked for by hand.
    const deferral = readHoldDeferral(canStartPageHold, Date.now());
    if (deferral) {
      log.info(`refresh not started: ${formatDeferral(deferral)}`);
      return { ok: false, reason: deferral.reason, retryAtMs: deferral.retryAtMs };
    }
    // The caller gets `reason`, while the service may be told something else through `recorded`.
    // An automatic refresh skips the record, so it can't put a failure over what the service
    // holds.
    const fail = (reason: string, recorded = reason): StatisticsRefreshResult => {
      if (!automatic) service.recordFailure(recorded);
      return { ok: false, reason };
    };

    const outcome = await visit(page);
    const isCovered = outcome.status === 'error' && isPageCoveredError(outcome.error);
    if (isCovered && !isCoverLogged) log.info('refresh held: the game page is covered.');
    // Set only after the log line above has looked at the old value; the other way round, the
    // cover would not be logged.
    isCoverLogged = isCovered;
    // The caller learns that the page is covered, but the service records the same general reason
    // as for other task errors.
    if (isCovered) return fail('page-covered', 'queue-task-failed');
    if (outcome.status === 'error') {
      log.error(`refresh task failed: ${safeErrorMessage(outcome.error)}`, '🗺️');
      return fail('queue-task-failed');
    }
    if (outcome.status === 'idle') return fail('refresh-failed');
    if (outcome.result.deferred) return fail(outcome.result.reason);

    const { snapshot } = outcome.result;
    // A refresh by hand stores even a snapshot in an unusable state, so its state can be seen. An
    // automatic one drops it, yet the caller still gets `ok: true` with the snapshot.
    if (!automatic || isUsableAccountOverviewState(snapshot.state)) record(snapshot);
    return { ok: true, snapshot };
  }

  function visit(page: GamePage) {
    // Read once, before the task is queued. The handler uses this value, so a world chosen while
    // the task waits does not change which one this visit collects for.
    const serverHost = getSelectedGameWorldUrl();
    queue.enqueue(
      createTask({
        type: 'VILLAGE_STATISTICS',
        priority: 'BACKGROUND',
        payload: { kind: 'account-overview-refresh' },
      }),
    );
    // A new processor is made for each visit because the handler closes over this call's `page`
    // and `serverHost`; only the queue is shared.
    return createQueueProcessor<Visit>({
      queue,
      withPageLock,
      handlers: {
        async VILLAGE_STATISTICS() {
          const permission = canNavigate();
          if (!permission.ok) return { deferred: true, reason: permission.reason ?? 'navigation-not-allowed' };
          // The named values come after the spread, so they win over properties of the same name
          // in the driver.
          const snapshot = await collect(page, { ...navigationDriver, serverHost, now, resolveBuildingName });
          return { deferred: false, snapshot };
        },
      },
    }).processNext();
  }

  // Stores first and tells the listener second, so a listener that throws can neither undo the
  // snapshot nor turn the refresh into a failure.
  function record(snapshot: AccountOverviewSnapshot): void {
    service.setSnapshot(snapshot);
    try {
      onOverviewRecorded(snapshot);
    } catch {
      // Whoever listens answers for its own faults; the snapshot is stored.
    }
  }
}
