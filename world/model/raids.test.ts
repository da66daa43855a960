/*
 * Plays raids, support, foreign attacks and farm lists through a practice world, from the order to
 * the return of the troops. Most tests start from `oakford`, whose `send` gives an order and
 * advances exactly to the arrival, so that a fight is over while the survivors are still on their
 * way back. What follows, such as unloading the loot, needs a further advance.
 */
import { describe, expect, test } from 'vitest';
import type { Scenario } from '../scenario.ts';
import { createPracticeWorld } from '../world.ts';
import { canStart, raidsUnderWay, startFarmList } from './farmLists.ts';
import { tileAt } from './map.ts';
import { attacksOn } from './movements.ts';
import { obstacleToSending, type Sending, sendTroops } from './sending.ts';
import type { Amounts, Troops } from './types.ts';

const HOUR = 3_600_000;
const HILLFORT = { x: -14, y: -3 };
const MILL_END = { x: -8, y: 9 };
const MILLBROOK = { x: -10, y: 9 };
const BOARS_AND_BEARS = { x: -11, y: 10 };
const EMPTY_STOCK: Amounts = [0, 0, 0, 0];

/** Oakford with 1,120 phalanxes, 6 scouts and the hero, and nothing in stock that could overflow. */
function oakford(scenario: Scenario = {}) {
  const practice = createPracticeWorld({ scenario: { incoming: [], ...scenario }, clock: () => 0 });
  const world = practice.state();
  const [village, millbrook] = world.villages;
  if (!village || !millbrook) throw new Error('no village');
  // Gives back the reports and the movement that returns; `back` is undefined if nobody survived
  // or the troops stayed.
  const send = (to: Sending['to'], troops: Troops, kind: Sending['kind'] = 'raid') => {
    const reports: unknown[] = [];
    const { arrivesAt } = sendTroops(world, village, { kind, to, troops }, (report) => reports.push(report));
    practice.advance(arrivesAt - world.now);
    return { reports, back: world.movements.find(({ kind: now }) => now === 'return') };
  };
  return { practice, world, village, millbrook, send };
}

describe('a raid', () => {
  test('brings home what the troops can carry, and the village recovers', () => {
    const { practice, world, village, send } = oakford();
    // Ten phalanxes carry 35 each, 350 in all, from a stock of 600, 540, 580 and 700, which is
    // 2,420. The same part of each resource, rounded down, gives 86, 78, 83 and 101: 348 rather
    // than 350.
    const { reports, back } = send(HILLFORT, { t1: 10 });
    expect(reports).toEqual([{ result: 'won', loot: 348 }]);
    expect([village.troops.t1, back?.troops.t1, back?.loot]).toEqual([1110, 10, [86, 78, 83, 101]]);
    expect(tileAt(world, HILLFORT)).toMatchObject({ stock: [514, 462, 497, 599] });

    // An empty stock leaves room for the loot, which the storages could otherwise cut off.
    // Stopping one millisecond before the arrival and again at it separates the loot from what the
    // village produces; rounding removes the rest.
    village.stock = EMPTY_STOCK;
    practice.advance((back?.arrivesAt ?? 0) - world.now - 1);
    const [before] = village.stock;
    practice.advance(1);
    expect([village.troops.t1, Math.round(village.stock[0] - before)]).toEqual([1120, 86]);
    // The village gets the loot back six hours after the raid, divided by the world's speed, so
    // this span is long enough at speed 1 or faster.
    practice.advance(6 * HOUR);
    expect(tileAt(world, HILLFORT)).toMatchObject({ stock: [600, 540, 580, 700] });
  });

  test('on a guarded village is lost, and costs both sides', () => {
    const { world, send } = oakford();
    const { reports, back } = send(MILL_END, { t1: 15 });
    expect(reports).toEqual([{ result: 'lost', loot: 0 }]);
    // A lost raid can still have survivors: one of fifteen walks home, with nothing to carry.
    expect([back?.troops.t1, back?.loot]).toEqual([1, EMPTY_STOCK]);
    expect(tileAt(world, MILL_END)).toMatchObject({ troops: { t1: 38 } });
  });

  test('by the hero ends as the simulator says', () => {
    const { world, send } = oakford();
    const { back } = send(BOARS_AND_BEARS, { t11: 1 });
    // The killed animals are worth 42 experience, and 40 times that is 1,680 of each resource,
    // 6,720 in all. The hero brings the full reward, whatever his troops could carry.
    expect(world.hero).toMatchObject({ health: 79, experience: 1284 + 42 });
    expect(back).toMatchObject({ troops: { t11: 1 }, loot: [1680, 1680, 1680, 1680] });
    expect(tileAt(world, BOARS_AND_BEARS)).toMatchObject({ animals: { t5: 1, t7: 1 }, lastRaid: { loot: 6720 } });
  });

  test('can kill a weak hero', () => {
    const { world, send } = oakford({ hero: { health: 11 } });
    // With the hero dead no troops are left, and `sendHome` sets no movement out for an empty
    // group.
    expect(send(BOARS_AND_BEARS, { t11: 1 }).back).toBeUndefined();
    expect(world.hero.health).toBe(0);
  });

  test('by scouts alone is no fight', () => {
    const { reports, back } = oakford().send(MILL_END, { t3: 2 });
    // Without a fight there is no report, so the callback is never called, and both scouts come
    // back.
    expect(reports).toEqual([]);
    expect(back?.troops.t3).toBe(2);
  });
});

test('troops sent to another own village stay there, and the hero moves in', () => {
  const { world, village, millbrook, send } = oakford();
  send(MILLBROOK, { t1: 5, t11: 1 }, 'support');
  // The phalanxes become guests who still belong to Oakford, while the hero is taken out of the
  // guests, counted among Millbrook's own troops and given a new home id.
  expect(millbrook.guests).toMatchObject([{ from: { x: village.x, y: village.y }, troops: { t1: 5, t11: 0 } }]);
  expect([world.hero.homeId, millbrook.troops.t11, village.troops.t11]).toEqual([millbrook.id, 1, 0]);
});

