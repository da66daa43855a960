import { type AnimalCounts, type AnimalsReason, killedAnimals, normalizeAnimals, totalUpkeep } from './animals.ts';

export type ResourceType = (typeof RESOURCE_TYPES)[number];

/** `resources` is what is won of each kind, `total` of all four. */
export type RewardEstimate = { assumed: true } & (
  | { resources: number; total: number; animalsKilled: AnimalCounts; killedUpkeep: number; reason: null }
  | { resources: null; total: null; animalsKilled: null; killedUpkeep: null; reason: RewardReason }
);

export type RewardEstimator = {
  estimate(animals: AnimalCounts | null): { total: number | null; resources?: number | null; assumed?: true };
};

type RewardReason = AnimalsReason | 'killed-fraction-invalid' | 'reward-factor-invalid';

export const RESOURCE_TYPES = ['lumber', 'clay', 'iron', 'crop'] as const;

/** Of each resource, for every point of upkeep that is killed. */
export const DEFAULT_REWARD_PER_UPKEEP = 40;

/** A raid that is won kills more than half of the animals. */
const CONSERVATIVE_KILL_FRACTION = 0.5;

export function isRewardFactor(rewardPerUpkeep: number): boolean {
  return Number.isFinite(rewardPerUpkeep) && rewardPerUpkeep > 0;
}

export function estimateReward({
  animals,
  killedFraction,
  rewardPerUpkeep = DEFAULT_REWARD_PER_UPKEEP,
}: {
  animals: AnimalCounts | null;
  killedFraction: number;
  rewardPerUpkeep?: number;
}): RewardEstimate {
  const { counts, reason } = normalizeAnimals(animals);
  if (!counts) return noEstimate(reason);
  if (!(killedFraction >= 0 && killedFraction <= 1)) return noEstimate('killed-fraction-invalid');
  if (!isRewardFactor(rewardPerUpkeep)) return noEstimate('reward-factor-invalid');

  const animalsKilled = killedAnimals(counts, killedFraction);
  const killedUpkeep = totalUpkeep(animalsKilled);
  const resources = Math.round(killedUpkeep * rewardPerUpkeep);
  const total = resources * RESOURCE_TYPES.length;
  return { resources, total, animalsKilled, killedUpkeep, assumed: true, reason: null };
}

/** A floor of the reward that needs no reading of the hero; it rounds once, over the whole herd. */
function createConservativeRewardEstimator({ killFraction = CONSERVATIVE_KILL_FRACTION } = {}): RewardEstimator {
  return {
    estimate(animals) {
      const { counts } = normalizeAnimals(animals);
      if (!counts) return { resources: null, total: null, assumed: true };
      const resources = Math.floor(totalUpkeep(counts) * DEFAULT_REWARD_PER_UPKEEP * killFraction);
      return { resources, total: resources * RESOURCE_TYPES.length, assumed: true };
    },
  };
}

export const conservativeRewardEstimator = createConservativeRewardEstimator();

function noEstimate(reason: RewardReason): RewardEstimate {
  return { resources: null, total: null, animalsKilled: null, killedUpkeep: null, assumed: true, reason };
}
