import { activityFeed } from '../../core/activityFeed.ts';
import { createLogger } from '../../logging/logger.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { humanPause } from '../../utils/pace.ts';
import { pollUntil } from '../../utils/pollUntil.ts';
import { BLIND_WHILE_LOST, PAGE_LOST, SESSION_LOST } from './alerts.ts';
import { isUnidentifiedOverlayShown } from './gameDialogs.ts';
import { isPageCoverBlocking, isPageFree } from './installedGuard.ts';
import { type AlertFeed, createOwnerAlert, type OwnerMessenger } from './ownerAlert.ts';
import { PAGE_HEALTH_SELECTORS, type PageHealth, readPageHealth } from './pageHealth.page.ts';
import { reportUnidentifiedDialogUntouched } from './untouchedDialog.ts';
import { isPlainVillageView } from './villageView.ts';

/** Brings back a game page whose own controls are gone, and tells the owner when that does not help. */
export type LostPageRecovery = {
  recoverLostPage: RecoverLostPage;
  /**
   * Leaves an error page, if one is shown, and answers whether none is now. A page whose header can't be seen is loaded
   * anew too. Urgent is what can't wait for the next try.
   */
  leaveErrorPage(page: GamePage, options?: { isUrgent?: boolean }): Promise<boolean>;
  /** Somebody found the game page in order. */
  noteGamePageWorking(): void;
  /** Whether workers find into the game: nobody may be there to sign in. */
  noteSession(isOpen: boolean): void;
  /** Whether attack scans reach the villages: a notice or a closed game can look like a page in order. */
  noteScansGetThrough(getThrough: boolean): void;
  /** For the end of a run: what was lost then no longer matters. */
  stop(): void;
};

type RecoverLostPage = <Result, AuthState>(
  page: GamePage,
  attempt: LostPageAttempt<Result, AuthState>,
) => Promise<LostPageAnswer<Result, AuthState>>;

type LostPageAttempt<Result, AuthState> = {
  /** What was missing, for the log. */
  reason: string;
  /** Answers the state of a session that needs a login or a world; the page is then not lost. */
  checkAuth(): Promise<AuthState | null>;
  /** Does again what the lost page prevented. */
  retry(): Promise<Result>;
  succeeded(result: Result): boolean;
  /** Whether only what is done next can show that it helped. */
  isShownLater?: boolean;
  isUrgent?: boolean | undefined;
};

type LookedAt = PageHealth & { isDeaf: boolean };

type LostPageAnswer<Result, AuthState> = {
  recovered: boolean;
  outcome: LostPageOutcome;
  authState?: AuthState;
  result?: Result;
};

type LostPageOutcome = keyof typeof LEAVES_PAGE_LOST;

/** Of a page that has not yet shown itself in order. */
const LEAVES_PAGE_LOST = {
  recovered: true,
  'page-covered': false,
  'unidentified-dialog': false,
  'session-state': false,
  'page-unreadable': true,
  'cool-down': true,
  'reload-failed': true,
  'retry-failed': true,
  'not-reentered': true,
} as const;

/** Null is a fault that may still show. */
const HAS_FAULT = {
  'error-page': ({ failedAddress }: PageHealth) => failedAddress !== null,
  'header-unseen': ({ isHeaderUnseen }: PageHealth) => isHeaderUnseen,
  'village-hidden': ({ isVillageHidden }: PageHealth) => isVillageHidden,
  // The lobby and the login form are left to the session.
  'press-not-heard': ({ isWhole, isDeaf }: LookedAt) => isWhole && isDeaf,
} as const;
const FAULTS = ['error-page', 'header-unseen', 'village-hidden', 'press-not-heard'] as const;

const RELOAD_COOL_DOWN_MS = 2 * 60_000;
const RELOAD_TIMEOUT_MS = 60_000;
/** A page that was only slow is back by then. */
const LOST_BEFORE_ALERT_MS = 60_000;
/** A page that was just loaded is soon drawn. */
const DRAWING = { timeoutMs: 5_000, pauseMs: [100, 300] } as const;

const log = createLogger('NAV', '🧭');

