import { isRecord, type JsonRecord } from '../../utils/readers.ts';

const ROW_FIGURES = ['wood', 'clay', 'iron', 'crop', 'upkeep', 'buildTimeSeconds1x'] as const;

/** The first demand that does not hold ends the check of a data file. */
export function demand(holds: boolean, message: string): asserts holds {
  if (!holds) throw new Error(message);
}

export function isPositiveInteger(value: unknown): value is number {
  return Number.isInteger(value) && Number(value) >= 1;
}

/** Tells the level a row describes; `building` begins every message, `seen` holds the levels of the rows before. */
export function checkRowLevel(building: string, row: unknown, seen: Set<number>): { level: number; row: JsonRecord } {
  const fields = isRecord(row) ? row : {};
  const { level } = fields;
  demand(isPositiveInteger(level), `${building}has invalid level number: ${level}`);
  demand(!seen.has(level), `${building}has duplicate level: ${level}`);
  seen.add(level);
  return { level, row: fields };
}

export function checkRowFigures(
  building: string,
  level: number,
  row: JsonRecord,
  optional: readonly (typeof ROW_FIGURES)[number][],
): void {
  for (const figure of ROW_FIGURES) {
    const value = row[figure];
    if (value === undefined && optional.includes(figure)) continue;
    const isAmount = typeof value === 'number' && Number.isFinite(value) && value >= 0;
    demand(isAmount, `${building}level ${level} has invalid ${figure}: ${value}`);
  }
}

export function checkNoLevelMissing(building: string, levels: Iterable<number>): void {
  const sorted = [...levels].sort((a, b) => a - b);
  demand(
    sorted.every((level, index) => level === index + 1),
    `${building}has non-contiguous levels starting from 1: got [${sorted.join(', ')}]`,
  );
}
