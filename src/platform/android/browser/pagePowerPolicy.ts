/*
 * Idles the hidden game page after a quiet spell and resumes it before the next page task. It
 * works through two hooks of the page lock: the preparer runs ahead of a hold, the idle listener
 * sets an alarm when the lock falls free. When the alarm fires, the policy takes the lock itself
 * to idle the page, so its own hold passes through `prepare` too. `isIdled` and `hasTriedIdle`
 * carry the state from one hold to the next.
 */
import { type PageLock, pageLock } from '../../../core/pageLock.ts';
import { createLogger } from '../../../logging/logger.ts';
import { createAlarm } from '../../../utils/alarm.ts';
import { CodedError, errorCode, safeErrorMessage } from '../../../utils/errors.ts';
import { asRecord, asText } from '../../../utils/readers.ts';
import type { BackgroundControl } from '../page/backgroundControl.ts';

/** Pauses the hidden page while nobody wants it, and wakes it before anybody gets it. */
export type PagePowerPolicy = Readonly<{
  install(): void;
  uninstall(): void;
  /** Runs before every hold's work, and refuses that work when an idle page doesn't come back. */
  prepare(hold: { label: string | null }): Promise<void>;
  isInstalled(): boolean;
  isIdledByPolicy(): boolean;
  counters(): PowerCounters;
}>;

export type PowerCounters = { idles: number; resumes: number; resumeFailures: number };

export type PagePowerDeps = {
  page: Pick<BackgroundControl, 'idle' | 'resume' | 'lastBackgroundState'>;
  /** Whether the bot is in the game and at work: a start or a login is never paused. */
  isWorking(): boolean;
  lock?: Pick<PageLock, 'withPageLock' | 'setPageLockHoldPreparer' | 'setPageLockIdleListener'>;
  idleDelayMs?: number;
};

/**
 * `prepare` recognises the policy's own hold by this label, so no other task may use it.
 */
const PAGE_IDLE_LABEL = 'android-page-idle';
const DEFAULT_IDLE_DELAY_MS = 3_000;

const log = createLogger('ANDROID PAGE', '📱');

class PageResumeRefusedError extends CodedError {
  override name = 'PageResumeRefusedError';
  readonly reason: string;

  constructor(label: string | null, reason: string) {
    const task = `page task ${label ?? 'unlabelled'}`;
    super('android-page-resume-refused', `${task} refused: the idle page did not resume (${reason})`);
    this.reason = reason;
  }
}

export function createPagePowerPolicy({
  page,
  isWorking,
  lock = pageLock,
  idleDelayMs = DEFAULT_IDLE_DELAY_MS,
}: PagePowerDeps): PagePowerPolicy {
  const counters: PowerCounters = { idles: 0, resumes: 0, resumeFailures: 0 };
  const idling = createAlarm();
  let isInstalled = false;
  // Holds the last known answer; `isIdle` refreshes it from the background state.
  let isIdled = false;
  // Allows one attempt per quiet spell; the next hold of another task clears it.
  let hasTriedIdle = false;

  return Object.freeze({
    prepare,
    install() {
      if (isInstalled) return;
      isInstalled = true;
      lock.setPageLockHoldPreparer(prepare);
      lock.setPageLockIdleListener(onLockIdle);
    },
    uninstall() {
      if (!isInstalled) return;
      // Cleared as well as the alarm, because an idle may already be waiting for the lock; it
      // checks this flag when its turn comes.
      isInstalled = false;
      idling.cancel();
      lock.setPageLockHoldPreparer(null);
      lock.setPageLockIdleListener(null);
    },
    isInstalled: () => isInstalled,
    isIdledByPolicy: () => isIdled,
    counters: () => ({ ...counters }),
  });

  async function prepare({ label }: { label: string | null }): Promise<void> {
    idling.cancel();
    // Going on here would clear `hasTriedIdle`, and an idle that was not applied would then be
    // tried again after every delay.
    if (label === PAGE_IDLE_LABEL) return;
    hasTriedIdle = false;
    if (!isIdle()) return;

    // Null means the page is awake. `page-visible` belongs there although nothing was applied,
    // since a page on screen needs no resume.
    const refusal = await page.resume().then(
      ({ applied, reason }) => (applied || reason === 'page-visible' ? null : (reason ?? 'resume-not-applied')),
      (error) => reasonOf(error) ?? 'unknown',
    );
    // Whatever the native side says of itself afterwards, only a resume that worked proves that the page paints.
    isIdled = refusal !== null;
    if (refusal === null) {
      counters.resumes += 1;
      return;
    }
    // `isIdled` stays true after a failure, so the next hold tries the resume again instead of
    // working on a sleeping page.
    counters.resumeFailures += 1;
    log.warn(`resume failed before ${label ?? 'a page task'} (${refusal}); the task is refused.`);
    throw new PageResumeRefusedError(label, refusal);
  }

  function onLockIdle(): void {
    // Visibility isn't asked here but when the alarm fires, because it can change during the
    // delay.
    if (mayIdle()) idling.set(idleDelayMs, idleNow);
  }

  /** As a holder of the lowest priority it never lands between the steps of another task. */
  async function idleNow(): Promise<void> {
    if (!mayIdle() || !isHiddenInBackground()) return;
    // Set before the lock is taken: the end of the policy's own hold calls the idle listener
    // again, which must not set a new alarm.
    hasTriedIdle = true;
    try {
      await lock.withPageLock(idle, { priority: 'BACKGROUND', label: PAGE_IDLE_LABEL });
    } catch (error) {
      log.warn(`idle not applied (${reasonOf(error) ?? safeErrorMessage(error)}).`);
    }
  }

  async function idle(): Promise<void> {
    // Asked again inside the hold, since the page may have come to the screen, or the policy been
    // uninstalled, during the wait for the lock.
    if (!isInstalled || !isWorking() || !isHiddenInBackground()) return;
    const { applied } = await page.idle();
    if (!applied) return;
    isIdled = true;
    counters.idles += 1;
  }

  function mayIdle(): boolean {
    return isInstalled && isWorking() && !hasTriedIdle && !isIdle();
  }

  function isIdle(): boolean {
    const state = page.lastBackgroundState();
    // A visible page is not idle, whatever was noted. While it is hidden or its state is unknown,
    // an idle once noted stays, even if the native side no longer reports one; `prepare` clears it
    // after a good resume.
    isIdled = !state?.visible && (isIdled || state?.idle === true);
    return isIdled;
  }

  function isHiddenInBackground(): boolean {
    const state = page.lastBackgroundState();
    // An unknown state gives false, so the page is not idled on a guess.
    return state !== null && !state.visible && state.hidden && state.keepAlive;
  }
}

function reasonOf(error: unknown): string | null {
  // The native reason is more exact than the error's code and goes first; null leaves the fallback
  // text to the caller.
  return asText(asRecord(error)?.reason) ?? errorCode(error);
}
