/*
 * Draws the dialog in which the player spreads a village's stock anew over the four resources. It
 * fills in the stock and its sum; the cells' ids and names, such as `org0` and `desired0`, are
 * what the page's script and the posted form go by. Redeem starts disabled, and `data-payable`
 * appears when the gold covers the price.
 */
import { amount, type Html, html } from '../../html.ts';
import { eachResource, sumOf } from '../../model/amounts.ts';
import { EXCHANGE_PRICE } from '../../model/trade.ts';
import type { Visit } from '../../visit.ts';
import { dialog } from '../frame/dialog.ts';

const LETTERS = ['L', 'C', 'I', 'W'];

/** The NPC merchant's dialog, with the stock as it was when it opened. */
export function exchangeDialog({ world, village, states }: Visit): Html {
  const { dialog: opened, amounts, cancel } = states.exchange;
  if (opened === 'absent') return html``;
  // Swaps just the village id in the hidden field; the stock below stays that of the visited
  // village. With no second village it falls back to this one.
  const shown = (opened === 'otherVillage' && world.villages.find((other) => other !== village)) || village;
  const stock = eachResource((i) => Math.floor(village.stock[i] ?? 0));
  // Summed after rounding down, so it matches the cells. It also stands as the remainder, since
  // nothing is distributed yet.
  const sum = amount(sumOf(stock));
  return dialog(
    html`<div id="build" class="exchangeResources" data-amounts="${amounts}">
  <input type="hidden" name="villageId" value="${shown.id}">
  <table id="npc">
    <thead><tr>${LETTERS.map(
      (letter, i) => html`
      <th><a href="#" onclick="return false;"><i class="r${i + 1}">${letter}</i></a></th>`,
    )}
      <th>Sum</th>
    </tr></thead>
    <tbody>
      <tr>${stock.map((value, i) => html`<td id="org${i}">${amount(value)}</td>`)}<td id="sum">${sum}</td></tr>
      <tr>${stock.map((_, i) => html`<td><input type="text" name="desired${i}" value=""></td>`)}<td id="newsum">0</td></tr>
      <tr><td colspan="4">Remaining</td><td id="remain">${sum}</td></tr>
    </tbody>
  </table>
  <div id="submitText"><button type="button" class="textButtonV1 green" value="Distribute remaining resources.">Distribute remaining resources.</button></div>
  <button type="button" id="npc_market_button" class="textButtonV1 gold" coins="${EXCHANGE_PRICE}" ${world.player.gold >= EXCHANGE_PRICE && 'data-payable'} disabled>Redeem</button>
</div>`,
    { stuck: cancel === 'dead' },
  );
}
