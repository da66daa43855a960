/*
 * Visits one village: it switches there, compares the movements box with the expected count, and
 * opens the rally point list only if that can tell more. The steps answer a text when something
 * stops them and null otherwise, while their results gather in one shared visit object. Rows are
 * registered page by page during the reading; re-checks and attacks without an arrival are settled
 * only afterwards. A failed visit is tried once more if another village turns out to be open.
 */
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { buildAttackKey } from '../attacks/attackKey.ts';
import { log, snapshotLog } from '../log.ts';
import type { SidebarVillageCandidate, VillageScanSnapshot } from '../page/villageReaders.ts';
import { type IncomingPagesRead, readRallyPointIncomingPages } from './incomingPages.ts';
import { isConclusive, type Rechecks } from './rechecks.ts';
import type { Registration } from './registration.ts';
import type { ScanDeps } from './scanTypes.ts';
import type { UndatedAttacks } from './undatedAttacks.ts';

export type VillageVisit = {
  /** How many attacks are on their way; null unless all that had to be read was read and stored. */
  settledCount: number | null;
  /** Whether its attacks could not be looked at. */
  hasFailed: boolean;
  snapshot: VillageScanSnapshot | null;
  unparsedCountIncrease: boolean;
  /** Why the scan has to end here. */
  stoppedEarly: string | null;
};

export type VisitSurroundings = Pick<ScanDeps, 'pages' | 'shouldStopScan'> & {
  page: GamePage;
  registration: Registration;
  rechecks: Rechecks;
  undated: UndatedAttacks;
};

/** What the scan before counted, and how many of those attacks have landed since. */
export type PreviousCount = { count: number; goneSince: number };

export function nameOf({ villageName, villageId }: SidebarVillageCandidate): string {
  return villageName ?? villageId;
}

