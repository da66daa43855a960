/*
 * One table holds the screens with their text keys, and the type of a valid name is derived from
 * its keys. A requested name of any type is checked against the same table at run time, so a new
 * entry is at once a valid name for both.
 */
import type { TextKey } from '../i18n/dictionaries.ts';

/**
 * A screen may go without a subtitle, as logs, system and dual do, so whoever shows one must cope
 * with its absence.
 */
type ViewTexts = { label: TextKey; title: TextKey; subtitle?: TextKey };

/** The screens in the order of the sidebar, and what stands over each. */
export const VIEWS = {
  dashboard: { label: 'nav.dashboard', title: 'nav.dashboard', subtitle: 'dashboard.subtitle' },
  farm: { label: 'nav.farm', title: 'farm.pageHeader', subtitle: 'farm.pageSubtitle' },
  build: { label: 'nav.build', title: 'build.page.title', subtitle: 'build.page.subtitle' },
  queue: { label: 'nav.queue', title: 'nav.queue', subtitle: 'queue.pageSubheader' },
  military: { label: 'nav.military', title: 'nav.military', subtitle: 'military.page.subtitle' },
  hero: { label: 'nav.hero', title: 'nav.hero', subtitle: 'hero.page.subtitle' },
  attackProtection: {
    label: 'attackProtection.pageHeader',
    title: 'attackProtection.pageHeader',
    subtitle: 'attackProtection.pageSubheader',
  },
  npcExchange: { label: 'nav.npcExchange', title: 'npc.pageHeader', subtitle: 'npc.pageSubtitle' },
  market: { label: 'nav.market', title: 'market.pageHeader', subtitle: 'market.pageSubtitle' },
  breaks: { label: 'nav.breaks', title: 'breaks.pageHeader', subtitle: 'breaks.pageSubtitle' },
  villages: { label: 'nav.villages', title: 'villages.pageTitle', subtitle: 'villages.pageSubtitle' },
  logs: { label: 'nav.logs', title: 'nav.logs' },
  data: { label: 'nav.data', title: 'dataHub.pageHeader', subtitle: 'dataHub.pageSubtitle' },
  system: { label: 'nav.system', title: 'nav.system' },
  dual: { label: 'nav.dual', title: 'dual.title' },
} as const satisfies Record<string, ViewTexts>;

/**
 * The table is declared with satisfies rather than a type annotation, which keeps its keys
 * literal; annotated as a Record, this would be plain string.
 */
export type ViewName = keyof typeof VIEWS;

function isValidView(name: unknown): name is ViewName {
  // Own keys only: with the in operator, inherited names such as 'toString' would pass as screens.
  return typeof name === 'string' && Object.hasOwn(VIEWS, name);
}

/** A name that is none keeps the current screen. */
export function selectView(current: ViewName, requested: unknown): ViewName {
  // From 'farm', a request for 'hero' gives 'hero', while 'nowhere', undefined or 7 gives 'farm'.
  return isValidView(requested) ? requested : current;
}
