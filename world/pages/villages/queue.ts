/*
 * Renders the building queue of a village and the two dialogs that belong to it. The list calls
 * page scripts by name to open the cancel dialog, and that dialog carries the order's id. Values
 * of states.queue switch single details of the markup away from the plain form, while the orders
 * in the village stay as they are.
 */
import { clockTime, countdown, duration, type Html, html, secondsUntil } from '../../html.ts';
import { buildingOf } from '../../model/buildings.ts';
import { FINISH_PRICE } from '../../model/construction.ts';
import type { BuildOrder } from '../../model/types.ts';
import type { Visit } from '../../visit.ts';
import { dialog } from '../frame/dialog.ts';

const ROMANS = 1;

/** The list of construction orders below both village views; nothing while nobody builds. */
export function queueList({ world, village, states }: Visit): Html | null {
  if (village.orders.length === 0) return null;
  const { list, countdown: time, row, finishButton } = states.queue;
  // Changes only the name of the page function that the link calls; its arguments stay the order's
  // id and the village's id.
  const cancel = row === 'otherHandler' ? 'openCancelDialog' : 'showCancelBuildingDialog';
  const rowOf = ({ id, gid, level, endsAt }: BuildOrder) => {
    const seconds = secondsUntil(endsAt, world.now);
    // With disagreeing, one timer holds two times: at 90 seconds left, value and text say 90 but
    // data-value says 150. With missing, this is false and no timer is made.
    const timer =
      time === 'disagreeing'
        ? html`<span class="timer" counting="down" value="${seconds}" data-value="${seconds + 60}">${duration(seconds)}</span>`
        : time === 'shown' && countdown(seconds);
    return html`
    <li>
      <a class="cancel" href="#" onclick="${cancel}(${id}, ${village.id}); return false;"></a>
      <div class="name">${row !== 'noName' && buildingOf(gid).name} <span class="lvl">Level ${level}${row === 'twoNumbers' && ` of ${level + 1}`}</span></div>
      <div class="buildDuration">${timer} hrs. done at ${clockTime(endsAt)}</div>
    </li>`;
  };
  const rows = html`<ul>${village.orders.map(rowOf)}
  </ul>`;
  // All three must hold: plus is active, the tribe isn't ROMANS, and the state isn't missing. A
  // disabled button still counts as present.
  const canFinish = world.player.plus && world.player.tribe !== ROMANS && finishButton !== 'missing';
  return html`<div class="buildingList">
  <h4>Building orders</h4>
  ${list === 'malformed' ? html`<div>${rows}</div>` : rows}
  ${canFinish && html`<button type="button" class="gold finishNow" ${finishButton === 'disabled' && 'disabled'}>Finish immediately</button>`}
</div>`;
}

/** What the finish button opens: every order of the village for one price. */
export function finishNowDialog({ village, states }: Visit): Html {
  const { finishDialog } = states.queue;
  if (finishDialog === 'absent') return html``;
  // otherOrders leaves the first order out of the dialog only; with a single order the list is
  // empty. The slice is a copy, so village.orders keeps it.
  const orders = finishDialog === 'otherOrders' ? village.orders.slice(1) : village.orders;
  const orderOf = ({ gid, level }: BuildOrder) => html`
    <li><span class="name">${buildingOf(gid).name}</span> <span class="lvl">Level ${level}${finishDialog === 'twoNumbers' && ` of ${level + 1}`}</span></li>`;
  const content = dialog(html`<div id="finishNowDialog">
  <div class="section buildings"><ul>${orders.map(orderOf)}
  </ul></div>
  ${finishDialog === 'extraSection' && html`<div class="section research"><ul></ul></div>`}
  <div class="price"><span class="value">${finishDialog === 'price3' ? FINISH_PRICE + 1 : FINISH_PRICE}</span> gold</div>
  ${finishDialog !== 'noUse' && html`<button type="button" class="gold use" ${finishDialog === 'useDisabled' && 'disabled'}>Use</button>`}
</div>`);
  return finishDialog === 'twice' ? html`${content}${content}` : content;
}

export const cancelDialog = (order: number): Html =>
  dialog(html`<div class="cancelBuilding"><p>Cancel this construction?</p>
  <button type="button" class="confirmCancel" data-order="${order}">Cancel construction</button></div>`);
