/*
 * Brings the page to a newly loaded village view before a scan. A plain village view is reloaded
 * in place; from elsewhere the header's resource view control is clicked, and a click that seems
 * lost goes through the lost-page recovery with one more way to retry. Both paths rest the hand
 * first and then check for a covering dialog, which stops them before they act. Expected failures
 * come back as values with a reason, and the header path adds the stage and cause when arrival was
 * not proven.
 */
import type { DocumentIdentity } from '../../../game/frame.page.ts';
import { waitForDocument, waitForUrlFragment } from '../../../game/waitForAddress.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage, Locator } from '../../../utils/gamePage.ts';
import { restHand, whenHandRested } from '../../../utils/pace.ts';
import { pollUntil } from '../../../utils/pollUntil.ts';
import type { Navigation } from '../../navigation/navigation.ts';
import { pressAndListen } from '../../navigation/unheardPress.ts';
import type { LostPageRecovery } from '../../pageSafety/lostPage.ts';
import { isPlainVillageView } from '../../pageSafety/villageView.ts';
import type { GameSession } from '../../session/gameSession.ts';
import { log } from '../log.ts';
import { readPageIdentity } from './villageReaders.ts';

/** The two ways to a newly loaded village view. Neither touches a page that something lies over. */
export type PageRefresh = {
  refresh(page: GamePage): Promise<Refreshed>;
  /** Answers what stopped it, or null on arrival. */
  openResourceViewThroughHeader(page: GamePage, stage: Stage): Promise<FreshPageFailure | null>;
  asksForLogin(page: GamePage): Promise<boolean>;
};

/**
 * stage and cause are filled in only when the resource view was not proven; a failed reload, a
 * login form or a covering dialog leaves them out.
 */
export type FreshPageFailure = { success: false; reason: string; stage?: Stage; cause?: Cause };

export type PageRefreshDeps = {
  session: Pick<GameSession, 'detectAuthRequired'>;
  navigation: Pick<Navigation, 'resolveVillageViewControl' | 'detectSessionLoss'> & {
    clickVillageViewControl(page: GamePage, control: Locator, options: { view: 'resource' }): Promise<{ ok: boolean }>;
  };
  lostPage: Pick<LostPageRecovery, 'recoverLostPage'>;
  pageSafety: {
    refuseIfPageCovered(page: GamePage, site: string): Promise<boolean>;
    isUnidentifiedOverlayShown(page: GamePage): Promise<boolean>;
    reportUnidentifiedDialogUntouched(context: string): unknown;
  };
  onUnidentifiedOverlay(details: { context: string }): unknown;
};

type Refreshed = { success: true; via: 'reload' | 'resource-view' } | FreshPageFailure;
type Stage = 'pre-scan' | 'sidebar-recovery';
type Cause = 'document-unreadable' | 'control-not-resolved' | 'click-failed' | 'no-new-document' | 'not-resource-view';

export const FRESH_PAGE_FAILURE = {
  DOCUMENT_UNREADABLE: 'fresh-page-document-unreadable',
  REFRESH_FAILED: 'fresh-page-refresh-failed',
  RESOURCE_VIEW_NOT_PROVEN: 'fresh-page-resource-view-not-proven',
  NOT_A_NEW_DOCUMENT: 'fresh-page-not-a-new-document',
  SIDEBAR_MISSING: 'fresh-page-sidebar-missing',
  WORLD_MISMATCH: 'fresh-page-world-mismatch',
  VILLAGE_MISMATCH: 'fresh-page-village-mismatch',
  AUTH_REQUIRED: 'AUTH_REQUIRED',
  UNIDENTIFIED_DIALOG: 'fresh-page-unidentified-dialog',
} as const;

const CONTEXT = 'AD fresh page';
const RESOURCE_VIEW_PATH = '/dorf1.php';
const RELOAD_TIMEOUT_MS = 60_000;
const NEW_DOCUMENT = { timeoutMs: 18_000, pauseMs: [150, 300] } as const;
const ADDRESS_TIMEOUT_MS = 2_000;

