/*
 * Turns the hero's points and items into the figures a fight needs, finds out where he is, and
 * prices the animals he kills. His place is not stored: it follows from the troops of his home
 * village and from the movements, which must therefore hold him in one place at a time.
 */
import type { Movement, Troops, Village, World } from './types.ts';
import { HERO, upkeepOf } from './units.ts';

/** The hero as a fight sees him. */
export type Fighter = { strength: number; offPercent: number; mounted: boolean; damageReduction: number };
export type Whereabouts = { at: 'home' | 'nowhere' } | { at: 'outbound' | 'returning'; movement: Movement };

export const STRENGTH_OF_ANY_HERO = 100;
export const STRENGTH_A_POINT = 80;
export const OFF_PERCENT_A_POINT = 0.2;
const NATURE = 4;
const LOOT_A_CROP = 40;

export const heroHome = ({ villages, hero }: World): Village | undefined =>
  villages.find(({ id }) => id === hero.homeId);
export const heroIsHome = (world: World): boolean => (heroHome(world)?.troops[HERO] ?? 0) > 0;

/** Where the hero is: nowhere means that he is dead. */
export function whereabouts(world: World): Whereabouts {
  if (heroIsHome(world)) return { at: 'home' };
  // Foreign troops can include a hero too; their movements have no home id and are passed over.
  const movement = world.movements.find(({ homeId, troops }) => homeId !== null && troops[HERO]);
  if (!movement) return { at: 'nowhere' };
  return { at: movement.kind === 'return' ? 'returning' : 'outbound', movement };
}

export function fighterOf({ hero }: World): Fighter {
  // With 10 strength points and an item of 50 the strength is 100 + 800 + 50 = 950.
  return {
    strength: STRENGTH_OF_ANY_HERO + hero.strengthPoints * STRENGTH_A_POINT + hero.itemStrength,
    offPercent: hero.offPoints * OFF_PERCENT_A_POINT,
    mounted: hero.mounted,
    damageReduction: hero.damageReduction,
  };
}

/** What killed animals bring the hero. */
export function rewardFor(killed: Troops): { experience: number; lootOfEachResource: number } {
  const experience = upkeepOf(NATURE, killed);
  return { experience, lootOfEachResource: LOOT_A_CROP * experience };
}
