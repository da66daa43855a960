/*
 * Runs one farm cycle on command and answers with its result or with the reason for refusing it.
 * The cheap checks come first, then the page lock is awaited, and with the lock held the
 * conditions are checked again before the account's cycle starts. One status object is shared by
 * the command, its in-flight guard and the status getter. Ending a run sets a flag that the cycle
 * polls through its stop callback, and the next run that gets past the first checks clears it.
 */
import type { Config } from '../../config/config.ts';
import { getEnabledVillages } from '../../config/village.ts';
import { isPageLockRunReset, type WithPageLock } from '../../core/pageLock.ts';
import { formatDeferral, type PageHoldCheck, readHoldDeferral } from '../../core/reservationGate.ts';
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import type { AccountFarmCycle } from './accountFarmCycle.ts';
import type { FarmCycleResult } from './farmCycleResult.ts';

/**
 * The accepted field tells the two forms apart; the snapshot comes with both.
 */
type RunNowAnswer<Snapshot> = { snapshot: Snapshot } & (
  | { accepted: true; reason: null; result: FarmCycleResult }
  | {
      accepted: false;
      reason: RunNowRefusal;
      result: null;
      /** When the page is free of the reservation that stood in the way. */
      retryAtMs?: number;
    }
);

type RunNowRefusal =
  | 'already-running'
  | 'no-active-page'
  | 'farm-worker-in-flight'
  | 'farm-sent-recently'
  | 'dodge-reserved'
  | 'observer-mode'
  | 'no-enabled-village'
  | 'farm-not-allowed'
  | 'session-invalid'
  | 'cancelled'
  | 'command-failed';

export type ManualFarmCycleStatus = {
  inFlight: boolean;
  /**
   * Set when a cycle returns a result or an unexpected error ends the run; a refusal leaves it and
   * lastResult as they were.
   */
  lastRunAt: number | null;
  lastResult: FarmCycleResult | null;
};

/** The owner's "run now": the same cycle as the worker's, and no way around the account's cooldown. */
export type ManualFarmCycle<Snapshot> = {
  /** Answers when the whole cycle is over. */
  runFarmCycleNowCommand(page: GamePage | null): Promise<RunNowAnswer<Snapshot>>;
  /** It needs no switch, but ends when the owner stops the farm meanwhile. */
  endManualFarmCycle(): void;
  getManualFarmCycleStatus(): ManualFarmCycleStatus;
};

export type ManualFarmCycleDeps<Snapshot> = {
  config: Pick<Config, 'mode' | 'villages'>;
  accountCycle: AccountFarmCycle;
  isFarmTaskInFlight: () => boolean;
  ensureSession: (page: GamePage, workerName: string) => Promise<boolean>;
  isBotRunning: () => boolean;
  isManualRunAllowed: () => boolean;
  canStartPageHold: PageHoldCheck;
  getStatusSnapshot: () => Snapshot;
  withPageLock: WithPageLock;
  now: () => number;
};

/**
 * The inner form of an answer, before the snapshot is added.
 */
type Outcome = { result: FarmCycleResult } | { refusal: RunNowRefusal; retryAtMs?: number };

const MANUAL_RUN_MIN_GAP_AFTER_SEND_MS = 60_000;

const WORKER_NAME = '🌾 FARM MANUAL';

const log = createLogger('FARM MANUAL', '🌾');

