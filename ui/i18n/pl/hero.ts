/*
 * Provides short Polish hero texts: card labels, a countdown, and explanations for coded states.
 */
import type { hero as english } from '../en/hero.ts';

/**
 * The percent signs are part of the low-health text, so `value` and `limit` are bare numbers: 35
 * and 40 give "zdrowie 35% < minimum 40%".
 */
export const hero: Record<keyof typeof english, string> = {
  'hero.card.status': 'Stan',
  'hero.card.health': 'Zdrowie',
  'hero.schedule.in': 'za {{time}}',
  'hero.code.HERO_AUTODODGE_WINDOW': 'AutoDodge wkrótce wyśle wojska',
  'hero.detail.HERO_LOW_HEALTH': 'zdrowie {{value}}% < minimum {{limit}}%',
};
