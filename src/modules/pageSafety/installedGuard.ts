import { setPageLockAdmissionCheck } from '../../core/pageLock.ts';
import { createLogger } from '../../logging/logger.ts';
import { installPageInputGate } from '../../utils/pageInputGate.ts';
import type { CheckedPage } from './pageCheck.ts';
import type { PageCoverGuard } from './pageCoverGuard.ts';
import { isBlockingPhase, type PageCoverPhase } from './pageCoverPhase.ts';

const log = createLogger('PAGE COVER', '🧱');

/** There is one game page, and so one guard of it. */
let installed: PageCoverGuard | null = null;

/** From now on human input and the page lock ask this guard first. */
export function installPageCoverGuard(guard: PageCoverGuard | null): void {
  installed = guard;
  setPageLockAdmissionCheck(guard?.refuseWaiter ?? null);
  installPageInputGate(
    guard && {
      isBlocked({ identifiedDialogClose }) {
        const phase = getPageCoverPhase();
        return phase === 'covered' || (phase === 'suspected' && !identifiedDialogClose);
      },
      checkPage: guard.isPageFree,
    },
  );
}

export function getInstalledPageCoverGuard(): PageCoverGuard | null {
  return installed;
}

/** A guard that fails to answer counts as covered. */
export function getPageCoverPhase(): PageCoverPhase {
  try {
    return installed?.getPhase() ?? 'clear';
  } catch {
    return 'covered';
  }
}

export function isPageCoverBlocking(): boolean {
  return isBlockingPhase(getPageCoverPhase());
}

/** Whether a step that would touch the page must be left out now; says so in the log. */
export function refusePageCovered(site: string): boolean {
  if (!isPageCoverBlocking()) return false;
  log.info(`${site} refused: the game page is covered; nothing was done.`);
  return true;
}

/** The same after a look at the page, before a step that no press check protects: a cover may have just come. */
export async function refuseIfPageCovered(page: CheckedPage, site: string): Promise<boolean> {
  await isPageFree(page, site);
  return refusePageCovered(site);
}

export async function reportPageCoverSuspect(
  code: string,
  details?: { context?: string },
): Promise<PageCoverPhase | null> {
  try {
    return installed?.reportSuspect(code, details) ?? null;
  } catch {
    return null;
  }
}

/** Looks at the page, for whoever holds it, before a step that no press check protects. */
export async function isPageFree(page: CheckedPage, context: string): Promise<boolean> {
  return installed ? installed.isPageFree(page, context) : true;
}

/** Whether a worker starts no cycle now; attack detection works on while the others wait for its scan. */
export function shouldWorkerPauseForPageCover({ runsDuringResume = false } = {}): boolean {
  const phase = getPageCoverPhase();
  return phase === 'resuming' ? !runsDuringResume : isBlockingPhase(phase);
}
