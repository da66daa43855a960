/*
 * Builds the hero page with its tabs. `TABS` is the single source: `heroTabs` makes a route from
 * each entry, and `tabPage` draws the navigation and the open tab's content inside the game frame.
 * Opening a tab records its key in the session, where `lastTab` finds it.
 */
import { type Html, html, late } from '../../html.ts';
import { type Handler, redirect, type Visit } from '../../visit.ts';
import { framed } from '../frame/frame.ts';
import { attributes, benefitsOf } from './attributes.ts';

type Tab = { key: string; name: string; content: (visit: Visit) => Html };

export const HERO_FILES = ['hero.css', 'hero.js'];
const LATE_MS = 2_000;
/**
 * The order counts, since `TAB_COUNTS` cuts the navigation from the end: `three` hides crafting
 * and auctions.
 */
const TABS: readonly Tab[] = [
  { key: 'inventory', name: 'Inventory', content: inventory },
  { key: 'attributes', name: 'Attributes', content: attributes },
  { key: 'appearance', name: 'Appearance', content: () => html`<div class="heroAppearance"></div>` },
  { key: 'crafting', name: 'Crafting', content: () => html`<div class="heroCrafting"></div>` },
  { key: 'auctions', name: 'Auctions', content: () => html`<div class="heroAuctions"></div>` },
];
const TAB_COUNTS = { three: 3, four: 4, five: 5 };

/** `/hero` leads to the tab that was open last. */
export const lastTab: Handler = ({ session }) => redirect(`/hero/${session.heroTab}`);

/**
 * Made from the full list, so a tab hidden from the navigation can still be opened by its address.
 */
export const heroTabs = Object.fromEntries(TABS.map((tab) => [`/hero/${tab.key}`, tabPage(tab)]));

function tabPage(active: Tab): Handler {
  return (visit) => {
    visit.session.heroTab = active.key;
    const { content, tabs } = visit.states.hero;
    const shown = active.content(visit);
    // `twoAttributes` repeats the content of whichever tab is open, not just that of the
    // attributes.
    const hero = html`<div id="heroV2">
  <div class="contentNavi">${TABS.slice(0, TAB_COUNTS[tabs]).map(
    (tab) => html`
    <a class="tabItem${tab === active && ' active'}" data-tab="${tab.key}">${tab.name}</a>`,
  )}
  </div>
  ${shown}${content === 'twoAttributes' && shown}
</div>`;
    return framed(visit, {
      contentClass: 'hero',
      files: HERO_FILES,
      content: content === 'late' ? late(LATE_MS, hero) : html`${content !== 'missing' && hero}`,
    });
  };
}

function inventory({ world }: Visit): Html {
  return html`<ul class="heroInventory">${benefitsOf(world.hero).map(
    (text) => html`
    <li>${text}</li>`,
  )}
  </ul>`;
}
