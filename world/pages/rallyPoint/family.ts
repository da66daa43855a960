/*
 * Answers requests for the rally point: it picks a tab by the tt parameter, lets the tab render
 * its content and wraps that in the building page with the tab links. Troops posted to the send
 * tab go through takeSending first, which returns either the form to show next or nothing, and
 * nothing means moving on to the overview. Farm list actions, the simulated fight and the table of
 * troops at home have routes of their own.
 */
import { type Html, html } from '../../html.ts';
import type { Slot } from '../../model/types.ts';
import { type Answer, type BuildingHandler, type PageFamily, page, redirect, type Visit } from '../../visit.ts';
import { buildingPage } from '../buildings/buildingPage.ts';
import { upgradeBlock } from '../buildings/upgradeBlock.ts';
import { farmListActions } from '../farmLists/actions.ts';
import { farmLists } from '../farmLists/farmLists.ts';
import { simulation } from '../simulator/results.ts';
import { simulator } from '../simulator/simulator.ts';
import { overview } from './overview.ts';
import { sendForm } from './sendForm.ts';
import { takeSending } from './sending.ts';
import { troopsAtHome } from './troopTables.ts';

/**
 * The number stays a string because it is compared directly with the query parameter. A tab
 * without a script gets rallyPoint.js.
 */
type Tab = { tt: string; name: string; script?: string; content: (visit: Visit, slot: Slot) => Html | null };

/** Longer than anybody waits for it. */
const SLOW_MS = 8_000;
const MANAGEMENT: Tab = { tt: '0', name: 'Management', content: upgradeBlock };
/**
 * The arrow function drops the slot on purpose: passed straight on, it would land in sendForm's
 * second parameter, the text of a refusal.
 */
const SEND_TROOPS: Tab = { tt: '2', name: 'Send troops', content: (visit) => sendForm(visit) };
const FARM_LISTS: Tab = { tt: '99', name: 'Farm List', script: 'farmLists.js', content: farmLists };
const TABS: readonly Tab[] = [
  MANAGEMENT,
  { tt: '1', name: 'Overview', content: overview },
  SEND_TROOPS,
  { tt: '3', name: 'Combat simulator', script: 'simulator.js', content: simulator },
  FARM_LISTS,
];

/** The farm lists take Gold club. Every tab stays a working link. */
const tabsOf = ({ world, states }: Visit): readonly Tab[] =>
  world.player.goldClub && states.rallyPoint.farmListTab === 'shown' ? TABS : TABS.filter((tab) => tab !== FARM_LISTS);

const rallyPoint: BuildingHandler = (visit, slot) => {
  // An absent or unknown number ends at Management, and so does 99 while the farm lists are
  // withheld.
  const tab = tabsOf(visit).find(({ tt }) => tt === visit.query.get('tt')) ?? MANAGEMENT;
  if (visit.method === 'POST' && tab === SEND_TROOPS) return answerToSending(visit, slot);
  return tabPage(visit, slot, tab, tab.content(visit, slot));
};

/** After the last question the overview shows the troops on their way. */
function answerToSending(visit: Visit, slot: Slot): Answer {
  const { sending, confirming } = visit.states.rallyPoint;
  // The action field marks the confirmation, so each of the two steps is slowed by its own switch.
  const isSlow = (visit.form.has('action') ? confirming : sending) === 'slow';
  const next = takeSending(visit);
  const answer = next ? tabPage(visit, slot, SEND_TROOPS, next) : redirect('/build.php?gid=16&tt=1');
  return isSlow ? { ...answer, delayMs: SLOW_MS } : answer;
}

/**
 * The active tab is recognised by identity, so it has to be one of the objects in TABS, not a
 * copy.
 */
const tabPage = (visit: Visit, slot: Slot, active: Tab, content: Html | null): Answer =>
  buildingPage(visit, slot, {
    style: 'rallyPoint.css',
    script: active.script ?? 'rallyPoint.js',
    content: html`  <div class="contentNavi">${tabsOf(visit).map(
      (tab) => html`
    <a class="tabItem${tab === active && ' active'}" href="/build.php?id=39&amp;gid=16&amp;tt=${tab.tt}">${tab.name}</a>`,
    )}
  </div>
${content}`,
  });

export const rallyPointPages: PageFamily = {
  buildings: { 16: rallyPoint },
  routes: {
    ...farmListActions,
    '/simulator/fight': simulation,
    /** The own row of the overview, for a page that stays open. */
    '/rally-point/troops': ({ world, village, query }) =>
      page(troopsAtHome(world.villages.find(({ id }) => id === Number(query.get('village'))) ?? village)),
  },
};
