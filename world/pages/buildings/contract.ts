/*
 * Turns an offered level into two pieces of markup, its price and the controls that order it,
 * which the callers place themselves. `contract` settles what is displayed, while `orderControl`
 * works on the offer itself: an obstacle from the model gives a refusal, otherwise the switched
 * state picks a green button, a gold one or none. What is displayed can therefore differ from what
 * the offer says.
 */
import { amount, clockTime, duration, type Html, html } from '../../html.ts';
import { costOf, rowOf } from '../../model/buildings.ts';
import { type Obstacle, type Offer, obstacleTo, orderAddress } from '../../model/construction.ts';
import { msUntilPaid } from '../../model/stock.ts';
import type { Amounts } from '../../model/types.ts';
import type { Visit } from '../../visit.ts';

/** The parts of an offered level: what it costs, and the controls that order it. */
export type Contract = { charges: Html; sections: Html };
/**
 * `kind` ends up as a class of the green button, right after `green`.
 */
type Label = { text: string; kind: 'build' | 'new' };

/** What turns an order's address into another one. */
const DETOURS: Readonly<Record<string, readonly [RegExp, string]>> = {
  usedUp: [/checksum=\w+/, 'checksum=0'],
  otherSlot: [/id=\d+/, 'id=99'],
  otherBuilding: [/gid=\d+/, 'gid=41'],
  otherPath: [/^\/dorf\d/, '/build'],
  otherAction: [/action=build/, 'action=demolish'],
};

export function contract(visit: Visit, offer: Offer, { isNew = false } = {}): Contract {
  const { price, button } = visit.states.building;
  // Only label and price come from the level below; obstacle, address and duration still follow
  // `offer`. A field that is offered level 9 for 4,235 wood then reads level 8 for 2,535.
  const offered = button === 'otherLevel' ? levelBelow(offer) : offer;
  const [wood, ...others] = offered.cost;
  // Just the displayed wood grows, say from 2,535 to 2,536. The check for obstacles keeps the cost
  // of the offer.
  const asked: Amounts = price === 'offByOne' ? [wood + 1, ...others] : offered.cost;
  const text = isNew ? 'Construct building' : `Upgrade to level ${offered.level}`;
  return {
    charges: html`<div class="resourceWrapper charges">${prices(asked)}
  </div>`,
    sections: html`<div class="section1">${orderControl(visit, offer, { text, kind: isNew ? 'new' : 'build' })}
    <span class="none">(waiting loop)</span>
    <div class="inlineIcon duration"><i class="clock"></i><span class="value">${duration(offer.seconds)}</span></div>
  </div>
  <div class="section2">
    <button type="button" class="textButtonV1 green build videoFeatureButton purple" onclick="useBuildingVideoFeature(${offer.slotId}, ${offer.gid});">25% faster</button>
  </div>`,
  };
}

/**
 * The position decides the icon, the first amount getting `r1Big`, so the amounts must keep their
 * order. Training uses this for the price of a unit too.
 */
export const prices = (cost: Amounts): Html[] =>
  cost.map(
    (value, index) => html`
    <div class="inlineIcon resource"><i class="r${index + 1}Big"></i><span class="value">${amount(value)}</span></div>`,
  );

function orderControl(visit: Visit, offer: Offer, label: Label): Html | null {
  const { button } = visit.states.building;
  const obstacle = obstacleTo(visit.world, visit.village, offer);
  // Comes before the switched state, so a level with an obstacle shows its refusal whatever
  // `button` says.
  if (obstacle) return refusal(visit, offer, obstacle);
  if (button === 'missing') return null;
  if (button === 'onlyGold') return goldButton('builder', 'Construct with master builder');
  const green = greenButton(visit, offer, label);
  // Its submit button is green as well but orders nothing, since `onsubmit` returns false.
  const form = html`
    <form onsubmit="return false;"><button type="submit" class="green">Search</button></form>`;
  return html`${green}${button === 'twice' && green}${button === 'besideForms' && form}`;
}

function greenButton({ village, states }: Visit, offer: Offer, { text, kind }: Label): Html {
  const { button, order } = states.building;
  const [part, instead] = DETOURS[order] ?? ['', ''];
  // `replace` changes the first match only. The pattern for `otherSlot` would also fit inside
  // `gid=24`, but in `/dorf2.php?id=27&gid=24` the slot stands first, so it becomes `id=99` and
  // the building stays.
  const address = orderAddress(village, offer).replace(part, instead);
  const handler = order === 'dead' ? html`return false;` : html`window.location.href = '${address}'; return false;`;
  // `disabledByClass` adds no more than a class, so the browser still lets the button be pressed,
  // while `disabled` sets the attribute that prevents it.
  return html`
    <button type="button" class="textButtonV1 green ${kind}${button === 'disabledByClass' && ' disabled'}" value="${text}" ${button === 'disabled' && 'disabled'}
      onclick="${handler}">${text}</button>`;
}

function refusal({ world, village }: Visit, { cost }: Offer, obstacle: Obstacle): Html {
  // This refusal comes without a gold button, unlike the two others.
  if (obstacle === 'storage too small') return html`<p>Extend your storage first.</p>`;
  if (obstacle === 'lanes busy') {
    return html`<p>The builders are busy.</p>${goldButton('builder', 'Construct with master builder')}`;
  }
  // What remains is too little stock. A wait that is not finite has no clock time to show, so the
  // text then says that too little is produced.
  const ms = msUntilPaid(world, village, cost);
  const when = Number.isFinite(ms) ? `Enough resources at ${clockTime(world.now + ms)}` : 'Too little is produced here';
  return html`<p>${when}</p>${goldButton('exchange', 'Exchange')}`;
}

const goldButton = (kind: string, text: string): Html => html`
    <button type="button" class="textButtonV1 gold ${kind}">${text}</button>`;

/** What a page shows that does not count the order under way. */
function levelBelow(offer: Offer): Offer {
  // Where there is no row for the lower level, the offer keeps its cost while its level still
  // drops by one.
  const row = rowOf(offer.gid, offer.level - 1);
  return { ...offer, level: offer.level - 1, cost: row ? costOf(row) : offer.cost };
}
