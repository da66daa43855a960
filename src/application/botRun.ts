import { once, setMaxListeners } from 'node:events';
import { type ActivityFeed, activityFeed } from '../core/activityFeed.ts';
import { type PageLock, pageLock as processPageLock } from '../core/pageLock.ts';
import { createLogger } from '../logging/logger.ts';
import type { LostPageRecovery } from '../modules/pageSafety/lostPage.ts';
import { type OwnerMessenger, TELL_AGAIN_MS } from '../modules/pageSafety/ownerAlert.ts';
import type { PageCoverGuard } from '../modules/pageSafety/pageCoverGuard.ts';
import type { GameSession, SessionResult } from '../modules/session/gameSession.ts';
import type { StorageFacts } from '../modules/storage/runtimeStorage.ts';
import type { VillageSync } from '../modules/villages/villageSync.ts';
import { createAlarm } from '../utils/alarm.ts';
import { CodedError, errorCode, safeErrorMessage } from '../utils/errors.ts';
import { inTime } from '../utils/inTime.ts';
import { letGo } from '../utils/letGo.ts';
import { singleFlight } from '../utils/singleFlight.ts';
import type { BotWorker } from './botWorker.ts';
import type { BrowserRuntime } from './browser/browserRuntime.ts';
import type { ExecutorAuthority } from './executorControl.ts';
import { type GameplayDecision, isStorageReady } from './gameplayGate.ts';
import type { InspectionMode } from './inspectionMode.ts';
import type { GameplayPolicy, StartDecision } from './platformGameplay.ts';
import type { RuntimeState } from './runtimeState.ts';
import type { WorkspaceCatchUp } from './workspace/catchUp.ts';

/** Takes the bot from `starting` into the game, and gives back all it took when the run ends for any reason. */
export type BotRun = {
  /** Resolves when the bot plays with all its workers, or when the run has ended before. */
  start(): Promise<void>;
  /** Answers whether everybody came to rest in time; one who did not is waited for again by the next call. */
  end(): Promise<boolean>;
  getWorkerNames(): string[];
  /** For a bot that plays and is about to stop by itself. */
  tellOwner(): void;
  /** For whoever starts the bot again after a failure: he hears of it in the owner's place. Answers what tells the owner. */
  heedFailures(listener: () => void): () => void;
};

export type BotRunDeps = {
  runtimeState: RuntimeState;
  inspectionMode: Pick<InspectionMode, 'isActive'>;
  /** Settles the storage the first time, and answers how it stands. */
  establishStorage: () => StorageFacts;
  gameplayPolicy: Pick<GameplayPolicy, 'authorizeStart' | 'isWorkerAllowed'>;
  authorizeGameplay: () => GameplayDecision;
  catchUp: WorkspaceCatchUp;
  browser: Pick<BrowserRuntime, 'start' | 'stop' | 'onGone'>;
  pageCover: Pick<PageCoverGuard, 'untilPageIsFree' | 'stop'>;
  lostPage: Pick<LostPageRecovery, 'stop'>;
  session: Pick<GameSession, 'establishGameSession'>;
  villageSync: VillageSync;
  workers: readonly BotWorker[];
  executor: Pick<ExecutorAuthority, 'release'>;
  sendOwnerMessage: OwnerMessenger;
  feed?: Pick<ActivityFeed, 'recordActivity'>;
  pageLock?: Pick<PageLock, 'resetPageLockGeneration' | 'whenIdle'>;
};

type Run = {
  abort: AbortController;
  /** Its way into the game. */
  entry: Promise<void>;
  /** Who works now, by name. */
  working: Working;
};

type Working = Map<string, Promise<void>>;

export const SHUTDOWN_LIMIT_MS = 60_000;
const RUN_FAILED = [
  '⛔ <b>Бот зупинився</b> (The bot has stopped)',
  '',
  'Браузер закрито, зв’язок утрачено або стався збій. Поки бот не грає, атак не видно.',
  'The browser was closed, the connection was lost, or something failed. Attacks go unseen until the bot plays again.',
].join('\n');

const log = createLogger('APPLICATION', '🤖');

