import type { FarmListKey } from '../farmListIdentity.ts';
import { parseFarmListTargetTotal } from '../farmListTargetTotal.ts';
import { isConfiguredOasisFarmList } from '../oasisFarmLists.ts';
import { slotKeyOf } from '../storedFarmList.ts';
import type { FarmListRowView, FarmListsView, FarmListView } from './farmLists.page.ts';

/** What a look at all lists means for the button that starts every one of them. */
export type StartAllPageState = {
  lists: StartAllListState[];
  /** Every row that can be named, by slot key. */
  observedRows: Map<string, { active: boolean }>;
  tickedCount: number;
  unsafeCount: number;
  unidentifiedUnsafeCount: number;
  lastRaidUnreadCount: number;
};

export type StartAllListState = Pick<FarmListView, 'listId' | 'name' | 'collapsed'> & {
  key: FarmListKey;
  /** Targets won with losses may be raided again. */
  yellowAllowed: boolean;
  targetTotal: number | null;
  rowCount: number;
  rowsComplete: boolean;
  identityComplete: boolean;
  lastRaidReadable: boolean;
  lastRaidUnreadCount: number;
  unidentifiedUnsafeCount: number;
  unsafeRows: UnsafeRow[];
};

export type UnsafeRow = Pick<FarmListRowView, 'targetName' | 'coordinates'> & {
  slotId: string;
  listId: string;
  reason: 'red' | 'yellow';
};

type FarmSafetyConfig = Parameters<typeof isConfiguredOasisFarmList>[1];

const GAME_ID = /^\d+$/;

/** Sorts what `readFarmLists` saw: which active targets are unsafe, and what could not be judged. */
export function classifyStartAllPage(snapshot: FarmListsView, config: FarmSafetyConfig): StartAllPageState {
  const lists = snapshot.lists.map((list) => classifyList(list, isConfiguredOasisFarmList(list.name, config)));
  const sum = (count: (list: StartAllListState) => number) => lists.reduce((total, list) => total + count(list), 0);
  const unidentifiedUnsafeCount = sum((list) => list.unidentifiedUnsafeCount);
  return {
    lists,
    observedRows: new Map(
      snapshot.lists.flatMap((list) =>
        list.rows.flatMap((row) => {
          const listId = row.listId || list.listId;
          return row.slotId && listId ? [[slotKeyOf(listId, row.slotId), { active: row.active }]] : [];
        }),
      ),
    ),
    tickedCount: snapshot.lists.reduce((total, { tickedCount }) => total + tickedCount, 0),
    unsafeCount: sum((list) => list.unsafeRows.length) + unidentifiedUnsafeCount,
    unidentifiedUnsafeCount,
    lastRaidUnreadCount: sum((list) => list.lastRaidUnreadCount),
  };
}

export function isListReadInFull({ rowsComplete, lastRaidReadable }: StartAllListState): boolean {
  return rowsComplete && lastRaidReadable;
}

/** The collapsed lists that must be opened before anything can be said about them. */
export function listsToExpandForReading({ lists }: StartAllPageState): StartAllListState[] {
  return lists.filter((list) => list.collapsed && (!isListReadInFull(list) || list.unidentifiedUnsafeCount > 0));
}

function classifyList(list: FarmListView, yellowAllowed: boolean): StartAllListState {
  const { key, listId, name, collapsed, rows } = list;
  const targetTotal = parseFarmListTargetTotal(list.statusText, list.startText, list.addTargetText);
  const active = rows.filter((row) => row.active);
  // What a collapsed list shows may be half drawn: there only the icon itself proves that the raid was read.
  const judged = active.filter((row) => (collapsed ? row.lastRaidState : row.lastRaidCell));
  const unsafe = judged.filter(({ lastRaid }) => lastRaid === 'red' || (lastRaid === 'yellow' && !yellowAllowed));
  const unsafeRows = unsafe.flatMap(({ slotId, lastRaid, targetName, coordinates, ...row }): UnsafeRow[] => {
    const ownerId = row.listId || listId;
    const isIdentified = slotId && ownerId && GAME_ID.test(slotId) && GAME_ID.test(ownerId);
    return lastRaid && isIdentified ? [{ slotId, listId: ownerId, targetName, coordinates, reason: lastRaid }] : [];
  });
  const lastRaidUnreadCount = active.length - judged.length;
  return {
    key,
    listId: listId || null,
    name,
    collapsed,
    yellowAllowed,
    targetTotal,
    rowCount: rows.length,
    rowsComplete: !collapsed || (targetTotal !== null && rows.length >= targetTotal),
    identityComplete: rows.every((row) => row.slotId && (row.listId || listId)),
    lastRaidReadable: lastRaidUnreadCount === 0,
    lastRaidUnreadCount,
    unidentifiedUnsafeCount: unsafe.length - unsafeRows.length,
    unsafeRows,
  };
}
