import { eachResource } from './amounts.ts';
import { buildingOf, levelOf } from './buildings.ts';
import { refuse } from './refusal.ts';
import { pay } from './stock.ts';
import { newId, schedule } from './time.ts';
import type { Amounts, TrainingOrder, Tribe, Village, World } from './types.ts';
import { addTroops, SOLDIERS, type UnitKey, unitOf } from './units.ts';

const GREAT_BUILDINGS = [29, 30];
/** Barracks and stable come ten ids before their great ones. */
const GREAT_DISTANCE = 10;
const GREAT_PRICE = 3;
const FASTER_EACH_LEVEL = 0.9;

/** What one unit costs in a building. */
export function priceOfUnit(tribe: Tribe, gid: number, unit: UnitKey): Amounts {
  const { cost } = unitOf(tribe, unit);
  return eachResource((i) => (cost[i] ?? 0) * (GREAT_BUILDINGS.includes(gid) ? GREAT_PRICE : 1));
}

/** How long one unit takes there. */
export function msForUnit(world: World, village: Village, gid: number, unit: UnitKey): number {
  const faster = FASTER_EACH_LEVEL ** Math.max(0, levelOf(village, gid) - 1);
  return Math.round((unitOf(world.player.tribe, unit).trainingSeconds1x * faster * 1000) / world.speed);
}

/** The researched units that a finished building trains; the great ones train what the plain ones do. */
export function trainableIn(world: World, village: Village, gid: number): UnitKey[] {
  if (levelOf(village, gid) === 0) return [];
  const { key } = buildingOf(GREAT_BUILDINGS.includes(gid) ? gid - GREAT_DISTANCE : gid);
  return SOLDIERS.filter(
    (unit) => village.researched.includes(unit) && unitOf(world.player.tribe, unit).building === key,
  );
}

/** How many units the stock can pay. */
export function affordable(world: World, village: Village, gid: number, unit: UnitKey): number {
  const price = priceOfUnit(world.player.tribe, gid, unit);
  return Math.floor(Math.min(...price.map((cost, i) => (village.stock[i] ?? 0) / cost)));
}

/** Takes an order for units, cut to what the stock can pay. */
export function orderTraining(world: World, village: Village, gid: number, unit: UnitKey, wanted: number) {
  if (wanted < 1) return null;
  if (!trainableIn(world, village, gid).includes(unit)) return refuse(world, village, 'training', 'not trained here');
  const count = Math.min(wanted, affordable(world, village, gid, unit));
  if (count < 1) return refuse(world, village, 'training', 'too little stock');
  pay(village, priceOfUnits(world, gid, unit, count));
  return beginTraining(world, village, gid, unit, count);
}

/** Adds an order behind those of its building, without asking for its price. Units come home one by one. */
export function beginTraining(
  world: World,
  village: Village,
  gid: number,
  unit: UnitKey,
  count: number,
): TrainingOrder {
  const msEach = msForUnit(world, village, gid, unit);
  const busyUntil = village.training.filter((order) => order.gid === gid).map(({ endsAt }) => endsAt);
  const startsAt = Math.max(world.now, ...busyUntil);
  const order = { id: newId(world), gid, unit, count, finished: 0, msEach, endsAt: startsAt + count * msEach };
  village.training.push(order);
  const finishOne = () => {
    if (!village.training.includes(order)) return;
    order.finished += 1;
    village.troops = addTroops(village.troops, { [unit]: 1 });
    world.note('unit trained', { village: village.id, unit });
    if (order.finished < count) schedule(world, startsAt + (order.finished + 1) * msEach, finishOne);
    else village.training = village.training.filter((other) => other !== order);
  };
  schedule(world, startsAt + msEach, finishOne);
  const cost = priceOfUnits(world, gid, unit, count);
  world.note('training ordered', { village: village.id, gid, unit, count, cost });
  return order;
}

function priceOfUnits(world: World, gid: number, unit: UnitKey, count: number): Amounts {
  const price = priceOfUnit(world.player.tribe, gid, unit);
  return eachResource((i) => (price[i] ?? 0) * count);
}
