/*
 * Builds the block about a building's next level: the model gives the offer, `contract` supplies
 * price and order controls, and a sentence takes their place when there is no offer.
 */
import { type Html, html } from '../../html.ts';
import { nextLevel, type Offer } from '../../model/construction.ts';
import type { Slot } from '../../model/types.ts';
import type { Visit } from '../../visit.ts';
import { contract } from './contract.ts';

/** What every building's own page says about its next level. */
export function upgradeBlock(visit: Visit, { id, gid }: Slot): Html | null {
  const { upgradeBlock: shown } = visit.states.building;
  if (shown === 'missing') return null;
  // Orders under way count: a field of level 7 is offered level 8, but level 9 once an order for
  // it is running.
  const offer = nextLevel(visit.world, visit.village, id, gid);
  const block = html`<div class="upgradeBuilding">
  ${offer ? nextLevelOf(visit, offer) : html`<p>Nothing higher can be built here.</p>`}
</div>`;
  return shown === 'twice' ? html`${block}${block}` : block;
}

function nextLevelOf(visit: Visit, offer: Offer): Html {
  const { charges, sections } = contract(visit, offer);
  return html`<div id="contract" class="contractWrapper">${charges}</div>
  <div class="upgradeButtonsContainer">${sections}</div>`;
}
