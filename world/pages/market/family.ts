/*
 * Puts the marketplace together: a row of tabs, the active tab's content and, on request, the
 * offer dialog already open. The query's `t` chooses the tab, and `buildingPage` frames the
 * result. The routes for the market's scripts are registered beside the building.
 */
import { type Html, html } from '../../html.ts';
import { MARKETPLACE } from '../../model/buildings.ts';
import type { Slot } from '../../model/types.ts';
import type { BuildingHandler, PageFamily, Visit } from '../../visit.ts';
import { buildingPage } from '../buildings/buildingPage.ts';
import { upgradeBlock } from '../buildings/upgradeBlock.ts';
import { marketActions } from './actions.ts';
import { offerDialog, offerTab } from './offerTab.ts';
import { sendTab } from './sendTab.ts';

type Tab = { t: string; name: string; content: (visit: Visit, slot: Slot) => Html };

/**
 * Has a name of its own because it is also the fallback and the one tab that can be hidden.
 */
const MANAGEMENT: Tab = {
  t: '0',
  name: 'Management',
  content: (visit, slot) => html`${upgradeBlock(visit, slot)}
<div class="npcMerchant">
  <h4>NPC merchant</h4>
  ${
    visit.states.market.exchangeButton === 'shown' &&
    html`<button type="button" class="textButtonV1 gold" value="Exchange resources">Exchange resources</button>`
  }
</div>`,
};
const OFFER: Tab = { t: '2', name: 'Offer', content: offerTab };
/**
 * The order here is the order on the page; `t` is independent of it.
 */
const TABS: readonly Tab[] = [
  MANAGEMENT,
  { t: '5', name: 'Send resources', content: sendTab },
  { t: '1', name: 'Buy', content: () => html`<p>Nobody offers anything near here.</p>` },
  OFFER,
];

const marketplace: BuildingHandler = (visit, slot) => {
  const { market, offers } = visit.states;
  // A `t` that is absent or unknown leads to Management.
  const active = TABS.find(({ t }) => t === visit.query.get('t')) ?? MANAGEMENT;
  // Hiding removes the tab from the row only: without a `t`, its content is still shown.
  const tabs = TABS.filter((tab) => tab !== MANAGEMENT || market.managementTab === 'shown');
  return buildingPage(visit, slot, {
    contentClass: active === OFFER ? 'buildMarket buildMarketOffer' : 'buildMarket',
    script: 'market.js',
    content: html`<div class="contentNavi">${tabs.map(
      (tab) => html`
    <a class="tabItem${tab === active && ' active'}" href="/build.php?id=${slot.id}&gid=${slot.gid}&t=${tab.t}">${tab.name}</a>`,
    )}
  </div>
${active.content(visit, slot)}`,
    ...(active === OFFER && offers.dialog === 'alreadyOpen' && { after: offerDialog(visit) }),
  });
};

export const marketPages: PageFamily = {
  buildings: { [MARKETPLACE]: marketplace },
  routes: marketActions,
};
