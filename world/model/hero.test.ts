/*
 * Pins down the outcome of a hero's raid on animals for a given strength, mount and herd.
 */
import { expect, test } from 'vitest';
import { heroRaid } from './hero.ts';

const herd = { t5: 2, t6: 2, t7: 1, t8: 2 };

// Loot of each resource is 40 times the experience, so 17 gives 680. The first two rows differ
// only in the mount.
test.each([
  [2000, true, herd, { defence: 896, healthLoss: 23, killed: herd, experience: 17, lootOfEachResource: 680 }],
  [
    ...([2000, false, herd] as const),
    { defence: 1210, healthLoss: 32, killed: { t5: 1, t6: 1, t7: 1, t8: 1 }, experience: 10, lootOfEachResource: 400 },
  ],
  [
    ...([8350, true, { t5: 10, t7: 9 }] as const),
    { defence: 2140, healthLoss: 11, killed: { t5: 9, t7: 8 }, experience: 42, lootOfEachResource: 1680 },
  ],
])('a hero of %d, mounted: %s, against %j', (strength, mounted, animals, expected) => {
  expect(heroRaid({ strength, mounted, offPercent: 0, damageReduction: 0 }, animals)).toMatchObject(expected);
});
