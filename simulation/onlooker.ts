/*
 * Watches the simulated world at a fixed step of its own clock and notes conditions that announce
 * themselves by no event: breaks, idle building lanes, spare crop and training queues that ran
 * dry. Each look compares what holds now with what held at the look before, and a lasting state is
 * noted just when it begins or ends. What it remembers lives in the closure of lookOn, so a second
 * call in the same run would note the states twice. The plans have to exist before it is called.
 */
import { LONG_BREAK_MODULES } from '../src/config/longBreak.ts';
import type { ConcreteBuildAction } from '../src/game/catalog/concreteBuildAction.ts';
import { type Bot, HOUR, SECOND } from '../test/rig/rig.ts';
import type { LedgerEntry } from '../world/ledger.ts';
import { covers, eachResource, NOTHING, plus, sumOf } from '../world/model/amounts.ts';
import { gidOfKey, slotOf } from '../world/model/buildings.ts';
import { laneOf, nextLevel, type Offer, obstacleTo } from '../world/model/construction.ts';
import { capacityOf, netProductionOf } from '../world/model/stock.ts';
import { schedule } from '../world/model/time.ts';
import { EXCHANGE_PRICE } from '../world/model/trade.ts';
import { msForUnit, priceOfUnit } from '../world/model/training.ts';
import type { Village, World } from '../world/model/types.ts';
import { upkeepOf } from '../world/model/units.ts';
import type { Account } from './account.ts';
import { dayOf } from './judge/ledger.ts';
import { CROP_FILL_PERCENT, type Plans } from './owner.ts';
import { note, type State } from './record.ts';

const LOOK_EVERY_MS = 5 * SECOND;
const BARRACKS = 19;

/** Stands in the world and writes into its ledger what no press shows: work that waits, and the bot's long breaks. */
export function lookOn(bot: Bot, account: Account, plans: Plans): void {
  const world = bot.world.state();
  const lasting = new Set<string>();
  const queues = new Map<number, { richSince: number; isBusy: boolean }>();
  // An own list of days, one entry an exchange, since play tells the ledger to forget its past
  // about once an hour.
  const exchangedOn: string[] = [];
  const noteExchange = (line: LedgerEntry) => {
    if (line.kind === 'change' && line.facts.for === 'exchanged resources') exchangedOn.push(dayOf(line.at));
  };

  // The first may have come while everything was set up.
  bot.world.ledger.entries().forEach(noteExchange);
  bot.world.ledger.onEntry(noteExchange);
  look();

  function look(): void {
    const breaks = bot.backEnd.foundation.longBreaks.getLongBreakModuleStates();
    for (const module of LONG_BREAK_MODULES) follow({ state: 'break', of: module }, breaks[module].onBreak === true);
    for (const village of world.villages) {
      // The plan is looked up anew each time, because removeHaltedTasks puts another array in its
      // place.
      const next = nextConstructions(world, village, plans[village.id] ?? []);
      const couldBegin = (offer: Offer) =>
        laneOf(world, village, offer.slotId).length === 0 && !obstacleTo(world, village, offer);
      // An empty list passes "every", so the length is checked first; otherwise a village with
      // nothing left to build would count as waiting.
      const waits = next.length > 0 && next.every(couldBegin);
      follow({ state: 'idle', of: village.id }, waits && village.orders.length === 0);
      follow({ state: 'second lane idle', of: village.id }, waits && village.orders.length > 0);
      if (village.capital) follow({ state: 'crop to spare', of: village.id }, isExchangeDue(village));
      if (account.villages.some(({ id, trains }) => id === village.id && trains)) followQueue(village, next);
    }
    schedule(world, world.now + LOOK_EVERY_MS, look);
  }

  function follow(state: State, holds: boolean): void {
    const key = `${state.state} ${state.of}`;
    // Nothing is noted while a state merely goes on. A key such as "idle 3" stays in the set from
    // the beginning of the state to its end.
    if (holds === lasting.has(key)) return;
    if (holds) lasting.add(key);
    else lasting.delete(key);
    note(world, holds ? 'state began' : 'state ended', state);
  }

  function isExchangeDue(village: Village): boolean {
    const spent = exchangedOn.filter((day) => day === dayOf(world.now)).length * EXCHANGE_PRICE;
    const [wood, clay, iron, crop] = capacityOf(village);
    // With room for 80,000 crop and the 55 percent, the stock counts as full from 44,000.
    const isFull = village.stock[3] >= (crop * CROP_FILL_PERCENT) / 100;
    // The whole stock, crop included, has to fit into the three other stores.
    const hasRoom = sumOf(village.stock) <= wood + clay + iron;
    return isFull && hasRoom && spent + EXCHANGE_PRICE <= account.gold.exchangingADay;
  }

  /** Rich is a village that can feed an hour's new units, and pay for them beside its next construction. */
  function followQueue(village: Village, next: readonly Offer[]): void {
    // Rounded up: at 7 minutes a unit, an hour asks for 9 units, not 8.57.
    const units = Math.ceil(HOUR / msForUnit(world, village, BARRACKS, 't1'));
    const price = priceOfUnit(world.player.tribe, BARRACKS, 't1');
    const training = eachResource((i) => (price[i] ?? 0) * units);
    const canFeed = netProductionOf(world, village)[3] >= upkeepOf(world.player.tribe, { t1: units });
    // NOTHING stands for having no next construction: the training alone must then be affordable.
    // Of several possible fields, the cost of each must be covered beside it.
    const isRich =
      canFeed &&
      [NOTHING, ...next.map(({ cost }) => cost)].every((cost) => covers(village.stock, plus(cost, training)));
    const before = queues.get(village.id);
    // The time of the first rich look is kept while the village stays rich. A poor look moves it
    // to now, so a queue that ends then is noted with 0 ms.
    const richSince = isRich ? (before?.richSince ?? world.now) : world.now;
    const isBusy = village.training.length > 0;
    if (before?.isBusy && !isBusy)
      note(world, 'queue ran dry', { village: village.id, richForMs: world.now - richSince });
    queues.set(village.id, { richSince, isBusy });
  }
}

/** What the first unfinished task may order next: of a group, any of its lowest fields. */
function nextConstructions(world: World, village: Village, plan: readonly ConcreteBuildAction[]): Offer[] {
  for (const action of plan) {
    const offers = slotsOf(action)
      .flatMap((slotId) => {
        const gid = 'buildingKey' in action ? gidOfKey(action.buildingKey) : (slotOf(village, slotId)?.gid ?? 0);
        return nextLevel(world, village, slotId, gid) ?? [];
      })
      .filter(({ level }) => level <= action.targetLevel);
    // Offers of levels 4, 5 and 4 leave the two of level 4. Without offers the minimum is
    // Infinity, and the loop goes on to the next task.
    const lowest = Math.min(...offers.map(({ level }) => level));
    if (offers.length > 0) return offers.filter(({ level }) => level === lowest);
  }
  return [];
}

export const slotsOf = (action: ConcreteBuildAction): readonly number[] =>
  'slotId' in action ? [action.slotId] : action.affectedSlotIds;
