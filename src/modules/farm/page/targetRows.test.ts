/*
 * Feeds hand-made row views to the two pure row functions, so no browser page is needed. Each row
 * case overrides a few fields of one base row and compares just the named result fields. The sign
 * cases go straight to the flag function.
 */
import { expect, test } from 'vitest';
import type { TargetRowView } from './targetRows.page.ts';
import { farmTargetRow, raidStatusFlag } from './targetRows.ts';

/**
 * Ten troops carry 600 without exceeding the limit but not 700, so the table's figure for this
 * tribe and unit must lie from 60 to below 70.
 */
const ROW: TargetRowView = {
  id: '90001',
  isActive: true,
  unitClasses: ['unit_small', 'tribe2', 't1'],
  troopCount: '10',
  lastLoot: '600',
  averageLoot: '450',
  signs: '',
  hasLostAttack: false,
  hasWonWithLosses: false,
  texts: { distance: '4.5', lastRaidTime: '', lootCapacity: null, coordinates: null, troopsCell: null },
};

test.each<{ row: Partial<TargetRowView>; expected: object; why: string }>([
  { row: {}, expected: { requiredTroops: 10, lastLoot: 600, lootExceedsCapacity: false }, why: 'a full load' },
  { row: { lastLoot: '700' }, expected: { lootExceedsCapacity: true, isActive: true }, why: 'more than ten carry' },
  {
    row: { lastLoot: '700', unitClasses: ['tribe9', 't1'] },
    expected: { lootExceedsCapacity: false },
    why: 'a tribe whose troops carry nobody knows how much',
  },
  {
    row: { lastLoot: '240/600' },
    expected: { lastLoot: null, loot: null, lootParseValid: false },
    why: 'loot that is no plain number',
  },
  { row: { id: null }, expected: { targetId: '7' }, why: 'a row without any id' },
  {
    row: { hasLostAttack: true, hasWonWithLosses: true },
    expected: { isUnsafeLastRaid: true, unsafeLastRaidReason: 'lost_last_attack' },
    why: 'both marks',
  },
])('reads $why', ({ row, expected }) => {
  // The row index 7 passed here is what a row without an id gets back as its target id, as the
  // string '7'.
  expect(farmTargetRow({ ...ROW, ...row }, 7)).toMatchObject(expected);
});

// Spacing, case and word order vary on purpose. Two inputs name two signs at once and so pin down
// which one wins.
test.each([
  ['attack_won', 'safe'],
  ['Red swords, partial loss', 'red_swords'],
  ['swords-red', 'red_swords'],
  ['full_loss orange swords', 'full_loss'],
  ['orangeSwords', 'orange_swords'],
  ['partial loss', 'partial_loss'],
])('a row that says "%s" is flagged %s', (signs, expected) => {
  expect(raidStatusFlag(signs)).toBe(expected);
});
