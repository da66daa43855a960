/*
 * Checks two independent answers about one village: how high the game lets fields grow, and which
 * limit the owner has set. Each row puts the same settings through both, with the catalog's
 * maximum held at 20.
 */
import { expect, test } from 'vitest';
import {
  isVillageCapital,
  resolveConfiguredResourceFieldLimit,
  resolveResourceFieldGameMaxLevel,
} from './resourceFieldLevelPolicy.ts';

/**
 * Called without a number, it gives manual mode with an undefined limit, for which the policy
 * answers null.
 */
const manual = (maxFieldLevel?: number) => ({ maxFieldLevelMode: 'manual', maxFieldLevel });

test.each([
  { village: {}, game: 10, owner: null, why: 'the game stops at 10 outside the capital' },
  { village: { isCapital: null }, game: 10, owner: null, why: 'an unknown capital is none' },
  { village: { isCapital: true }, game: 20, owner: null, why: 'the capital has the full height' },
  { village: { isCapital: true, maxFieldLevel: 10 }, game: 20, owner: null, why: 'a bare 10 is the old default' },
  { village: { isCapital: true, maxFieldLevel: 12 }, game: 20, owner: 12, why: 'any other bare limit is meant' },
  { village: { maxFieldLevel: 0 }, game: 10, owner: 0, why: 'no field at all is a wish too' },
  { village: { ...manual(7), maxFieldLevelMode: 'auto' }, game: 10, owner: null, why: 'automatic ignores it' },
  { village: manual(), game: 10, owner: null, why: 'manual without a number' },
  { village: manual(10), game: 10, owner: 10, why: 'a manual 10 is meant' },
  { village: manual(12), game: 10, owner: 12, why: 'a limit does not raise the maximum' },
  {
    village: { ...manual(5), currentVillage: { maxFieldLevelMode: 'auto', isCapital: true } },
    game: 20,
    owner: null,
    why: 'the current village decides',
  },
])('the game allows $game and the owner $owner: $why', ({ village, game, owner }) => {
  // Without a capital mark the result is the smaller of 20 and 10.
  expect(resolveResourceFieldGameMaxLevel(20, isVillageCapital(village))).toBe(game);
  // The owner's limit is not cut to the game's: a manual 12 stays 12 where the game stops at 10.
  expect(resolveConfiguredResourceFieldLimit(village)).toBe(owner);
});

test("without the catalog's maximum the game's is unknown", () => {
  expect(resolveResourceFieldGameMaxLevel(null, true)).toBeNull();
});
