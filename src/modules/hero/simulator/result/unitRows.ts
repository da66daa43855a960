/*
 * Turns the four troop rows of one side's table into amounts keyed by unit. Both exported
 * functions share the same reading and differ only in how a column number becomes a key: by its
 * position, or by the icon above it. A row is taken whole or not at all, so one bad cell makes
 * that row not shown, with a reason, while the other rows are still read.
 */
import { parseTravianAmount } from '../../../../game/texts.ts';
import { classNumber } from '../shownText.ts';
import { notShown, type Shown, shown, UNKNOWN_REASON, type UnitAmounts } from './resultReading.ts';
import type { SimulatorResultSide } from './simulatorResult.page.ts';

export type UnitRows = Record<keyof typeof UNIT_ROWS, Shown<UnitAmounts>>;

type KeyOfColumn = (column: number) => string | undefined;

/**
 * Maps the names used in the result to the row classes of the table; UnitRows takes its keys from
 * here.
 */
const UNIT_ROWS = {
  initial: 'troopsInitial',
  lost: 'troopsLoss',
  wounded: 'troopsWounded',
  result: 'troopsResult',
} as const;

/** Keyed as the form's fields are: "t1" and on, the hero being "t11". */
export function rowsByColumn(side: SimulatorResultSide): UnitRows {
  return readRows(side, (column) => `t${column}`);
}

/** Keyed by the unit whose icon heads the column. */
export function rowsByUnit(side: SimulatorResultSide): UnitRows {
  // Picks the one class token that names a unit: "unit u31" gives "u31", and "uhero" is accepted
  // too. Tokens that only contain such a text don't match.
  const unitIn = (icon: string | null | undefined) => icon?.split(/\s+/).find((token) => /^u(\d+|hero)$/.test(token));
  // Columns count from 1 and the icons from 0, so the cell of class "unit1" belongs to
  // unitIcons[0].
  return readRows(side, (column) => unitIn(side.unitIcons?.[column - 1]));
}

function readRows(side: SimulatorResultSide, keyOf: KeyOfColumn): UnitRows {
  const row = (name: keyof UnitRows) => readRow(side.rows[UNIT_ROWS[name]], keyOf);
  return { initial: row('initial'), lost: row('lost'), wounded: row('wounded'), result: row('result') };
}

function readRow(cells: SimulatorResultSide['rows']['troopsLoss'], keyOf: KeyOfColumn): Shown<UnitAmounts> {
  if (!cells) return notShown(UNKNOWN_REASON.ROW_MISSING);
  // A row that exists but has no cells is refused, or it would pass as a side without troops.
  if (cells.length === 0) return notShown(UNKNOWN_REASON.CELL_UNREADABLE);
  const amounts = new Map<number, number>();
  for (const { cell, text } of cells) {
    const column = classNumber(cell, 'unit');
    const amount = parseTravianAmount(text);
    // A second cell for the same column is refused as well, because nothing tells which of the two
    // amounts holds.
    if (column === null || amount === null || amounts.has(column)) return notShown(UNKNOWN_REASON.CELL_UNREADABLE);
    amounts.set(column, amount);
  }

  const row: UnitAmounts = {};
  // Sorted by number, so the keys are added in column order however the cells stood: columns 10,
  // 2, 1 become 1, 2, 10.
  for (const [column, amount] of [...amounts].sort(([one], [other]) => one - other)) {
    const key = keyOf(column);
    if (!key) return notShown(UNKNOWN_REASON.UNIT_ICONS_UNREADABLE);
    row[key] = amount;
  }
  return shown(row);
}
