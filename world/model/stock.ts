import { covers, eachResource, minus, plus, sumOf } from './amounts.ts';
import { isField, rowOf } from './buildings.ts';
import { lazyData } from './data.ts';
import type { Amounts, Village, World } from './types.ts';
import { upkeepOf } from './units.ts';

const fields = lazyData<{ productionPerHour: number[]; capacityWithoutStorage: number }>('fields.json');

/** Sawmill, brickyard, foundry, grain mill and bakery, with the resource each one furthers by 5% a level. */
const BOOSTERS: readonly (readonly [gid: number, resource: number])[] = [
  [5, 0],
  [6, 1],
  [7, 2],
  [8, 3],
  [9, 3],
];
const BOOST_PERCENT = 5;
const WAREHOUSE = 10;
const GRANARY = 11;
const HOUR_MS = 3_600_000;

/** What fields and mills give an hour, before anybody eats. */
export function productionOf({ speed }: World, { slots }: Village): Amounts {
  return eachResource((resource) => {
    const ofFields = slots
      .filter(({ id, gid }) => isField(id) && gid === resource + 1)
      .reduce((sum, { level }) => sum + (fields().productionPerHour[level] ?? 0), 0);
    const boost = slots
      .filter(({ gid }) => BOOSTERS.some(([booster, boosted]) => booster === gid && boosted === resource))
      .reduce((sum, { level }) => sum + level * BOOST_PERCENT, 0);
    return Math.round((ofFields * speed * (100 + boost)) / 100);
  });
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
  const [wood, clay, iron] = productionOf(world, village);
  return [wood, clay, iron, freeCropOf(world, village) - troopsEat(world, village)];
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

export function grow(world: World, village: Village, ms: number): void {
  const net = netProductionOf(world, village);
  store(
    village,
    eachResource((i) => ((net[i] ?? 0) * ms) / HOUR_MS),
  );
}

function upkeepUpTo(gid: number, level: number): number {
  if (gid === 0) return 0;
  let upkeep = 0;
  for (let reached = 1; reached <= level; reached++) upkeep += rowOf(gid, reached)?.upkeep ?? 0;
  return upkeep;
}
