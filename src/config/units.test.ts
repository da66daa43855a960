/*
 * Holds the unit tables against the game's data file, so that a slip in either shows up as a
 * failing test.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { CARRY_CAPACITY_BY_TRIBE_AND_UNIT, UNIT_NAMES_BY_TRIBE } from './units.ts';

type Tribes = Record<string, { units: Record<string, { name: string; carries: number }> }>;

const file = new URL('../game/data/units.json', import.meta.url);
const tribes: Tribes = JSON.parse(readFileSync(file, 'utf8'));

test('names and loads agree with the published figures', () => {
  // Compares the keys as lists, so the order of the tribes has to agree as well.
  expect(Object.keys(UNIT_NAMES_BY_TRIBE)).toEqual(Object.keys(tribes));
  for (const [tribe, { units }] of Object.entries(tribes)) {
    for (const [unit, { name, carries }] of Object.entries(units)) {
      expect(UNIT_NAMES_BY_TRIBE[tribe]?.[unit]).toBe(name);
      const loads = CARRY_CAPACITY_BY_TRIBE_AND_UNIT[tribe];
      // Tribes without a table of loads are passed over; their names are still checked. The label
      // tells which unit failed.
      if (loads) expect(loads[unit], `${tribe} ${unit}`).toBe(carries);
    }
  }
});