export function createLostPageRecovery({
  sendMessage,
  reenterGame,
  isDeaf,
  isDetectingAttacks,
  feed = activityFeed,
  now = Date.now,
}: {
  sendMessage: OwnerMessenger;
  /** Goes into the game the way a start does; answers whether that led anywhere. */
  reenterGame: (page: GamePage) => Promise<boolean>;
  /** Whether the last press on the page had no effect. */
  isDeaf: (page: GamePage) => boolean;
  isDetectingAttacks: () => boolean;
  feed?: AlertFeed;
  now?: () => number;
}): LostPageRecovery {
  const lostAlert = createOwnerAlert(PAGE_LOST, { feed, sendMessage });
  const sessionAlert = createOwnerAlert(SESSION_LOST, { feed, sendMessage });
  const blindAlert = createOwnerAlert(BLIND_WHILE_LOST, { feed });
  let lostSince: number | null = null;
  let sessionLostSince: number | null = null;
  let areScansStuck = false;
  /** The game can show a notice in place of the village, in a page that is in order otherwise. */
  let isVillageHidden = false;
  let isHeaderUnseen = false;
  let reloadedAt = Number.NEGATIVE_INFINITY;

  const recoverLostPage: RecoverLostPage = async (page, attempt) => {
    const answer = await recover(page, attempt);
    log.info(`lost page (${attempt.reason}) → ${answer.outcome}`);
    if (answer.recovered && !attempt.isShownLater) noteGamePageWorking();
    else if (LEAVES_PAGE_LOST[answer.outcome]) noteLost();
    return answer;
  };

  return {
    recoverLostPage,
    async leaveErrorPage(page, { isUrgent } = {}) {
      const health = await look(page);
      const fault = FAULTS.find((known) => HAS_FAULT[known](health));
      if (!fault) {
        if (lostSince !== null && health.isWhole) noteGamePageWorking();
        else if (lostSince !== null) noteLost();
        return true;
      }
      const { recovered } = await recoverLostPage(page, {
        reason: fault,
        // A login form or the lobby is no error page: the session sees to those next.
        checkAuth: async () => null,
        retry: () =>
          pollUntil(
            () => look(page),
            ({ isHeaderUnseen }) => isHeaderUnseen !== null,
            DRAWING,
          ),
        succeeded: (after) => HAS_FAULT[fault](after) === false,
        isShownLater: fault === 'press-not-heard',
        isUrgent,
      });
      // Without its village views or its header, the game still has pages to work on.
      return recovered || fault !== 'error-page';
    },
    noteGamePageWorking,
    noteSession(isOpen) {
      if (isOpen) {
        if (sessionLostSince === null) return;
        sessionLostSince = null;
        // The journal has its end from the session itself.
        sessionAlert.withdraw();
        clearBlindAlert();
        return;
      }
      sessionLostSince ??= now();
      if (now() - sessionLostSince < LOST_BEFORE_ALERT_MS) return;
      sessionAlert.raise();
      blindAlert.raise();
    },
    noteScansGetThrough(getThrough) {
      areScansStuck = !getThrough;
      if (getThrough) noteGamePageWorking();
      else raiseAlerts();
    },
    stop() {
      lostSince = null;
      areScansStuck = false;
      isVillageHidden = false;
      isHeaderUnseen = false;
      sessionLostSince = null;
      lostAlert.withdraw();
      sessionAlert.withdraw();
      blindAlert.withdraw();
    },
  };

  async function recover<Result, AuthState>(
    page: GamePage,
    { reason, checkAuth, retry, succeeded, isUrgent }: LostPageAttempt<Result, AuthState>,
  ): Promise<LostPageAnswer<Result, AuthState>> {
    const context = `lost page: ${reason}`;
    if (!(await isPageFree(page, context))) return { recovered: false, outcome: whyNotFree() };
    const stateBefore = await checkAuth();
    if (stateBefore) return { recovered: false, outcome: 'session-state', authState: stateBefore };
    if (!isUrgent && now() - reloadedAt < RELOAD_COOL_DOWN_MS) return { recovered: false, outcome: 'cool-down' };

    await humanPause(800, 2_500);
    if (await isUnidentifiedOverlayShown(page)) {
      reportUnidentifiedDialogUntouched(context);
      return { recovered: false, outcome: 'unidentified-dialog' };
    }
    if (!(await isPageFree(page, context))) return { recovered: false, outcome: whyNotFree() };
    reloadedAt = now();
    const address = (await readHealth(page)).failedAddress ?? page.url();
    const isReload = isPlainVillageView(address);
    const isLoaded = await (isReload ? reload(page) : reenterGame(page)).catch(() => false);
    if (!isLoaded) return { recovered: false, outcome: 'reload-failed' };
    const stateAfter = await checkAuth();
    if (stateAfter) {
      return { recovered: false, outcome: isReload ? 'session-state' : 'not-reentered', authState: stateAfter };
    }
    const result = await retry();
    const recovered = succeeded(result);
    return { recovered, outcome: recovered ? 'recovered' : 'retry-failed', result };
  }

  function noteLost(): void {
    lostSince ??= now();
    if (now() - lostSince >= LOST_BEFORE_ALERT_MS) raiseAlerts();
  }

  function raiseAlerts(): void {
    lostAlert.raise();
    blindAlert.raise();
  }

  function noteGamePageWorking(): void {
    if (isVillageHidden || isHeaderUnseen) return;
    lostSince = null;
    if (areScansStuck && isDetectingAttacks()) return;
    lostAlert.clear();
    clearBlindAlert();
  }

  function clearBlindAlert(): void {
    if (!lostAlert.isRaised() && !sessionAlert.isRaised()) blindAlert.clear();
  }

  async function look(page: GamePage): Promise<LookedAt> {
    const health = await readHealth(page);
    isVillageHidden = health.isVillageHidden ?? isVillageHidden;
    isHeaderUnseen = health.isHeaderUnseen ?? isHeaderUnseen;
    return { ...health, isDeaf: isDeaf(page) };
  }
}

async function reload(page: GamePage): Promise<true> {
  await page.reload({ waitUntil: 'domcontentloaded', timeout: RELOAD_TIMEOUT_MS });
  return true;
}

function readHealth(page: GamePage): Promise<PageHealth> {
  const unread = () => ({
    failedAddress: page.failedAddress?.() ?? null,
    isWhole: false,
    isHeaderUnseen: null,
    isVillageHidden: null,
  });
  return page.evaluate(readPageHealth, PAGE_HEALTH_SELECTORS).catch(unread);
}

function whyNotFree(): LostPageOutcome {
  return isPageCoverBlocking() ? 'page-covered' : 'page-unreadable';
}
