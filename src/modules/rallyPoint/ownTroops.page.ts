/** A group of troops on the overview: `did` is the village it belongs to, `ort` the one where it stands. */
export type TroopTable = { did: string | null; ort: string | null; unitCellTexts: string[] };

export function readTroopTablesInPage(selectors: { table: string; units: string }): TroopTable[] {
  return [...document.querySelectorAll(selectors.table)].map((table) => ({
    did: table.getAttribute('data-did'),
    ort: table.getAttribute('data-ort'),
    unitCellTexts: [...(table.querySelector(`${selectors.units}.last`)?.querySelectorAll('tr td.unit') ?? [])].map(
      (cell) => cell.textContent ?? '',
    ),
  }));
}
