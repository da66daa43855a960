/*
 * Runs the incoming-list reader against an in-memory pager and checks how each walk ends, how many
 * rows it yields and which rows it hands over. Pages hold ten rows, and single pager methods are
 * overridden to force one particular ending. The last cases change the list from inside a page
 * turn, because that is the moment when rows move across pages and a second walk becomes
 * necessary.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { IncomingAttack } from '../../../game/attackRecord.ts';
import { attackWith } from '../attacks/attack.fixture.ts';
import type { ListPager } from '../page/listPager.ts';
import { type IncomingPagesOptions, readRallyPointIncomingPages } from './incomingPages.ts';
import { createListOf } from './list.fixture.ts';

const rowsOf = (count: number) => Array.from({ length: count }, (_, id) => attackWith({ movementId: String(id) }));
/**
 * Overrides only the scrape, so the stated total can differ from the rows shown while the
 * paginator still follows the real list.
 */
const pageOf = (count: number, summaryCount: number | null): Partial<ListPager> => ({
  scrapePage: async () => ({ success: true, attacks: rowsOf(count), summaryCount }),
});

async function read(pager: ListPager, options: Partial<IncomingPagesOptions> = {}) {
  // Collects the size of each hand-over, including 0 for a page with nothing new, so the tests can
  // see the order of pages over both walks.
  const handed: number[] = [];
  const onPageParsed = (attacks: IncomingAttack[]) => handed.push(attacks.length);
  const answer = await readRallyPointIncomingPages(pager, {
    // These defaults come before the spread, so a case overrides only what it names.
    shouldStop: () => null,
    movementCount: null,
    onPageParsed,
    ...options,
  });
  if (!answer.success) throw new Error(answer.reason);
  return {
    ...answer,
    handed,
    ending: [answer.incompleteReason ?? 'complete', answer.incompleteDetail].filter(Boolean).join(': '),
  };
}

afterEach(() => vi.restoreAllMocks());

test.each<{
  rows: number;
  pager?: Partial<ListPager>;
  options?: Partial<IncomingPagesOptions>;
  ending: string;
  got: number;
}>([
  { rows: 25, ending: 'complete', got: 25 },
  { rows: 4, pager: pageOf(4, null), ending: 'complete', got: 4 },
  { rows: 10, pager: pageOf(10, 12), options: { movementCount: 10 }, ending: 'complete', got: 10 },
  { rows: 10, pager: pageOf(10, 12), ending: 'short-read-next-disabled', got: 10 },
  { rows: 101, ending: 'page-cap: 10 pages', got: 100 },
  { rows: 25, options: { shouldStop: () => 'dodge' }, ending: 'stopped: dodge', got: 10 },
  {
    rows: 25,
    pager: { press: () => Promise.reject(new Error('covered')) },
    ending: 'next-click-failed: covered',
    got: 10,
  },
  { rows: 25, pager: { press: async () => {} }, ending: 'page-not-advanced: expected page 2', got: 10 },
  {
    rows: 25,
    pager: { proveContext: async () => ({ proven: false, reason: 'other' }) },
    ending: 'context-unproven: other',
    got: 10,
  },
])('$rows rows: $ending', async ({ rows, pager, options, ending, got }) => {
  // The overrides are spread last and win, while the untouched methods go on sharing the page
  // number inside the fixture.
  const answer = await read({ ...createListOf(() => rowsOf(rows)), ...pager }, options);
  expect([answer.ending, answer.attacks.length]).toEqual([ending, got]);
});

test('no page is turned once the time is up', async () => {
  // The clock jumps to 61 s during the first press. Page 2 is still read, since the time is
  // checked before a press, and the turn to page 3 is refused. The total is estimated as ceil(25 /
  // 10) = 3.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
  const answer = await read(
    createListOf(
      () => rowsOf(25),
      () => clock.mockReturnValue(61_000),
    ),
  );
  expect(answer).toMatchObject({ ending: 'time-budget: 61s', pagesRead: 2, pagesTotal: 3 });
});

test.each([
  { arrivals: 1, ending: 'complete', handed: [10, 9, 1, 0, 2] },
  { arrivals: 9, ending: 'total-changed-twice: total-changed twice: 21 -> 22, then 22 -> 23', handed: [10, 9, 1, 0] },
])('a list that grows under the walk is walked once more: $ending', async ({ arrivals, ending, handed }) => {
  // With one arrival, page 2 repeats row 9 and so hands over 9 new rows, and the total goes from
  // 21 to 22. The second walk then finds the new row on page 1, nothing new on page 2 and the last
  // 2 rows on page 3.
  const rows = rowsOf(21);
  const pager = createListOf(
    () => rows,
    (control) =>
      control === 'next' &&
      rows.length < 21 + arrivals &&
      rows.unshift(attackWith({ movementId: `new${rows.length}` })),
  );
  expect(await read(pager)).toMatchObject({ walks: 2, ending, handed });
});

test('a landing that leaves the total as it was hides no row, also without a control for the first page', async () => {
  const rows = [attackWith({ movementId: 'landing', secondsUntilArrival: 0 }), ...rowsOf(24)];
  // The swap happens on the first press only and keeps the total at 25, so only the due arrival
  // time can reveal it. With the first-page control disabled, the way back goes from page 3 over
  // page 2.
  const pager = createListOf(
    () => rows,
    () => rows[0]?.movementId === 'landing' && rows.splice(0, 1, attackWith({ movementId: 'new' })),
  );
  const readRallyPointPaginator = async () => ({ ...(await pager.readRallyPointPaginator()), firstEnabled: false });
  const answer = await read({ ...pager, readRallyPointPaginator });
  expect(answer).toMatchObject({ walks: 2, complete: true, pagesReadTotal: 6, handed: [10, 10, 5, 1, 0, 0] });
});
