import { covers, eachResource } from './amounts.ts';
import {
  type Building,
  buildingOf,
  costOf,
  highest,
  isField,
  levelOf,
  MAIN_BUILDING,
  RALLY_POINT,
  RALLY_POINT_SLOT,
  rowOf,
  slotOf,
  topLevel,
  WALL_SLOT,
  wallOf,
} from './buildings.ts';
import { refuse } from './refusal.ts';
import { capacityOf, pay, store } from './stock.ts';
import { newId, schedule } from './time.ts';
import type { Amounts, BuildOrder, Village, World } from './types.ts';

/** The next level of a slot as its page offers it. */
export type Offer = { slotId: number; gid: number; level: number; cost: Amounts; seconds: number };
export type Obstacle = 'storage too small' | 'too little stock' | 'lanes busy';

export const FINISH_PRICE = 2;
const ROMANS = 1;
const FASTER_EACH_LEVEL = 0.964;
const TRIBE_WORDS: Readonly<Record<number, string>> = { 1: 'roman', 2: 'teuton', 3: 'gaul' };

/** The level a slot can be raised to next, orders under way counted; null at the top. */
export function nextLevel(world: World, village: Village, slotId: number, gid: number): Offer | null {
  const ordered = village.orders.filter((order) => order.slotId === slotId).length;
  const level = (slotOf(village, slotId)?.level ?? 0) + ordered + 1;
  const row = rowOf(gid, level);
  if (!row || level > topLevel(village, gid)) return null;
  const faster = FASTER_EACH_LEVEL ** Math.max(0, levelOf(village, MAIN_BUILDING) - 1);
  const seconds = Math.max(1, Math.round((row.buildTimeSeconds1x * faster) / world.speed));
  return { slotId, gid, level, cost: costOf(row), seconds };
}

export function obstacleTo(world: World, village: Village, offer: Offer): Obstacle | null {
  if (!covers(capacityOf(village), offer.cost)) return 'storage too small';
  if (!laneIsFree(world, village, offer.slotId)) return 'lanes busy';
  return covers(village.stock, offer.cost) ? null : 'too little stock';
}

/** Whether a building may be put on an empty slot now, perhaps later, or never. */
export function standingOf(world: World, village: Village, gid: number): 'offered' | 'later' | 'never' {
  const building = buildingOf(gid);
  const existing = highest(village, gid);
  const { capital, conflictsWith = [], notWithGid = [], tribesAllowed } = building.restrictions ?? {};
  const stands = (key: string) => village.slots.some((slot) => slot.gid > 0 && buildingOf(slot.gid).key === key);
  const forbidden =
    building.isResourceField ||
    [RALLY_POINT, wallOf(1), wallOf(2), wallOf(3)].includes(gid) ||
    (existing && existing.level < (building.additionalInstancesAllowedAfterLevel ?? Number.POSITIVE_INFINITY)) ||
    (capital && village.capital !== (capital === 'required')) ||
    (tribesAllowed && !tribesAllowed.includes(TRIBE_WORDS[world.player.tribe] ?? '')) ||
    conflictsWith.some(stands) ||
    village.slots.some((slot) => notWithGid.includes(slot.gid)) ||
    (building.unsupportedPrerequisites && world.villages.some((other) => highest(other, gid)));
  if (forbidden) return 'never';
  return openPrerequisites(village, building).length > 0 ? 'later' : 'offered';
}

/** The same for one empty slot: two of them take a single building each. */
export function standingOn(world: World, village: Village, slotId: number, gid: number): ReturnType<typeof standingOf> {
  const reserved = { [RALLY_POINT_SLOT]: RALLY_POINT, [WALL_SLOT]: wallOf(world.player.tribe) }[slotId];
  if (reserved === undefined) return standingOf(world, village, gid);
  return gid === reserved ? 'offered' : 'never';
}

export function openPrerequisites(village: Village, { prerequisites = [] }: Building) {
  return prerequisites.filter(
    ({ buildingKey, level }) =>
      !village.slots.some((slot) => slot.gid > 0 && slot.level >= level && buildingOf(slot.gid).key === buildingKey),
  );
}

/** The address behind a green button. It works once: the next order in the village changes the checksum. */
export function orderAddress(village: Village, { slotId, gid }: Pick<Offer, 'slotId' | 'gid'>): string {
  const view = isField(slotId) ? '/dorf1.php' : '/dorf2.php';
  return `${view}?id=${slotId}&gid=${gid}&action=build&checksum=${checksumOf(village)}`;
}

/** Takes an order from such an address. Whatever is wrong with it, nothing is built and nothing paid. */
export function placeOrder(world: World, village: Village, asked: { slotId: number; gid: number; checksum: string }) {
  const { slotId, gid, checksum } = asked;
  const refused = (reason: string) => refuse(world, village, 'construction', reason);
  if (checksum !== checksumOf(village)) return refused('address used up');
  if (!mayStandOn(world, village, slotId, gid)) return refused('not on this slot');
  const offer = nextLevel(world, village, slotId, gid);
  if (!offer) return refused('top level');
  const obstacle = obstacleTo(world, village, offer);
  if (obstacle) return refused(obstacle);
  pay(village, offer.cost);
  return beginOrder(world, village, offer);
}

