/*
 * Runs one scan of the account up to the point where its villages are known, then hands them to
 * scanVillages. On the way it checks the login, returns from the lobby to the game world if need
 * be, obtains a page fresh enough to judge by and reads the sidebar. A step that fails ends in
 * failBeforeVillages, whose result carries the previous counts over, so an interrupted scan does
 * not look like one that found the attacks gone.
 */
import { PAGE_STATES } from '../../../game/pageState.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { readOr } from '../../../utils/readOr.ts';
import { log } from '../log.ts';
import { createRechecks } from './rechecks.ts';
import type { AttackScanResult, ScanDeps, ScanRequest } from './scanTypes.ts';
import { scanVillages } from './villagesScan.ts';

/** Finds out which attacks are coming now. For whoever holds the page. */
export type RunAttackDetectionCycle = (page: GamePage, request: ScanRequest) => Promise<AttackScanResult>;

export function createAccountScan(deps: ScanDeps): RunAttackDetectionCycle {
  const { pages, registry } = deps;

  return (page, request) => scan(page, request, { isRepeat: false });

  async function scan(
    page: GamePage,
    request: ScanRequest,
    { isRepeat }: { isRepeat: boolean },
  ): Promise<AttackScanResult> {
    log.info('Starting account scan.');
    if ((await pages.detectAuthRequired(page))?.reason === 'AUTH_REQUIRED') {
      log.info('Scan incomplete: authentication required.');
      return failBeforeVillages('AUTH_REQUIRED', request);
    }
    // Captured ahead of the lobby check and a possible return to the game world, so it describes
    // the page as the scan found it.
    const before = await pages.captureDocumentBeforeScan(page);
    if ((await pages.classifyPage(page)).state === PAGE_STATES.LOBBY_AUTHENTICATED) {
      // isRepeat allows a single return: a second lobby page ends in session-lost instead of
      // endless recursion.
      const isBack = !isRepeat && (await pages.ensureAuthenticatedGameWorld(page)).success;
      return isBack ? scan(page, request, { isRepeat: true }) : failBeforeVillages('session-lost', request);
    }

    const { passiveScan } = request;
    // The first block found wins: the one in the request, then a session just recovered, then the
    // registry, which is not consulted on a repeat.
    const fresh = await pages.obtainFreshAttackScanPage(page, before, {
      blockedReason: passiveScan.blockedReason ?? (isRepeat ? 'session-recovery' : findRegistryBlock()),
      lastScannedDocument: passiveScan.lastScannedDocument,
    });
    if (!fresh.success) {
      log.warn(`Scan incomplete: ${fresh.reason}; previous attack state retained.`);
      return failBeforeVillages(fresh.reason, request);
    }
    // Recorded before the sidebar is read, so a document whose sidebar then fails is reported as
    // scanned as well.
    passiveScan.rememberScannedDocument(fresh.document, { passive: fresh.via === 'passive' });

    const sidebar = await pages.scrapeSidebarVillageCandidates(page);
    if (sidebar.success) return scanVillages(deps, page, sidebar.villages, request);
    log.warn(`Scan incomplete: sidebar DOM scan failed (${sidebar.reason}).`);
    return failBeforeVillages(`sidebar DOM scan failed: ${sidebar.reason}`, request);
  }

  /** Only an account that is known to be left alone is judged by a page that somebody else has loaded. */
  function findRegistryBlock(): string | null {
    return readOr(() => {
      // Corruption is tested first, so that a damaged file without entries does not pass for a
      // quiet account.
      if (registry.readRegistryFile().wasCorrupt) return 'registry-corrupt';
      return registry.getActiveAttacksFromRegistry().length > 0 ? 'active-attacks' : null;
    }, 'registry-unreadable');
  }

  function failBeforeVillages(reason: string, request: ScanRequest): AttackScanResult {
    // Rechecks that are due count a failed attempt even though no village was reached. An
    // unreadable registry is replaced by an empty one here, so it does not keep the failure from
    // being reported.
    const rechecks = createRechecks(deps, readOr(registry.loadAndCleanRegistry, {}), Date.now());
    for (const recheck of rechecks.due) rechecks.countFailedAttempt(recheck, String(recheck.targetVillageDid));
    return {
      success: false,
      complete: false,
      reason,
      attackedVillageCount: 0,
      activeSummaryCount: 0,
      newAttackCount: 0,
      attacks: [],
      reportedVillages: [],
      accountAttackCounts: request.previousAccountAttackCounts,
      knownAttackCounts: request.previousKnownAttackCounts,
      villageSnapshots: [],
      stoppedEarly: null,
      visitHistory: request.visitHistory,
      unparsedCountIncrease: false,
    };
  }
}
