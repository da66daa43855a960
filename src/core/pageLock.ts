import { createLogger } from '../logging/logger.ts';
import { MINUTE_MS } from '../utils/durations.ts';
import { CodedError, errorCode, safeErrorMessage } from '../utils/errors.ts';
import { withHandleScope } from '../utils/handleScope.ts';
import { getTimeSource } from '../utils/timeSource.ts';
import { joinPriorityLine } from './priorityLine.ts';
import { pageReservationGate } from './reservationGate.ts';
import { priorityRank, type TaskPriority } from './tasks.ts';

export type PageLockOptions = {
  priority?: TaskPriority;
  /** Ends the wait; a hold that has begun is never interrupted. */
  signal?: AbortSignal | undefined;
  /** Names the kind of hold: in the status, in the log, and for how long it is expected to last. */
  label?: string | null;
  context?: PageLockContext | null;
  /** Shown to the admission check, by which it knows its own requests. */
  admissionToken?: unknown;
};

type PageLockContext = { villageId?: string };

export type PageLockRequest = {
  label: string | null;
  priority: TaskPriority;
  context: PageLockContext | null;
  admissionToken: unknown;
};

/** Answers the code of its refusal, or null when the waiter whose turn has come may have the page. */
type PageLockAdmissionCheck = (request: PageLockRequest) => string | null;

/** Runs inside every hold before its operation; when it fails, the operation doesn't run. */
type PageLockHoldPreparer = (hold: Pick<PageLockRequest, 'label' | 'priority'>) => unknown;

export type PageLockSnapshot = {
  holder: (PageLockRequestView & { startedAt: number }) | null;
  /** In the order in which they will be served. */
  waiters: PageLockRequestView[];
};

export type PageLockRequestView = Omit<PageLockRequest, 'admissionToken'>;

export type WithPageLock = <T>(operation: () => T | Promise<T>, options?: PageLockOptions) => Promise<T>;

/** One holder of the game page at a time; waiters are served by priority, and among equals by arrival. No handle outlives its hold. */
export type PageLock = {
  withPageLock: WithPageLock;
  /** Whether somebody more important waits, so that long work should give the page up. */
  hasWaiterAbove(priority: string): boolean;
  /** Drops everybody who waits, because the run was stopped; the holder goes on. */
  resetPageLockGeneration(): void;
  /** Resolves when nobody holds the page or waits for it. */
  whenIdle(): Promise<void>;
  getPageLockSnapshot(): PageLockSnapshot;
  /** A login makes the current hold longer than its kind usually is: nothing is learned from it. */
  markLoginHold(): void;
  setPageLockAdmissionCheck(check: PageLockAdmissionCheck | null): void;
  setPageLockHoldPreparer(preparer: PageLockHoldPreparer | null): void;
  /** Called right after a hold when nobody wants the page next. */
  setPageLockIdleListener(listener: (() => void) | null): void;
};

export type PageLockDeps = {
  /** Hears how long each kind of hold took, except holds in which a login ran or the computer slept. */
  onHoldEnded?: (label: string, durationMs: number) => void;
};

type Waiter = PageLockRequest & { serve(hold: Hold): void; refuse(error: unknown): void };

type Hold = PageLockRequest & {
  startedAt: number;
  /** Whether its length tells how long holds of its kind take. */
  isTypical: boolean;
};

const PAGE_LOCK_RUN_RESET_CODE = 'page-lock-run-reset';
const PAGE_LOCK_ADMISSION_REFUSED_CODE = 'page-lock-admission-refused';

const LONG_HOLD_MS = 180_000;
/** Beyond it the computer slept meanwhile, or its clock was set. */
const LONGEST_WORK_MS = 30 * MINUTE_MS;

const log = createLogger('PAGE LOCK', '🔒');

