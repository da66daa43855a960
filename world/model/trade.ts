/*
 * Runs the trade of a village: it sends goods, opens, settles and withdraws offers, and exchanges
 * resources for gold. `sendGoods` and `makeOffer` check first and take the goods through `load`;
 * `beginDelivery` and `beginOffer` then only record and schedule, so whoever calls them directly
 * must have seen to goods and merchants. Deliveries and offers in the world are the sole record of
 * busy merchants, and nobody keeps a separate count. Arrival, return and acceptance are scheduled
 * events, which work on the world as it is when they happen.
 */
import { covers, eachResource, minus, NOTHING, plus, sumOf } from './amounts.ts';
import { levelOf, MARKETPLACE } from './buildings.ts';
import { distance, isAt, tileAt, villageAt } from './map.ts';
import { refuse } from './refusal.ts';
import { pay, store } from './stock.ts';
import { newId, schedule } from './time.ts';
import type { Amounts, Delivery, Offer, Point, Village, World } from './types.ts';

export type Goods = Offer['give'];

export const MERCHANT_CARRIES = 1_000;
/**
 * A flat price in gold for one exchange, however much changes hands.
 */
export const EXCHANGE_PRICE = 3;
const HOUR_MS = 3_600_000;
const FIELDS_AN_HOUR = 16;
/** How long a fair offer stands before somebody takes it. */
const ACCEPTED_AFTER_MS = HOUR_MS;

/** As many merchants as the marketplace has levels; free are those neither travelling nor bound by an offer. */
export function merchantsOf(world: World, village: Village): { free: number; all: number } {
  const all = levelOf(village, MARKETPLACE);
  // A delivery stays in the list until its merchants are home, so the empty way back keeps them
  // busy too.
  const busy = [...world.deliveries, ...world.offers].filter(({ villageId }) => villageId === village.id);
  return { free: all - sumOf(busy.map(({ merchants }) => merchants)), all };
}

/**
 * Counts the load over all four resources together and rounds up: [1500, 0, 0, 600] is 2,100 and
 * takes 3 merchants. No goods give 0, which `load` refuses.
 */
export const merchantsFor = (amounts: Amounts): number => Math.ceil(sumOf(amounts) / MERCHANT_CARRIES);

/**
 * At speed 1, 8 fields take half an hour, 1,800,000 ms; at speed 2 half of that.
 */
export const merchantsTravelMs = ({ speed }: World, from: Point, to: Point): number =>
  Math.round((distance(from, to) / (FIELDS_AN_HOUR * speed)) * HOUR_MS);

/** Sends goods to another village, several times over if there is still enough when the merchants are back. */
export function sendGoods(world: World, village: Village, to: Point, amounts: Amounts, runs = 1): Delivery | null {
  const isVillage = villageAt(world, to) ?? tileAt(world, to)?.kind === 'village';
  if (!isVillage || isAt(to, village)) return refuse(world, village, 'merchants', 'no other village there');
  // `load` already takes the goods when it succeeds, so it has to be the last check: a refusal
  // after it would lose them.
  const obstacle = load(world, village, amounts);
  if (obstacle) return refuse(world, village, 'merchants', obstacle);
  return beginDelivery(world, village, to, amounts, runs);
}

/** Sets merchants on their way with goods already taken. They come back empty. */
export function beginDelivery(
  world: World,
  from: Point & { id: number },
  to: Point,
  amounts: Amounts,
  runs = 1,
): Delivery {
  // Worked out once and used for both legs, so the way back takes exactly as long as the way
  // there.
  const travelMs = merchantsTravelMs(world, from, to);
  const delivery: Delivery = {
    id: newId(world),
    villageId: from.id,
    to,
    amounts,
    merchants: merchantsFor(amounts),
    runs,
    returning: false,
    arrivesAt: world.now + travelMs,
  };
  world.deliveries.push(delivery);
  world.note('merchants set out', { delivery: delivery.id, village: from.id, to, amounts });
  // `to` and `amounts` are kept by the closure because the delivery's own amounts are emptied on
  // arrival, while the next run needs the full load again.
  schedule(world, delivery.arrivesAt, () => {
    unload(world, to, amounts);
    world.note('goods arrived', { delivery: delivery.id, to, amounts });
    // Changes the same object, so those who hold the delivery see it turn round. `merchants` stays
    // as it was, and `arrivesAt` must be renewed before the next line schedules by it.
    Object.assign(delivery, { returning: true, amounts: NOTHING, arrivesAt: world.now + travelMs });
    schedule(world, delivery.arrivesAt, () => {
      // Comes before the next run: still listed, these merchants would count as busy and
      // `sendGoods` could refuse for want of them.
      world.deliveries = world.deliveries.filter((other) => other !== delivery);
      const home = world.villages.find(({ id }) => id === from.id);
      // Goes through all checks again. If stock or merchants don't suffice by then, the run is
      // refused and the remaining ones lapse with it. A sender that is no own village has no
      // `home` here and doesn't repeat.
      if (home && runs > 1) sendGoods(world, home, to, amounts, runs - 1);
    });
  });
  return delivery;
}

export const outgoingDeliveries = (world: World, { id }: Village): Delivery[] =>
  world.deliveries.filter(({ villageId }) => villageId === id).sort(byArrival);

/**
 * Merchants on their way back still have the old target in `to`, hence the test for `returning`.
 */
