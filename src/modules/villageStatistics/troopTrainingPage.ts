// The bot never opens the game's troop statistics, so only tests parse them.

import { parseDurationSeconds } from '../../game/texts.ts';
import { toIsoTime } from '../../utils/isoTime.ts';
import type { CellEvidence } from './pageObservers.page.ts';
import type { StatisticsTableSnapshot } from './statisticsTables.ts';
import { buildingGidOf, readVillageRows, type VillageRow, type VillageTable, villageTable } from './villageTable.ts';

/** How long the training buildings of every village are still busy. */
export type TroopTrainingPage = VillageTable<TrainingVillageRow> & { columns: TrainingColumn[] };

type TrainingColumn = {
  /** The place of its header among the headers. */
  index: number;
  /** The game's building id. */
  buildingType: number;
  buildingName: string | null;
  classTokens: string[];
};

/** One cell a column, in their order. */
type TrainingVillageRow = VillageRow & { cells: TrainingCell[] };

/**
 * The building comes from the column, but `classTokens` are the cell's own, not those of the
 * header.
 */
type TrainingCell = Pick<TrainingColumn, 'buildingType' | 'buildingName' | 'classTokens'> & {
  href: string | null;
  /**
   * Taken from the cell's link, apart from the column's `buildingType`; null when the link names
   * no building.
   */
  gid: number | null;
  durationText: string | null;
  remainingSeconds: number | null;
  finishesAt: string | null;
  state: 'duration' | 'dot' | 'none' | 'unknown';
};

export type ResolveBuildingName = (buildingId: number) => string | null;

const TRAINING_TABLE_CLASS = 'under_progress';

/**
 * Finds the table by its class, learns the columns from the headers, then reads one cell per
 * column in each village row. A missing table gives empty lists and a reason, not an exception.
 */
export function parseTroopTrainingPage(
  snapshot: StatisticsTableSnapshot,
  { resolveBuildingName = () => null }: { resolveBuildingName?: ResolveBuildingName } = {},
): TroopTrainingPage {
  const table = snapshot.tables.find(({ classes }) => classes.includes(TRAINING_TABLE_CLASS));
  // Headers without a building type are dropped, but `index` still counts them. With the headers
  // name, type19, type20, the columns get the indexes 1 and 2, which is where their cells stand in
  // a row.
  const columns = (table?.headerCells ?? []).flatMap((header, index) => {
    const classTokens = tokensOf(header);
    // The whole token must match, so "type19" gives "19" while "type19b" gives nothing. The first
    // match wins.
    const buildingType = classTokens.map((token) => /^type(\d+)$/.exec(token)?.[1]).find(Boolean);
    if (!buildingType) return [];
    const gid = Number(buildingType);
    return [{ index, buildingType: gid, buildingName: resolveBuildingName(gid), classTokens }];
  });
  // The village cell is sought by class, with the first cell of the row as the fallback.
  const { villages, skippedRows } = readVillageRows(
    table,
    (cells) => cells.find(({ classes }) => classes.includes('villageName')) ?? cells[0],
    (village, cells) => ({
      ...village,
      cells: columns.map((column) => parseTrainingCell(column, cells[column.index], snapshot.observedAt)),
    }),
  );
  // Must come after `columns`, `villages` and `skippedRows` are set, since `findFault` reads all
  // three.
  const reason = findFault();
  return { ...villageTable(snapshot, { villages, skippedRows, reason }), columns };

  // Names one fault only, from the widest to the narrowest: no table, no columns, no villages,
  // some rows lost, some cells unclear. Each check makes sense only once those before it have
  // passed.
  function findFault(): string | null {
    if (!table) return 'training-table-missing';
    if (columns.length === 0) return 'training-columns-missing';
    if (villages.length === 0) return 'no-village-rows';
    if (skippedRows > 0) return 'unreadable-rows';
    const isUnreadable = ({ state }: TrainingCell) => state === 'unknown';
    return villages.some(({ cells }) => cells.some(isUnreadable)) ? 'unreadable-cells' : null;
  }
}

function parseTrainingCell(
  { buildingType, buildingName }: TrainingColumn,
  cell: CellEvidence | undefined,
  observedAt: string,
): TrainingCell {
  const classTokens = cell ? tokensOf(cell) : [];
  const href = cell?.links[0]?.href ?? null;
  // Text counts as a duration only when the cell has the `duration` class; an empty text becomes
  // null.
  const durationText = (classTokens.includes('duration') && cell?.text) || null;
  const remainingSeconds = parseDurationSeconds(durationText);
  return {
    buildingType,
    buildingName,
    classTokens,
    href,
    gid: buildingGidOf(href),
    durationText,
    remainingSeconds,
    finishesAt: remainingSeconds === null ? null : laterThan(observedAt, remainingSeconds),
    state: stateOf(classTokens, remainingSeconds),
  };
}

/**
 * A cell marked `duration` whose text can't be read is `unknown`, even if it also has the class
 * `dot` or `none`. One such cell makes the page report `unreadable-cells`.
 */
function stateOf(classTokens: readonly string[], remainingSeconds: number | null): TrainingCell['state'] {
  if (classTokens.includes('duration')) return remainingSeconds === null ? 'unknown' : 'duration';
  if (classTokens.includes('dot')) return 'dot';
  return classTokens.includes('none') ? 'none' : 'unknown';
}

/**
 * Joins both lists, so a token that stands in both appears twice. That does no harm to the
 * searches here, which ask only whether a token is present.
 */
function tokensOf({ classes, classTokens }: CellEvidence): string[] {
  return [...classes, ...classTokens];
}

/**
 * Counts from the time the page was observed, not from the time of parsing. Seen at 10:00:00 with
 * 90 seconds left, it finishes at 10:01:30.
 */
function laterThan(time: string, seconds: number): string | null {
  return toIsoTime(Date.parse(time) + seconds * 1_000);
}
