/*
 * Holds short Spanish labels and reasons for the hero card.
 */
import type { hero as english } from '../en/hero.ts';

/**
 * HERO_LOW_HEALTH has the "<" fixed in its text, so it fits a value below the limit: 45 and 60
 * give "salud 45 % < mínimo 60 %".
 */
export const hero: Record<keyof typeof english, string> = {
  'hero.card.status': 'Estado',
  'hero.card.health': 'Salud',
  'hero.schedule.in': 'en {{time}}',
  'hero.code.HERO_AUTODODGE_WINDOW': 'AutoDodge enviará tropas pronto',
  'hero.detail.HERO_LOW_HEALTH': 'salud {{value}} % < mínimo {{limit}} %',
};
