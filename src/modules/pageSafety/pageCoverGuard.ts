import { activityFeed } from '../../core/activityFeed.ts';
import { type PageLockRequest, type WithPageLock, withPageLock as withProcessPageLock } from '../../core/pageLock.ts';
import { TASK_PRIORITIES, TASK_TYPES } from '../../core/tasks.ts';
import { createLogger } from '../../logging/logger.ts';
import { letGo } from '../../utils/letGo.ts';
import { PAGE_COVERED_CODE } from '../../utils/pageInputGate.ts';
import { wait as waitFor } from '../../utils/wait.ts';
import { BLIND_WHILE_COVERED, PAGE_COVER_FLAPPING, PAGE_COVERED, STOPPED_WHILE_COVERED_KIND } from './alerts.ts';
import { describeSuspicion, type PageCoverSignal, plainText } from './coverSignal.ts';
import { createFlapWatch } from './flapWatch.ts';
import { type AlertFeed, createOwnerAlert, type OwnerMessenger } from './ownerAlert.ts';
import { type CheckedPage, checkPage, meaningOf, type PageCheck, UNREADABLE_PAGE } from './pageCheck.ts';
import { isAdmitted, isBlockingPhase, type PageCoverPhase } from './pageCoverPhase.ts';

/**
 * Keeps all hands off the game page while something lies over it, tells the owner, and lets the work go on by itself
 * once it is gone. It only ever looks at the page.
 */
export type PageCoverGuard = {
  getPhase(): PageCoverPhase;
  getSnapshot(): PageCoverSnapshot;
  isResuming(): boolean;
  /** Holds every page action until a look at the page has told what is there. */
  reportSuspect(code: string, details?: { context?: string }): PageCoverPhase;
  /** Looks at the page for whoever holds it now; answers whether it may be touched. */
  isPageFree(page: CheckedPage, context: string): Promise<boolean>;
  /** For the start of a run: answers true once nothing lies over the page, false when aborted before. */
  untilPageIsFree(options?: { signal?: AbortSignal }): Promise<boolean>;
  /** A complete attack scan on a fresh page ends the resuming phase; answers whether it did. */
  noteActiveAttackScan(): boolean;
  /** The page lock's admission check. */
  refuseWaiter(request: Pick<PageLockRequest, 'label' | 'admissionToken'>): typeof PAGE_COVERED_CODE | null;
  /** For the end of a run, when nobody works on the page any more. */
  stop(): void;
};

export type PageCoverSnapshot = {
  active: boolean;
  phase: PageCoverPhase;
  since: number | null;
  phaseSince: number;
  lastCheckAt: number | null;
  signal: PageCoverSignal | null;
  telegramDelivered: boolean | null;
  flapping: boolean;
};

export type PageCoverGuardDeps = {
  /** The page that shows the game, while there is one. */
  getPage(): CheckedPage | null;
  /** Asks for an attack scan at once; answers false when none can run now. */
  requestAttackScan: () => boolean;
  sendMessage: OwnerMessenger;
  feed?: AlertFeed;
  withPageLock?: WithPageLock;
  now?: () => number;
  wait?: typeof waitFor;
};

type Episode = { since: number; signal: PageCoverSignal; hidesAttacks: boolean };

const SUSPECTED_PAUSE_MS = [800, 1_600] as const;
const COVERED_PAUSE_MS = [3_000, 6_000] as const;
const SUSPECTED_ALERT_DELAY_MS = 60_000;
/** A person may be led through several windows: a moment without one is not the end. */
const FREE_LOOKS_AFTER_COVER = 2;
const LONGEST_RESUMING_MS = 10 * 60_000;

const log = createLogger('PAGE COVER', '🧱');

