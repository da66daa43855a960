/*
 * Provides German fragments for the hero's status card, schedule and decision codes.
 */
import type { hero as english } from '../en/hero.ts';

/**
 * The "<" is fixed text, so HERO_LOW_HEALTH reads correctly only when value is below limit: 45 and
 * 60 give "Gesundheit 45 % < Minimum 60 %".
 */
export const hero: Record<keyof typeof english, string> = {
  'hero.card.status': 'Status',
  'hero.card.health': 'Gesundheit',
  'hero.schedule.in': 'in {{time}}',
  'hero.code.HERO_AUTODODGE_WINDOW': 'AutoDodge schickt bald Truppen los',
  'hero.detail.HERO_LOW_HEALTH': 'Gesundheit {{value}} % < Minimum {{limit}} %',
};