export const incomingDeliveries = (world: World, village: Village): Delivery[] =>
  world.deliveries.filter(({ to, returning }) => !returning && isAt(to, village)).sort(byArrival);

/** Where a delivery comes from, which may be somebody else's village. */
export const senderOf = (world: World, { villageId }: Delivery): Point | undefined =>
  [...world.villages, ...world.tiles.filter((tile) => tile.kind === 'village')].find(({ id }) => id === villageId);

export function makeOffer(world: World, village: Village, give: Goods, want: Goods): Offer | null {
  // Settled before `load` takes anything. An empty `give` is left to `load`, which answers 'no
  // goods'.
  const isTrade = want.amount > 0 && want.resource !== give.resource;
  const obstacle = isTrade ? load(world, village, amountsOf(give)) : 'no trade';
  if (obstacle) return refuse(world, village, 'offer', obstacle);
  return beginOffer(world, village, give, want);
}

/** Opens an offer over goods already taken. Somebody takes it in time, unless it asks more than it gives. */
export function beginOffer(world: World, village: Village, give: Goods, want: Goods): Offer {
  const offer: Offer = {
    id: newId(world),
    villageId: village.id,
    give,
    want,
    merchants: merchantsFor(amountsOf(give)),
  };
  world.offers.push(offer);
  world.note('goods offered', { offer: offer.id, village: village.id, give, want });
  // Compares bare amounts, whatever the resource: 1,000 for 900 will be taken, 1,000 for 1,100
  // stands until it is withdrawn.
  if (want.amount <= give.amount) {
    schedule(world, world.now + ACCEPTED_AFTER_MS / world.speed, () => acceptOffer(world, offer));
  }
  return offer;
}

/** The nearest neighbour takes an offer: both sides' merchants set out. */
export function acceptOffer(world: World, offer: Offer): void {
  const village = world.villages.find(({ id }) => id === offer.villageId);
  if (!village) return;
  const neighbours = world.tiles.filter((tile) => tile.kind === 'village');
  // Sorting is harmless to the world's tiles, since `filter` has made a new array.
  const [buyer] = neighbours.sort((a, b) => distance(a, village) - distance(b, village));
  // The buyer is looked for first, because closing removes the offer: without a neighbour it stays
  // open with its goods. `closeOffer` fails if the offer was withdrawn before this event came.
  if (!buyer || !closeOffer(world, offer)) return;
  world.note('offer accepted', { offer: offer.id, by: buyer.id });
  beginDelivery(world, village, { x: buyer.x, y: buyer.y }, amountsOf(offer.give));
  beginDelivery(world, buyer, { x: village.x, y: village.y }, amountsOf(offer.want));
}

export function withdrawOffer(world: World, village: Village, id: number): void {
  // The village must match as well, so an id alone can't withdraw another village's offer.
  const offer = world.offers.find((other) => other.id === id && other.villageId === village.id);
  // Closing comes before the refund, so the goods go back once at most.
  if (!offer || !closeOffer(world, offer)) return;
  store(village, amountsOf(offer.give));
  world.note('offer withdrawn', { offer: offer.id });
}

/** Turns goods of the stock into others for gold. `change` says what each resource gains or loses. */
export function exchangeGoods(world: World, village: Village, change: Amounts): boolean {
  // Turning the signs makes losses into a price to cover: [-500, 200, 300, 0] becomes [500, -200,
  // -300, 0]. The sum of 0 keeps the total of goods unchanged.
  const isFair = sumOf(change) === 0 && covers(village.stock, minus(NOTHING, change));
  if (!isFair || world.player.gold < EXCHANGE_PRICE) {
    refuse(world, village, 'exchange', isFair ? 'too little gold' : 'amounts do not add up');
    return false;
  }
  world.player.gold -= EXCHANGE_PRICE;
  store(village, change);
  world.note('gold spent', { village: village.id, for: 'exchanged resources', gold: EXCHANGE_PRICE, change });
  return true;
}

/** Takes goods out of the stock for free merchants, or says why not. */
function load(world: World, village: Village, amounts: Amounts): string | null {
  const needed = merchantsFor(amounts);
  if (needed === 0) return 'no goods';
  if (needed > merchantsOf(world, village).free) return 'too few merchants';
  // `pay` comes last because it takes the goods; the checks above leave the stock alone.
  return pay(village, amounts) ? null : 'too little stock';
}

/**
 * True only for the call that really removed the offer, which lets acceptance and withdrawal
 * exclude each other.
 */
function closeOffer(world: World, offer: Offer): boolean {
  if (!world.offers.includes(offer)) return false;
  world.offers = world.offers.filter((other) => other !== offer);
  return true;
}

function unload(world: World, to: Point, goods: Amounts): void {
  const village = villageAt(world, to);
  const tile = tileAt(world, to);
  // Own villages are tried first, then other people's on the map. If neither stands at the target,
  // the goods are gone.
  if (village) store(village, goods);
  else if (tile?.kind === 'village') tile.stock = plus(tile.stock, goods);
}

/**
 * Resource 1 with amount 900 becomes [0, 900, 0, 0].
 */
const amountsOf = ({ resource, amount }: Goods): Amounts => eachResource((i) => (i === resource ? amount : 0));
const byArrival = (a: Delivery, b: Delivery): number => a.arrivesAt - b.arrivesAt;
