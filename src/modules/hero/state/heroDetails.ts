import type { HeroAwayRead } from './heroSnapshot.ts';

/** What the attributes page shows beyond the snapshot; null is what it did not show beyond doubt. */
export type HeroDetails = {
  experience: number | null;
  speedFieldsPerHour: number | null;
  fightingStrengthPoints: number | null;
  offBonus: HeroBonus;
  defBonus: HeroBonus;
  productionPoints: number | null;
  pointsAvailable: number | null;
  items: HeroBenefitItems;
  /** In a game that is not shown in English these are all of them. */
  unrecognizedBenefits: string[];
  homeVillageName: string | null;
  statusIconClasses: string[];
  away: HeroAwayDetails | null;
  hideOnAttack: boolean | null;
};

export type HeroBonus = { points: number | null; percent: number | null };

export type HeroBenefitItems = {
  fightingStrength: number | null;
  damageReduction: number | null;
  healthRegenerationPerDay: number | null;
  experiencePercent: number | null;
  returnSpeedPercent: number | null;
  mountedSpeed: number | null;
  /** The page names a horse, but never the lack of one. */
  mounted: true | null;
};

export type HeroAwayDetails = Omit<HeroAwayRead, 'observedAt'> & { arrivalInSeconds: number | null };