export function createPageCoverGuard({
  getPage,
  requestAttackScan,
  sendMessage,
  feed = activityFeed,
  withPageLock = withProcessPageLock,
  now = Date.now,
  wait = waitFor,
}: PageCoverGuardDeps): PageCoverGuard {
  const coverAlert = createOwnerAlert(PAGE_COVERED, { feed, sendMessage });
  const blindAlert = createOwnerAlert(BLIND_WHILE_COVERED, { feed });
  const flapAlert = createOwnerAlert(PAGE_COVER_FLAPPING, { feed, sendMessage });
  const flapWatch = createFlapWatch({ alert: flapAlert, now, wait });
  const ownProbe = Symbol('page-cover probe');

  let phase: PageCoverPhase = 'clear';
  let phaseSince = now();
  let episode: Episode | null = null;
  let lastCheckAt: number | null = null;
  /** Ends what goes on beside the present phase: looking at the page, or waiting for the attack scan. */
  let background = new AbortController();

  return {
    getPhase: () => phase,
    isResuming: () => phase === 'resuming',
    getSnapshot: () => ({
      active: phase !== 'clear',
      phase,
      since: episode?.since ?? null,
      phaseSince,
      lastCheckAt,
      signal: episode && { ...episode.signal },
      telegramDelivered: coverAlert.isDelivered(),
      flapping: flapAlert.isRaised(),
    }),

    reportSuspect: (code, { context } = {}) => suspect(code, context),

    async isPageFree(page, context) {
      const check = await checkPage(page);
      const meaning = meaningOf(check);
      if (meaning === 'covered') suspect('page-check', context);
      noteCheck(check);
      // That a confirmed cover is gone is only for the guard's own looks to say, one after the other.
      if (meaning === 'free' && phase === 'suspected') release();
      return meaning === 'free' && !isBlockingPhase(phase);
    },

    async untilPageIsFree({ signal } = {}) {
      const isFree = meaningOf(await probe(signal)) === 'free';
      if (signal?.aborted) return false;
      if (isFree) coverAlert.clear();
      else suspect('start-check');
      while (isBlockingPhase(phase) && !signal?.aborted) await wait(300, 600, { signal });
      return !signal?.aborted;
    },

    noteActiveAttackScan() {
      if (phase !== 'resuming') return false;
      finish('attacks were looked for');
      return true;
    },

    refuseWaiter: ({ label, admissionToken }) =>
      admissionToken === ownProbe || isAdmitted(phase, label) ? null : PAGE_COVERED_CODE,

    stop() {
      if (coverAlert.isRaised()) coverAlert.leaveAs(STOPPED_WHILE_COVERED_KIND);
      blindAlert.withdraw();
      flapWatch.stop();
      if (phase !== 'clear') finish('the bot stopped');
    },
  };

  function suspect(code: string, context?: string): PageCoverPhase {
    if (isBlockingPhase(phase)) return phase;
    const signal = describeSuspicion(code, context);
    episode = { since: now(), signal, hidesAttacks: episode?.hidesAttacks ?? false };
    enter('suspected', [signal.code, signal.context].filter(Boolean).join(', '));
    inBackground(async (aborted) => {
      await Promise.all([watchCover(aborted), tellWhenItLasts(aborted)]);
    });
    flapWatch.noteBlocked();
    return phase;
  }

  async function watchCover(signal: AbortSignal): Promise<void> {
    let freeLooks = 0;
    while (!signal.aborted) {
      const [least, most] = phase === 'covered' ? COVERED_PAUSE_MS : SUSPECTED_PAUSE_MS;
      await wait(least, most, { signal });
      const check = await probe(signal);
      if (signal.aborted) return;

      const meaning = meaningOf(check);
      freeLooks = meaning === 'free' ? freeLooks + 1 : 0;
      if (meaning === 'covered' && phase === 'suspected') {
        enter('covered', check.cover ?? check.finding);
        tellOwner();
      }
      if (freeLooks >= (phase === 'covered' ? FREE_LOOKS_AFTER_COVER : 1)) release();
    }
  }

  async function probe(signal?: AbortSignal): Promise<PageCheck> {
    try {
      const check = await withPageLock(() => checkPage(getPage()), {
        priority: TASK_PRIORITIES.CRITICAL,
        label: TASK_TYPES.PAGE_COVER_PROBE,
        admissionToken: ownProbe,
        signal,
      });
      return noteCheck(check);
    } catch {
      return UNREADABLE_PAGE;
    }
  }

  function noteCheck(check: PageCheck): PageCheck {
    lastCheckAt = now();
    if (episode) episode.signal = { ...episode.signal, probe: check.finding, cover: plainText(check.cover) };
    return check;
  }

  async function tellWhenItLasts(signal: AbortSignal): Promise<void> {
    await wait(SUSPECTED_ALERT_DELAY_MS, SUSPECTED_ALERT_DELAY_MS, { signal });
    if (!signal.aborted) tellOwner();
  }

  function tellOwner(): void {
    if (episode) episode.hidesAttacks = true;
    coverAlert.raise();
    blindAlert.raise();
  }

  function release(): void {
    coverAlert.clear();
    blindAlert.clear();
    flapWatch.noteFree();
    if (!episode?.hidesAttacks || !requestAttackScan()) {
      finish('nothing lies over the page');
      return;
    }
    enter('resuming', 'the cover is gone, attacks are looked for first');
    inBackground(async (aborted) => {
      await wait(LONGEST_RESUMING_MS, LONGEST_RESUMING_MS, { signal: aborted });
      if (!aborted.aborted) finish('no attack scan came in time');
    });
  }

  function finish(why: string): void {
    background.abort();
    episode = null;
    enter('clear', why);
  }

  function enter(next: PageCoverPhase, why: string): void {
    phase = next;
    phaseSince = now();
    log.info(`${next} (${why})`);
  }

  function inBackground(work: (signal: AbortSignal) => Promise<void>): void {
    background.abort();
    background = new AbortController();
    letGo(work(background.signal));
  }
}
