import { covers, eachResource, minus, plus, sumOf } from './amounts.ts';
import { isField, rowOf } from './buildings.ts';
import { lazyData } from './data.ts';
import type { Amounts, Village, World } from './types.ts';
import { addTroops, SOLDIERS, unitOf, upkeepOf, withoutNoughts } from './units.ts';

const fields = lazyData<{ productionPerHour: number[]; capacityWithoutStorage: number }>('fields.json');

/** Sawmill, brickyard, foundry, grain mill and bakery, with the resource each one furthers by 5% a level. */
const BOOSTERS = new Map([
  [5, 0],
  [6, 1],
  [7, 2],
  [8, 3],
  [9, 3],
]);
const BOOST_PERCENT = 5;
const WAREHOUSE = 10;
const GRANARY = 11;
const HOUR_MS = 3_600_000;

/** By building and level: skipped time asks for them every second. */
const upkeepSums: number[][] = [];

/** What fields and mills give an hour, before anybody eats. */
export function productionOf({ speed }: World, { slots }: Village): Amounts {
  const { productionPerHour } = fields();
  const ofFields = [0, 0, 0, 0];
  const boost = [0, 0, 0, 0];
  for (const { id, gid, level } of slots) {
    const boosted = BOOSTERS.get(gid);
    if (boosted !== undefined) boost[boosted] = (boost[boosted] ?? 0) + level * BOOST_PERCENT;
    else if (isField(id)) ofFields[gid - 1] = (ofFields[gid - 1] ?? 0) + (productionPerHour[level] ?? 0);
  }
  return eachResource((i) => Math.round(((ofFields[i] ?? 0) * speed * (100 + (boost[i] ?? 0))) / 100));
}

export const inhabitantsOf = ({ slots }: Village): number =>
  slots.reduce((sum, { gid, level }) => sum + upkeepUpTo(gid, level), 0);

/** Crop an hour that all troops of the village eat: those standing in it and its own on their way. */
export function troopsEat(world: World, village: Village): number {
  const onTheWay = world.movements.filter(({ homeId }) => homeId === village.id);
  return (
    upkeepOf(world.player.tribe, village.troops) +
    sumOf([...village.guests, ...onTheWay].map(({ tribe, troops }) => upkeepOf(tribe, troops)))
  );
}

/** Crop an hour left for more buildings and troops' upkeep. */
export const freeCropOf = (world: World, village: Village): number =>
  productionOf(world, village)[3] - inhabitantsOf(village);

/** What the stock gains an hour; crop may be negative. */
export function netProductionOf(world: World, village: Village): Amounts {
  const [wood, clay, iron, crop] = productionOf(world, village);
  return [wood, clay, iron, crop - inhabitantsOf(village) - troopsEat(world, village)];
}

export function capacityOf({ slots }: Village): Amounts {
  const storageOf = (storage: number) =>
    sumOf(
      slots.filter(({ gid }) => gid === storage).map(({ gid, level }) => rowOf(gid, level)?.storageCapacity ?? 0),
    ) || fields().capacityWithoutStorage;
  const warehouses = storageOf(WAREHOUSE);
  return [warehouses, warehouses, warehouses, storageOf(GRANARY)];
}

/** Puts goods into the stock, or takes them out; what the storages can't hold is lost. */
export function store(village: Village, goods: Amounts): void {
  const capacity = capacityOf(village);
  const wanted = plus(village.stock, goods);
  village.stock = eachResource((i) => Math.min(Math.max(0, wanted[i] ?? 0), capacity[i] ?? 0));
}

/** Takes the price out of the stock, if it is there. */
export function pay(village: Village, price: Amounts): boolean {
  if (!covers(village.stock, price)) return false;
  village.stock = minus(village.stock, price);
  return true;
}

/** How long the village must save for a price; for ever, if it makes too little. */
export function msUntilPaid(world: World, village: Village, price: Amounts): number {
  const net = netProductionOf(world, village);
  const hours = minus(price, village.stock).map((missing, i) => (missing > 0 ? missing / Math.max(0, net[i] ?? 0) : 0));
  return Math.max(...hours) * HOUR_MS;
}

/** Whenever the crop is gone, a soldier at home starves, and the crop that he cost feeds the others for a while. */
export function grow(world: World, village: Village, ms: number): void {
  const before = village.troops;
  let leftMs = ms;
  for (;;) {
    const net = netProductionOf(world, village);
    const starving = SOLDIERS.find((key) => village.troops[key]);
    const fedMs = starving && net[3] < 0 ? Math.min(leftMs, (village.stock[3] / -net[3]) * HOUR_MS) : leftMs;
    store(
      village,
      eachResource((i) => ((net[i] ?? 0) * fedMs) / HOUR_MS),
    );
    leftMs -= fedMs;
    if (!starving || leftMs <= 0) break;
    village.troops = addTroops(village.troops, { [starving]: 1 }, -1);
    store(village, [0, 0, 0, unitOf(world.player.tribe, starving).cost[3]]);
  }
  if (village.troops === before) return;
  world.note('troops starved', { village: village.id, losses: withoutNoughts(addTroops(before, village.troops, -1)) });
}

function upkeepUpTo(gid: number, level: number): number {
  if (gid === 0 || level === 0) return 0;
  upkeepSums[gid] ??= [];
  const sums = upkeepSums[gid];
  sums[level] ??= upkeepUpTo(gid, level - 1) + (rowOf(gid, level)?.upkeep ?? 0);
  return sums[level];
}
