/*
 * Tests how the owner's limit, the capital mark and the catalogue maximum combine into the highest
 * level of a resource field, and whether the owner's limit decided it. The first table varies the
 * village against a fixed maximum of 20; the second has no usable maximum.
 */
import { expect, test } from 'vitest';
import { resolveEffectiveResourceFieldMaxLevel } from './resourceFieldLevelPolicy.ts';

const CLAY_PIT = 2;
const manual = (maxFieldLevel?: number) => ({ maxFieldLevelMode: 'manual', maxFieldLevel });

// For manual(12) outside the capital the game's maximum is min(20, 10) = 10; 12 lies above it, so
// 10 stands and is not credited to the owner. A limit of exactly 10 is credited.
test.each([
  { village: {}, level: 10, byOwner: false, why: 'the game stops at 10 outside the capital' },
  { village: { isCapital: null }, level: 10, byOwner: false, why: 'an unknown capital is none' },
  { village: { isCapital: true }, level: 20, byOwner: false, why: 'the capital has the full height' },
  { village: { isCapital: true, maxFieldLevel: 10 }, level: 20, byOwner: false, why: 'a bare 10 is the old default' },
  { village: { isCapital: true, maxFieldLevel: 12 }, level: 12, byOwner: true, why: 'any other bare limit is meant' },
  { village: { maxFieldLevel: 0 }, level: 0, byOwner: true, why: 'no field at all is a wish too' },
  { village: { ...manual(7), maxFieldLevelMode: 'auto' }, level: 10, byOwner: false, why: 'automatic ignores it' },
  { village: manual(), level: 10, byOwner: false, why: 'manual without a number' },
  { village: manual(10), level: 10, byOwner: true, why: 'the limit equals the maximum' },
  { village: manual(12), level: 10, byOwner: false, why: 'a limit above the maximum' },
  {
    village: { ...manual(5), currentVillage: { maxFieldLevelMode: 'auto', isCapital: true } },
    ...{ level: 20, byOwner: false, why: 'the current village decides' },
  },
])('fields grow to $level: $why', ({ village, level, byOwner }) => {
  expect(resolveEffectiveResourceFieldMaxLevel(village, CLAY_PIT, 20)).toEqual({
    effectiveMaxLevel: level,
    reachedByManualLimit: byOwner,
  });
});

// Gid 5 is no resource field, and gid 1 comes without a maximum. The manual limit of 3 must not
// stand in for either.
test.each([
  { gid: 5, catalogMaxLevel: 20 },
  { gid: 1, catalogMaxLevel: null },
])('no limit is known for $gid with the maximum $catalogMaxLevel', ({ gid, catalogMaxLevel }) => {
  expect(resolveEffectiveResourceFieldMaxLevel(manual(3), gid, catalogMaxLevel)).toEqual({
    effectiveMaxLevel: null,
    reachedByManualLimit: false,
  });
});
