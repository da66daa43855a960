/*
 * Checks how a look at the farm lists is judged before everything is started at once. A plain open
 * list with one harmless row is the base, and each case overrides only the fields it is about. The
 * cases cover unsafe and unread raids, which collapsed lists must be opened, and how rows are
 * keyed.
 */
import { expect, test } from 'vitest';
import type { FarmListRowView, FarmListView } from './farmLists.page.ts';
import { classifyStartAllPage, listsToExpandForReading } from './startAllPage.ts';

/**
 * One case names its list " oases ", so matching must ignore case and outer blanks.
 */
const config = { farmSafety: { oasisFarmListNames: ['Oases'] } };

const ROW: FarmListRowView = {
  slotId: '11',
  listId: '701',
  active: true,
  lastRaidCell: true,
  lastRaidState: true,
  lastRaid: null,
  targetName: 'Mill End',
  coordinates: { x: -8, y: 9 },
  box: { id: '11', ticked: false, usable: true },
};

/**
 * The status 0/1 stands for one target, which matches the single row, so the list is complete even
 * when collapsed.
 */
const LIST: FarmListView = {
  key: 'list:701',
  listId: '701',
  name: 'Neighbours',
  collapsed: false,
  expanded: true,
  statusText: '0/1',
  startText: null,
  addTargetText: null,
  tickedCount: 0,
  masterTicked: false,
  inputIds: { rowListIds: ['701'], selectAllListIds: ['701'] },
  rows: [ROW],
};

/**
 * The list's overrides are spread last: a case that gives its own rows replaces the base row, and
 * its row overrides then have no effect.
 */
const classify = (list: Partial<FarmListView>, row: Partial<FarmListRowView> = {}) =>
  classifyStartAllPage({ lists: [{ ...LIST, rows: [{ ...ROW, ...row }], ...list }], startAllButtons: [] }, config);

// In the case with slot 12a the id is not all digits, so the row cannot be listed: 0 named and 1
// unnamed row make an unsafeCount of 1.
test.each<{ row: Partial<FarmListRowView>; list?: Partial<FarmListView>; expected: object; why: string }>([
  { row: {}, expected: { unsafeCount: 0, lastRaidUnreadCount: 0 }, why: 'safe' },
  { row: { lastRaid: 'red' }, expected: { unsafeCount: 1, lists: [{ unsafeRows: [{ reason: 'red' }] }] }, why: 'lost' },
  { row: { lastRaid: 'red', active: false }, expected: { unsafeCount: 0 }, why: 'lost, but switched off' },
  { row: { lastRaid: 'yellow' }, expected: { unsafeCount: 1 }, why: 'won with losses' },
  {
    row: { lastRaid: 'yellow' },
    list: { name: ' oases ' },
    expected: { unsafeCount: 0, lists: [{ yellowAllowed: true }] },
    why: 'won with losses in a list where that is allowed',
  },
  {
    row: { lastRaid: 'red', slotId: '12a' },
    expected: { unsafeCount: 1, unidentifiedUnsafeCount: 1, lists: [{ unsafeRows: [] }] },
    why: 'lost, on a row that cannot be named',
  },
  { row: { lastRaidState: false }, expected: { lastRaidUnreadCount: 0 }, why: 'never raided' },
  { row: { lastRaidCell: false }, expected: { lastRaidUnreadCount: 1 }, why: 'unread' },
  {
    row: { lastRaidState: false },
    list: { collapsed: true },
    expected: { lastRaidUnreadCount: 1 },
    why: 'unread in a collapsed list that shows no icon',
  },
])('a target is $why', ({ row, list = {}, expected }) => {
  // Fields that a case leaves out are not compared, but an expected array must match in length, so
  // an empty unsafeRows means none.
  expect(classify(list, row)).toMatchObject(expected);
});

// For collapsed lists the row count is held against the total: 0 rows of 1 must be opened, 0 of 0
// need not, and an unknown total must be.
test.each<{ list: Partial<FarmListView>; mustOpen: boolean; why: string }>([
  { list: { rows: [] }, mustOpen: false, why: 'an open list is read as it is' },
  { list: { collapsed: true }, mustOpen: false, why: 'all its rows are there' },
  { list: { collapsed: true, rows: [] }, mustOpen: true, why: 'its row is missing' },
  { list: { collapsed: true, rows: [], statusText: '0/0' }, mustOpen: false, why: 'it has no targets' },
  { list: { collapsed: true, statusText: null }, mustOpen: true, why: 'nothing tells how many there are' },
])('must be opened for reading: $mustOpen, for $why', ({ list, mustOpen }) => {
  expect(listsToExpandForReading(classify(list)).length > 0).toBe(mustOpen);
});

test('names a row by its own list id, or by that of its list', () => {
  // The second row has no list id and takes 701 from its list; being inactive does not keep it
  // from being observed.
  const { observedRows } = classify({ rows: [ROW, { ...ROW, slotId: '12', listId: null, active: false }] });
  expect([...observedRows]).toEqual([
    ['701:11', { active: true }],
    ['701:12', { active: false }],
  ]);
});
