/*
 * Holds what the parsers of tables with one row per village share. A parser passes its table and
 * two functions: one picks the cell that names the village, the other reads the rest of the row.
 * Rows without a village link are counted and left out. The parser then works out its reason, and
 * the rows, counts and reason are wrapped into one result.
 */
import type { CellEvidence, TableEvidence, TableRowEvidence } from './pageObservers.page.ts';
import type { StatisticsRoute } from './statisticsRoutes.ts';
import type { StatisticsTableSnapshot } from './statisticsTables.ts';

/** What a statistics table with one row a village says. */
export type VillageTable<Row extends VillageRow> = {
  route: StatisticsRoute;
  state: 'ready' | 'parse-incomplete';
  /** Null when everything was read. */
  reason: string | null;
  complete: boolean;
  observedAt: string;
  villages: Row[];
  /** Rows that name no village. */
  skippedRows: number;
  /** The village that the game marks as the active one, when it marks exactly one. */
  highlightedVillageId: string | null;
};

/**
 * `villageId` stays the text of digits from the link, not a number.
 */
export type VillageRow = { villageId: string; name: string | null; href: string; highlighted: boolean };

const ACTIVE_ROW_CLASS = 'hl';

/**
 * The village is identified first, and `read` is called only for rows that have one, so parsers
 * need not handle a nameless row.
 */
export function readVillageRows<Row extends VillageRow>(
  table: TableEvidence | undefined,
  villageCellOf: (cells: readonly CellEvidence[]) => CellEvidence | undefined,
  read: (village: VillageRow, cells: readonly CellEvidence[]) => Row,
): Pick<VillageTable<Row>, 'villages' | 'skippedRows'> {
  // A missing table counts as no rows, so nothing is skipped either; the caller has to report the
  // missing table itself.
  const rows = table?.rows ?? [];
  const villages = rows.flatMap((row) => {
    const village = identify(row, villageCellOf(row.cells));
    return village ? [read(village, row.cells)] : [];
  });
  // Each row gives one village or none, so the difference is the number skipped: 5 rows with 4
  // villages leave 1.
  return { villages, skippedRows: rows.length - villages.length };
}

/**
 * The reason alone decides both `state` and `complete`, so the two can't disagree.
 */
export function villageTable<Row extends VillageRow>(
  { route, observedAt }: StatisticsTableSnapshot,
  { villages, skippedRows, reason }: Pick<VillageTable<Row>, 'villages' | 'skippedRows' | 'reason'>,
): VillageTable<Row> {
  // With two rows marked, the active village is in doubt, and the id is null rather than the first
  // of them.
  const highlighted = villages.filter((village) => village.highlighted);
  return {
    route,
    state: reason ? 'parse-incomplete' : 'ready',
    reason,
    complete: !reason,
    observedAt,
    villages,
    skippedRows,
    highlightedVillageId: highlighted.length === 1 ? (highlighted[0]?.villageId ?? null) : null,
  };
}

/** The game's id of the building that a link leads to. */
export function buildingGidOf(href: string | null): number | null {
  // The `?` or `&` in front keeps a longer parameter name that ends in "gid" from matching.
  // "?id=2&gid=19" gives 19.
  const gid = /[?&]gid=(\d+)/.exec(href ?? '')?.[1];
  return gid ? Number(gid) : null;
}

function identify({ classes }: TableRowEvidence, cell: CellEvidence | undefined): VillageRow | null {
  // Goes on past links without a village id, so another link placed before the village's own does
  // no harm.
  for (const { href, text } of cell?.links ?? []) {
    const villageId = /[?&]newdid=(\d+)/.exec(href)?.[1];
    if (!villageId) continue;
    // The name falls back from the link's text to the cell's and then to null; a village without a
    // name is still kept.
    return { villageId, name: text || cell?.text || null, href, highlighted: classes.includes(ACTIVE_ROW_CLASS) };
  }
  return null;
}
