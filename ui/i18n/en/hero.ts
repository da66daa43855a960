/**
 * Labels the hero card and explains hero codes; a value of 25 and a limit of 40 read "health 25 %
 * < minimum 40 %".
 */
export const hero = {
  'hero.card.status': 'Status',
  'hero.card.health': 'Health',
  'hero.schedule.in': 'in {{time}}',
  'hero.code.HERO_AUTODODGE_WINDOW': 'AutoDodge sends troops soon',
  'hero.detail.HERO_LOW_HEALTH': 'health {{value}} % < minimum {{limit}} %',
};