export function createManualFarmCycle<Snapshot>({
  config,
  accountCycle,
  isFarmTaskInFlight,
  ensureSession,
  isBotRunning,
  isManualRunAllowed,
  canStartPageHold,
  getStatusSnapshot,
  withPageLock,
  now,
}: ManualFarmCycleDeps<Snapshot>): ManualFarmCycle<Snapshot> {
  const status: ManualFarmCycleStatus = { inFlight: false, lastRunAt: null, lastResult: null };
  let isEnded = false;
  // Evaluated at each call, so the running cycle notices an end, a stopped bot or a withdrawn
  // permission.
  const mayRun = () => !isEnded && isBotRunning() && isManualRunAllowed();

  return {
    // A copy, so that callers cannot change the in-flight guard.
    getManualFarmCycleStatus: () => ({ ...status }),
    endManualFarmCycle() {
      isEnded = true;
    },

    async runFarmCycleNowCommand(page) {
      const outcome = await run(page);
      // Taken after the run, so it shows the state the cycle left behind.
      const snapshot = getStatusSnapshot();
      if ('result' in outcome) return { accepted: true, reason: null, result: outcome.result, snapshot };
      // Carries retryAtMs over when the refusal has one; otherwise the key stays absent.
      const { refusal, ...retry } = outcome;
      return { accepted: false, reason: refusal, result: null, ...retry, snapshot };
    },
  };

  async function run(page: GamePage | null): Promise<Outcome> {
    // Nothing is awaited from here until the flag is set, so two commands given at once cannot
    // both get through.
    if (status.inFlight) return { refusal: 'already-running' };
    if (!page) return { refusal: 'no-active-page' };
    const refusal = manualRunRefusal();
    if (refusal) return { refusal };
    const deferral = readHoldDeferral(canStartPageHold, now());
    if (deferral) {
      log.info(`⏭ Run refused: ${formatDeferral(deferral)}.`);
      return { refusal: 'dodge-reserved', retryAtMs: deferral.retryAtMs };
    }
    status.inFlight = true;
    // An end asked for before this run must not stop it.
    isEnded = false;
    try {
      return await runInFlight(page);
    } finally {
      status.inFlight = false;
    }
  }

  async function runInFlight(page: GamePage): Promise<Outcome> {
    // Mode and villages are checked before the lock, so these refusals need not wait for the page.
    if (config.mode === 'observer') {
      log.info('👁 Observer mode: Farm List execution is disabled.');
      return { refusal: 'observer-mode' };
    }
    if (getEnabledVillages(config).length === 0) {
      log.info('⏭ No enabled village configuration is available.');
      return { refusal: 'no-enabled-village' };
    }
    try {
      const outcome = await withPageLock(() => runOnPage(page), { label: 'FARM', priority: 'NORMAL' });
      if ('result' in outcome) noteRun(outcome.result);
      return outcome;
    } catch (error) {
      // A reset of the lock is a cancellation and no error, so it is not noted as a run.
      if (isPageLockRunReset(error)) {
        log.info('⏭ Run cancelled: the bot was stopped while it waited for the page.');
        return { refusal: 'cancelled' };
      }
      const reason = safeErrorMessage(error);
      log.warn(`Unexpected error: ${reason}`);
      // The answer carries no result in this case, but the status keeps the error with its reason.
      noteRun({ action: 'error', reason });
      return { refusal: 'command-failed' };
    }
  }

  /** Much can have changed while the command waited for the page. */
  async function runOnPage(page: GamePage): Promise<Outcome> {
    if (!mayRun()) {
      log.info('⏭ Run refused: FARM is no longer allowed to run (stopped or not authorized).');
      return { refusal: 'farm-not-allowed' };
    }
    // The scheduled cycle may have started, or lists may have been sent, since the first check.
    const refusal = manualRunRefusal();
    if (refusal) return { refusal };
    if (!(await ensureSession(page, WORKER_NAME))) return { refusal: 'session-invalid' };
    return { result: await accountCycle.executeAccountFarmCycle(page, { shouldStop: () => !mayRun() }) };
  }

  function manualRunRefusal(): RunNowRefusal | null {
    if (isFarmTaskInFlight()) {
      log.info('⏭ Run refused: the scheduled FARM cycle is waiting for or holding the page.');
      return 'farm-worker-in-flight';
    }
    // With no send known the gap left becomes minus infinity, and the run passes.
    const lastSendAt = accountCycle.getLastFarmSendAt() ?? Number.NEGATIVE_INFINITY;
    // Sent at 100,000 and asked at 130,500 leaves 29,500 ms, told as 30 s. At exactly 60 s the gap
    // is 0 and the run is allowed.
    const gapLeftMs = lastSendAt + MANUAL_RUN_MIN_GAP_AFTER_SEND_MS - now();
    if (gapLeftMs <= 0) return null;
    const seconds = Math.ceil(gapLeftMs / 1_000);
    log.info(`⏭ Run refused: Farm Lists were sent less than 60 s ago; try again in ${seconds} s.`);
    return 'farm-sent-recently';
  }

  function noteRun(result: FarmCycleResult): void {
    status.lastRunAt = now();
    status.lastResult = result;
  }
}