/** Adds an order behind those of its lane, without asking for its price. */
export function beginOrder(world: World, village: Village, { slotId, gid, level, cost, seconds }: Offer): BuildOrder {
  const startsAt = Math.max(world.now, ...laneOf(world, village, slotId).map(({ endsAt }) => endsAt));
  const endsAt = startsAt + seconds * 1000;
  const order: BuildOrder = { id: newId(world), slotId, gid, level, cost, startsAt, endsAt };
  village.orders.push(order);
  village.ordersTaken += 1;
  const slot = slotOf(village, slotId);
  if (slot) slot.gid = gid;
  schedule(world, order.endsAt, () => finishOrder(world, village, order));
  world.note('construction ordered', { village: village.id, slot: slotId, gid, level, cost });
  return order;
}

/** Takes an order back, and those that build on it; the others of its lane move up. */
export function cancelOrder(world: World, village: Village, id: number): void {
  const cancelled = village.orders.find((order) => order.id === id);
  if (!cancelled) return;
  const dropped = village.orders.filter(({ slotId, level }) => slotId === cancelled.slotId && level >= cancelled.level);
  village.orders = village.orders.filter((order) => !dropped.includes(order));
  for (const { cost } of dropped) store(village, cost);
  moveFollowersUp(world, village);
  const slot = slotOf(village, cancelled.slotId);
  if (slot?.level === 0 && !isField(slot.id) && !village.orders.some(({ slotId }) => slotId === slot.id)) slot.gid = 0;
  world.note('construction cancelled', { village: village.id, orders: dropped.map((order) => order.id) });
}

/** What catapults do. The slot's orders are lost with their price; at level 0 only a field keeps its place. */
export function destroyBuilding(world: World, village: Village, slotId: number, toLevel = 0): void {
  const slot = slotOf(village, slotId);
  if (!slot || slot.level <= toLevel) return;
  world.note('building destroyed', { village: village.id, slot: slotId, gid: slot.gid, level: toLevel });
  slot.level = toLevel;
  if (toLevel === 0 && !isField(slotId)) slot.gid = 0;
  village.orders = village.orders.filter((order) => order.slotId !== slotId);
  moveFollowersUp(world, village);
  const capacity = capacityOf(village);
  village.stock = eachResource((i) => Math.min(village.stock[i] ?? 0, capacity[i] ?? 0));
}

/** Ends every order of the village for gold. */
export function finishNow(world: World, village: Village): boolean {
  if (village.orders.length === 0 || world.player.gold < FINISH_PRICE) {
    refuse(world, village, 'finishing', village.orders.length === 0 ? 'nothing under way' : 'too little gold');
    return false;
  }
  world.player.gold -= FINISH_PRICE;
  world.note('gold spent', { village: village.id, for: 'finished constructions', gold: FINISH_PRICE });
  for (const order of [...village.orders]) finishOrder(world, village, order);
  return true;
}

/** An order that still waits begins as soon as those before it in its lane have ended. */
function moveFollowersUp(world: World, village: Village): void {
  for (const order of village.orders) {
    const lane = laneOf(world, village, order.slotId);
    const startsAt = Math.max(world.now, ...lane.slice(0, lane.indexOf(order)).map(({ endsAt }) => endsAt));
    if (startsAt >= order.startsAt) continue;
    order.endsAt -= order.startsAt - startsAt;
    order.startsAt = startsAt;
    schedule(world, order.endsAt, () => finishOrder(world, village, order));
  }
}

function finishOrder(world: World, village: Village, order: BuildOrder): void {
  const slot = slotOf(village, order.slotId);
  if (!slot || !village.orders.includes(order)) return;
  village.orders = village.orders.filter((other) => other !== order);
  slot.level = order.level;
  world.note('construction finished', { village: village.id, slot: slot.id, gid: slot.gid, level: slot.level });
}

/** A slot takes what stands on it; an empty one what may be built there. */
function mayStandOn(world: World, village: Village, slotId: number, gid: number): boolean {
  const slot = slotOf(village, slotId);
  if (!slot || gid === 0) return false;
  if (slot.gid !== 0) return slot.gid === gid;
  return standingOn(world, village, slotId, gid) === 'offered';
}

/** Romans build fields and buildings side by side, everybody else one after the other. */
export function laneOf(world: World, village: Village, slotId: number): BuildOrder[] {
  if (world.player.tribe !== ROMANS) return village.orders;
  return village.orders.filter((order) => isField(order.slotId) === isField(slotId));
}

/** One order a lane; Plus adds one more in all. */
function laneIsFree(world: World, village: Village, slotId: number): boolean {
  const lanes = world.player.tribe === ROMANS ? 2 : 1;
  const waiting = world.player.plus ? 1 : 0;
  return laneOf(world, village, slotId).length < 1 + waiting && village.orders.length < lanes + waiting;
}

function checksumOf({ id, ordersTaken }: Village): string {
  return ((id * 7919 + ordersTaken * 104_729) % 0xff_ff_ff).toString(16).padStart(6, '0');
}
