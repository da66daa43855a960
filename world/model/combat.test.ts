/*
 * Checks fight against known results, first for a hero alone against animals, then for a hundred
 * soldiers against phalanxes. The shares of losses it returns are turned into whole units before
 * they are compared, and the hero's kills also go through rewardFor to check the loot.
 */
import { describe, expect, test } from 'vitest';
import { fallen, fight } from './combat.ts';
import { rewardFor } from './hero.ts';

const ANIMALS = 4;
const GAULS = 3;
const herd = { t5: 2, t6: 2, t7: 1, t8: 2 };

test.each([
  { strength: 2000, mounted: true, animals: herd, defence: 896, healthLoss: 23, killed: herd, loot: 680 },
  {
    strength: 2000,
    mounted: false,
    animals: herd,
    defence: 1210,
    healthLoss: 32,
    killed: { t5: 1, t6: 1, t7: 1, t8: 1 },
    loot: 400,
  },
  {
    strength: 8350,
    mounted: true,
    animals: { t5: 10, t7: 9 },
    defence: 2140,
    healthLoss: 11,
    killed: { t5: 9, t7: 8 },
    loot: 1680,
  },
])(
  'a hero of $strength, mounted: $mounted, against $animals',
  ({ strength, mounted, animals, killed, ...expected }) => {
    const hero = { strength, mounted, offPercent: 0, damageReduction: 0 };
    const outcome = fight({ tribe: GAULS, troops: {}, hero }, [{ tribe: ANIMALS, troops: animals }], 'raid');
    expect(outcome).toMatchObject({ wins: true, defence: expected.defence, healthLoss: expected.healthLoss });
    // The share is rounded for each kind of unit: in the first case balance is (896 / 2000) **
    // 1.5, about 0.30, so the animals lose 1 / 1.30 or 0.77, which takes 2 of 2 and 1 of 1.
    expect(fallen(animals, outcome.defenderLoses)).toEqual(killed);
    expect(rewardFor(killed).lootOfEachResource).toBe(expected.loot);
  },
);

describe('soldiers against soldiers', () => {
  const swordsmen = { tribe: GAULS, troops: { t2: 100 }, hero: null } as const;
  const riders = { tribe: GAULS, troops: { t6: 100 }, hero: null } as const;
  const phalanxes = (count: number) => [{ tribe: GAULS, troops: { t1: count } } as const];

  // The second and third case share one balance, about 0.17. The attack costs the winner just
  // that, 17 of 100; the raid costs him 0.17 / 1.17, so 15, and the loser 1 / 1.17 of 50, so 43.
  test.each([
    { what: 'a raid on nobody costs nothing', attacker: swordsmen, against: 0, kind: 'raid', lost: 0, killed: 0 },
    { what: 'a raid spares some of both', attacker: swordsmen, against: 50, kind: 'raid', lost: 15, killed: 43 },
    { what: 'an attack wipes the loser out', attacker: swordsmen, against: 50, kind: 'attack', lost: 17, killed: 50 },
    { what: 'a lost attack leaves nobody', attacker: swordsmen, against: 500, kind: 'attack', lost: 100, killed: 93 },
    { what: 'riders meet the other defence', attacker: riders, against: 100, kind: 'attack', lost: 21, killed: 100 },
  ] as const)('$what', ({ attacker, against, kind, lost, killed }) => {
    const { attackerLoses, defenderLoses } = fight(attacker, phalanxes(against), kind);
    expect([100 * attackerLoses, against * defenderLoses].map(Math.round)).toEqual([lost, killed]);
  });
});
