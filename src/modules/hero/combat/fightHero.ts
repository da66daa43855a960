import type { FightingDetails, FightingState } from './heroCombat.ts';

/** The hero as the simulator's form shows him: with the animals, this names one exact fight. */
export type FightHero = {
  health: number | null;
  strengthPoints: number | null;
  offPoints: number | null;
  horse: boolean | null;
};

/**
 * The hero page never says that he walks. Here no word of a horse counts as none, or no fight that the game rejected
 * for a hero on foot would ever be known again.
 */
export function fightHeroOfRead(heroState: FightingState, heroDetails: FightingDetails | null): FightHero {
  return {
    health: heroState.healthPercent,
    strengthPoints: heroDetails?.fightingStrengthPoints ?? null,
    offPoints: heroDetails?.offBonus?.points ?? null,
    horse: heroState.mounted === true,
  };
}
