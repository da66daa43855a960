/*
 * Reads a rally point list page by page and answers its rows together with how far the reading
 * got. A walk collects rows until it has as many as the first page states, no next page is left,
 * or something stops it. If the total changed, or a row fell due on the way, the list is walked
 * once more from page 1. Both walks share the page turner with its time budget, the map of attacks
 * already met and the count of pages read. Apart from a failed first page, pager results that
 * report a failure still yield the rows read so far, marked as incomplete.
 */
import { estimateArrivalAt, type IncomingAttack } from '../../../game/attackRecord.ts';
import { buildAttackKey } from '../attacks/attackKey.ts';
import type { ListPager } from '../page/listPager.ts';
import { createPageTurner, type Incomplete, type IncompleteReason, incomplete, type ListPage } from './pageTurner.ts';

export type IncomingPagesRead = {
  success: true;
  /** The rows of the last walk through the list. */
  attacks: IncomingAttack[];
  /** Every attack met in any walk, once. */
  seenAttacks: IncomingAttack[];
  /**
   * The total stated on the first page of the last walk, or null if none could be read.
   */
  summaryCount: number | null;
  pagesRead: number;
  pagesReadTotal: number;
  /** An estimate. */
  pagesTotal: number | null;
  walks: 1 | 2;
  /**
   * True exactly when `incompleteReason` is null.
   */
  complete: boolean;
  incompleteReason: IncompleteReason | null;
  incompleteDetail: string | null;
};

export type IncomingPagesOptions = {
  /**
   * Asked before each press; a text ends the reading and becomes the detail of `stopped`.
   */
  shouldStop(): string | null;
  /** Gets each page's attacks that were not met before, while the rest is still unread. */
  onPageParsed(attacks: IncomingAttack[]): void;
  /** What the village's movements box states. */
  movementCount: number | null;
};

type Walk = Pick<IncomingPagesRead, 'attacks' | 'summaryCount' | 'pagesRead' | 'pagesTotal'> & {
  failure: Incomplete | null;
};

const RALLY_POINT_MAX_PAGES = 10;

