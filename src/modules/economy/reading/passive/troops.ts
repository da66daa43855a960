/*
 * Turns the raw rows of two troop tables into typed reads: the units that stand in the village,
 * and the movements to and from it. Both readers work on plain table objects and touch no page. A
 * unit's class gives its kind and tribe, while a movement's section is pieced together from two
 * clues, its header's position and its type class, which may disagree.
 */
import { SUPPORTED_TRIBES } from '../../../../game/catalog/catalogTribe.ts';
import { onlyAmountIn, parseAmount } from '../../../../game/texts.ts';
import type { TroopMovementRow, TroopMovementsRead, TroopsAtHomeRead, UnitAtHome } from '../../village/troopReads.ts';
import { collapsedText, wholeNumberOf } from '../pageText.ts';
import type { MovementsTable, TroopsTable } from './troops.page.ts';

const UNITS_A_TRIBE = 10;
/** The animals are numbered like a fourth tribe. */
const ANIMAL_BLOCK = 3;
const MOVEMENT_SECTION_BY_HEADER_POSITION = [undefined, 'incoming', 'outgoing'] as const;
const PROVEN_MOVEMENT_TYPES = new Map<string | null, Pick<TroopMovementRow, 'section' | 'kind'>>([
  ['def1', { section: 'incoming', kind: 'reinforcement' }],
  ['att2', { section: 'outgoing', kind: 'attack' }],
]);

/** Null for a table that says nothing. */
export function readTroopsAtHome({ tablePresent, rows }: TroopsTable): TroopsAtHomeRead | null {
  if (!tablePresent) return { state: 'absent', units: [], troopTotal: null };
  // The length check is needed because `every` holds for an empty list: without it a table with no
  // rows would be reported as a certain zero instead of null.
  if (rows.length > 0 && rows.every(({ noTroops }) => noTroops)) return { state: 'none', units: [], troopTotal: 0 };
  const units = rows
    .filter(
      ({ noTroops, unitClass, countText, nameText }) => !noTroops && (unitClass ?? countText ?? nameText) !== null,
    )
    .map(({ unitClass, countText, nameText }) => ({
      unitId: unitClass,
      count: parseAmount(countText),
      name: collapsedText(nameText),
      ...classifyTroopUnit(unitClass),
    }));
  if (units.length === 0) return null;
  // Soldiers of a tribe that the catalog does not know are of no known kind.
  const troopTotal = units
    .filter(({ kind }) => kind !== 'hero' && kind !== 'animal')
    .reduce<number | null>((sum, { count }) => (sum === null || count === null ? null : sum + count), 0);
  // One unreadable count makes the total null, though the units are still returned. With only a
  // hero or animals listed the total is 0.
  return { state: 'rows', units, troopTotal };
}

export function readTroopMovements({ tablePresent, headerCount, rows }: MovementsTable): TroopMovementsRead {
  if (!tablePresent) return { state: 'absent', rows: [] };
  return { state: rows.length > 0 ? 'rows' : 'none', rows: rows.map((row) => readTroopMovementRow(row, headerCount)) };
}

function classifyTroopUnit(unitClass: string | null): Pick<UnitAtHome, 'kind' | 'tribe'> {
  if (unitClass === 'uhero') return { kind: 'hero', tribe: null };
  // `u13` gives floor(12 / 10) = 1, and `u31` to `u40` give 3. A missing class gives NaN, which
  // finds no tribe and ends as unknown.
  const block = Math.floor((Number(unitClass?.slice(1)) - 1) / UNITS_A_TRIBE);
  const tribe = SUPPORTED_TRIBES[block];
  if (tribe) return { kind: 'troop', tribe };
  return { kind: block === ANIMAL_BLOCK ? 'animal' : 'unknown', tribe: null };
}

function readTroopMovementRow(row: MovementsTable['rows'][number], headerCount: number): TroopMovementRow {
  // A single header may be either one.
  const byPosition = headerCount === 2 ? MOVEMENT_SECTION_BY_HEADER_POSITION[row.headerIndex] : undefined;
  const { section: byType, kind = null } = PROVEN_MOVEMENT_TYPES.get(row.typeClass) ?? {};
  // Both clues must be there to contradict each other. A single clue decides the section alone,
  // but the row is then marked as assumed.
  const isContradicted = byPosition && byType && byPosition !== byType;
  return {
    section: isContradicted ? 'unknown' : (byPosition ?? byType ?? 'unknown'),
    type: row.typeClass || null,
    kind,
    count: onlyAmountIn(row.countText),
    seconds: wholeNumberOf(row.timerValue?.trim()),
    assumed: !byPosition || byPosition !== byType,
  };
}
