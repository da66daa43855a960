/*
 * Renders the marketplace tab with the village's open offers, and the dialog for creating one.
 * Both follow the offers switches of the visit, which decide how often the tab is drawn, how many
 * create buttons it has and how the form looks. The tab gives its content to drawn along with a
 * delay for the next drawing, and the number of redraws so far decides what that next drawing
 * holds.
 */
import { amount, type Html, html } from '../../html.ts';
import type { Goods } from '../../model/trade.ts';
import type { Offer } from '../../model/types.ts';
import type { Visit } from '../../visit.ts';
import { dialog } from '../frame/dialog.ts';
import { drawn, merchantsHeader, RESOURCES, timesRedrawn } from './drawn.ts';

const LABELS = ['Lumber', 'Clay', 'Iron', 'Crop'];
const LIST_AFTER_MS = 2_000;
/**
 * Under restless every drawing asks for another one after this delay, and the merchants header
 * gets 0, 1, 0, 1 in turn as the redraw count grows.
 */
const RESTLESS_MS = 1_000;

/** The village's open offers. */
export function offerTab(visit: Visit): Html {
  const { drawing } = visit.states.offers;
  const redrawn = timesRedrawn(visit);
  // With listLater the drawing at count 0 leaves out the table and asks for another after 2,000
  // ms. Once the count is above 0 the table is there and no further drawing is requested.
  const isListMissing = drawing === 'listLater' && redrawn === 0;
  return drawn({
    id: 'marketplaceOffer',
    content:
      drawing !== 'never' &&
      html`<div class="headerWrapper">
    ${merchantsHeader(visit, drawing === 'restless' ? redrawn % 2 : 0)}
    ${createButtons(visit)}
  </div>
  ${!isListMissing && offerTable(visit)}`,
    againAfterMs: isListMissing ? LIST_AFTER_MS : drawing === 'restless' ? RESTLESS_MS : undefined,
  });
}

function createButtons({ states }: Visit): readonly Html[] {
  const button = html`<button type="button" class="textButtonV2 green">Create offer</button>`;
  return { one: [button], none: [], two: [button, button] }[states.offers.createButton];
}

function offerTable({ world, village }: Visit): Html | null {
  const offers = world.offers.filter(({ villageId }) => villageId === village.id);
  // Null instead of a table, so that no column headings stand above an empty list.
  if (offers.length === 0) return null;
  const goods = ({ resource, amount: count }: Goods) =>
    html`<div class="inlineIcon"><i class="${RESOURCES[resource]}_small"></i><span>${amount(count)}</span></div>`;
  const rowOf = ({ id, give, want, merchants }: Offer) => html`
      <tr>
        <td class="offered">${goods(give)}</td>
        <td class="wanted">${goods(want)}</td>
        <td class="merchants">${merchants}</td>
        <td class="act"><button type="button" class="textButtonV2 withdraw" data-offer="${id}">Withdraw</button></td>
      </tr>`;
  return html`<table class="offers">
    <thead><tr><th>Offering</th><th>Searching</th><th>Merchants</th><th></th></tr></thead>
    <tbody>${offers.map(rowOf)}
    </tbody>
  </table>`;
}

/** What the create button opens: first what to give, then what to want for it. */
export function offerDialog({ village, states }: Visit): Html {
  const { dialog: opened, form } = states.offers;
  if (opened === 'absent') return html``;
  // Serves both sides of the trade. The names and the labels are read with the same index, so the
  // two arrays have to keep the same order. Stock is rounded down: 799.6 becomes 799 in
  // data-stock.
  const picker = (active: number, denominator: string, isLocked: boolean) => html`
    <div class="resourcePicker">${RESOURCES.map(
      (name, i) => html`
      <div class="resource ${name}"><button type="button" class="selectResource${i === active && ' active'}" data-stock="${Math.floor(village.stock[i] ?? 0)}">${LABELS[i]}</button></div>`,
    )}
      <div class="inputRatio"><span class="nominator"><input type="text" value="" ${isLocked && 'disabled'}></span>/<span class="denominator">${denominator}</span></div>
    </div>`;
  // The giving side starts on resource 0 with the village's stock as its limit, the wanted side on
  // resource 1 with 0 and a locked input.
  return dialog(html`<form id="createOfferForm" data-form="${form}" onsubmit="return false;">${[
    picker(0, amount(village.stock[0]), false),
    picker(1, '0', true),
  ]}
    ${form !== 'missingBox' && html`<label><input type="checkbox" name="maxTime" ${form === 'checkedBox' && 'checked'}>Maximum travel time</label>`}
    <label><input type="checkbox" name="ownAlliance">Own alliance only</label>
    <div class="actionButtons">
      <button type="button" class="textButtonV2 cancel">Cancel</button>
      <button type="button" class="textButtonV2 green create disabled" disabled>Create</button>
    </div>
  </form>`);
}
