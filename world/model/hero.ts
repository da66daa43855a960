import type { Troops, World } from './types.ts';
import { HERO, presentUnits, unitOf } from './units.ts';

/** The hero as a fight sees him. */
export type Fighter = { strength: number; offPercent: number; mounted: boolean; damageReduction: number };

const STRENGTH_OF_ANY_HERO = 100;
const STRENGTH_A_POINT = 80;
const OFF_PERCENT_A_POINT = 0.2;
const NATURE = 4;
const DEFENCE_OF_THE_LAND = 10;
const LOOT_A_CROP = 40;

export const heroIsHome = ({ villages, hero }: World): boolean =>
  (villages.find(({ id }) => id === hero.homeId)?.troops[HERO] ?? 0) > 0;

export function fighterOf({ hero }: World): Fighter {
  return {
    strength: STRENGTH_OF_ANY_HERO + hero.strengthPoints * STRENGTH_A_POINT + hero.itemStrength,
    offPercent: hero.offPoints * OFF_PERCENT_A_POINT,
    mounted: hero.mounted,
    damageReduction: hero.damageReduction,
  };
}

/** The one function behind a raid on an oasis and the combat simulator. */
export function heroRaid({ strength, offPercent, mounted, damageReduction }: Fighter, herd: Troops) {
  const kinds = presentUnits(herd);
  const animals = kinds.reduce((sum, [, count]) => sum + count, 0);
  const attack = strength * (1 + offPercent / 100);
  const defence = kinds.reduce((sum, [key, count]) => {
    const { defenceCavalry, defenceInfantry } = unitOf(NATURE, key);
    return sum + count * (mounted ? defenceCavalry : defenceInfantry);
  }, DEFENCE_OF_THE_LAND);
  const wins = attack > defence;
  const power = Math.min(1.5, Math.max(1.2578, 2 * (1.8592 - (1 + animals) ** 0.015)));
  const balance = (wins ? defence / attack : attack / defence) ** power;
  const heroShare = (wins ? balance : 1) / (1 + balance);
  const killed: Troops = Object.fromEntries(kinds.map(([key, count]) => [key, Math.round(count * (1 - heroShare))]));
  const experience = presentUnits(killed).reduce((sum, [key, count]) => sum + count * unitOf(NATURE, key).upkeep, 0);
  return {
    attack: Math.round(attack),
    defence,
    wins,
    killed,
    experience,
    lootOfEachResource: LOOT_A_CROP * experience,
    healthLoss: Math.max(0, Math.round(100 * heroShare) - damageReduction),
  };
}