// The last entry of a row is the expected obstacle; null means that the troops may go. Seven
// scouts are one more than Oakford has.
test.each<[string, Sending, string | null]>([
  ['nobody', { kind: 'raid', to: HILLFORT, troops: { t1: 0 } }, 'No troops have been selected.'],
  ['too many', { kind: 'raid', to: HILLFORT, troops: { t3: 7 } }, 'You do not have so many troops.'],
  ['raid on an own village', { kind: 'raid', to: MILLBROOK, troops: { t1: 1 } }, 'You cannot attack your own village.'],
  [
    ...(['raid on wilderness', { kind: 'raid', to: { x: 50, y: 50 }, troops: { t1: 1 } }] as const),
    'There is nothing to attack at these coordinates.',
  ],
  ['raid on a foreign village', { kind: 'raid', to: HILLFORT, troops: { t1: 1 } }, null],
  ['support for an own village', { kind: 'support', to: MILLBROOK, troops: { t1: 1 } }, null],
])('sending %s', (_what, sending, obstacle) => {
  const { world, village } = oakford();
  expect(obstacleToSending(world, village, sending)).toBe(obstacle);
});

describe('foreign attacks', () => {
  const march = { on: 20001, from: { x: -3, y: 12 }, kind: 'raid', troops: { t1: 60 }, travelsSeconds: 600 } as const;

  test('meet the troops at home, or plunder where nobody is', () => {
    const guarded = oakford({ incoming: [march] });
    // Only the hero is at home here. He does not count as a guard: the village is plundered and he
    // is still there afterwards.
    const deserted = oakford({ incoming: [march], villages: { 20001: { troops: { t1: 0, t3: 0, t11: 1 } } } });
    // Both worlds stop just before the raid lands, so that the stock read next holds all that was
    // produced until then.
    for (const { practice } of [guarded, deserted]) practice.advance(600_000 - 1);
    const [before] = deserted.village.stock;
    for (const { practice } of [guarded, deserted]) practice.advance(1);
    expect(guarded.village.troops).toMatchObject({ t1: 1106, t11: 1 });
    expect(before - deserted.village.stock[0]).toBeGreaterThan(500);
    expect(deserted.village.troops.t11).toBe(1);
  });

  test('can turn back on their way', () => {
    const { practice, world, village } = oakford({ incoming: [{ ...march, recalledAfterSeconds: 60 }] });
    expect(attacksOn(world, village)).toHaveLength(1);
    practice.advance(60_000);
    expect(attacksOn(world, village)).toHaveLength(0);
    // Goes well past the planned arrival at 600 seconds. An arrival whose movement has left the
    // list does nothing, so no attack may be noted.
    practice.advance(HOUR);
    expect(practice.ledger.of('change').some(({ change }) => change === 'attack landed')).toBe(false);
  });
});

describe('a farm list', () => {
  const row = (x: number, y: number, count: number, active = true) => ({ x, y, unit: 't1', count, active }) as const;
  // Of 45 phalanxes the first row takes 30. The second row is switched off, and the third wants 40
  // when 15 are left, so it is passed over without ending the run. The fourth takes 10, and the
  // last sends nobody although five remain.
  const targets = [row(-14, -3, 30), row(-10, 15, 5, false), row(-8, 9, 40), row(-18, 1, 10), row(90, 90, 1)];
  const scenario: Scenario = {
    villages: { 20001: { troops: { t1: 45 } } },
    farmLists: { 701: { targets }, 702: null, 703: null, 704: null, 705: null },
  };

  test('is served from top to bottom while the troops last, and hears of each raid', () => {
    const { practice, world, village } = oakford(scenario);
    const [list] = world.farmLists;
    if (!list) throw new Error('no list');
    startFarmList(world, list);
    expect(world.movements.map(({ to, troops }) => [to.x, troops.t1])).toEqual([
      [-14, 30],
      [-18, 10],
    ]);
    // Two raids under way do not keep the list from being started again while troops are left.
    expect([village.troops.t1, raidsUnderWay(world, list), canStart(world, list)]).toEqual([5, 2, true]);
    practice.advance(2 * HOUR);
    expect(list.targets.map(({ lastRaid }) => lastRaid?.result)).toEqual([
      'won',
      undefined,
      undefined,
      'won',
      undefined,
    ]);
    expect([village.troops.t1, raidsUnderWay(world, list)]).toEqual([45, 0]);
  });

  test('sends only the chosen rows', () => {
    const { world } = oakford(scenario);
    const [list] = world.farmLists;
    if (!list) throw new Error('no list');
    // The fourth row is chosen by its id. Without the choice the first row would send troops as
    // well.
    startFarmList(world, list, [list.targets[3]?.id ?? 0]);
    expect(world.movements.map(({ to }) => to.x)).toEqual([-18]);
  });
});

test('farmland grows as many lists and rows as asked for, each with a place of its own', () => {
  const { farmLists, tiles } = createPracticeWorld({ scenario: { farmland: { lists: 10, rows: 100 } } }).state();
  expect(farmLists.map(({ targets }) => targets.length)).toEqual(Array(10).fill(100));
  // A set drops duplicates, so it is as large as the list of tiles only if no two tiles share a
  // place.
  const places = new Set(tiles.map(({ x, y }) => `${x}|${y}`));
  expect(places.size).toBe(tiles.length);
  expect(farmLists.flatMap(({ targets }) => targets).every(({ x, y }) => places.has(`${x}|${y}`))).toBe(true);
});
