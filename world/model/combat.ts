import { sumOf } from './amounts.ts';
import type { Fighter } from './hero.ts';
import type { Tribe, Troops } from './types.ts';
import { HERO, presentUnits, type UnitKey, unitOf } from './units.ts';

/** With a `defenceFactor`, they defend so many times better than their figures say. */
export type Force = { tribe: Tribe; troops: Troops; defenceFactor?: number };
export type Attacker = Force & { hero: Fighter | null };
/** How a fight goes; both sides lose a share of every kind of unit, from 0 to 1. */
export type Outcome = {
  attack: number;
  defence: number;
  wins: boolean;
  attackerLoses: number;
  defenderLoses: number;
  /** What the hero loses of his health, in percent. */
  healthLoss: number;
};

const DEFENCE_OF_THE_LAND = 10;
const POWER_BOUNDS = [1.2578, 1.5] as const;

/**
 * The one fight of the game, behind every raid and the combat simulator. Raids end before a side is wiped out, attacks
 * don't. A draw is lost.
 */
export function fight(
  { tribe, troops, hero }: Attacker,
  defenders: readonly Force[],
  kind: 'attack' | 'raid',
): Outcome {
  const strengthOf = (riding: boolean): number => {
    const units = soldiersOf(troops).filter(([key]) => isRider(tribe, key) === riding);
    const strength = sumOf(units.map(([key, count]) => count * unitOf(tribe, key).attack));
    return (strength + (hero?.mounted === riding ? hero.strength : 0)) * (1 + (hero?.offPercent ?? 0) / 100);
  };
  const riders = strengthOf(true);
  const attack = riders + strengthOf(false);
  const ridersShare = attack > 0 ? riders / attack : 0;
  const defenceOf = (force: Force) =>
    soldiersOf(force.troops).map(([key, count]) => {
      const { defenceCavalry, defenceInfantry } = unitOf(force.tribe, key);
      return count * (force.defenceFactor ?? 1) * (defenceCavalry * ridersShare + defenceInfantry * (1 - ridersShare));
    });
  const defence = DEFENCE_OF_THE_LAND + sumOf(defenders.flatMap(defenceOf));

  const heads = sumOf(
    [troops, ...defenders.map((force) => force.troops)].flatMap(soldiersOf).map(([, count]) => count),
  );
  const power = powerOf(heads + (hero ? 1 : 0));
  const wins = attack > defence;
  const balance = (wins ? defence / attack : attack / defence) ** power;
  const [winnerLoses, loserLoses] = kind === 'raid' ? [balance / (1 + balance), 1 / (1 + balance)] : [balance, 1];
  const attackerLoses = wins ? winnerLoses : loserLoses;
  return {
    attack: Math.round(attack),
    defence: Math.round(defence),
    wins,
    attackerLoses,
    defenderLoses: wins ? loserLoses : winnerLoses,
    healthLoss: hero ? Math.max(0, Math.round(100 * attackerLoses) - hero.damageReduction) : 0,
  };
}

/** The units behind a share of losses; the hero loses health instead. */
export const fallen = (troops: Troops, share: number): Troops =>
  Object.fromEntries(soldiersOf(troops).map(([key, count]) => [key, Math.round(count * share)]));

const soldiersOf = (troops: Troops): [UnitKey, number][] => presentUnits(troops).filter(([key]) => key !== HERO);

const isRider = (tribe: Tribe, key: UnitKey): boolean => unitOf(tribe, key).building === 'stable';

/** The more take part, the less a small advantage saves. */
function powerOf(heads: number): number {
  const [least, most] = POWER_BOUNDS;
  return Math.min(most, Math.max(least, 2 * (1.8592 - heads ** 0.015)));
}
