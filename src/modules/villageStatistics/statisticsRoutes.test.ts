/*
 * Checks which links count as statistics routes, how a page's links are sorted into accepted and
 * rejected ones, and which sidebar link proves the statistics. All three rest on the same
 * normalizing of addresses, so hosts and paths recur throughout.
 */
import { expect, test } from 'vitest';
import { evaluateVillageStatisticsCapability } from './statisticsCapability.ts';
import { discoverStatisticsRoutes, normalizeStatisticsRoute } from './statisticsRoutes.ts';

const serverHost = 'https://ts1.practice.test';
const ROOT = '/village/statistics';

// A final slash and the fragment go, the query stays, and the host is compared without regard to
// case. Dots in the path are resolved before the prefix test, so
// "/village/statistics/../../build.php" becomes "/build.php" and fails. "/village/statisticsold"
// fails because a slash must follow the prefix.
test.each<[href: string | null, route: string | null]>([
  ['/village/statistics/', ROOT],
  ['village/statistics', ROOT],
  ['/village/statistics/overview?page=2#top', `${ROOT}/overview?page=2`],
  ['https://TS1.practice.test/village/statistics', ROOT],
  ['//ts1.practice.test/village/statistics', ROOT],
  ['https://ts2.practice.test/village/statistics', null],
  ['//ts2.practice.test/village/statistics', null],
  ['/village/statisticsold', null],
  ['/village/statistics/../../build.php', null],
  ['javascript:location="/village/statistics"', null],
  ['mailto:village/statistics', null],
  ['data:text/html,/village/statistics', null],
  [' ', null],
  [null, null],
])('%j is the route %j', (href, route) => {
  expect(normalizeStatisticsRoute(href, { serverHost })).toBe(route);
});

test('without a known world, no link with a host is allowed', () => {
  expect(normalizeStatisticsRoute(`${serverHost}${ROOT}`)).toBeNull();
});

test('takes each allowed link once, up to a limit, and names those it refuses', () => {
  // More pages than the limit of 24 allows.
  const many = Array.from({ length: 30 }, (_, page) => ({ href: `${ROOT}/troops?page=${page}` }));
  // The second overview link normalizes to the route of the first, whose label stays. The excluded
  // route lands in neither list, and an empty address is not worth naming as rejected.
  const links = [
    { href: `${ROOT}/overview`, text: 'Overview', active: true },
    { href: `${ROOT}/overview/`, text: 'Again' },
    { href: `${ROOT}/culturepoints` },
    { href: ' /hero ' },
    { href: '' },
    ...many,
  ];
  const { accepted, rejected } = discoverStatisticsRoutes(links, { exclude: [`${ROOT}/culturepoints`] });
  // The overview and the first 23 troop pages fill the limit; the other 7 are dropped without
  // being rejected.
  expect(accepted).toHaveLength(24);
  // The query is part of the route, so "/village/statistics/troops?page=0" is not the main troops
  // tab.
  expect(accepted.slice(0, 2)).toEqual([
    { route: `${ROOT}/overview`, label: 'Overview', active: true, root: true },
    { route: `${ROOT}/troops?page=0`, label: null, active: false, root: false },
  ]);
  expect(rejected).toEqual(['/hero']);
});

// Each case changes one field of a link that would otherwise pass. An address to the overview tab
// is not enough, and "#" resolves to the site's root.
test.each<[change: object, state: string]>([
  [{}, 'available'],
  [{ href: `${serverHost}${ROOT}` }, 'available'],
  [{ href: `https://ts2.practice.test${ROOT}` }, 'not-confirmed'],
  [{ href: `${ROOT}/overview` }, 'not-confirmed'],
  [{ href: '#' }, 'not-confirmed'],
  [{ tag: 'SPAN' }, 'not-confirmed'],
  [{ classes: ['other'] }, 'not-confirmed'],
  [{ classes: ['villageStatistics', 'locked'] }, 'not-confirmed'],
  [{ ariaDisabled: 'TRUE' }, 'not-confirmed'],
  [{ hasDisabledAttribute: true }, 'not-confirmed'],
])('a sidebar link with %j makes the statistics %s', (change, state) => {
  const plain = { tag: 'A', href: ROOT, classes: ['villageStatistics'], text: '', ariaDisabled: null };
  // The change is spread last so that it can replace any of the defaults.
  const anchor = { ...plain, hasDisabledAttribute: false, ...change };
  const sidebar = { sidebarPresent: true, statisticsAnchors: [anchor], villageRows: [], expansionSlotText: null };
  expect(evaluateVillageStatisticsCapability(sidebar, { serverHost }).state).toBe(state);
});