export function createBotRun(deps: BotRunDeps): BotRun {
  const { runtimeState, browser, pageCover, workers, feed = activityFeed, pageLock = processPageLock } = deps;
  const tellAgain = createAlarm();
  let run: Run | null = null;
  let onFailure = () => letGo(sendFailure());

  const ending = singleFlight(async () => {
    if (!run) return true;
    const ended = run;
    ended.abort.abort();
    pageLock.resetPageLockGeneration();
    // While nobody works, nothing is lost with the page, and whatever a start still waits for ends at once.
    if (ended.working.size === 0) await giveBack('closing the browser', browser.stop);
    const isOver = await inTime(untilOver(ended), SHUTDOWN_LIMIT_MS, () => new Error('late')).catch(() => false);

    await giveBack('page cover reset', pageCover.stop);
    await giveBack('lost page reset', deps.lostPage.stop);
    await giveBack('closing the browser', browser.stop);
    for (const { name, reset } of workers) if (reset) await giveBack(`${name} reset`, reset);
    // A start that follows keeps control: a member who gave it back would have to be given it anew.
    const goesOn = isOver && runtimeState.getLifecycleState() === 'starting';
    // Last: another device may play as soon as this one has let go.
    if (!goesOn) await giveBack('executor release', deps.executor.release);
    if (isOver) run = null;
    return isOver;
  });

  browser.onGone?.((failure) => {
    if (run) fail(run.abort.signal, failure);
  });

  return {
    end: ending.run,
    tellOwner,
    heedFailures(listener) {
      onFailure = listener;
      return () => letGo(sendFailure());
    },
    getWorkerNames: () => [...(run?.working.keys() ?? [])],
    async start() {
      const abort = new AbortController();
      const { signal } = abort;
      setMaxListeners(0, signal);
      const working: Working = new Map();
      const entry = enterGame(signal, working).catch((error) => fail(signal, error));
      run = { abort, entry, working };
      await Promise.race([entry, once(signal, 'abort')]);
      if (ending.isRunning()) await ending.run();
    },
  };

  async function enterGame(signal: AbortSignal, working: Working): Promise<void> {
    const done = async <T>(step: Promise<T>): Promise<T> => {
      const answer = await step;
      signal.throwIfAborted();
      return answer;
    };

    assertStorageReady(deps.establishStorage());
    assertAuthorized(await done(deps.gameplayPolicy.authorizeStart({ shouldAbort: () => signal.aborted })));
    assertAllowed(deps.authorizeGameplay());
    await done(deps.catchUp.beforeBrowser(signal));
    const page = await done(browser.start());
    let session: SessionResult;
    do {
      await done(pageCover.untilPageIsFree({ signal }));
      session = await done(deps.session.establishGameSession(page, { signal }));
      // Once a person has confirmed the verification, the bot goes on by itself.
    } while (session.reason === 'page-covered');
    // The browser stays open: there the owner can see and mend what is wrong.
    if (!session.success) return runtimeState.moveTo('auth-failed', session.reason);

    runtimeState.moveTo('running');
    const allowed = workers.filter(({ name }) => deps.gameplayPolicy.isWorkerAllowed(name));
    for (const worker of allowed) worker.restore?.();
    const wanted = allowed.filter(({ runsInInspection }) => runsInInspection || !deps.inspectionMode.isActive());
    for (const worker of wanted) if (worker.isUrgent) startWorker(worker);
    await done(deps.villageSync.syncVillagesFromSidebar(page, { signal }));
    await done(deps.catchUp.afterVillages(signal));
    runtimeState.markVillagesReady();
    for (const worker of wanted) if (!worker.isUrgent) startWorker(worker);

    function startWorker(worker: BotWorker): void {
      const work = async () => worker.start(page, { signal });
      const ended = work()
        .catch((error) => {
          fail(signal, new CodedError('worker-failed', `Worker ${worker.name} failed: ${safeErrorMessage(error)}`));
        })
        .then(() => {
          working.delete(worker.name);
        });
      working.set(worker.name, ended);
    }
  }

  /** Ends the run for a failure; whatever fails because a run is ending is no news. */
  function fail(signal: AbortSignal, error: unknown): void {
    if (signal.aborted) return;
    const message = safeErrorMessage(error) ?? 'unknown error';
    log.error(`The run has ended: ${message}`);
    tellOwner();
    runtimeState.setLastErrorMessage(message);
    runtimeState.moveTo('error', errorCode(error) ?? 'unexpected-error');
    letGo(ending.run());
  }

  function tellOwner(): void {
    // A start fails before the owner's eyes.
    if (runtimeState.getLifecycleState() !== 'running') return;
    feed.recordActivity({ module: 'system', kind: 'runFailed' });
    onFailure();
  }

  /** What ended the run may also keep the message from leaving. */
  async function sendFailure(): Promise<void> {
    const answer = await deps.sendOwnerMessage(RUN_FAILED).catch(() => null);
    if (answer?.success || answer?.partial || answer?.skipped) return;
    tellAgain.set(TELL_AGAIN_MS, async () => {
      if (!['starting', 'running'].includes(runtimeState.getLifecycleState())) await sendFailure();
    });
  }

  async function untilOver({ entry, working }: Run): Promise<true> {
    await entry;
    await Promise.all(working.values());
    await Promise.allSettled(workers.map(({ whenIdle }) => whenIdle?.()));
    await pageLock.whenIdle();
    return true;
  }
}

/** What can't be given back must not keep the rest. */
async function giveBack(what: string, release: () => unknown): Promise<void> {
  try {
    await release();
  } catch (error) {
    log.warn(`${what} failed: ${safeErrorMessage(error)}`);
  }
}

function assertStorageReady(facts: StorageFacts): void {
  if (isStorageReady(facts)) return;
  throw new Error(`The data folder is not ready (${facts.code ?? facts.status}), so nothing is played.`);
}

function assertAuthorized({ ok, code, log: line }: StartDecision): void {
  if (ok) return;
  if (line) console.error(line);
  const reason = code || 'gameplay-start-refused';
  throw new CodedError(reason, reason);
}

function assertAllowed({ allowed, code }: GameplayDecision): void {
  if (!allowed) throw new Error(code);
}
