/*
 * Runs attack scans one at a time and works out how long to wait before the next. A cycle goes
 * through the queue to the worker cycle, which checks the bot and the session, scans, records the
 * result, tells the other modules and then plans. The variables in the closure carry knowledge
 * from one scan to the next: the counts, the visit history, the last document and the reason
 * against a passive scan. A scan reads them at its start, and planning, which comes last, relies
 * on what that same scan has just set. Alerts leave on a promise chain of their own, so no cycle
 * waits for them.
 */
import type { Config } from '../../config/config.ts';
import { ActionQueue } from '../../core/actionQueue.ts';
import { type ModuleHealthRecorder, reportSessionUnavailable } from '../../core/moduleHealth.ts';
import { createQueueProcessor } from '../../core/queueProcessor.ts';
import { createTask, TASK_PRIORITIES, TASK_TYPES } from '../../core/tasks.ts';
import type { IncomingAttackRecord } from '../../game/attackRecord.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { readOr } from '../../utils/readOr.ts';
import type { TelegramNotifier } from '../notifications/telegramNotifier.ts';
import type { GameSession } from '../session/gameSession.ts';
import { listPendingCancelWindowRechecks } from './attacks/registryEntry.ts';
import { createDodgeOffers, type DodgeOffers, type DodgeOffersDeps } from './dodgeOffers.ts';
import { log, WORKER_NAME } from './log.ts';
import type { ScannedDocument } from './page/passiveScan.ts';
import { createAccountScan } from './scan/accountScan.ts';
import type { AttackCounts, AttackScanResult, ScanDeps, VisitHistory } from './scan/scanTypes.ts';
import { createScanRecord, type ScanRecord, type ScanRecordDeps } from './scanRecord.ts';
import { createScanRetries, type RetryCause } from './scanRetries.ts';
import { collectDodgeWindows, type DodgePlan, type MonitoringMode, resolveNextScanSchedule } from './scanSchedule.ts';
import { createUnreadVillages, type UnreadVillagesDeps } from './unreadVillages.ts';

/** Scans the account for attacks, one scan a cycle, and plans the next. What it knows outlives a stop. */
export type AttackDetectionRuntime = Omit<ScanRecord, 'record'> &
  Pick<DodgeOffers, 'offerUnservedAttacks'> & {
    /** Null when there was no scan, or one that threw. */
    runAttackDetectionQueueCycle(page: GamePage): Promise<CycleResult | null>;
    readonly attackDetectionActionQueue: ActionQueue;
    getAttackDetectionCadenceStatus(): AttackDetectionCadenceStatus;
    /** Resolves when every alert so far has been sent or given up. */
    whenAlertsSettled(): Promise<unknown>;
    /** As after a restart, the next scan reads every list: the stored landings may be wrong. */
    forgetCounts(): void;
    /** For the end of a run, and for when nobody scans any more. */
    withdrawAlerts(): void;
  };

/**
 * All null until a first scan has been planned. A cycle that throws or does not scan leaves the
 * former values standing, because planNextScan alone replaces them.
 */
type AttackDetectionCadenceStatus = {
  nextCheckAt: number | null;
  monitoringMode: MonitoringMode | null;
  deferredForDodge: boolean | null;
  retryCause: RetryCause | null;
};

type RecordedScan = Pick<
  AttackScanResult,
  'complete' | 'reportedVillages' | 'accountAttackCounts' | 'villageSnapshots'
> & { pageUrl: string; scannedAtMs: number };

/**
 * One object feeds the account scan, the scan record, the dodge offers and the unread villages, so
 * the type is joined from what each of them asks for.
 */
export type AttackDetectionDeps = Pick<
  ScanDeps,
  'pages' | 'registry' | 'onAttackRead' | 'onAttackCancelled' | 'observePassiveVillagePage'
> &
  DodgeOffersDeps &
  ScanRecordDeps &
  UnreadVillagesDeps & {
    config: Pick<Config, 'attackDetection' | 'debugCalculations'>;
    session: Pick<GameSession, 'ensureWorkerSession' | 'runLoginFlow'>;
    notifier: Pick<TelegramNotifier, 'notifyNewIncomingAttacksForVillage'>;
    healthRecorder: ModuleHealthRecorder;
    getSelectedGameWorldUrl(): string | null;
    isBotRunning(): boolean;
    hasCriticalWaiter(): boolean;
    getAutoDodgeSnapshot(): DodgePlan;
    shouldForceActiveScan(): boolean;
    onScanRecorded(scan: RecordedScan): void;
    /** A scan of a newly loaded page was complete. */
    onActiveScanRecorded(): void;
    /** Whether scans reach the villages; failures only count once there were more in a row than fast retries. */
    noteScansGetThrough(getThrough: boolean): void;
  };

/** Those of the last scan. */
type KnownCounts = { account: AttackCounts; known: AttackCounts };

type CycleResult = { nextDelayMs: number; nextLabel: 'scan' };

/**
 * Makes a new object on each call, which matters: the worker cycle compares identities to learn
 * whether the counts were forgotten during its scan. With one shared constant, forgetting counts
 * that were already empty would go unnoticed.
 */
