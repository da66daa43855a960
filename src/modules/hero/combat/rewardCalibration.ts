/*
 * Measures a reported bounty against the reward model. The killed animals give the upkeep from
 * which the model's amount per resource follows, and each reported amount, as well as their mean,
 * goes through the same comparison. Input that cannot be used gives a reason, with null in all
 * other fields.
 */
import { asCount } from '../state/heroSnapshot.ts';
import { type AnimalCounts, type AnimalsReason, normalizeAnimals, totalAnimals, totalUpkeep } from './animals.ts';
import { DEFAULT_REWARD_PER_UPKEEP, isRewardFactor, RESOURCE_TYPES, type ResourceType } from './reward.ts';

export type RewardCalibration =
  (Calibrated & { reason: null }) | (Record<keyof Calibrated, null> & { reason: CalibrationReason });

type Calibrated = {
  killedAnimals: number;
  killedUpkeep: number;
  perResource: Record<ResourceType, Comparison>;
  /**
   * Taken from the mean of the four resources, as are rewardPerAnimal and the overall deviation.
   */
  rewardPerUpkeep: number;
  rewardPerAnimal: number;
  modelledPerResource: number;
  deviation: number | null;
};

type Comparison = {
  reported: number;
  perUpkeep: number;
  perAnimal: number;
  modelled: number;
  /**
   * Signed, as a fraction of the modelled amount: negative when the report brought less.
   */
  deviation: number | null;
};

type CalibrationReason = AnimalsReason | 'bounty-invalid' | 'reward-factor-invalid' | 'no-animals-killed';

/** How far a battle report's bounty lies from what the reward model says. */
export function calibrateRewardFromReport({
  killed,
  bounty,
  rewardPerUpkeep = DEFAULT_REWARD_PER_UPKEEP,
}: {
  /**
   * Animals already killed, so no loss fraction is applied to them.
   */
  killed: AnimalCounts;
  bounty: Record<ResourceType, number>;
  rewardPerUpkeep?: number;
}): RewardCalibration {
  const { counts, reason } = normalizeAnimals(killed);
  if (!counts) return noCalibration(reason);
  if (RESOURCE_TYPES.some((type) => asCount(bounty[type]) === null)) return noCalibration('bounty-invalid');
  if (!isRewardFactor(rewardPerUpkeep)) return noCalibration('reward-factor-invalid');
  const killedAnimals = totalAnimals(counts);
  // Without kills, the amounts per animal would divide by 0.
  if (killedAnimals === 0) return noCalibration('no-animals-killed');

  const killedUpkeep = totalUpkeep(counts);
  // Rounded in the same way as in estimateReward, so that both give the same amount for the same
  // kills.
  const modelled = Math.round(killedUpkeep * rewardPerUpkeep);
  // With 17 upkeep the model says 680, so 340 crop gives 20 per upkeep and a deviation of -0.5. A
  // very small factor can round the model to 0, and the deviation is then null.
  const compare = (reported: number): Comparison => ({
    reported,
    perUpkeep: reported / killedUpkeep,
    perAnimal: reported / killedAnimals,
    modelled,
    deviation: modelled === 0 ? null : (reported - modelled) / modelled,
  });
  const { lumber, clay, iron, crop } = bounty;
  // The mean need not be whole; three times 680 and one 340 give 595, a deviation of -0.125.
  const mean = compare((lumber + clay + iron + crop) / RESOURCE_TYPES.length);
  return {
    killedAnimals,
    killedUpkeep,
    perResource: { lumber: compare(lumber), clay: compare(clay), iron: compare(iron), crop: compare(crop) },
    rewardPerUpkeep: mean.perUpkeep,
    rewardPerAnimal: mean.perAnimal,
    modelledPerResource: modelled,
    deviation: mean.deviation,
    reason: null,
  };
}

function noCalibration(reason: CalibrationReason): RewardCalibration {
  return {
    killedAnimals: null,
    killedUpkeep: null,
    perResource: null,
    rewardPerUpkeep: null,
    rewardPerAnimal: null,
    modelledPerResource: null,
    deviation: null,
    reason,
  };
}
