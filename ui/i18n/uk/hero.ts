/*
 * Short hero status texts.
 */
import type { hero as english } from '../en/hero.ts';

/**
 * HERO_LOW_HEALTH supplies its own percent signs: value 20 and limit 30 give "здоров’я 20 % <
 * мінімум 30 %".
 */
export const hero: Record<keyof typeof english, string> = {
  'hero.card.status': 'Стан',
  'hero.card.health': 'Здоров’я',
  'hero.schedule.in': 'через {{time}}',
  'hero.code.HERO_AUTODODGE_WINDOW': 'AutoDodge скоро відправить війська',
  'hero.detail.HERO_LOW_HEALTH': 'здоров’я {{value}} % < мінімум {{limit}} %',
};
