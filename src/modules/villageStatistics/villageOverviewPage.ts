/*
 * Reads the overview table into one record per village: attacks, construction, troop training and
 * merchants. Each activity is parsed from the cell with its own class, mostly from the icons in it
 * and the links beside them. Each one carries a state, so an empty list can be told apart from a
 * cell that was not understood. The shared row reader decides which rows name a village, and a
 * reason is added when the table or rows are lacking.
 */
import { parseAmount, ratioIn } from '../../game/texts.ts';
import type { CellEvidence } from './pageObservers.page.ts';
import type { StatisticsTableSnapshot } from './statisticsTables.ts';
import { buildingGidOf, readVillageRows, type VillageRow, type VillageTable, villageTable } from './villageTable.ts';

/** What goes on in every village, as the game's overview tells it. */
export type VillageOverviewPage = VillageTable<OverviewVillageRow> & { headers: string[] };

export type OverviewVillageRow = VillageRow & {
  attacks: AttackObservation;
  constructionActivity: ConstructionObservation;
  troopTrainingActivity: TroopTrainingObservation;
  merchants: MerchantObservation;
};

/** `none` is said by the page; what it does not say is `unknown`. */
export type ObservationState = 'observed' | 'none' | 'unknown';

/**
 * `text` is kept in each state, so the cell's words remain even when no icon could be read.
 */
export type AttackObservation = {
  state: ObservationState;
  entries: { classTokens: string[]; alt: string | null; href: string | null; count: number | null }[];
  text: string | null;
};

type ConstructionObservation = {
  state: ObservationState;
  entries: { buildingName: string | null; href: string | null }[];
};

/**
 * `count` and `unitName` are either both set or both null; `alt` and `label` hold the full text of
 * the icon in any case.
 */
export type TroopTrainingObservation = {
  state: ObservationState;
  entries: {
    /** Such as "u21". */
    unitClass: string | null;
    alt: string | null;
    label: string | null;
    count: number | null;
    unitName: string | null;
    href: string | null;
    buildingGid: number | null;
  }[];
};

/**
 * `available` decides the state; `text` shows what it was read from.
 */
export type MerchantObservation = {
  state: ObservationState;
  available: number | null;
  capacity: number | null;
  text: string | null;
  href: string | null;
};

type Cell = CellEvidence | undefined;
type Icon = { classTokens: string[]; alt: string | null; href: string | null };

const OVERVIEW_TABLE_ID = 'overview';

/**
 * Cells are found by class and not by position, so the order of the columns doesn't matter. A
 * village whose cell is missing still gets its record, with that activity `unknown`.
 */
export function parseVillageOverviewPage(snapshot: StatisticsTableSnapshot): VillageOverviewPage {
  const table = snapshot.tables.find(({ id }) => id === OVERVIEW_TABLE_ID);
  const { villages, skippedRows } = readVillageRows(
    table,
    (cells) => cellOf(cells, 'vil'),
    (village, cells) => ({
      ...village,
      attacks: parseAttacks(cellOf(cells, 'att')),
      constructionActivity: parseConstructionActivity(cellOf(cells, 'bui')),
      troopTrainingActivity: parseTroopTrainingActivity(cellOf(cells, 'tro')),
      merchants: parseMerchants(cellOf(cells, 'tra')),
    }),
  );
  const reason = findFault();
  return { ...villageTable(snapshot, { villages, skippedRows, reason }), headers: table?.headers ?? [] };

  // Looks only at the table and its rows. An activity that is `unknown` does not make the page
  // incomplete; it shows in that activity's own state.
  function findFault(): string | null {
    if (!table) return 'overview-table-missing';
    if (villages.length === 0) return 'no-village-rows';
    return skippedRows > 0 ? 'unreadable-rows' : null;
  }
}

function parseAttacks(cell: Cell): AttackObservation {
  const text = cell?.text || null;
  // The cell's `none` token settles it before the icons are looked at, so icons in such a cell are
  // not listed.
  if (cell?.classTokens.includes('none')) return { state: 'none', entries: [], text };
  const entries = iconsOf(cell).map((icon) => ({ ...icon, count: parseCounted(icon.alt).count }));
  // Without icons and without the `none` token the page has said nothing clear, so this is
  // `unknown` and not `none`.
  return { state: entries.length > 0 ? 'observed' : 'unknown', entries, text };
}

/**
 * Takes only icons with the class `bau`, whose alt text serves as the building's name.
 */
function parseConstructionActivity(cell: Cell): ConstructionObservation {
  const entries = iconsOf(cell, 'bau').map(({ alt, href }) => ({ buildingName: alt, href }));
  return { state: activityState(cell, entries), entries };
}

/**
 * An icon with the classes "unit u21" and the alt "3x Phalanx" gives unit class "u21", count 3 and
 * unit name "Phalanx". The building comes from the link paired with the icon.
 */
function parseTroopTrainingActivity(cell: Cell): TroopTrainingObservation {
  const entries = iconsOf(cell, 'unit').map(({ classTokens, alt, href }) => {
    const { count, label } = parseCounted(alt);
    const unitClass = classTokens.find((token) => /^u\d+$/.test(token)) ?? null;
    return { unitClass, alt, label: alt, count, unitName: label, href, buildingGid: buildingGidOf(href) };
  });
  return { state: activityState(cell, entries), entries };
}

function parseMerchants(cell: Cell): MerchantObservation {
  const [link] = cell?.links ?? [];
  // The link's text is preferred, then the cell's; `||` also passes over empty text.
  const text = link?.text || cell?.text || null;
  // When no ratio is found, the empty object lets both numbers fall back to null, and the state
  // becomes `unknown`.
  const { nominator: available = null, denominator: capacity = null } = ratioIn(text) ?? {};
  return { state: available === null ? 'unknown' : 'observed', available, capacity, text, href: link?.href ?? null };
}

function cellOf(cells: readonly CellEvidence[], name: string): Cell {
  return cells.find(({ classes }) => classes.includes(name));
}

/** The icons of a kind, each with the link at the same place. */
function iconsOf(cell: Cell, kind?: string): Icon[] {
  // Links are paired after the filter, so the first icon kept takes the first link. An icon beyond
  // the last link gets a null `href`.
  return (cell?.images ?? [])
    .map(({ className, alt }) => ({ classTokens: className.split(/\s+/).filter(Boolean), alt: alt?.trim() || null }))
    .filter(({ classTokens }) => !kind || classTokens.includes(kind))
    .map((icon, at) => ({ ...icon, href: cell?.links[at]?.href ?? null }));
}

/** An empty cell says that nothing goes on; one with something else in it says nothing. */
function activityState(cell: Cell, entries: readonly unknown[]): ObservationState {
  // Entries come first. Without them, a cell that is not there at all is `unknown`, since only a
  // cell that exists can say `none`.
  if (entries.length > 0) return 'observed';
  return cell && cell.images.length + cell.links.length === 0 ? 'none' : 'unknown';
}

/** "3x Phalanx" */
function parseCounted(alt: string | null): { count: number | null; label: string | null } {
  // The amount may be any run without spaces, and `parseAmount` judges whether it is a number. If
  // either part fails, both are null, so a count never stands without its label.
  const [, count, label] = /^(\S+?)\s*x\s+(.+)$/i.exec(alt ?? '') ?? [];
  const number = parseAmount(count);
  return number !== null && label ? { count: number, label } : { count: null, label: null };
}