/** Counts a village's attacks on its resource view, and reads them at the rally point when there can be news. */
export async function visitVillage(
  { page, pages, shouldStopScan, registration, rechecks, undated }: VisitSurroundings,
  village: SidebarVillageCandidate,
  previous: PreviousCount,
): Promise<VillageVisit> {
  const { villageId } = village;
  const name = nameOf(village);
  // Attacks known to have landed are taken off first. With 5 before and 2 gone, 3 are expected, so
  // a box count of 4 is news although it is below 5.
  const expected = Math.max(0, previous.count - previous.goneSince);
  const visit: VillageVisit = {
    settledCount: null,
    hasFailed: false,
    snapshot: null,
    unparsedCountIncrease: false,
    stoppedEarly: null,
  };
  // Emptied as soon as the re-checks are settled, so a second try does not settle them again.
  let openRechecks = rechecks.due.filter(({ targetVillageDid }) => targetVillageDid === villageId);

  let failure = await tryToRead();
  // On his phone the owner may have opened another village meanwhile.
  if (failure && !shouldStopScan() && (await pages.isOtherVillageOpen(page, villageId))) {
    log.info(`Village: ${name}: ${failure} Another village is open; opening this one again.`);
    // At most one retry; its outcome replaces the first failure.
    failure = await tryToRead();
  }
  visit.hasFailed = failure !== null;
  if (failure) log.warn(`Village: ${name}: ${failure}`);
  // Only a failed visit still has re-checks open here, and each of them is charged one attempt.
  for (const recheck of openRechecks) rechecks.countFailedAttempt(recheck, name);
  return visit;

  function tryToRead(): Promise<string | null> {
    // A throw from any step becomes an ordinary failure text, so it too can lead to the retry
    // above.
    return readVillage().catch((error) => `unexpected error (${safeErrorMessage(error)}).`);
  }

  /** Like the steps below, answers what stopped it, or null. */
  async function readVillage(): Promise<string | null> {
    const notReached = await openResourceView();
    if (notReached) return notReached;
    const box = await pages.scrapeVillageMovementAttackCount(page);
    if (!box.success) {
      // Without a box count nothing can be ruled out, so the list is read anyway. The visit then
      // ends without a settled count.
      log.warn(
        `Village: ${name}: sidebar reported an attack but its movements box count could not be read (${box.reason}); triggering a conservative Rally Point detail scrape.`,
      );
    } else if (box.count === 0 && openRechecks.length > 0) {
      // An empty box answers the due re-checks by itself, so the rally point is not opened.
      settleRechecksOfQuietBox();
      visit.settledCount = 0;
      return null;
    } else {
      logCount(box.count);
      // Provisional: it is taken back once the list has been read, and stands if the list cannot
      // be reached.
      visit.unparsedCountIncrease = box.count > expected;
      if (!canListTellMore(box.count)) {
        log.info(
          `Village: ${name}: count unchanged/decreased (${expected} -> ${box.count}); skipping Rally Point detail scrape.`,
        );
        visit.settledCount = box.count;
        return null;
      }
    }
    // Taken while the resource view is still open. A failed snapshot does not stop the visit.
    const stock = await pages.scrapeVillageSnapshot(page, village);
    if (stock.success) visit.snapshot = stock.snapshot;
    return (await openList()) ?? readList(box.success ? box.count : null);
  }

  async function openResourceView(): Promise<string | null> {
    // Asked after the switch and again after the navigation, since either may end at a login page.
    // Both times it comes before the check of the active village, so the reported cause is the
    // login.
    const asksForLogin = async () => (await pages.detectAuthRequired(page))?.reason === 'AUTH_REQUIRED';
    const switched = await pages.switchVillage(page, villageId);
    if (!switched.success) return `could not switch (${switched.reason}).`;
    if (await asksForLogin()) return 'authentication required after switching.';
    const view = await pages
      .navigateToVillageView(page, 'resource', { expectedVillageId: villageId })
      .catch((error) => ({ ok: false, code: safeErrorMessage(error) }) as const);
    if (!view.ok) return `could not open Resource View (${view.code || 'navigation failed'}).`;
    if (await asksForLogin()) return 'authentication required after opening Resource View.';
    // Last step before anything is counted; a box read in another village would be booked under
    // this one.
    if (await pages.verifyActiveVillageIsExpected(page, villageId)) return null;
    return 'active village does not match the flagged village; movements not read.';
  }

  function settleRechecksOfQuietBox(): void {
    for (const recheck of openRechecks) {
      // If the sidebar still marks the village as attacked, an empty box is no proof of a
      // cancellation.
      if (village.attackPresent) rechecks.markFixed(recheck, name, 'sidebar and movements box disagree; kept');
      else rechecks.dropAsCancelled(recheck, name);
    }
    openRechecks = [];
  }

  function logCount(count: number): void {
    const gone = previous.goneSince > 0 ? ` | Known attacks gone since last scan: ${previous.goneSince}` : '';
    snapshotLog.info(`Village: ${name} | Movements box count: ${count} | Previous: ${previous.count}${gone}`);
  }

  // A higher count means a new attack, and a due re-check needs the list itself. With neither, a
  // count of 0 leaves nothing to look up.
  function canListTellMore(count: number): boolean {
    // An attack without an arrival may have landed and made room in the count for a new one.
    return count > expected || openRechecks.length > 0 || (count > 0 && undated.isAnyOn(villageId));
  }

  async function openList(): Promise<string | null> {
    const opening = await pages
      .openIncomingAttacksOverview(page, villageId)
      .catch((error) => ({ success: false, reason: safeErrorMessage(error), context: null }) as const);
    if (!opening.success) {
      const why = `${opening.reason || 'navigation failed'}${opening.context ? `: ${opening.context}` : ''}`;
      return `could not open Rally Point incoming attacks (${why}).`;
    }
    // Checked again, because opening the rally point is another navigation and the rows will be
    // booked under this village.
    if (!(await pages.verifyActiveVillageIsExpected(page, villageId))) {
      return 'active village no longer matches after navigating to Rally Point; skipping.';
    }
    if (await pages.hasRallyPointIncomingTables(page)) return null;
    return 'Rally Point incoming-attack context not confirmed; skipping parse.';
  }

  async function readList(movementCount: number | null): Promise<string | null> {
    const storedPages: boolean[] = [];
    const read = await readRallyPointIncomingPages(pages.createListPager(page, village), {
      movementCount,
      shouldStop: shouldStopScan,
      // Attacks are registered and alerted while later pages are still being turned. The results
      // are kept, because one failed write rules out a settled count.
      onPageParsed: (attacks) => storedPages.push(registration.registerPage(attacks)),
    });
    if (!read.success) return `${read.reason} (account-wide snapshot reported an incoming-attack count increase).`;
    // The first page at least was read, so the increase no longer counts as unparsed, even if the
    // rest is incomplete.
    visit.unparsedCountIncrease = false;
    logReading(name, read);

    const list = { ...read, movementCount };
    // Waits for the whole reading, since an attack missing from one page may stand on a later one.
    for (const recheck of openRechecks) rechecks.resolveFromList(recheck, name, list);
    openRechecks = [];
    // Absence proves something only in a conclusive list. Rows from both walks count as listed, so
    // an attack met in either is not forgotten here.
    if (isConclusive(list)) {
      const listed = new Set(read.seenAttacks.map(buildAttackKey));
      undated.forget(({ targetVillageDid, attackKey }) => targetVillageDid === villageId && !listed.has(attackKey));
    }
    // Other reasons for an incomplete list do not end the scan.
    if (read.incompleteReason === 'stopped') visit.stoppedEarly = read.incompleteDetail ?? 'stopped';
    // In any other case the count stays null. With 5 in the box and 4 rows listed, 4 is settled,
    // so a box still showing 5 next time counts as news.
    if (read.complete && storedPages.every(Boolean) && movementCount !== null) {
      // An attack that left after it was counted must not make room in the count for a new one.
      visit.settledCount = Math.min(movementCount, read.attacks.length);
    }
    return null;
  }
}

function logReading(name: string, read: IncomingPagesRead): void {
  const { attacks, summaryCount, pagesRead, pagesTotal, incompleteReason, incompleteDetail } = read;
  const parsed = attacks.length;
  const again = read.walks > 1 ? ` (second walk after the total changed; ${read.pagesReadTotal} pages in all)` : '';
  log.info(`Village: ${name} | Rally Point incoming attacks parsed: ${parsed}`);
  log.info(
    `Village: ${name} | Rally Point pages read: ${pagesRead}/${pagesTotal ?? '?'}, parsed ${parsed} of ${summaryCount ?? '?'}${again}`,
  );
  if (incompleteReason) {
    const why = incompleteDetail ? `${incompleteReason}: ${incompleteDetail}` : incompleteReason;
    log.warn(
      `Village: ${name}: Rally Point list read incompletely (${why}); parsed attacks are still registered and alerted, the scan is incomplete and the previous count is kept.`,
    );
  }
  // Can also happen on a complete read, because a single page that agrees with the movements box
  // is accepted despite a higher heading.
  if (summaryCount !== null && summaryCount !== parsed) {
    log.warn(`Count mismatch | Village: ${name} | Summary: ${summaryCount} | Rally Point parsed: ${parsed}`);
  }
}