export function createPageRefresh(deps: PageRefreshDeps): PageRefresh {
  const { session, navigation, lostPage, pageSafety } = deps;

  return {
    asksForLogin,
    openResourceViewThroughHeader,
    // Reloading any other page could do something in the game a second time.
    refresh: (page) => (isPlainVillageView(page.url()) ? reload(page) : goToResourceView(page)),
  };

  async function reload(page: GamePage): Promise<Refreshed> {
    log.info('Refreshing current Travian page before scan.');
    await restHand(800, 2_500);
    // Checked after the pause, because a dialog may open while the hand rests.
    if (await isCovered(page, 'AD fresh-page reload')) return leaveCoveredPageUnrefreshed();
    await whenHandRested();
    try {
      // Resolves once the DOM is parsed. Unlike the header path, this one does not compare
      // documents or look for a login form afterwards.
      await page.reload({ waitUntil: 'domcontentloaded', timeout: RELOAD_TIMEOUT_MS });
      return { success: true, via: 'reload' };
    } catch (error) {
      log.warn(`Page refresh failed: ${safeErrorMessage(error)}`);
      return { success: false, reason: FRESH_PAGE_FAILURE.REFRESH_FAILED };
    }
  }

  async function goToResourceView(page: GamePage): Promise<Refreshed> {
    log.info('Opening Resource View from the header before scan.');
    // Null from the header path means arrival, so ?? turns it into a success. The same function
    // serves as first attempt and as retry.
    const open = async (): Promise<Refreshed> =>
      (await openResourceViewThroughHeader(page, 'pre-scan')) ?? { success: true, via: 'resource-view' };
    const { result: first, isHeard } = await pressAndListen(page, RESOURCE_VIEW_PATH, open);
    if (first.success) return first;
    // Undefined for a covered page or a login form, so neither of them is taken for a lost page
    // and retried.
    const { cause } = first;
    // Recovery is for a control that could not be found, or for a click that brought no new
    // document and was not heard either. When the press was heard but no document came, the first
    // failure stands, and the click is not repeated.
    const isLost = cause === 'control-not-resolved' || (cause === 'no-new-document' && !isHeard);
    if (!isLost) return first;
    const { authState, result } = await lostPage.recoverLostPage(page, {
      reason: cause,
      checkAuth: () => navigation.detectSessionLoss(page),
      retry: open,
      succeeded: ({ success }) => success,
    });
    // A session problem found during recovery outranks the result of the retry; with neither at
    // hand, the first failure is returned.
    return authState ? { success: false, reason: authState.reason } : (result ?? first);
  }

  async function openResourceViewThroughHeader(page: GamePage, stage: Stage): Promise<FreshPageFailure | null> {
    const unproven = (cause: Cause): FreshPageFailure => {
      log.warn(`Resource View navigation not proven (${stage}: ${cause}).`);
      return { success: false, reason: FRESH_PAGE_FAILURE.RESOURCE_VIEW_NOT_PROVEN, stage, cause };
    };
    // Has to be read before the click: its timeOrigin is the mark that the next document must
    // exceed.
    const left = await readPageIdentity(page);
    if (!left) return unproven('document-unreadable');
    await restHand(800, 2_500);
    const control = await navigation.resolveVillageViewControl(page, 'resource');
    if (!control) return unproven('control-not-resolved');
    // Comes after the rest and the search for the control, as close to the click as possible, so
    // that a dialog opened meanwhile still prevents it.
    if (await isCovered(page, 'AD fresh-page header click')) return leaveCoveredPageUnrefreshed();
    const click = await navigation.clickVillageViewControl(page, control, { view: 'resource' });
    if (!click.ok) return unproven('click-failed');

    // The document that is being left has a sidebar too: nothing counts before the new one is seen.
    const isNew = (identity: DocumentIdentity | null) => identity !== null && identity.timeOrigin > left.timeOrigin;
    // The polled value is tested once more, so a poll that ran out of time is not taken for an
    // arrival.
    if (!isNew(await pollUntil(() => readPageIdentity(page), isNew, NEW_DOCUMENT))) return unproven('no-new-document');
    // On a busy computer a new document answers before the browser names its address.
    await waitForUrlFragment(page, RESOURCE_VIEW_PATH, ADDRESS_TIMEOUT_MS);
    await waitForDocument(page);
    // Asked before the path is compared, so that a login form is reported as such and not as a
    // wrong view.
    if (await asksForLogin(page)) return { success: false, reason: FRESH_PAGE_FAILURE.AUTH_REQUIRED };
    // Only the path counts, so "/dorf1.php?x=1" is accepted too.
    return new URL(page.url()).pathname === RESOURCE_VIEW_PATH ? null : unproven('not-resource-view');
  }

  async function asksForLogin(page: GamePage): Promise<boolean> {
    // Any other reason that the session gives is answered with false here.
    return (await session.detectAuthRequired(page))?.reason === 'AUTH_REQUIRED';
  }

  async function isCovered(page: GamePage, site: string): Promise<boolean> {
    // The overlay is looked for only when the first check has not refused already; either one is
    // enough to stop.
    return (await pageSafety.refuseIfPageCovered(page, site)) || pageSafety.isUnidentifiedOverlayShown(page);
  }

  // The failure carries no cause, which makes goToResourceView return it at once instead of
  // starting a recovery.
  function leaveCoveredPageUnrefreshed(): FreshPageFailure {
    pageSafety.reportUnidentifiedDialogUntouched(CONTEXT);
    log.warn('Page covered by an unidentified game dialog — not refreshed, attacks may be missed.');
    deps.onUnidentifiedOverlay({ context: CONTEXT });
    return { success: false, reason: FRESH_PAGE_FAILURE.UNIDENTIFIED_DIALOG };
  }
}
