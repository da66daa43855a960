/*
 * Renders the tab from which merchants are sent, including the deliveries under way, and
 * separately answers the lookup of typed coordinates. Amounts, free merchants and routes come from
 * the world, while the sendResources switches change only how they are shown here. The lookup
 * returns two elements with the same classes as the empty ones in the form's target selection, so
 * both places have to keep those class names in step.
 */
import { amount, clockTime, countdown, duration, type Html, html, secondsUntil } from '../../html.ts';
import { isAt, placeName, tileAt, villageAt } from '../../model/map.ts';
import {
  incomingDeliveries,
  MERCHANT_CARRIES,
  merchantsOf,
  merchantsTravelMs,
  outgoingDeliveries,
  senderOf,
} from '../../model/trade.ts';
import type { Delivery, Point } from '../../model/types.ts';
import type { Visit } from '../../visit.ts';
import { drawn, merchantsHeader, RESOURCES, timesRedrawn } from './drawn.ts';

const WHOLE_AFTER_MS = 2_000;
const TOO_HIGH = 1.5;
const RUNS = [1, 2, 3];

/** Where merchants are sent from, with those on their way. */
export function sendTab(visit: Visit): Html {
  const { drawing } = visit.states.sendResources;
  // Only a drawing at count 0 can be half. It asks for another after 2,000 ms, and that one shows
  // the stock and requests nothing more.
  const isHalf = drawing === 'halfFirst' && timesRedrawn(visit) === 0;
  return drawn({
    id: 'marketplaceSendResources',
    content: drawing !== 'never' && sendForm(visit, isHalf),
    againAfterMs: isHalf ? WHOLE_AFTER_MS : undefined,
  });
}

function sendForm(visit: Visit, isHalf: boolean): Html {
  const { world, village, states } = visit;
  const { stock, deliveries } = states.sendResources;
  const { free } = merchantsOf(world, village);
  // Being half wins over tooHigh, so the first drawing shows 0 either way. The factor touches only
  // the displayed limit: a stock of 800 is shown as 1200 under tooHigh, and village.stock stays
  // 800.
  const factor = isHalf ? 0 : stock === 'tooHigh' ? TOO_HIGH : 1;
  const chosenRuns = deliveries === 'two' ? 2 : 1;
  const goods = RESOURCES.map(
    (name, i) => html`
    <div class="inputRatio"><i class="r${i + 1}"></i> <span class="nominator"><input type="text" name="${name}" value=""></span>/<span class="denominator">${amount((village.stock[i] ?? 0) * factor)}</span></div>`,
  );
  // The total limit is what the free merchants can carry together, whatever the stock is.
  return html`${merchantsHeader(visit)}
  <div class="targetSelection">
    X <input type="text" name="x" value=""> Y <input type="text" name="y" value="">
    <div class="targetSelectionValidation"></div>
    <div class="targetSelectionResultWrapper"></div>
  </div>
  <div class="resourceSelection">${goods}
  </div>
  <div class="summary">
    <div>Total <span class="nominator">0</span>/<span class="denominator">${amount(free * MERCHANT_CARRIES)}</span></div>
    <div>Merchants <span class="nominator">0</span>/<span class="denominator">${free}</span></div>
  </div>
  <div class="deliveries">${RUNS.map(
    (runs) => html`
    <label><input type="radio" name="deliveries" value="${runs}" ${runs === chosenRuns && 'checked'}>${runs}×</label>`,
  )}
  </div>
  <div class="actionButtons"><button type="button" class="textButtonV1 green send disabled" disabled>Send</button></div>
  ${group(visit, 'Incoming', incomingDeliveries(world, village), (delivery) => senderOf(world, delivery))}
  ${group(visit, 'Outgoing', outgoingDeliveries(world, village), ({ to }) => to)}`;
}

/**
 * Shared by both directions. The caller's otherEnd picks the far end of a delivery: its sender for
 * incoming ones, its target for outgoing ones.
 */
function group(
  { world, states }: Visit,
  direction: string,
  deliveries: readonly Delivery[],
  otherEnd: (delivery: Delivery) => Point | undefined,
): Html {
  const routeOf = (delivery: Delivery) => {
    const { amounts, runs, returning, arrivesAt } = delivery;
    // The far end may be undefined. The row then still appears, with a map link that has no
    // coordinates and no place name.
    const place = otherEnd(delivery);
    // With noCoordinates the link loses its query too, but the name of the place stays.
    const query = place && states.sendResources.rows === 'readable' ? `?x=${place.x}&y=${place.y}` : '';
    return html`
    <div class="route">
      <div class="routeHeader"><div class="otherVillage"><a href="/karte.php${query}">${place && placeName(world, place)}</a></div></div>
      <div class="delivery ${returning ? 'return' : 'transport'}">${RESOURCES.map(
        (name, i) => html`
        <i class="${name}_small"></i><span class="value">${amount(amounts[i] ?? 0)}</span>`,
      )}
      </div>
      <div class="runs"><span class="value">${runs}</span></div>
      <div class="arriveInAt"><span class="timerReact">${countdown(secondsUntil(arrivesAt, world.now))}</span> <span class="time">${clockTime(arrivesAt, { withSeconds: true })}</span></div>
    </div>`;
  };
  return html`<div class="group">
    <div class="groupHeader"><span class="title">${direction} merchants</span> <span class="totalCount">${deliveries.length}</span></div>
    ${deliveries.length > 0 ? deliveries.map(routeOf) : html`<div class="noDelivery">No merchants on their way.</div>`}
  </div>`;
}

/** Whose village stands at the typed coordinates, and how long merchants take there. */
export function target({ world, village, query, states }: Visit): Html {
  const { target: state } = states.sendResources;
  // A parameter that is absent reads as null, which Number turns into 0, while text that is no
  // number becomes NaN.
  const to = { x: Number(query.get('x')), y: Number(query.get('y')) };
  const tile = tileAt(world, to);
  // A hit in villageAt makes the player the owner without looking at the tile. Otherwise only a
  // tile of kind village can supply one, so any other field leaves this falsy.
  const owner = villageAt(world, to) ? world.player : tile?.kind === 'village' && tile.owner;
  if (!owner || isAt(to, village)) {
    // The village being visited does have an owner, so it gets the first reason; a field without a
    // village gets the second.
    const reason = owner ? 'Choose another village.' : 'There is no village at these coordinates.';
    return html`<div class="targetSelectionValidation show">${reason}</div>
    <div class="targetSelectionResultWrapper hasError"></div>`;
  }
  // Travel time is in milliseconds, as is world.now, so the two add up to the arrival. Only
  // duration takes seconds: 90,000 ms is passed as 90.
  const travelMs = merchantsTravelMs(world, village, to);
  // With unanswered the result wrapper comes back empty but without hasError, so it reads neither
  // as a hit nor as a refusal.
  return html`<div class="targetSelectionValidation"></div>
    <div class="targetSelectionResultWrapper">${
      state !== 'unanswered' &&
      html`
      <div class="targetWrapper">
        <div class="player"><a href="/profile/${owner.id}">${owner.name}${state === 'otherPlayer' && ' the Other'}</a></div>
        <div class="duration"><span class="value">${state === 'noDuration' ? '-' : duration(travelMs / 1000)}</span></div>
        <div class="arrival"><span class="value">${clockTime(world.now + travelMs, { withSeconds: true })}</span></div>
      </div>`
    }
    </div>`;
}
