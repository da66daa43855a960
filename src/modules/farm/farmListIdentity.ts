/**
 * One farm list, and all by which it is found again on a page that the game draws anew. Files and the game's own
 * attributes call the list's id "farm list id".
 */
export type FarmListIdentity = {
  /** Its id in the game; null where the page doesn't tell. */
  listId: string | null;
  /** Its place among the runnable lists. */
  listIndex: number | null;
  /** What names its element on the page. */
  elementId: string | null;
  /** The place of an element without a name among the elements with targets. */
  elementIndex: number | null;
};

/**
 * A text that names one list on the page: "list:" and its id in the game, or "pos:" and its place where the page gives
 * no id.
 */
export type FarmListKey = string;

/** Where the page shows the id of a target row, the surest first: an attribute of its checkbox, or of the row itself. */
export const ROW_ID_PLACES = [
  ['box', 'data-target-id'],
  ['box', 'data-slot-id'],
  ['row', 'data-slot-id'],
  ['box', 'value'],
  ['box', 'id'],
  ['box', 'name'],
] as const;

export type RowIdPlaces = typeof ROW_ID_PLACES;

export function farmListKey({ listId, position }: { listId: string | null; position: number }): FarmListKey {
  return listId ? keyOfListId(listId) : `pos:${position}`;
}

export function keyOfListId(listId: string): FarmListKey {
  return `list:${listId}`;
}

/** What a key says; on a page, only one of the two finds the list. */
export function readFarmListKeyText(key: FarmListKey): { listId: string } | { position: number } {
  const [, kind, name = ''] = /^(list|pos):(.*)$/.exec(key) ?? [];
  return kind === 'list' ? { listId: name } : { position: name ? Number(name) : -1 };
}
