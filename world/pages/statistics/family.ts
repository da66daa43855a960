/*
 * Serves the tabs of the village overview, for players with Plus. Each route is a handler made by
 * tab, which puts a table under the heading and the row of tabs and frames the page. The simple
 * tables come from villageTable, given their headings and a function for a village's numbers,
 * while the overview and training tables have their own modules. The statistics states can delay
 * or drop the table, hide a tab, or change what the bare address opens.
 */
import { amount, type Html, html, late } from '../../html.ts';
import { inhabitantsOf } from '../../model/stock.ts';
import type { Village } from '../../model/types.ts';
import { UNIT_KEYS, unitClass } from '../../model/units.ts';
import { type Handler, type PageFamily, redirect, type Visit } from '../../visit.ts';
import { framed } from '../frame/frame.ts';
import { overviewTable } from './overview.ts';
import { trainingTable } from './training.ts';

type Table = (visit: Visit) => Html;

/**
 * How long the late state holds the table back, in milliseconds.
 */
const LATE_MS = 2_000;
const TABS = [
  { name: 'Overview', path: 'overview' },
  { name: 'Resources', path: 'resources' },
  { name: 'Culture points', path: 'culturepoints' },
  { name: 'Troops', path: 'troops' },
];

/** One row a village, the active one marked. */
const villageTable =
  (heads: (visit: Visit) => readonly (Html | string)[], cells: (village: Village) => readonly number[]): Table =>
  (visit) =>
    html`<table class="statistics">
  <tr><th>Village</th>${heads(visit).map((head) => html`<th>${head}</th>`)}</tr>${visit.world.villages.map(
    (village) => html`
  <tr${village === visit.village && html` class="hl"`}><td class="vil"><a href="/dorf1.php?newdid=${village.id}">${village.name}</a></td>${cells(village).map((value) => html`<td>${amount(value)}</td>`)}</tr>`,
  )}
</table>`;

/**
 * The stock is used as it stands, so its order has to be that of the four headings.
 */
const resourcesTable = villageTable(
  () => ['Lumber', 'Clay', 'Iron', 'Crop'],
  ({ stock }) => stock,
);
const inhabitantsTable = villageTable(
  () => ['Inhabitants'],
  (village) => [inhabitantsOf(village)],
);
/**
 * Headings and cells walk the same list of units, and a missing unit counts as 0, so the columns
 * stay aligned.
 */
const troopsTable = villageTable(
  ({ world }) => UNIT_KEYS.map((key) => html`<img class="unit ${unitClass(world.player.tribe, key)}" alt="">`),
  ({ troops }) => UNIT_KEYS.map((key) => troops[key] ?? 0),
);

/** A tab of the village overview; the bare address shows the first. */
const tab = (path: string, table: Table, title = 'Village overview'): Handler =>
  withPlus((visit) => {
    const { table: shown, overviewTab } = visit.states.statistics;
    // A hidden tab stays in the markup with display:none, and its address still answers.
    const tabs = TABS.map((each) => {
      const isHidden = each.path === 'overview' && overviewTab === 'hidden';
      return html`
  <a${each.path === path && html` class="active"`} href="/village/statistics/${each.path}"${isHidden && html` style="display:none"`}>${each.name}</a>`;
    });
    // In the missing state the table is not even built; heading and tabs still appear.
    const content = shown !== 'missing' && table(visit);
    return framed(visit, {
      contentClass: 'statistics',
      content: html`<h1>${title}</h1>
<div class="tabs">${tabs}
</div>
${content && shown === 'late' ? late(LATE_MS, content) : content}`,
    });
  });

/**
 * Plus is looked up on each request, not when the routes are built, so a change takes effect with
 * the next page. Without it the player is sent to /dorf1.php.
 */
function withPlus(show: Handler): Handler {
  return (visit) => (visit.world.player.plus ? show(visit) : redirect('/dorf1.php'));
}

/**
 * These two are kept by name because the bare address shares them with their own routes.
 */
const overview = tab('overview', overviewTable);
const resources = tab('resources', resourcesTable);

/**
 * Training has no tab of its own: it passes the path troops, so the Troops tab is marked as
 * active, and sets another title.
 */
export const statisticsPages: PageFamily = {
  routes: {
    '/village/statistics': (visit) => (visit.states.statistics.opensOn === 'overview' ? overview : resources)(visit),
    '/village/statistics/overview': overview,
    '/village/statistics/resources': resources,
    '/village/statistics/culturepoints': tab('culturepoints', inhabitantsTable),
    '/village/statistics/troops': tab('troops', troopsTable),
    '/village/statistics/troops/training': tab('troops', trainingTable, 'Training'),
  },
};