/** Reads the list page by page. Landings and new attacks move rows across pages, so a list that changed is walked again. */
export async function readRallyPointIncomingPages(
  pager: ListPager,
  { shouldStop, onPageParsed, movementCount }: IncomingPagesOptions,
): Promise<IncomingPagesRead | { success: false; reason: string }> {
  // Created once, before the first read, so that a second walk gets only what the first left of
  // the time budget.
  const turner = createPageTurner(pager, shouldStop);
  const seen = new Map<string, IncomingAttack>();
  let pagesReadTotal = 0;

  const firstPage = await pager.scrapePage();
  if (!firstPage.success) return firstPage;
  const first = await walkFrom(firstPage);
  // Only a changed list is worth a second walk. For other failures, such as a stop or a failed
  // click, the first walk is the answer.
  const change = describeChange(first.failure);
  if (change === null) return answer(first, 1);

  const firstPageAgain = await turner.toFirstPage();
  // The rows of the first walk are kept, but the reason now says why page 1 was not reached.
  if (!firstPageAgain.success) return answer({ ...first, failure: firstPageAgain }, 1);
  const second = await walkFrom(firstPageAgain);
  // There is no third walk. A row that lands during the second one leaves it incomplete under its
  // own reason.
  if (second.failure?.reason !== 'total-changed') return answer(second, 2);
  const failure = incomplete('total-changed-twice', `total-changed twice: ${change}, then ${second.failure.detail}`);
  return answer({ ...second, failure }, 2);

  async function walkFrom(start: ListPage): Promise<Walk> {
    const { summaryCount } = start;
    const attacks: IncomingAttack[] = [];
    let pagesRead = 0;
    take(start);
    let paginator = await pager.readRallyPointPaginator();
    // Remembered now, because `paginator` is replaced on each turn and ends on the last page read.
    const hasMorePages = paginator.nextEnabled;
    const failure = (await readOtherPages()) ?? findLandedRows(attacks, pagesRead);
    return {
      attacks,
      summaryCount,
      pagesRead,
      failure,
      pagesTotal: hasMorePages ? estimatePages(start, pagesRead) : 1,
    };

    async function readOtherPages(): Promise<Incomplete | null> {
      // Counts distinct rows, not pages. Without a total the limit is Infinity, and only a
      // disabled next control ends the list normally.
      while (attacks.length < (summaryCount ?? Infinity)) {
        if (!paginator.nextEnabled) {
          // The heading may count other movements than attacks as well.
          const isWhole = summaryCount === null || (pagesRead === 1 && attacks.length === movementCount);
          return isWhole ? null : incomplete('short-read-next-disabled');
        }
        if (pagesRead >= RALLY_POINT_MAX_PAGES) return incomplete('page-cap', `${RALLY_POINT_MAX_PAGES} pages`);
        const next = await turner.toNextPage(paginator.currentPage);
        if (!next.success) return next;
        // Taken before the totals are compared, so the rows of a page that reveals a change are
        // still handed over.
        take(next);
        if (summaryCount !== null && next.summaryCount !== summaryCount) {
          return incomplete('total-changed', `${summaryCount} -> ${next.summaryCount}`);
        }
        paginator = await pager.readRallyPointPaginator();
      }
      return null;
    }

    function take(page: ListPage): void {
      // Built before the page's rows are added, so it removes rows that slid over from an earlier
      // page, but not two rows with equal keys on the same page.
      const earlier = new Set(attacks.map(buildAttackKey));
      attacks.push(...page.attacks.filter((attack) => !earlier.has(buildAttackKey(attack))));
      pagesRead += 1;
      handOver(page);
    }
  }

  function handOver({ attacks }: ListPage): void {
    // A Map keeps insertion order, so whatever lies behind the old size is new. If 19 attacks were
    // known and 22 are now, the last 3 are passed on; with none new, an empty list is.
    const seenBefore = seen.size;
    for (const attack of attacks) if (!seen.has(buildAttackKey(attack))) seen.set(buildAttackKey(attack), attack);
    pagesReadTotal += 1;
    onPageParsed([...seen.values()].slice(seenBefore));
  }

  function answer({ failure, ...walk }: Walk, walks: 1 | 2): IncomingPagesRead {
    return {
      success: true,
      ...walk,
      seenAttacks: [...seen.values()],
      pagesReadTotal,
      walks,
      complete: failure === null,
      incompleteReason: failure?.reason ?? null,
      incompleteDetail: failure?.detail ?? null,
    };
  }
}

/** A landing and a new attack between two pages leave the total as it was, and may hide a row. */
function findLandedRows(attacks: IncomingAttack[], pagesRead: number): Incomplete | null {
  // A row without a known arrival counts as not landed. One page is a single reading, in which no
  // row can have moved, so only walks of two or more pages are judged.
  const landed = attacks.filter((attack) => (estimateArrivalAt(attack) ?? Infinity) <= Date.now()).length;
  if (pagesRead < 2 || landed === 0) return null;
  return incomplete('row-landed-during-walk', `${landed} row(s) due during the ${pagesRead}-page walk`);
}

/**
 * Answers null when a second walk would not help; otherwise the text serves as the first half of
 * the `total-changed-twice` detail.
 */
function describeChange(failure: Incomplete | null): string | null {
  if (failure?.reason === 'total-changed') return failure.detail;
  return failure?.reason === 'row-landed-during-walk' ? `${failure.reason} (${failure.detail})` : null;
}

function estimatePages({ summaryCount, attacks }: ListPage, pagesRead: number): number | null {
  if (summaryCount === null || attacks.length === 0) return null;
  // Takes the first page's row count as the page size: 25 attacks at 10 a page give 3. The pages
  // really read are the lower bound.
  return Math.max(pagesRead, Math.ceil(summaryCount / attacks.length));
}
