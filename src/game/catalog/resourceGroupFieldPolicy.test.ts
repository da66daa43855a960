/*
 * Exercises the choice of the next field to upgrade, the level-by-level plan of a group and the
 * reading of net crop. Small helpers turn bare levels into field lists, so that a row shows only
 * what decides its case. The tests also hold the policy to answering null, an empty list or 0 for
 * input it cannot rely on.
 */
import { expect, test } from 'vitest';
import type { ResourceFieldKey } from './buildAction.ts';
import {
  computeResourceGroupAggregateTransitions,
  countRemainingResourceFieldUpgrades,
  readInjectedNetCrop,
  selectNextEvenResourceFieldUpgrade,
  selectNextResourceFieldUpgrade,
} from './resourceGroupFieldPolicy.ts';

/**
 * Object keys are texts, hence the `Number`. A record cannot hold one slot twice either, so a
 * duplicate has to be made by joining two lists.
 */
const fieldsAt = (levelBySlot: Record<number, number>) =>
  Object.entries(levelBySlot).map(([slotId, currentLevel]) => ({ slotId: Number(slotId), currentLevel }));

test.each<{ levels: Record<number, number>; slotId?: number }>([
  { levels: { 1: 5, 2: 5, 3: 4, 4: 5 }, slotId: 3 },
  { levels: { 4: 5, 1: 5 }, slotId: 1 },
  { levels: { 1: 7, 2: 9 } },
  { levels: { 1: 5, 0: 1 } },
  { levels: { 1: 5, 2: 1.5 } },
])('toward level 7, fields at $levels go on with slot $slotId', ({ levels, slotId }) => {
  const next = selectNextResourceFieldUpgrade({ fields: fieldsAt(levels), targetLevel: 7 });
  // Rows without `slotId` expect no choice: null turns into undefined here. They cover a target
  // already reached, a slot id of 0 and a level of 1.5.
  expect(next?.slotId).toBe(slotId);
  if (next) expect(next.attemptedTargetLevel).toBe(next.currentLevel + 1);
});

/**
 * Two croplands share one stock, so a tie between them cannot be settled by stock.
 */
const KEYS: readonly ResourceFieldKey[] = ['woodcutter', 'cropland', 'cropland'];
const typed = (...levels: number[]) =>
  levels.map((currentLevel, index) => ({
    slotId: index + 1,
    currentLevel,
    buildingKey: KEYS[index] ?? 'ironMine',
  }));

// A net crop of 10 is not below the floor of 10, so the stock decides. In the last row the
// woodcutter at level 4 is not among the lowest, so its scarce wood does not count, and the two
// croplands fall back to the slot id.
test.each([
  { levels: [3, 2], netCrop: 5, stock: null, slotId: 2, rule: 'lowest-level' },
  { levels: [2, 2], netCrop: 5, stock: { wood: 1, crop: 9 }, slotId: 2, rule: 'low-net-crop' },
  { levels: [2, 2], netCrop: 10, stock: { wood: 100, crop: 300 }, slotId: 1, rule: 'lowest-stock' },
  { levels: [2, 2], netCrop: 10, stock: { wood: 300, crop: 100 }, slotId: 2, rule: 'lowest-stock' },
  { levels: [2, 2], netCrop: null, stock: { wood: 100, crop: 100 }, slotId: 1, rule: 'slot-id' },
  { levels: [2, 2], netCrop: 10, stock: { wood: 100 }, slotId: 1, rule: 'slot-id' },
  { levels: [4, 2, 2], netCrop: null, stock: { wood: 1, crop: 5 }, slotId: 2, rule: 'slot-id' },
])('even choice of $levels with crop $netCrop and stock $stock: $rule', ({ levels, netCrop, stock, slotId, rule }) => {
  const choice = selectNextEvenResourceFieldUpgrade({
    fields: typed(...levels),
    targetLevel: 7,
    netCrop,
    lowNetCropFloorPerHour: 10,
    stock,
  });
  expect(choice).toMatchObject({ slotId, rule, buildingKey: KEYS[slotId - 1] });
});

test('a group rises level by level, the lowest fields first', () => {
  // Slot 2 climbs alone from 2 to 4 and is then joined by slots 1 and 3; slot 4 is past the target
  // and never appears.
  const group = { fields: fieldsAt({ 1: 4, 2: 2, 3: 4, 4: 8 }), targetLevel: 5 };
  expect(computeResourceGroupAggregateTransitions(group)).toEqual([
    { fromLevel: 2, toLevel: 3, fieldCount: 1, slotIds: [2] },
    { fromLevel: 3, toLevel: 4, fieldCount: 1, slotIds: [2] },
    { fromLevel: 4, toLevel: 5, fieldCount: 3, slotIds: [1, 2, 3] },
  ]);
  // Both views agree: 1 + 1 + 3 by transition, 3 + 1 + 1 by field.
  expect(countRemainingResourceFieldUpgrades(group)).toBe(5);
});

test('one doubtful field spoils the whole list', () => {
  // Slot 2 is listed twice, with levels 2 and 3.
  const group = { fields: [...fieldsAt({ 1: 4, 2: 2 }), ...fieldsAt({ 2: 3 })], targetLevel: 5 };
  expect(selectNextResourceFieldUpgrade(group)).toBeNull();
  expect(computeResourceGroupAggregateTransitions(group)).toEqual([]);
  expect(countRemainingResourceFieldUpgrades(group)).toBe(0);
});

test('an unreadable net crop is unknown', () => {
  // The reader receives the id as text, and a negative production is a valid answer.
  expect(readInjectedNetCrop((id) => ({ netCrop: id === '7' ? -12 : 0 }), 7)).toBe(-12);
  expect(readInjectedNetCrop(() => ({ netCrop: '5' }), 7)).toBeNull();
  expect(readInjectedNetCrop(() => undefined, 7)).toBeNull();
  expect(
    readInjectedNetCrop(() => {
      throw new Error('no store');
    }, 7),
  ).toBeNull();
});