export function createPageLock({ onHoldEnded }: PageLockDeps = {}): PageLock {
  const line: Waiter[] = [];
  let holder: Hold | null = null;
  const idleWaiters: (() => void)[] = [];
  let admissionCheck: PageLockAdmissionCheck | null = null;
  let prepareHold: PageLockHoldPreparer | null = null;
  let idleListener: (() => void) | null = null;

  return {
    async withPageLock(operation, options = {}) {
      const { priority = 'NORMAL', signal, label = null, context = null, admissionToken = null } = options;
      const hold = await takeTurn({ label, priority, context, admissionToken }, signal);
      const longHoldWarning = setTimeout(warnOfLongHold, LONG_HOLD_MS, label).unref();
      try {
        return await withHandleScope(async () => {
          await getTimeSource().whenPageFollows();
          await prepareHold?.({ label, priority });
          // Preparing can take seconds: an abort meanwhile still comes in time.
          signal?.throwIfAborted();
          hold.isTypical = true;
          return operation();
        });
      } finally {
        clearTimeout(longHoldWarning);
        release(hold);
      }
    },

    hasWaiterAbove(priority) {
      const [first] = line;
      return first !== undefined && priorityRank(first.priority) < priorityRank(priority);
    },

    resetPageLockGeneration() {
      for (const waiter of line.splice(0)) {
        waiter.refuse(new CodedError(PAGE_LOCK_RUN_RESET_CODE, 'Page lock wait dropped: the run was stopped'));
      }
    },

    async whenIdle() {
      while (holder) await new Promise<void>((resolve) => idleWaiters.push(resolve));
    },

    getPageLockSnapshot: () => ({
      holder: holder && { ...viewOf(holder), startedAt: holder.startedAt },
      waiters: line.map(viewOf),
    }),

    markLoginHold() {
      if (holder) holder.isTypical = false;
    },

    setPageLockAdmissionCheck(check) {
      admissionCheck = check;
    },
    setPageLockHoldPreparer(preparer) {
      prepareHold = preparer;
    },
    setPageLockIdleListener(listener) {
      idleListener = listener;
    },
  };

  function takeTurn(request: PageLockRequest, signal?: AbortSignal): Promise<Hold> {
    return new Promise((resolve, reject) => {
      signal?.throwIfAborted();
      const waiter: Waiter = {
        ...request,
        serve(hold) {
          signal?.removeEventListener('abort', leave);
          resolve(hold);
        },
        refuse(error) {
          signal?.removeEventListener('abort', leave);
          reject(error);
        },
      };
      signal?.addEventListener('abort', leave, { once: true });
      joinPriorityLine(line, waiter);
      if (!holder) serveNext();

      function leave() {
        line.splice(line.indexOf(waiter), 1);
        reject(signal?.reason);
      }
    });
  }

  function serveNext(): void {
    for (let next = line.shift(); next; next = line.shift()) {
      const refusal = refusalOf(next);
      if (refusal === null) {
        holder = { ...next, startedAt: Date.now(), isTypical: false };
        next.serve(holder);
        return;
      }
      next.refuse(new CodedError(refusal, `Page lock wait refused before it ran (${refusal})`));
    }
  }

  /** A check that fails lets nobody in: it is there to keep hands off a page that must not be touched. */
  function refusalOf(request: PageLockRequest): string | null {
    try {
      return admissionCheck?.(request) ?? null;
    } catch (error) {
      return errorCode(error) ?? PAGE_LOCK_ADMISSION_REFUSED_CODE;
    }
  }

  function release({ label, startedAt, isTypical }: Hold): void {
    const durationMs = Date.now() - startedAt;
    if (label && isTypical && durationMs < LONGEST_WORK_MS) onHoldEnded?.(label, durationMs);
    holder = null;
    serveNext();
    if (!holder) tellIdle();
  }

  function tellIdle(): void {
    try {
      idleListener?.();
    } catch (error) {
      log.warn(`idle listener failed: ${safeErrorMessage(error)}`);
    }
    for (const resolve of idleWaiters.splice(0)) resolve();
  }
}

export function isPageLockRunReset(error: unknown): boolean {
  return errorCode(error) === PAGE_LOCK_RUN_RESET_CODE;
}

function viewOf({ label, priority, context }: PageLockRequest): PageLockRequestView {
  return { label, priority, context: context && { ...context } };
}

function warnOfLongHold(label: string | null): void {
  log.warn(`${label ?? 'a task'} has held the game page for 3 minutes; it goes on, and all others wait.`);
}

/** The game page is one, and so is its lock; the reservation gate learns from every hold. */
export const pageLock = createPageLock({ onHoldEnded: pageReservationGate.noteHold });

export const { withPageLock, hasWaiterAbove, markLoginHold, setPageLockAdmissionCheck } = pageLock;
