/*
 * Keeps the live status store up to date by reading the page in the browser. Each refresh passes
 * through one refresh line, is checked for permission, page and reservations, and then runs as a
 * background task with the page held. There it may switch village, and it reads the page; the
 * result goes to the store and back to the caller. Choosing a village and the interval loop both
 * come in through the same refresh, while observeLoadedPage reads directly for a caller that holds
 * the page already. Two values outlive a read: the last world's address and the last failure
 * logged.
 */
import { ActionQueue } from '../../core/actionQueue.ts';
import type { WithPageLock } from '../../core/pageLock.ts';
import { createQueueProcessor } from '../../core/queueProcessor.ts';
import { formatDeferral, type PageHoldCheck, readHoldDeferral } from '../../core/reservationGate.ts';
import { createTask } from '../../core/tasks.ts';
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { toIso } from '../../utils/isoTime.ts';
import { letGo } from '../../utils/letGo.ts';
import { wait } from '../../utils/wait.ts';
import {
  LIVE_STATUS_REFRESH_INTERVAL_MS,
  type LiveStatusProjection,
  type LiveStatusStore,
  type VillageSelection,
} from './liveStatusStore.ts';
import { type LiveStatusObservation, type LiveStatusPageEvidence, normalizeLiveStatusEvidence } from './observation.ts';
import { readLiveStatusEvidence } from './pageEvidence.ts';
import { createRefreshLine, type RefreshRequest } from './refreshLine.ts';

/** Reads the game page that is on screen, now and then and when asked, behind all other work. */
export type LiveStatusRuntime = {
  liveStatusActionQueue: ActionQueue;
  /** Joins the read under way when that answers it too; never rejects. */
  refresh(request?: Partial<RefreshRequest>): Promise<LiveStatusRefreshResult>;
  /** Answers at once; a read that it starts goes on by itself. */
  selectVillage(villageId: string | null, options?: { userInitiated?: boolean }): VillageSelection & { ok: true };
  /** For a module that holds the page on a village: shares what it sees. */
  observeLoadedPage(page: GamePage | null, options?: { source?: string | null }): Promise<LoadedPageResult>;
  /** Reads at once and then at every interval; resolves when the signal has aborted and nothing is read any more. */
  run(options: { signal: AbortSignal; isIntervalPaused?: () => boolean }): Promise<void>;
  getProjection(): LiveStatusProjection;
  store: LiveStatusStore;
  isRefreshing(): boolean;
};

/**
 * Callers tell three cases apart: a finished read, one that was skipped before it began, and one
 * that failed. Only a skip can carry a time to try again, and a failed switch does not by itself
 * make the read fail.
 */
type LiveStatusRefreshResult =
  | { ok: true; observation: LiveStatusObservation; switchOutcome: VillageSwitchOutcome | null }
  /** No read was started. */
  | { ok: false; skipped: true; reason: string; retryAtMs?: number }
  | { ok: false; skipped?: false; reason: string; observation?: LiveStatusObservation; message?: string | null };

type LoadedPageResult =
  | { ok: boolean; observation: LiveStatusObservation }
  | { ok: false; reason: 'no-active-page'; observation?: undefined };

/**
 * Null in place of this outcome means that no switch was asked for.
 */
type VillageSwitchOutcome = { success: boolean; reason?: string | null; message?: string | null };

export type LiveStatusRuntimeDeps = {
  store: LiveStatusStore;
  getPage: () => GamePage | null;
  canRead: () => { ok: boolean; reason?: string | null };
  isOnBreak: () => boolean;
  readEvidence?: (page: GamePage) => Promise<LiveStatusPageEvidence>;
  /**
   * May throw: switchTo turns that into a failed outcome.
   */
  switchVillage: (page: GamePage, villageId: string) => Promise<VillageSwitchOutcome>;
  /** Reads more of the same page, while it is held anyway. */
  observePassiveVillagePage: (page: GamePage, options: { source: string }) => Promise<unknown>;
  /** The selected game world. */
  getSelectedGameWorldUrl: () => string | null;
  canStartPageHold: PageHoldCheck;
  now?: () => number;
  intervalMs?: number;
  withPageLock?: WithPageLock;
};

type PageRead = { observation: LiveStatusObservation; switchOutcome: VillageSwitchOutcome | null };

const OWN_SOURCE = 'live-status';

