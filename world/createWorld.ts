/*
 * Turns a scenario plan into a running world: first the villages and tiles, then the farm lists,
 * then the work, marches and adventures that go on in it. Anything that takes an id, notes a
 * change or schedules an event needs the world object, so it comes after that object is made.
 * Later events come back here through `setMarching`, which can schedule itself again.
 * `foundVillage` adds a village to a world that already runs, through the same `villageOf` that
 * builds the first ones.
 */
import type { Ledger } from './ledger.ts';
import { beginAdventures, startAdventure } from './model/adventures.ts';
import { eachResource, NOTHING } from './model/amounts.ts';
import { foreignTroopsArrive } from './model/battles.ts';
import { gidOfKey, slotOf, wallOf } from './model/buildings.ts';
import { beginOrder, nextLevel } from './model/construction.ts';
import { letHerdsGrow } from './model/herds.ts';
import { heroHome } from './model/hero.ts';
import { beginHeroLife } from './model/heroLife.ts';
import { recall, setOut } from './model/movements.ts';
import { sendTroops } from './model/sending.ts';
import { capacityOf } from './model/stock.ts';
import { newId, schedule } from './model/time.ts';
import { beginDelivery, beginOffer } from './model/trade.ts';
import { beginTraining } from './model/training.ts';
import type { FarmList, Player, Point, Slot, Village, World } from './model/types.ts';
import { HERO } from './model/units.ts';
import type { FarmListPlan, FarmTargetPlan, MarchPlan, Plan, VillagePlan } from './scenario.ts';

/** Types of the slots 1 to 18. */
const FIELDS = [1, 4, 1, 3, 2, 2, 3, 4, 4, 3, 3, 4, 4, 1, 4, 2, 1, 2];
const SLOTS = 40;
const FIRST_ID = 90_000;
const NEW_VILLAGE = { fields: 0, buildings: { 26: ['mainBuilding', 1] }, stock: [750, 750, 750, 750] } as const;

/** Builds the world as of a moment, with everything already under way in it. */
export function createWorld(plan: Plan, now: number, ledger: Ledger): World {
  const { speed, animalsDefence, player, hero, adventures } = plan;
  const world: World = {
    now,
    speed,
    animalsDefence,
    player,
    hero,
    adventures,
    villages: Object.entries(plan.villages).map(([id, village]) => villageOf(Number(id), village, player)),
    tiles: Object.entries(plan.tiles).map(([place, tile]) => ({ ...pointFrom(place), ...tile })),
    movements: [],
    farmLists: [],
    deliveries: [],
    offers: [],
    events: [],
    lastId: FIRST_ID,
    // Reads `world.now` at each call, so a change that happens later is stamped with its own
    // moment and not with the start.
    note: (change, facts = {}) => ledger.write(world.now, { kind: 'change', change, facts }),
  };
  // Lists of a village that the plan does not have are dropped. This waits for the world because
  // each target takes an id from it.
  world.farmLists = Object.entries(plan.farmLists)
    .filter(([, { village }]) => plan.villages[village])
    .map(([id, list]) => farmListOf(world, Number(id), list));
  for (const village of world.villages) beginWork(world, village, plan.villages[village.id]);
  for (const march of plan.incoming) {
    // The march is built when it sets out, not now, so its travel time counts from that later
    // moment.
    schedule(world, now + (march.setsOutInSeconds ?? 0) * 1000, () => setMarching(world, march));
  }
  beginHeroLife(world);
  beginAdventures(world, plan.moreAdventures);
  if (plan.herdsGrow) letHerdsGrow(world);
  // Comes after `beginAdventures`, so that the hero can also be sent to an adventure that was
  // added just there.
  if (plan.heroSetsOut) sendHero(world, plan.heroSetsOut);
  return world;
}

/** Settlers have arrived: unless the plan says more, there are bare fields and a main building. */
export function foundVillage(world: World, id: number, plan: VillagePlan): Village {
  const village = villageOf(id, { ...NEW_VILLAGE, ...plan }, world.player);
  // The founded village takes the place of whatever tile lay there; otherwise a lookup among the
  // tiles would still find the old one.
  world.tiles = world.tiles.filter(({ x, y }) => x !== village.x || y !== village.y);
  world.villages.push(village);
  world.note('village founded', { village: id });
  return village;
}

