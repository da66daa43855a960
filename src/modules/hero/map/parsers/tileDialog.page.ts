/*
 * Copies what an open tile dialog shows from the DOM into plain data and draws no conclusions;
 * kinds and numbers are left to parseTileDetails. extractTileDetailsInPage keeps its helpers
 * inside and uses nothing from module scope but types, so it depends on its two arguments alone. A
 * missing table and a table without rows are told apart, because the kind of a tile is judged by
 * that difference.
 */
import type { PageElement } from '../../../../utils/gamePage.ts';

export type TileDialogRead = {
  classes: string[];
  /**
   * Null when the element is missing, an empty string when it is there without text.
   */
  coordinateXText: string | null;
  coordinateYText: string | null;
  hasVillageInfo: boolean;
  optionHrefs: string[];
  farmList: { create: boolean; edit: boolean; remove: boolean; details: boolean };
  /** Null without the table. */
  distributionRows: DistributionRow[] | null;
  /**
   * Null when the dialog has no such table; kindOf takes that absence as a sign of an abandoned
   * valley.
   */
  troopRows: TroopRow[] | null;
  /**
   * The first bold cell of each table but the village's own; tables without one, or with an empty
   * one, add no entry.
   */
  distanceTexts: string[];
  /**
   * One entry per row, null for a row without a cell; empty when there is no village info.
   */
  villageInfoRows: (string | null)[];
};

export type DistributionRow = { icons: string[]; valText: string | null; text: string | null };

export type TroopRow = {
  cellCount: number;
  /**
   * The whole class attribute of the picture, from which the parser still has to pick the unit.
   */
  unitClass: string | null;
  valText: string | null;
  hasElements: boolean;
  simulatorLink: boolean;
};

/**
 * The x and y here are selectors looked up below .coordinates, not numbers.
 */
export function extractTileDetailsInPage(dialog: PageElement, coordinates: { x: string; y: string }): TileDialogRead {
  const all = (root: Element, selector: string) => [...root.querySelectorAll(selector)];
  // Runs of white space become one space, which the patterns that later match these texts rely on.
  const textOf = (element: Element | null) => element && (element.textContent ?? '').replace(/\s+/g, ' ').trim();
  const attributes = (root: Element, selector: string, name: string) =>
    all(root, selector).map((element) => element.getAttribute(name) ?? '');

  // Direct children only, so a table nested deeper does not count.
  const tables = all(dialog, '#map_details > table');
  const rowsOf = (selector: string) => {
    const table = tables.find((candidate) => candidate.matches(selector));
    return table ? all(table, 'tr') : null;
  };
  const handlers = attributes(dialog, 'a[id="crud-raidlist-button"]', 'onclick');
  // The buttons share one id, so they are told apart by a name inside their onclick text, and one
  // match among them is enough.
  const handles = (name: string) => handlers.some((handler) => handler.includes(name));
  const villageInfo = dialog.querySelector('#village_info');

  return {
    classes: [...dialog.classList],
    coordinateXText: textOf(dialog.querySelector(`.coordinates ${coordinates.x}`)),
    coordinateYText: textOf(dialog.querySelector(`.coordinates ${coordinates.y}`)),
    hasVillageInfo: villageInfo !== null,
    optionHrefs: attributes(dialog, '.options a[href]', 'href'),
    farmList: {
      create: handles('SLOT_DIALOG_TYPE_CREATE'),
      edit: handles('SLOT_DIALOG_TYPE_EDIT'),
      remove: handles('handleRemoveVillageFromFarmLists'),
      details: dialog.querySelector('.farmListDetails') !== null,
    },
    distributionRows:
      rowsOf('#distribution')?.map((row) => ({
        icons: attributes(row, 'i', 'class'),
        valText: textOf(row.querySelector('td.val')),
        text: textOf(row),
      })) ?? null,
    // The reports tab holds a copy under the same id.
    troopRows:
      rowsOf('#troop_info:not(.rep)')?.map((row) => ({
        cellCount: all(row, 'td').length,
        unitClass: attributes(row, 'td.ico img.unit', 'class')[0] ?? null,
        valText: textOf(row.querySelector('td.val')),
        hasElements: all(row, 'td').some((cell) => cell.childElementCount > 0),
        simulatorLink: row.querySelector('a[href*="combatSimulator"]') !== null,
      })) ?? null,
    distanceTexts: tables
      .filter(({ id }) => id !== 'village_info')
      .flatMap((table) => textOf(table.querySelector('td.bold')) || []),
    villageInfoRows: villageInfo ? all(villageInfo, 'tr').map((row) => textOf(row.querySelector('td'))) : [],
  };
}
