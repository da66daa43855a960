/*
 * Reads the hero's equipment lines by patterns that must fit a whole line. The captured number of
 * each known form becomes a count, and lines that fit no form are handed back as unrecognized.
 * Being mounted is either true or null, since no line says that he is not.
 */
import { shownText } from '../../../../game/texts.ts';
import type { HeroBenefitItems, HeroDetails } from '../../state/heroDetails.ts';
import { countIn, onlyOne } from './heroText.ts';

/**
 * The lazy capture leaves the space before the words outside the amount, so "+1,200 fighting
 * strength" gives "1,200".
 */
const benefit = (words: string) => new RegExp(`^\\+(\\d[\\d.,'\u2019 ]*?)\\s*${words}$`, 'i');

const BENEFIT_PATTERNS = {
  fightingStrength: benefit('fighting strength'),
  damageReduction: benefit('damage reduction'),
  healthRegenerationPerDay: benefit('health regeneration per day'),
  experiencePercent: benefit('%\\s*experience'),
  returnSpeedPercent: benefit('%\\s*return speed'),
  mountedSpeed: benefit('speed for mounted hero'),
} satisfies Partial<Record<keyof HeroBenefitItems, RegExp>>;

const MOUNTS_HERO_PATTERN = /^mounts hero$/i;

/** What the hero's equipment adds, as far as it is said in English. */
export function parseBenefits(shown: readonly string[]): Pick<HeroDetails, 'items' | 'unrecognizedBenefits'> {
  const texts = shown.map(shownText).filter(Boolean);
  // Two lines of one form give onlyOne two values, so the amount comes from null and not from a
  // sum. Both lines still fit a form and stay out of unrecognizedBenefits.
  const amountOf = (form: RegExp) => countIn(onlyOne(texts.flatMap((text) => form.exec(text)?.[1] ?? [])));
  const forms = [...Object.values(BENEFIT_PATTERNS), MOUNTS_HERO_PATTERN];
  return {
    items: {
      fightingStrength: amountOf(BENEFIT_PATTERNS.fightingStrength),
      damageReduction: amountOf(BENEFIT_PATTERNS.damageReduction),
      healthRegenerationPerDay: amountOf(BENEFIT_PATTERNS.healthRegenerationPerDay),
      experiencePercent: amountOf(BENEFIT_PATTERNS.experiencePercent),
      returnSpeedPercent: amountOf(BENEFIT_PATTERNS.returnSpeedPercent),
      mountedSpeed: amountOf(BENEFIT_PATTERNS.mountedSpeed),
      mounted: texts.some((text) => MOUNTS_HERO_PATTERN.test(text)) || null,
    },
    unrecognizedBenefits: texts.filter((text) => !forms.some((form) => form.test(text))),
  };
}
