/*
 * Shows a building that trains units and takes its orders. A visit other than a POST puts the
 * upgrade block, a form with a block for each trainable unit, and the queue into the building
 * page; a POST orders units and redirects to the same address, where the next visit reads the
 * changed village. The unit keys join the two halves: they name the inputs and are read back under
 * the same names. Switched states can ignore or delay an order and vary the lists and countdowns.
 */
import { amount, clockTime, countdown, duration, type Html, html, secondsUntil } from '../../html.ts';
import { refuse } from '../../model/refusal.ts';
import { affordable, msForUnit, orderTraining, priceOfUnit, trainableIn } from '../../model/training.ts';
import type { Slot, TrainingOrder } from '../../model/types.ts';
import { type UnitKey, unitClass, unitOf } from '../../model/units.ts';
import { type BuildingHandler, redirect, type Visit } from '../../visit.ts';
import { buildingPage } from './buildingPage.ts';
import { prices } from './contract.ts';
import { upgradeBlock } from './upgradeBlock.ts';

/** Longer than anybody waits for the page. */
const SLOW_MS = 12_000;

/** Barracks, stable, workshop and the great ones. An order leads back to the same page. */
export const trainingPage: BuildingHandler = (visit, slot) => {
  const { order } = visit.states.training;
  if (visit.method !== 'POST') {
    return buildingPage(visit, slot, {
      content: html`${upgradeBlock(visit, slot)}${trainingForm(visit, slot)}${trainingQueue(visit, slot)}`,
    });
  }
  // An ignored order goes to `refuse` and trains nothing, yet the redirect below is the same as
  // for a taken one.
  if (order === 'ignored') refuse(visit.world, visit.village, 'training', 'ignored');
  else takeOrders(visit, slot);
  // The order has been taken before this answer is put together, so a slow answer does not mean
  // that the units are not in training.
  return { ...redirect(addressOf(slot)), ...(order === 'slow' && { delayMs: SLOW_MS }) };
};

function takeOrders({ world, village, form }: Visit, { gid }: Slot): void {
  // Walks the units trainable here and not the fields sent, so a posted key that cannot be trained
  // in this building is passed over.
  for (const unit of trainableIn(world, village, gid)) {
    // A missing field and text such as `ten` count as 0, and `2.7` as 2.
    orderTraining(world, village, gid, unit, Math.floor(Number(form.get(unit)) || 0));
  }
}

function trainingForm(visit: Visit, slot: Slot): Html | null {
  const units = trainableIn(visit.world, visit.village, slot.gid);
  // With nothing to train only the form goes; the upgrade block and the queue are still asked for.
  if (units.length === 0) return null;
  const { units: lists } = visit.states.training;
  // The same rows serve both lists: `plain` fills the second, `favourites` the first, and
  // `inBothLists` both, so that each input name then occurs twice in the form.
  const rows = units.map((unit) => unitBlock(visit, slot.gid, unit));
  return html`<form name="snd" method="post" action="${addressOf(slot)}">
  <div class="trainUnits">
    <div id="favouriteTroops">${lists !== 'plain' && rows}</div>
    <div id="nonFavouriteTroops">${lists !== 'favourites' && rows}</div>
  </div>
  <button type="submit" class="textButtonV1 green startTraining" name="s1" value="ok">Train</button>
</form>`;
}

function unitBlock({ world, village }: Visit, gid: number, key: UnitKey): Html {
  const { tribe } = world.player;
  const { name, upkeep } = unitOf(tribe, key);
  // One number for both the text of the link and the value that pressing it writes into the input.
  const most = affordable(world, village, gid, key);
  return html`
      <div class="innerTroopWrapper" data-troopid="${key}"><div class="details">
        <div class="tit">
          <a href="#" onclick="return false;"><img class="unit ${unitClass(tribe, key)}" src="/img/x.gif" alt="${name}"></a>
          <a href="#" onclick="return false;">${name}</a>
          <span class="furtherInfo">(Present: ${amount(village.troops[key] ?? 0)})</span>
        </div>
        <div class="resourceWrapper">${prices(priceOfUnit(tribe, gid, key))}
          <div class="inlineIcon"><i class="cropConsumptionBig"></i><span class="value">${upkeep}</span></div>
        </div>
        <div class="inlineIcon duration"><i class="clock"></i><span class="value">${duration(msForUnit(world, village, gid, key) / 1000)}</span></div>
        <div class="cta">
          <input type="text" class="text" name="${key}" value="0"> /
          <a href="#" onclick="jQuery(this).closest('.cta').find('input').val(${most}); return false;">${most}</a>
        </div>
      </div></div>`;
}

/** Orders in training; nothing while there are none. */
function trainingQueue({ world, village, states }: Visit, { gid }: Slot): Html | null {
  // The village keeps its training orders in one array, so those of other buildings have to be
  // left out by their gid.
  const orders = village.training.filter((order) => order.gid === gid);
  const [first] = orders;
  if (!first) return null;
  const { queue } = states.training;
  const rowOf = ({ unit, count, endsAt }: TrainingOrder) => {
    const { name } = unitOf(world.player.tribe, unit);
    return html`
    <tr>
      <td class="desc"><img class="unit ${unitClass(world.player.tribe, unit)}" src="/img/x.gif" alt="${name}"> ${count} ${name}</td>
      <td class="dur">${queue === 'noCountdown' ? '...' : countdown(secondsUntil(endsAt, world.now))}</td>
      <td class="fin"><span>${clockTime(endsAt, { withSeconds: true })}</span></td>
      <td class="abort"><a class="cancelDialog" href="#" onclick="return false;">x</a></td>
    </tr>`;
  };
  // Counts back from the end of the first order, which has to be the one in training. With 10
  // units of 60,000 ms, 3 of them finished, 6 more follow the next one, so it is due 360,000 ms
  // before `endsAt`. For the last unit the two times are the same.
  const nextUnitAt = first.endsAt - (first.count - first.finished - 1) * first.msEach;
  // The row for the next unit stays with its countdown in every state of `queue`, even when the
  // rows of the orders or their countdowns are gone.
  return html`<table class="under_progress">
  <thead><tr><th>Training</th><th>Duration</th><th>Finished</th><th></th></tr></thead>
  <tbody>${queue !== 'onlyNextUnit' && orders.map(rowOf)}
    <tr class="next"><td colspan="4">Next unit finished in ${countdown(secondsUntil(nextUnitAt, world.now))}</td></tr>
  </tbody>
</table>`;
}

/**
 * Serves as the action of the form and as the target of the redirect, so an order comes back to
 * the slot it was sent from.
 */
const addressOf = ({ id, gid }: Slot): string => `/build.php?id=${id}&gid=${gid}`;
