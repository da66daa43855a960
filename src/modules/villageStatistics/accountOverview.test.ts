/*
 * Checks how sidebar and page evidence turn into an account overview snapshot, and how the store
 * answers for it. Small builders supply one sidebar and one page visit, which the cases vary. The
 * second test walks a single store through a refresh, a failure and an invalidation, so its steps
 * depend on their order.
 */
import { expect, test } from 'vitest';
import {
  type AccountOverviewSnapshot,
  buildAccountOverviewSnapshot,
  type StatisticsPageRead,
} from './accountOverview.ts';
import { createAccountOverviewService } from './accountOverviewStore.ts';
import type { SidebarRead } from './observeInPage.ts';
import { cellOf, documentOf, tableOf } from './statisticsPages.fixture.ts';

const OVERVIEW = '/village/statistics/overview';
const NOON = '2030-01-01T12:00:00.000Z';

/**
 * Only the classes of the anchor vary, since they decide the Plus cases: adding 'disabled' leads
 * to 'plus-not-confirmed'. The active village is 101 throughout.
 */
const sidebarOf = (classes: string[]): SidebarRead => ({
  ok: true,
  evidence: {
    sidebarPresent: true,
    statisticsAnchors: [
      { tag: 'A', href: '/village/statistics', classes, text: '', ariaDisabled: null, hasDisabledAttribute: false },
    ],
    villageRows: [
      {
        villageId: '101',
        isActive: true,
        isAttacked: false,
        name: 'Oakford',
        coordinates: { x: null, y: null },
        coordinateAttributes: { x: null, y: null },
      },
    ],
    expansionSlotText: null,
  },
});
const withPlus = sidebarOf(['villageStatistics']);

const visit = { route: OVERVIEW, parentRoute: null, observedAt: NOON };
const failed: StatisticsPageRead = { ...visit, ok: false, reason: 'statistics-page-not-loaded' };
const read = (tables: Parameters<typeof documentOf>[0], route = OVERVIEW): StatisticsPageRead => {
  // The route comes after the spread so that it replaces the one in visit.
  return { ...visit, route, ok: true, effectiveUrl: '', evidence: documentOf(tables) };
};
/**
 * Links to village 102 while the sidebar has 101 active, so highlighting this row is enough to
 * cause the mismatch.
 */
const row = [cellOf('vil', { links: ['/dorf1.php?newdid=102'] })];
const good = read([tableOf('overview', [row])]);

const overviewOf = (pages: StatisticsPageRead[], sidebar = withPlus, serverHost: string | null = null) =>
  buildAccountOverviewSnapshot({ serverHost, observedAt: NOON, sidebar, pages });

// The snapshots are built while this table is put together, before the tests run, so a builder
// that throws stops the whole file and not just its own case.
test.each<[why: string, snapshot: AccountOverviewSnapshot, expected: object]>([
  [
    'no sidebar',
    overviewOf([good], { ok: false, reason: 'sidebar-observe-failed' }),
    { state: 'session-unavailable', reason: 'sidebar-unavailable', villages: [] },
  ],
  ['no Plus', overviewOf([good], sidebarOf(['villageStatistics', 'disabled'])), { state: 'plus-not-confirmed' }],
  ['nothing visited', overviewOf([]), { reason: 'statistics-route-unavailable', statisticsPages: {}, overview: null }],
  [
    'a failed visit',
    overviewOf([failed]),
    {
      reason: 'statistics-read-failed',
      statisticsPages: { [OVERVIEW]: { state: 'unavailable', reason: 'statistics-page-not-loaded', tables: [] } },
      errors: [{ route: OVERVIEW, reason: 'statistics-page-not-loaded' }],
    },
  ],
  [
    'tables, but not the one sought',
    overviewOf([read([tableOf('other', [])])]),
    { state: 'ready', reason: null, errors: [{ route: OVERVIEW, reason: 'overview-table-missing' }] },
  ],
  [
    'one page of two',
    overviewOf([good, read([], '/village/statistics/troops')]),
    { state: 'partial', errors: [{ route: '/village/statistics/troops', reason: 'no-tables-found' }] },
  ],
  [
    'another village highlighted',
    overviewOf([read([tableOf('overview', [row], { highlighted: [0] })])]),
    {
      state: 'ready',
      activeVillageId: '101',
      errors: [
        {
          reason: 'overview-highlight-mismatch',
          details: { sidebarActiveVillageId: '101', overviewHighlightedVillageId: '102' },
        },
      ],
    },
  ],
])('%s', (_why, snapshot, expected) => {
  // Fields left out of a case go unchecked, but arrays must match in length: the errors listed
  // have to be all the errors there are, though each may omit fields such as its route.
  expect(snapshot).toMatchObject(expected);
});

test('the store shows the overview of the selected world, and what went wrong since', () => {
  const service = createAccountOverviewService();
  const shown = (serverHost: string | null = null) => {
    const { ok, state, reason, lastError } = service.getProjection({ serverHost });
    return [ok, state, reason, lastError];
  };
  expect(shown()).toEqual([false, 'unavailable', 'snapshot-unavailable', 'never-collected']);
  expect([service.beginRefresh(), service.beginRefresh()]).toEqual([true, false]);
  // While loading, a missing error stays null; 'never-collected' stands in for it only when the
  // state is 'unavailable'.
  expect(shown()).toEqual([false, 'loading', null, null]);
  service.endRefresh();
  service.setSnapshot(overviewOf([good], withPlus, 'A'));
  // Comes after setSnapshot, which would have cleared it. The snapshot stays on show with the
  // failure beside it.
  service.recordFailure('queue-task-failed');
  expect(shown('A')).toEqual([true, 'ready', null, 'queue-task-failed']);
  // The snapshot of world A is hidden from B, so the failure serves as the reason as well.
  expect(shown('B')).toEqual([false, 'unavailable', 'queue-task-failed', 'queue-task-failed']);
  // Without a world named, whichever snapshot is stored gets shown.
  expect(shown()[0]).toBe(true);
  service.invalidate('world-selected');
  expect(shown('A')).toEqual([false, 'unavailable', 'world-selected', 'world-selected']);
});