function villageOf(id: number, plan: VillagePlan, { tribe }: Player): Village {
  const { name, x, y, capital = false, fields = 1, buildings = {} } = plan;
  const slots = Array.from({ length: SLOTS }, (_, index): Slot => {
    const gid = FIELDS[index];
    // Slots 1 to 18 are fields. One number sets them all; a list is read from index 0 for slot 1,
    // and a gap in it means level 0.
    if (gid) return { id: index + 1, gid, level: typeof fields === 'number' ? fields : (fields[index] ?? 0) };
    // Buildings are keyed by slot id, which is one more than the index: key 26 is read at index
    // 25.
    const [key = '', level = 0] = buildings[index + 1] ?? [];
    const building = key === 'wall' ? wallOf(tribe) : key && gidOfKey(key);
    // An empty slot, or a key that gives no gid, becomes gid 0 at level 0, whatever level the plan
    // names.
    return building ? { id: index + 1, gid: building, level } : { id: index + 1, gid: 0, level: 0 };
  });
  const village: Village = {
    id,
    name,
    x,
    y,
    capital,
    slots,
    stock: NOTHING,
    orders: [],
    ordersTaken: 0,
    troops: plan.troops ?? {},
    guests: plan.guests ?? [],
    researched: plan.researched ?? ['t1'],
    training: [],
  };
  // The capacity is worked out from the finished village, so the stock starts as `NOTHING` and is
  // filled here. Without a planned stock each resource starts half full: a capacity of 800 gives
  // 400.
  const capacity = capacityOf(village);
  village.stock = plan.stock ?? eachResource((i) => (capacity[i] ?? 0) / 2);
  return village;
}

function beginWork(world: World, village: Village, plan: Partial<VillagePlan> = {}): void {
  const { orders = [], training = [], deliveries = [], offers = [] } = plan;
  for (const { slot, building, seconds } of orders) {
    // An order that names no building raises what already stands in the slot.
    const gid = building ? gidOfKey(building) : (slotOf(village, slot)?.gid ?? 0);
    const offer = nextLevel(world, village, slot, gid);
    // Where there is no next level, the order is left out silently. Planned seconds replace the
    // computed ones, even when they are 0.
    if (offer) beginOrder(world, village, { ...offer, seconds: seconds ?? offer.seconds });
  }
  for (const { building, unit, count } of training) beginTraining(world, village, gidOfKey(building), unit, count);
  for (const { to, amounts } of deliveries) beginDelivery(world, village, to, amounts);
  for (const { give, want } of offers) beginOffer(world, village, give, want);
}

function farmListOf(world: World, id: number, { name, village, expanded = false, targets }: FarmListPlan): FarmList {
  // The plan tells the age of a raid and the world needs its moment: 30 minutes ago becomes `now`
  // minus 1,800,000 ms. A target is active unless its plan says otherwise.
  const targetOf = ({ lastRaid, ...target }: FarmTargetPlan) => ({
    id: newId(world),
    active: true,
    ...target,
    lastRaid: lastRaid ? { ...lastRaid, at: world.now - lastRaid.minutesAgo * 60_000 } : null,
  });
  return { id, name, villageId: village, expanded, targets: targets.map(targetOf) };
}

/** To an adventure, or to raid an oasis. */
function sendHero(world: World, to: Point): void {
  const home = heroHome(world);
  // `startAdventure` is tried first and does the sending itself. Only when it answers null does
  // the hero go out alone as a raid.
  if (home && !startAdventure(world, to)) sendTroops(world, home, { kind: 'raid', to, troops: { [HERO]: 1 } });
}

/** Sends foreign troops on their way, unless the scenario took a village at either end away. */
export function setMarching(world: World, plan: MarchPlan): void {
  const { on, from, kind, troops, travelsSeconds, everySeconds, recalledAfterSeconds } = plan;
  const target = world.villages.find(({ id }) => id === on);
  const home = world.tiles.find((tile) => tile.kind === 'village' && tile.x === from.x && tile.y === from.y);
  if (!target || home?.kind !== 'village') return;
  const to = { x: target.x, y: target.y };
  const arrivesAt = world.now + travelsSeconds * 1000;
  // A null `homeId` marks the troops as foreign, which `reinforce` relies on to tell an own hero
  // from others.
  const movement = setOut(world, { kind, homeId: null, tribe: home.tribe, from, to, troops, arrivesAt }, (arrived) =>
    foreignTroopsArrive(world, target, arrived),
  );
  if (recalledAfterSeconds) schedule(world, world.now + recalledAfterSeconds * 1000, () => recall(world, movement));
  // The next march is scheduled at departure, not at arrival, so several can be under way: with
  // 600 seconds of travel and one every 300, the second leaves while the first is halfway. Both
  // ends are looked up again each time, and the chain stops once one is gone.
  if (everySeconds) schedule(world, world.now + everySeconds * 1000, () => setMarching(world, plan));
}

function pointFrom(place: string): Point {
  // The bar parts the numbers, so a minus sign stays with its own: `12|-5` gives x 12 and y -5.
  const [x = 0, y = 0] = place.split('|').map(Number);
  return { x, y };
}
