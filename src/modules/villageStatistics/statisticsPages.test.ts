/*
 * Feeds hand-built tables through the table snapshot into the overview and training parsers and
 * checks what they make of them. The cases move from single cells to whole tables. A recurring
 * point is that an unreadable value must come out as unknown, not as none, and that the page then
 * gives a reason.
 */
import { expect, test } from 'vitest';
import type { CellEvidence, TableEvidence } from './pageObservers.page.ts';
import { cellOf, documentOf, tableOf } from './statisticsPages.fixture.ts';
import { buildStatisticsTableSnapshot } from './statisticsTables.ts';
import { parseTroopTrainingPage } from './troopTrainingPage.ts';
import { parseVillageOverviewPage } from './villageOverviewPage.ts';

/**
 * The village id is in the `newdid` part of the link, not in the name.
 */
const village = (id: number | string) =>
  cellOf('vil villageName', { text: 'Oakford', links: [`/dorf1.php?newdid=${id}`] });
/**
 * Has a name but no id in its link, so its row must be counted as skipped.
 */
const nameless = cellOf('vil villageName', { text: 'Oakford', links: ['/dorf1.php'] });

/**
 * The fixed time of observation makes computed finishing times predictable.
 */
const snapshotOf = (tables: TableEvidence[]) =>
  buildStatisticsTableSnapshot({
    route: '/village/statistics/overview',
    evidence: documentOf(tables),
    observedAt: '2030-01-01T12:00:00.000Z',
  });

const overviewOf = (...tables: TableEvidence[]) => parseVillageOverviewPage(snapshotOf(tables));
const trainingOf = (...tables: TableEvidence[]) => parseTroopTrainingPage(snapshotOf(tables));

// Each case gives the cells after the village cell and the part of the row they must produce.
// Links pair with images by position: a second attack image without a second link gets a null
// address. Images of another class are passed over before pairing, so Granary still gets "/1". A
// row without any such cells reads as unknown throughout.
test.each([
  [[cellOf('att', { inside: ['none'], images: [['att1', null]] })], { attacks: { state: 'none', entries: [] } }],
  [[cellOf('att', { text: '?', links: ['/a'] })], { attacks: { state: 'unknown', text: '?' } }],
  [
    [
      cellOf('att', {
        links: ['/a'],
        images: [
          ['att1 red', ' 12 X Attack '],
          ['att2', null],
        ],
      }),
    ],
    {
      attacks: {
        state: 'observed',
        entries: [
          { classTokens: ['att1', 'red'], alt: '12 X Attack', count: 12, href: '/a' },
          { classTokens: ['att2'], alt: null, count: null, href: null },
        ],
      },
    },
  ],
  [[cellOf('bui')], { constructionActivity: { state: 'none' } }],
  [[cellOf('bui', { images: [['other', null]] })], { constructionActivity: { state: 'unknown', entries: [] } }],
  [
    [
      cellOf('bui', {
        links: ['/1', '/2'],
        images: [
          ['other', null],
          ['bau', 'Granary'],
          ['bau', 'Wall'],
        ],
      }),
    ],
    {
      constructionActivity: {
        state: 'observed',
        entries: [
          { buildingName: 'Granary', href: '/1' },
          { buildingName: 'Wall', href: '/2' },
        ],
      },
    },
  ],
  [
    [
      cellOf('tro', {
        links: ['/build.php?newdid=1&gid=19'],
        images: [
          ['unit u21', '3x Phalanx'],
          ['unit', 'Hero'],
        ],
      }),
    ],
    {
      troopTrainingActivity: {
        state: 'observed',
        entries: [
          { unitClass: 'u21', label: '3x Phalanx', count: 3, unitName: 'Phalanx', buildingGid: 19 },
          { unitClass: null, label: 'Hero', count: null, unitName: null, buildingGid: null },
        ],
      },
    },
  ],
  [
    [cellOf('tra', { text: '12 / 20', links: ['/m'] })],
    { merchants: { state: 'observed', available: 12, capacity: 20, text: '12 / 20', href: '/m' } },
  ],
  [[cellOf('tra', { text: 'many' })], { merchants: { state: 'unknown', available: null, text: 'many' } }],
  [
    [],
    {
      attacks: { state: 'unknown', text: null },
      constructionActivity: { state: 'unknown' },
      troopTrainingActivity: { state: 'unknown' },
      merchants: { state: 'unknown' },
    },
  ],
])('overview row %#', (cells, row) => {
  // Matching against a list of one also demands that exactly one village was found.
  expect(overviewOf(tableOf('overview', [[village(1), ...cells]])).villages).toMatchObject([row]);
});

