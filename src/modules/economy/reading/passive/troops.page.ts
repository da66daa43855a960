/**
 * Reads the troops and the troop movements shown on a village's resource view and returns them as
 * raw rows, without interpreting counts or types. Both readers are inserted into the page as
 * source text, so they may use only their arguments and browser globals. `tablePresent` sets a
 * missing table apart from one without rows, and a cell that was not found is null.
 */
export type TroopsTable = {
  tablePresent: boolean;
  rows: { noTroops: boolean; unitClass: string | null; countText: string | null; nameText: string | null }[];
};

export type MovementsTable = {
  tablePresent: boolean;
  headerCount: number;
  /** `headerIndex` counts the headers above the row. */
  rows: { headerIndex: number; typeClass: string | null; countText: string | null; timerValue: string | null }[];
};

/** The resource view's own table: the send form's has the same id. */
export function readTroopsAtHomeInPage(): TroopsTable {
  const table = document.querySelector('table#troops');
  // Of the image's classes only one such as `u11` or `uhero` is kept as the unit; without such a
  // class it is null.
  const rows = [...(table?.querySelectorAll('tbody tr') ?? [])].map((row) => ({
    noTroops: row.querySelector('td.noTroops') !== null,
    unitClass: [...(row.querySelector('img.unit')?.classList ?? [])].find((name) => /^u(\d+|hero)$/.test(name)) ?? null,
    countText: row.querySelector('td.num')?.textContent ?? null,
    nameText: row.querySelector('td.un')?.textContent ?? null,
  }));
  return { tablePresent: table !== null, rows };
}

export function readTroopMovementsInPage(selectors: Record<'table' | 'kind' | 'count', string>): MovementsTable {
  const table = document.querySelector(selectors.table);
  const read: MovementsTable = { tablePresent: table !== null, headerCount: 0, rows: [] };
  // Rows are taken in document order, because a header applies to the rows after it. Those below
  // the first header get index 1, those before any header get 0, and rows with neither kind nor
  // count are skipped.
  for (const row of table?.querySelectorAll('tr') ?? []) {
    if (row.querySelector('th.troopMovements')) {
      read.headerCount += 1;
    } else if (row.querySelector(`${selectors.kind}, ${selectors.count}`)) {
      read.rows.push({
        headerIndex: read.headerCount,
        typeClass: row.querySelector(`${selectors.kind} img`)?.classList[0] ?? null,
        countText: row.querySelector(`${selectors.count} span`)?.textContent ?? null,
        timerValue: row.querySelector('div.dur_r .timer')?.getAttribute('value') ?? null,
      });
    }
  }
  return read;
}
