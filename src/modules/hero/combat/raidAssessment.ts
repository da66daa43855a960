/*
 * Decides whether a hero should raid an oasis by simulating the fight and then weighing what it
 * leaves him. Input that cannot be judged ends early with a single reason, while a complete fight
 * collects every reason that applies. Both ways start from the same skipped result, which the
 * complete one overrides with health, reward and verdict.
 */
import { within } from '../../../utils/readers.ts';
import type { AnimalCounts } from './animals.ts';
import { type RaidInput, type RaidSimulation, simulateRaid } from './raidSimulation.ts';
import { estimateReward } from './reward.ts';

export type AssessedHero = Pick<RaidInput, 'offBonus' | 'mounted' | 'damageReduction'> & {
  fightingStrength: number | null;
  /** In percent, as is the least that he is to keep. */
  health: number | null;
  /**
   * Left out or null, it sets no minimum, as 0 does.
   */
  minHealthAfter?: number | null;
};

export type OasisRaidAssessment = {
  attack: number | null;
  defence: number | null;
  heroStronger: boolean | null;
  heroHealthLoss: number | null;
  healthAfter: number | null;
  animalsKilled: AnimalCounts | null;
  expectedXp: number | null;
  expectedRewardPerResource: number | null;
  expectedRewardTotal: number | null;
  /**
   * Attack divided by defence, so above 1 when the hero is stronger.
   */
  margin: number | null;
  verdict: 'candidate' | 'skip';
  /** Empty exactly for a candidate. */
  reasons: string[];
  assumed: true;
};

const SKIP_REASON = {
  DEFENCE_NOT_BELOW_ATTACK: 'defence-not-below-attack',
  HERO_DIES: 'hero-dies',
  HEALTH_AFTER_NOT_POSITIVE: 'health-after-not-positive',
  HEALTH_AFTER_BELOW_MINIMUM: 'health-after-below-minimum',
} as const;

const asHealth = within(0, 100);

export function assessOasisRaid({
  hero,
  animals,
  eventType,
}: { hero: AssessedHero } & Pick<RaidInput, 'animals' | 'eventType'>): OasisRaidAssessment {
  // The simulation calls the strength heroStrength, so it has to be passed on under that name
  // besides the spread.
  const raid = simulateRaid({ ...hero, heroStrength: hero.fightingStrength, animals, eventType });
  if (raid.reason !== null) return skippedAssessment([raid.reason], raid);
  const health = asHealth(hero.health);
  // The numbers of the fight are kept here; just the health afterwards and the rewards stay null.
  if (health === null) return skippedAssessment(['hero-health-unknown'], raid);
  const minHealthAfter = asHealth(hero.minHealthAfter ?? 0);
  if (minHealthAfter === null) return skippedAssessment(['min-health-after-invalid'], raid);

  // Held at 0 when the loss exceeds his health: 60 - 71 gives 0, which the test for exactly 0
  // below relies on.
  const healthAfter = Math.max(0, health - raid.expectedHealthLossPoints);
  const reasons = [
    !raid.attackerWins && SKIP_REASON.DEFENCE_NOT_BELOW_ATTACK,
    raid.heroDies && SKIP_REASON.HERO_DIES,
    healthAfter === 0 && SKIP_REASON.HEALTH_AFTER_NOT_POSITIVE,
    healthAfter < minHealthAfter && SKIP_REASON.HEALTH_AFTER_BELOW_MINIMUM,
  ].filter((reason) => reason !== false);
  // Reckoned even when there are reasons to skip, so the caller still sees what the fight would
  // bring.
  const reward = estimateReward({ animals, killedFraction: raid.defenderLossFraction });
  return {
    ...skippedAssessment(reasons, raid),
    healthAfter,
    expectedRewardPerResource: reward.resources,
    expectedRewardTotal: reward.total,
    verdict: reasons.length === 0 ? 'candidate' : 'skip',
  };
}

/**
 * Also the base for a candidate, so verdict and the null fields must be overridden after it is
 * spread.
 */
function skippedAssessment(reasons: string[], raid: RaidSimulation): OasisRaidAssessment {
  return {
    attack: raid.attack,
    defence: raid.defenceUsed,
    heroStronger: raid.attackerWins,
    heroHealthLoss: raid.expectedHealthLossPoints,
    healthAfter: null,
    animalsKilled: raid.animalsKilled,
    expectedXp: raid.expectedXp,
    expectedRewardPerResource: null,
    expectedRewardTotal: null,
    margin: raid.margin,
    verdict: 'skip',
    reasons,
    assumed: true,
  };
}