const noCounts = (): KnownCounts => ({ account: {}, known: {} });

export function createAttackDetectionRuntime(deps: AttackDetectionDeps): AttackDetectionRuntime {
  const { config, session, registry, isBotRunning } = deps;
  const { record, ...lastScan } = createScanRecord(deps);
  const offers = createDodgeOffers(deps);
  const planRetry = createScanRetries(config);
  const unreadVillages = createUnreadVillages(deps);
  // Made once per runtime, so the set of alerted keys lasts across cycles. The named entries come
  // after the spread and win over entries of the same name in deps.
  const runAttackDetectionCycle = createAccountScan({
    ...deps,
    alertedAttackKeys: new Set(),
    onNewAttack: offers.offerNewAttack,
    queueAlert,
    shouldStopScan,
  });
  const queue = new ActionQueue();

  // Keeps cycles from overlapping: a call made while one runs gets null and puts nothing in the
  // queue.
  let isCycleUnderWay = false;
  // The tail of the alert chain. It starts resolved, so the first alert goes out without waiting.
  let alerts: Promise<unknown> = Promise.resolve();
  let cadence: AttackDetectionCadenceStatus = {
    nextCheckAt: null,
    monitoringMode: null,
    deferredForDodge: null,
    retryCause: null,
  };
  let previousCounts = noCounts();
  // Replaced whole by each scan that returns a result; a scan that throws leaves it as it was, and
  // so does forgetCounts.
  let visitHistory: VisitHistory = { order: [], countBeforeStop: null, failuresInARow: {} };
  let lastScannedDocument: ScannedDocument | null = null;
  // Null counts as infinitely long ago in findPassiveBlock, so the first scan gets
  // 'active-scan-due'.
  let lastActiveScanAt: number | null = null;
  /** Null when the last scan got none to read. */
  let pageLoadedAt: number | null = null;
  // Why the next scan should not be passive, as the last one left it; null when nothing speaks
  // against it. findPassiveBlock may put a more pressing reason first.
  let passiveBlockReason: string | null = null;
  /** How many scans in a row have not come as far as the villages. */
  let stuckInARow = 0;

  return {
    ...lastScan,
    attackDetectionActionQueue: queue,
    // A copy, so that callers cannot change the cadence kept here.
    getAttackDetectionCadenceStatus: () => ({ ...cadence }),
    // Hands out the tail as it is at the call; alerts queued later are not waited for.
    whenAlertsSettled: () => alerts,
    offerUnservedAttacks: offers.offerUnservedAttacks,
    withdrawAlerts: unreadVillages.withdrawAlerts,
    forgetCounts() {
      previousCounts = noCounts();
    },
    async runAttackDetectionQueueCycle(page) {
      if (isCycleUnderWay) return null;
      isCycleUnderWay = true;
      queue.enqueue(createTask({ type: TASK_TYPES.ATTACK_DETECTION, priority: TASK_PRIORITIES.HIGH }));
      // A failing handler comes back as an outcome with status 'error', which is logged below and
      // answered with null, like a cycle without a scan.
      const outcome = await createQueueProcessor({
        queue,
        handlers: { ATTACK_DETECTION: () => runAttackDetectionWorkerCycle(page) },
        healthRecorder: deps.healthRecorder,
        telemetryModuleKey: 'attackDetection',
      }).processNext();
      isCycleUnderWay = false;
      if (outcome.status === 'error') log.error(`queue task failed: ${safeErrorMessage(outcome.error)}`, '🛡️');
      return outcome.status === 'ok' ? outcome.result : null;
    },
  };

  async function runAttackDetectionWorkerCycle(page: GamePage): Promise<CycleResult | null> {
    if (!isBotRunning()) return null;
    if (!(await session.ensureWorkerSession(page, WORKER_NAME, session.runLoginFlow))) {
      reportSessionUnavailable(deps.healthRecorder, 'attackDetection');
      return null;
    }
    // Compared after the scan: lastActiveScanAt moves when a page was read that was not passive,
    // so a changed value shows that this very scan loaded one.
    const activeScanBefore = lastActiveScanAt;
    // Holds on to the object itself, not to its contents, for the identity check after the scan.
    const countsBefore = previousCounts;
    const result = await scan(page);
    const { complete, reportedVillages, accountAttackCounts, villageSnapshots } = result;
    const scannedAtMs = record(result);
    // Counts that were forgotten meanwhile may have kept this scan from reading a list.
    if (previousCounts === countsBefore) {
      previousCounts = { account: accountAttackCounts, known: result.knownAttackCounts };
    }
    visitHistory = result.visitHistory;
    unreadVillages.noteScan(result);
    deps.onScanRecorded({
      pageUrl: page.url(),
      scannedAtMs,
      complete,
      reportedVillages,
      accountAttackCounts,
      villageSnapshots,
    });
    if (complete && lastActiveScanAt !== activeScanBefore) deps.onActiveScanRecorded();
    return { nextDelayMs: planNextScan(result), nextLabel: 'scan' };
  }

  async function scan(page: GamePage): Promise<AttackScanResult> {
    // Cleared first, so that a scan that gets no document does not pass off the load time of an
    // earlier page as its own; planning then falls back on the current time.
    pageLoadedAt = null;
    try {
      return await runAttackDetectionCycle(page, {
        previousAccountAttackCounts: previousCounts.account,
        previousKnownAttackCounts: previousCounts.known,
        visitHistory,
        passiveScan: {
          blockedReason: findPassiveBlock(),
          lastScannedDocument,
          rememberScannedDocument(document, { passive }) {
            lastScannedDocument = document;
            // A passive scan reads a page that was loaded earlier, so its age counts from the
            // document's own time origin, cut to whole milliseconds. Otherwise the page has just
            // been loaded.
            pageLoadedAt = passive ? Math.floor(document.timeOrigin) : Date.now();
            if (!passive) lastActiveScanAt = pageLoadedAt;
          },
        },
      });
    } catch (error) {
      // The error is thrown on after this, which skips planning, so the reason has to be set here.
      // The counts stay those of the last scan that returned.
      passiveBlockReason = 'previous-scan-error';
      record(null);
      throw error;
    } finally {
      // Runs after a failed scan too, and in a successful one before the worker cycle records the
      // result.
      offers.offerUnservedAttacks();
    }
  }

  // A forced active scan comes first, then the age of the last active one, then the reason the
  // last scan left. With a maximum gap of 10 minutes, an active scan 4 minutes ago (240,000 ms)
  // lets the stored reason decide, while one 12 minutes ago gives 'active-scan-due'. A negative
  // age, after the clock was set back, counts as due too.
  function findPassiveBlock(): string | null {
    if (deps.shouldForceActiveScan()) return 'page-cover-resume';
    const sinceActiveMs = Date.now() - (lastActiveScanAt ?? -Infinity);
    const isRecent =
      sinceActiveMs >= 0 && sinceActiveMs < config.attackDetection.passiveScanMaxActiveGapMinutes * 60_000;
    return isRecent ? passiveBlockReason : 'active-scan-due';
  }

  /** Answers the delay. */
  function planNextScan(result: AttackScanResult): number {
    // One reading of the clock serves the registry, the rechecks and the schedule, so that they
    // agree on what is due.
    const now = Date.now();
    const { retry, note } = planRetry(result);
    const { baseScanIntervalMinSeconds, baseScanIntervalMaxSeconds, incompleteScanRetry } = config.attackDetection;
    // Counts every scan with a reason, even without a note, but failure is reported only with a
    // note and past the limit. With maxConsecutive at 3, the fourth such scan in a row is the
    // first that can report false.
    stuckInARow = result.reason === null ? 0 : stuckInARow + 1;
    if (stuckInARow === 0) deps.noteScansGetThrough(true);
    else if (note && stuckInARow > incompleteScanRetry.maxConsecutive) deps.noteScansGetThrough(false);
    const rechecks = readOr(() => listPendingCancelWindowRechecks(registry.loadAndCleanRegistry({ now }), now), []);
    const { mode, delayMs, nextCheckAt, deferredForDodge } = resolveNextScanSchedule({
      now,
      pageLoadedAt: pageLoadedAt ?? now,
      baseIntervalSeconds: [baseScanIntervalMinSeconds, baseScanIntervalMaxSeconds],
      recheckDueTimes: rechecks.map(({ dueAt }) => dueAt),
      retryDelaySeconds: retry?.delaySeconds ?? null,
      wasCutShort: result.stoppedEarly !== null,
      dodgeWindows: readOr(() => collectDodgeWindows(deps.getAutoDodgeSnapshot()), []),
    });
    cadence = { nextCheckAt, monitoringMode: mode, deferredForDodge, retryCause: retry?.cause ?? null };
    // A planned fast retry blocks passive reading even if the result was complete; without one,
    // completeness decides.
    if (retry) passiveBlockReason = 'fast-retry';
    else passiveBlockReason = result.complete ? null : 'previous-scan-incomplete';
    if (note) log.info(`Scan incomplete → ${note} | Next scan in ~${Math.round(delayMs / 1_000)}s (${mode}).`);
    return delayMs;
  }

  // Answers the reason to stop, or null to go on. A stopped bot ends the scan in any case, whereas
  // critical page work has to wait while a visit is owed.
  function shouldStopScan({ isVisitOwed } = { isVisitOwed: false }): string | null {
    if (!isBotRunning()) return 'bot not running';
    return deps.hasCriticalWaiter() && !isVisitOwed ? 'critical page work waiting' : null;
  }

  /** One message after the other, in the order in which the pages were read. */
  function queueAlert(attacks: IncomingAttackRecord[]): void {
    // Read when the alert is queued, not when it is sent, so a change of world in between does not
    // relabel it. The catch below keeps one failed message from blocking those after it.
    const gameWorldUrl = deps.getSelectedGameWorldUrl();
    alerts = alerts
      .then(() => deps.notifier.notifyNewIncomingAttacksForVillage(attacks, { gameWorldUrl }))
      .catch((error) => log.warn(`Telegram alert failed: ${safeErrorMessage(error) || 'unknown error'}`));
  }
}
