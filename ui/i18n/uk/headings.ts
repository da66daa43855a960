/*
 * Gathers page titles and subtitles from many areas, plus a few short labels, under the prefixes
 * of the pages they belong to.
 */
import type { headings as english } from '../en/headings.ts';

/**
 * The suffixes vary between page.title, pageTitle, pageHeader and pageSubheader, so a key can't be
 * derived from a page name. Some subtitles state behaviour: the one for breaks says that Attack
 * Detection, NPC and AutoDodge never pause, while FARM, BUILD, MILITARY, the hero and MARKET do.
 * Adjust it if that split changes.
 */
export const headings: Record<keyof typeof english, string> = {
  'dashboard.subtitle': 'Стан усього акаунта та керування автоматизацією',
  'farm.pageHeader': 'Фарм',
  'farm.pageSubtitle': 'Керування циклами FARM і стратегією',
  'build.page.title': 'Будівлі',
  'build.page.subtitle': 'Натисніть на ділянку, щоб будувати, покращувати або зносити.',
  'military.page.subtitle': 'Навчання військ за селами та будівлями.',
  'hero.page.subtitle': 'Герой зачищає вільні оазиси біля свого села, а якщо увімкнути — вирушає в пригоди.',
  'attackProtection.pageSubheader': 'Стеження за вхідними атаками й захист AutoDodge.',
  'npc.pageHeader': 'Обмін NPC',
  'npc.pageSubtitle': 'Автоматичний розподіл ресурсів через торговця NPC',
  'market.pageHeader': 'Ринок',
  'market.pageSubtitle': 'Перевезення ресурсів між вашими селами — лише коли бракує для BUILD або голодує військо',
  'breaks.pageHeader': 'Перерви',
  'breaks.pageSubtitle':
    'Паузи, як у людини, для FARM, BUILD, MILITARY, героя та MARKET. Attack Detection, NPC і AutoDodge не зупиняються ніколи.',
  'villages.pageTitle': 'Села',
  'villages.pageSubtitle': 'Огляд і стан кожного села акаунта',
  'dataHub.pageHeader': 'Дані',
  'dataHub.pageSubtitle':
    'Що бот знає зі сторінок, які вже відкривав: значення, давність і джерело. Лише для перегляду, зберігається тільки на цьому пристрої.',
  'dual.title': 'DUAL — спільний акаунт',
  'dashboard.next.label': 'Далі',
  'villages.noneKnown': 'Сіл поки не знайдено',
};