// One unreadable row spoils completeness but keeps the villages that could be read. Two
// highlighted rows leave the page complete, yet no single village can be named, so the id is null.
test.each([
  [[], { reason: 'overview-table-missing', skippedRows: 0 }],
  [[tableOf('overview', [[nameless], [nameless]])], { reason: 'no-village-rows', skippedRows: 2 }],
  [
    [tableOf('overview', [[village(1)], [nameless]], { highlighted: [0] })],
    { reason: 'unreadable-rows', skippedRows: 1, villages: [{ villageId: '1' }], highlightedVillageId: '1' },
  ],
  [
    [tableOf('overview', [[village(1)], [village(2)]], { highlighted: [0, 1] })],
    { reason: null, state: 'ready', complete: true, highlightedVillageId: null },
  ],
])('overview table %#', (tables, page) => {
  expect(overviewOf(...tables)).toMatchObject(page);
});

/**
 * The class "type19" inside the header gives the column its building type 19. The village header
 * has none and so yields no training cell.
 */
const BARRACKS = cellOf('', { inside: ['type19'] });
const headers = [cellOf('', { text: 'Village' }), BARRACKS];

// "0:05:09" is 5 × 60 + 9 = 309 seconds, which added to 12:00:00 gives 12:05:09; the dot in the
// same cell does not override it. "0:75:09" has too many minutes and stays unknown with its text
// kept. A dot beats a "none" beside it.
test.each<[cell: CellEvidence | undefined, read: object]>([
  [
    cellOf('duration', { text: '0:05:09', inside: ['dot'], links: ['/build.php?newdid=1&gid=19'] }),
    { state: 'duration', remainingSeconds: 309, finishesAt: '2030-01-01T12:05:09.000Z', gid: 19 },
  ],
  [cellOf('duration', { text: '0:75:09' }), { state: 'unknown', durationText: '0:75:09', finishesAt: null }],
  [cellOf('x', { inside: ['dot', 'none'] }), { state: 'dot', durationText: null }],
  [cellOf('none'), { state: 'none' }],
  [undefined, { state: 'unknown', buildingType: 19, classTokens: [] }],
])('training cell %#', (cell, read) => {
  // Without a cell the row is shorter than the header, and the column must still be reported, as
  // unknown.
  const cells = cell ? [village(1), cell] : [village(1)];
  const page = trainingOf(tableOf('under_progress', [cells], { headers }));
  expect(page.villages[0]?.cells).toMatchObject([read]);
  // A single unknown cell is enough to give the whole page a reason.
  expect(page.reason).toBe('state' in read && read.state === 'unknown' ? 'unreadable-cells' : null);
});

// Each case supplies what the one before lacked: a table, then its columns, then a village with an
// id, where one nameless row still leaves the page incomplete.
test.each([
  [[], 'training-table-missing'],
  [[tableOf('under_progress', [[village(1)]])], 'training-columns-missing'],
  [[tableOf('under_progress', [[nameless]], { headers })], 'no-village-rows'],
  [[tableOf('under_progress', [[village(1)], [nameless]], { headers })], 'unreadable-rows'],
])('training table %# lacks something', (tables, reason) => {
  expect(trainingOf(...tables)).toMatchObject({ state: 'parse-incomplete', complete: false, reason });
});
