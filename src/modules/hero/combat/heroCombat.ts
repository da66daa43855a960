import { within } from '../../../utils/readers.ts';
import type { HeroBenefitItems, HeroBonus } from '../state/heroDetails.ts';
import { asCount, asPercent, asPositiveCount, type HeroStateSnapshot } from '../state/heroSnapshot.ts';
import type { AnimalCounts } from './animals.ts';
import { assessOasisRaid } from './raidAssessment.ts';
import { EVENT_TYPE, type EventType, type KnownRaid, simulateRaid } from './raidSimulation.ts';

/** What a fight needs of the hero, whichever page it was read from. */
export type FightingState = Pick<HeroStateSnapshot, 'fightingStrength' | 'mounted' | 'healthPercent'>;
export type FightingDetails = {
  fightingStrengthPoints: number | null;
  offBonus: HeroBonus;
  items: Pick<HeroBenefitItems, 'damageReduction'>;
};

export type HeroCombatInputs = {
  heroStrength: number | null;
  /** A fraction; one that was not read is never taken for 0. */
  offBonus: number | null;
  mounted: boolean | null;
  healthPercent: number | null;
  damageReduction: number;
  damageReductionKnown: boolean;
  eventType: EventType;
  warnings: (typeof COMBAT_CODE.DAMAGE_REDUCTION_WORST_CASE | typeof COMBAT_CODE.MOUNTED_WORST_CASE)[];
};

export type HeroRaidEstimate = Omit<KnownRaid, 'animalsKilled' | 'massExponent' | 'eventType'>;

/** The model's fight in the least favourable reading of whatever the pages left open; null when there is none. */
export type HeroCombat = {
  simulate(inputs: HeroCombatInputs, animals: AnimalCounts | null): HeroRaidEstimate | null;
  /** All four resources together, also for a fight that would be skipped. */
  rewardTotal(inputs: HeroCombatInputs, animals: AnimalCounts | null): number | null;
};

export const COMBAT_CODE = {
  SIM_UNKNOWN: 'OASIS_SIM_UNKNOWN',
  DAMAGE_REDUCTION_WORST_CASE: 'DAMAGE_REDUCTION_WORST_CASE',
  MOUNTED_WORST_CASE: 'MOUNTED_WORST_CASE',
} as const;

const asBonusPercent = within(0, Number.MAX_VALUE);

export function heroCombatInputs(
  heroState: FightingState | null,
  heroDetails: FightingDetails | null,
  { eventType = EVENT_TYPE.RAID }: { eventType?: EventType } = {},
): HeroCombatInputs {
  // Details may come from a file, whose check does not look inside them.
  const offPercent = asBonusPercent(heroDetails?.offBonus?.percent);
  const damageReduction = asCount(heroDetails?.items?.damageReduction);
  const mounted = heroState?.mounted ?? null;
  return {
    heroStrength: asPositiveCount(heroState?.fightingStrength),
    offBonus: offPercent === null ? null : offPercent / 100,
    mounted,
    healthPercent: asPercent(heroState?.healthPercent),
    damageReduction: damageReduction ?? 0,
    damageReductionKnown: damageReduction !== null,
    eventType,
    warnings: [
      damageReduction === null && COMBAT_CODE.DAMAGE_REDUCTION_WORST_CASE,
      mounted === null && COMBAT_CODE.MOUNTED_WORST_CASE,
    ].filter((warning) => warning !== false),
  };
}

export function createHeroCombat(): HeroCombat {
  return {
    simulate(inputs, animals) {
      const worst = worstCase(inputs, animals);
      if (!worst) return null;
      const { animalsKilled: _kills, massExponent: _exponent, eventType: _event, ...estimate } = worst.raid;
      return estimate;
    },
    rewardTotal(inputs, animals) {
      const worst = worstCase(inputs, animals);
      if (!worst) return null;
      const { heroStrength: fightingStrength, offBonus, damageReduction, healthPercent: health, eventType } = inputs;
      const hero = { fightingStrength, offBonus, mounted: worst.mounted, damageReduction, health };
      return assessOasisRaid({ hero, animals, eventType }).expectedRewardTotal;
    },
  };
}

/** A hero whose horse is unknown fights in the way that meets more defence. */
function worstCase(inputs: HeroCombatInputs, animals: AnimalCounts | null) {
  const variant = (mounted: boolean) => {
    const raid = simulateRaid({ ...inputs, mounted, animals });
    return raid.reason === null ? { mounted, raid } : null;
  };
  if (inputs.mounted !== null) return variant(inputs.mounted);
  const riding = variant(true);
  const walking = variant(false);
  if (!riding || !walking) return null;
  return walking.raid.defenceUsed > riding.raid.defenceUsed ? walking : riding;
}