const log = createLogger('LIVE STATUS', '📊');

export function createLiveStatusRuntime({
  store,
  getPage,
  canRead,
  isOnBreak,
  readEvidence = readLiveStatusEvidence,
  switchVillage,
  observePassiveVillagePage,
  getSelectedGameWorldUrl,
  canStartPageHold,
  now = Date.now,
  intervalMs = LIVE_STATUS_REFRESH_INTERVAL_MS,
  withPageLock,
}: LiveStatusRuntimeDeps): LiveStatusRuntime {
  const queue = new ActionQueue();
  // Whatever execute throws becomes a failed result here, so callers that share the read get an
  // answer instead of a rejection.
  const line = createRefreshLine(async (request) => {
    try {
      return await execute(request);
    } catch (error) {
      return fail('refresh-threw', { message: safeErrorMessage(error) });
    }
  });
  let lastServerHost: string | null = null;
  // The reason last logged, cleared by a successful read; it keeps a lasting failure from being
  // logged at each interval.
  let loggedFailure: string | null = null;

  return {
    liveStatusActionQueue: queue,
    refresh,
    selectVillage(villageId, { userInitiated = false } = {}) {
      const { changed, selectedVillageId, generation } = store.selectVillage(villageId);
      const isShown = selectedVillageId === store.getActiveVillageId();
      // A changed selection always leads to a read. An unchanged one does so only when the owner
      // picks it while another village is the active one, for example after an earlier switch
      // failed. Clearing the selection reads nothing.
      if (selectedVillageId && (changed || (userInitiated && !isShown))) {
        const trigger = userInitiated ? 'village-selected' : 'village-context';
        // A selection that is not the owner's refreshes what is on screen but may not move the
        // page to another village.
        letGo(refresh({ trigger, targetVillageId: selectedVillageId, allowSwitch: userInitiated, userInitiated }));
      }
      return { ok: true, selectedVillageId, generation };
    },
    async observeLoadedPage(page, { source = null } = {}) {
      if (!page) return { ok: false, reason: 'no-active-page' };
      // Goes past the line, the queue and the page lock, since the caller holds the page. It
      // neither begins nor ends a refresh in the store, and an error while reading reaches the
      // caller.
      const observation = await observe(page, source);
      store.recordObservation(observation);
      return { ok: observation.ok, observation };
    },
    async run({ signal, isIntervalPaused = () => false }) {
      while (!signal.aborted) {
        // While paused, the loop reads nothing and looks again after a full interval.
        const pauseMs = isIntervalPaused() ? intervalMs : pauseAfter(await refresh({ trigger: 'interval' }));
        await wait(pauseMs, pauseMs, { signal });
      }
      // A read may still be under way at this point, such as one that a village selection started,
      // and the caller must be able to count on the page being left alone.
      await line.whenRead();
    },
    getProjection: () => store.getProjection(),
    store,
    isRefreshing: line.isRunning,
  };

  function refresh(request: Partial<RefreshRequest> = {}): Promise<LiveStatusRefreshResult> {
    const { trigger = 'manual', targetVillageId = null, allowSwitch = false, userInitiated = false } = request;
    // Permission to switch means nothing without a target, so it is dropped before the line
    // compares or keeps the request.
    const maySwitch = allowSwitch && targetVillageId !== null;
    return line.refresh({ trigger, targetVillageId, allowSwitch: maySwitch, userInitiated });
  }

  async function execute(request: RefreshRequest): Promise<LiveStatusRefreshResult> {
    // These checks come before the store hears of a refresh, so a skipped read neither counts as a
    // failure nor changes what is logged.
    const permission = canRead();
    if (!permission.ok) return { ok: false, skipped: true, reason: permission.reason ?? 'read-not-allowed' };
    const page = getPage();
    if (!page) return { ok: false, skipped: true, reason: 'no-active-page' };
    const deferral = readHoldDeferral(canStartPageHold, now());
    if (deferral) {
      log.info(`read not started: ${formatDeferral(deferral)}`);
      // The retry time goes back to the interval loop, which then waits until the reservation
      // allows a read instead of a whole interval.
      return { ok: false, skipped: true, reason: deferral.reason, retryAtMs: deferral.retryAtMs };
    }

    // From here on the refresh must be ended in the store: by endRefresh on success, or by fail,
    // which also covers errors thrown later.
    store.beginRefresh(request.trigger);
    queue.enqueue(createTask({ type: 'LIVE_STATUS', priority: 'BACKGROUND', payload: { ...request } }));
    // A processor is made for each read because its handler is tied to this page and this request.
    // The handler takes the request from here and not from the task's payload.
    const outcome = await createQueueProcessor({
      queue,
      withPageLock,
      handlers: { LIVE_STATUS: () => readPage(page, request) },
    }).processNext();
    if (outcome.status !== 'ok') return fail(outcome.status === 'error' ? 'queue-task-failed' : 'refresh-failed');

    const { observation, switchOutcome } = outcome.result;
    // A failed switch is only logged. The page was still read, so the observation is of the
    // village that was on screen and not of the one asked for.
    if (switchOutcome && !switchOutcome.success) {
      const reason = switchOutcome.reason ?? 'unknown';
      log.info(`village ${request.targetVillageId} not switched (${reason}); read in place`);
    }
    // Recorded before its success is checked, so the store also learns of an observation that
    // failed.
    store.recordObservation(observation);
    if (!observation.ok) return fail(observation.reason ?? 'refresh-failed', { observation });

    store.endRefresh({ ok: true });
    if (loggedFailure) log.info('read recovered');
    loggedFailure = null;
    return { ok: true, observation, switchOutcome };
  }

  function fail(
    reason: string,
    details: { observation?: LiveStatusObservation; message?: string | null } = {},
  ): LiveStatusRefreshResult {
    store.endRefresh({ ok: false, reason });
    // Only a change of reason is logged: the failures a, a, b give two lines. After a success the
    // same reason is logged again.
    if (reason !== loggedFailure) log.info(`read failed (${reason}); keeping last observed values`);
    loggedFailure = reason;
    return { ok: false, reason, ...details };
  }

  /** Runs while the page is held. */
  async function readPage(page: GamePage, request: RefreshRequest): Promise<PageRead> {
    // Must come before the observation is recorded, or the values of two worlds would mix in the
    // store.
    forgetOtherWorld();
    const switchOutcome = await switchTo(page, request);
    // Both reads use the page during the same hold, after the switch has finished. If either one
    // rejects, the whole read fails, even when the other succeeded.
    const [observation] = await Promise.all([
      observe(page, OWN_SOURCE),
      observePassiveVillagePage(page, { source: OWN_SOURCE }),
    ]);
    return { observation, switchOutcome };
  }

  async function switchTo(
    page: GamePage,
    { targetVillageId, allowSwitch, userInitiated }: RefreshRequest,
  ): Promise<VillageSwitchOutcome | null> {
    if (!allowSwitch || targetVillageId === null) return null;
    // A person on a break may still look at a village, but nobody looks for him.
    if (!userInitiated && isOnBreak()) return { success: false, reason: 'long-break-active' };
    // The error is kept as an outcome so that the page can still be read where it is.
    try {
      return await switchVillage(page, targetVillageId);
    } catch (error) {
      return { success: false, reason: 'switch-threw', message: safeErrorMessage(error) };
    }
  }

  async function observe(page: GamePage, source: string | null): Promise<LiveStatusObservation> {
    const evidence = await readEvidence(page);
    // The time is taken once the evidence is in, so it marks the end of the read and not its
    // start.
    const observedAt = toIso(now());
    return normalizeLiveStatusEvidence({ ...evidence, observedAt, serverHost: getSelectedGameWorldUrl(), source });
  }

  function forgetOtherWorld(): void {
    const serverHost = getSelectedGameWorldUrl();
    // Having no world selected resets nothing, and the last known address is kept. Going from one
    // world to none and back keeps the values; going from one to none to another clears them.
    if (serverHost && lastServerHost && serverHost !== lastServerHost) store.resetObservations();
    lastServerHost = serverHost ?? lastServerHost;
  }

  function pauseAfter(result: LiveStatusRefreshResult): number {
    // Only a reservation sets a retry time; other skips and failures wait the normal interval.
    // With a retry at 40,000 and the clock at 0 the pause is 40,000 ms; if that time has already
    // passed it is 1 ms, never zero or less.
    const retryAtMs = !result.ok && result.skipped ? result.retryAtMs : undefined;
    return retryAtMs === undefined ? intervalMs : Math.max(1, retryAtMs - now());
  }
}
