/*
 * Provides a scan with a document that is recent enough to trust its sidebar. It first looks for a
 * reason against reading the loaded document again; if there is one, it logs it and refreshes the
 * page. A refreshed page must ask for no login, show the sidebar, be newer than `before`, lie in
 * the selected world and name an active village. A check that fails ends in a failure with its own
 * reason. The caller has to read `before` ahead of the call, since newness is measured against it.
 */
import type { Config } from '../../../config/config.ts';
import { hostOf } from '../../../game/addresses.ts';
import { waitForElement } from '../../../game/elements.ts';
import type { DocumentIdentity } from '../../../game/frame.page.ts';
import { FRAME } from '../../../game/frame.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { restHand } from '../../../utils/pace.ts';
import { failure } from '../../../utils/results.ts';
import type { LostPageRecovery } from '../../pageSafety/lostPage.ts';
import { log } from '../log.ts';
import { createPageRefresh, FRESH_PAGE_FAILURE, type FreshPageFailure, type PageRefreshDeps } from './pageRefresh.ts';
import { findDocumentFault, type PassiveScanAttempt, type ScannedDocument } from './passiveScan.ts';
import { readPageIdentity } from './villageReaders.ts';

/** The sidebar's attack flags are as old as the document: this brings one that is proven to be current. */
export type ObtainFreshAttackScanPage = (
  page: GamePage,
  before: DocumentIdentity | null,
  passive: PassiveScanAttempt,
) => Promise<FreshScanPage | FreshPageFailure>;

/** `via` is "passive" when nothing had to be loaded. */
type FreshScanPage = { success: true; via: string; document: ScannedDocument };

export type FreshPageDeps = PageRefreshDeps & {
  config: Pick<Config, 'attackDetection'>;
  lostPage: Pick<LostPageRecovery, 'noteGamePageWorking'>;
  getSelectedGameWorldUrl(): string | null;
};

/**
 * For one wait; when the sidebar is missing and Resource View is opened, a second wait follows.
 */
const SIDEBAR_TIMEOUT_MS = 10_000;

export function createFreshPage(deps: FreshPageDeps): ObtainFreshAttackScanPage {
  const { config, session, lostPage, getSelectedGameWorldUrl } = deps;
  const { refresh, openResourceViewThroughHeader, asksForLogin } = createPageRefresh(deps);

  return async function obtainFreshAttackScanPage(page, before, passive) {
    // Without it a refreshed document could not be proven new.
    if (!before) return failure(FRESH_PAGE_FAILURE.DOCUMENT_UNREADABLE);
    const reusable = await findReusableDocument(page, before, passive);
    // A string is the reason against reuse, an object the document to scan.
    if (typeof reusable === 'string') {
      log.info(`Passive scan not used (${reusable}); refreshing the page instead.`);
      return loadFreshPage(page, before);
    }
    const ageSeconds = Math.round((Date.now() - reusable.timeOrigin) / 1_000);
    log.info(`Passive scan: reusing page loaded ${ageSeconds}s ago (${new URL(page.url()).pathname}); no navigation.`);
    return { success: true, via: 'passive', document: reusable };
  };

  /** The loaded document, or why it won't do. */
  async function findReusableDocument(
    page: GamePage,
    before: DocumentIdentity,
    { blockedReason, lastScannedDocument }: PassiveScanAttempt,
  ): Promise<ScannedDocument | string> {
    // The block and the setting come first, since they can rule out reuse without touching the
    // page.
    if (blockedReason) return blockedReason;
    const maxAgeMs = config.attackDetection.passiveScanMaxDocumentAgeMinutes * 60_000;
    // Written as a negation so that NaN turns passive scans off too, as 0 and negative ages do.
    if (!(maxAgeMs > 0)) return 'passive-disabled';
    // Read anew, because the page may have changed since `before`.
    const current = await readPageIdentity(page);
    if (!current) return 'document-unreadable';
    const fault = findDocumentFault({ before, current, lastScannedDocument, maxAgeMs, now: Date.now() });
    if (fault) return fault;
    const { timeOrigin, activeVillageId } = current;
    if (!activeVillageId) return 'no-active-village';
    if (await session.detectAuthRequired(page)) return 'auth-required';
    return isInSelectedWorld(page) ? { timeOrigin, activeVillageId } : 'world-mismatch';
  }

  async function loadFreshPage(page: GamePage, before: DocumentIdentity): Promise<FreshScanPage | FreshPageFailure> {
    const refreshed = await refresh(page);
    if (!refreshed.success) return refreshed;
    // Asked ahead of the sidebar, so that a lost login is reported as such and not as a missing
    // sidebar after a long wait.
    if (await asksForLogin(page)) return failure(FRESH_PAGE_FAILURE.AUTH_REQUIRED);
    const hadSidebar = await waitForSidebar(page);
    if (!hadSidebar) {
      log.info('Fresh page has no village sidebar; opening Resource View from the header.');
      // Answers with a failure, or with nothing once the view is open.
      const unopened = await openResourceViewThroughHeader(page, 'sidebar-recovery');
      if (unopened) return unopened;
      if (!(await waitForSidebar(page))) return failure(FRESH_PAGE_FAILURE.SIDEBAR_MISSING);
    }

    const current = await readPageIdentity(page);
    // Read only now, as opening Resource View may have replaced the document again. An equal time
    // means that the old document is still there, with flags as old as before.
    if (!current || current.timeOrigin <= before.timeOrigin) return failure(FRESH_PAGE_FAILURE.NOT_A_NEW_DOCUMENT);
    if (!isInSelectedWorld(page)) return failure(FRESH_PAGE_FAILURE.WORLD_MISMATCH);
    const { timeOrigin, activeVillageId } = current;
    // Any village will do: the owner may have opened another one meanwhile, on his phone.
    if (!activeVillageId) return failure(FRESH_PAGE_FAILURE.VILLAGE_MISMATCH);
    await restHand(300, 900);
    log.info('Fresh page confirmed; reading sidebar.');
    // Reported only after the last check, so a page that fails one does not count as working.
    lostPage.noteGamePageWorking();
    // A reload that needed the header as well gives "reload+resource-view".
    const via = hadSidebar ? refreshed.via : `${refreshed.via}+resource-view`;
    return { success: true, via, document: { timeOrigin, activeVillageId } };
  }

  function isInSelectedWorld(page: GamePage): boolean {
    const worldHost = hostOf(getSelectedGameWorldUrl() ?? '');
    return Boolean(worldHost) && hostOf(page.url()) === worldHost;
  }
}

function waitForSidebar(page: GamePage): Promise<boolean> {
  return waitForElement(page, FRAME.village, SIDEBAR_TIMEOUT_MS);
}
