/*
 * Turkish labels and short reasons for the hero display.
 */
import type { hero as english } from '../en/hero.ts';

/**
 * Turkish puts the percent sign before the number, hence its place ahead of the braces: value 35
 * and limit 40 give "sağlık %35 < en az %40". The upper-case codes are part of the key and must
 * keep their exact spelling.
 */
export const hero: Record<keyof typeof english, string> = {
  'hero.card.status': 'Durum',
  'hero.card.health': 'Sağlık',
  'hero.schedule.in': '{{time}} sonra',
  'hero.code.HERO_AUTODODGE_WINDOW': 'AutoDodge yakında asker gönderecek',
  'hero.detail.HERO_LOW_HEALTH': 'sağlık %{{value}} < en az %{{limit}}',
};
