/*
 * Runs practice worlds to check what becomes of the hero over time: healing, death and revival,
 * adventures, and the herds that grow again after his raid. The tests build a world, give it
 * orders and advance its time, so that the events scheduled in between have run before they look
 * at the result.
 */
import { describe, expect, test } from 'vitest';
import type { Scenario } from '../scenario.ts';
import { createPracticeWorld } from '../world.ts';
import { adventureMs, startAdventure } from './adventures.ts';
import { heroIsHome, whereabouts } from './hero.ts';
import { tileAt, villageAt } from './map.ts';
import { sendTroops } from './sending.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const BOARS_AND_BEARS = { x: -11, y: 10 };
const CAVE = { x: -9, y: 5 };
const OLD_RUIN = { x: -25, y: 20 };

/**
 * No foreign attacks come unless a scenario asks for them, and the clock stands at 0, so time
 * passes only through `advance`.
 */
function begin(scenario: Scenario = {}) {
  const practice = createPracticeWorld({ scenario: { incoming: [], ...scenario }, clock: () => 0 });
  return { world: practice.state(), advance: practice.advance };
}

describe('the hero', () => {
  // These figures fit a world of speed 3: 48 percent a day become 6 an hour, an item of 48 doubles
  // that to 12, and the six hours until revival shrink to two.
  test.each([
    { what: 'regains health slowly', hero: { health: 50 }, after: HOUR, health: 56 },
    { what: 'never more than all', hero: { health: 99 }, after: HOUR, health: 100 },
    { what: 'faster with the right item', hero: { health: 50, itemHealth: 48 }, after: HOUR, health: 62 },
    { what: 'not at all while he is dead', hero: { health: 0 }, after: HOUR, health: 0 },
    { what: 'and comes back to life', hero: { health: 0 }, after: 2 * HOUR, health: 100 },
  ])('$what', ({ hero, after, health }) => {
    const { world, advance } = begin({ hero });
    advance(after);
    expect([world.hero.health, heroIsHome(world)]).toEqual([health, health > 0]);
  });

  test('falls in a fight, and his home sees him again', () => {
    const { world, advance } = begin({ hero: { health: 11 }, heroSetsOut: BOARS_AND_BEARS });
    expect(whereabouts(world)).toMatchObject({ at: 'outbound', movement: { kind: 'raid', to: BOARS_AND_BEARS } });
    advance(10 * MINUTE);
    expect(whereabouts(world).at).toBe('nowhere');
    advance(2 * HOUR);
    expect(whereabouts(world).at).toBe('home');
  });
});

describe('an adventure', () => {
  // Without items the normal adventure brings 20 experience on top of 1284; the item's 50 percent
  // makes that 30, hence 1314. A damage reduction of 3 leaves 88 health where it would be 85.
  test.each([
    { what: 'a normal one', place: CAVE, seconds: 309, hero: {}, health: 85, experience: 1304, loot: 400 },
    { what: 'a hard one', place: OLD_RUIN, seconds: 1576, hero: {}, health: 78, experience: 1344, loot: 1200 },
    {
      what: 'one with the right items',
      place: CAVE,
      seconds: 309,
      hero: { damageReduction: 3, itemExperience: 50 },
      health: 88,
      experience: 1314,
      loot: 400,
    },
  ])('costs health and pays: $what', ({ place, seconds, hero, health, experience, loot }) => {
    const { world, advance } = begin({ hero });
    const { movement } = startAdventure(world, place) ?? {};
    expect(Math.round((movement?.arrivesAt ?? 0) / 1000)).toBe(seconds);
    // While the hero is away a second adventure is refused with null, and the one he went to has
    // left the list of six.
    expect([startAdventure(world, { x: -5, y: 8 }), world.adventures.length]).toEqual([null, 5]);
    advance(movement?.arrivesAt ?? 0);
    expect(world.hero).toMatchObject({ health, experience });
    expect(whereabouts(world)).toMatchObject({ at: 'returning', movement: { loot: [loot, loot, loot, loot] } });
    // Time began at 0, so the arrival time is also the length of the way, and the same span again
    // brings him home.
    advance(movement?.arrivesAt ?? 0);
    expect(heroIsHome(world)).toBe(true);
  });

  test('lies in the wilderness, five to fifty minutes away, and new ones are found', () => {
    const { world, advance } = begin({ moreAdventures: 254 });
    expect(world.adventures).toHaveLength(260);
    // Keeps the places where a tile or an own village stands; there must be none.
    expect(world.adventures.filter((place) => tileAt(world, place) ?? villageAt(world, place))).toEqual([]);
    const minutes = world.adventures.map((adventure) => Math.round(adventureMs(world, adventure) / MINUTE));
    expect([Math.min(...minutes), Math.max(...minutes)]).toEqual([5, 50]);
    world.adventures = [];
    advance(5 * HOUR);
    expect(world.adventures).toHaveLength(2);
  });
});

test('herds come back after a fight, yet stand still for ten minutes at any pace', () => {
  const practice = createPracticeWorld({ pace: 100, clock: () => 0 });
  const world = practice.state();
  // Looks the animals up anew at each call, because growth replaces the oasis's troops object and
  // a kept one would go stale.
  const animals = () => {
    const tile = tileAt(world, BOARS_AND_BEARS);
    return tile?.kind === 'oasis' ? [tile.animals.t5, tile.animals.t7] : [];
  };
  const [village] = world.villages;
  if (!village) throw new Error('no village');
  sendTroops(world, village, { kind: 'raid', to: BOARS_AND_BEARS, troops: { t11: 1 } });
  // At this pace an hour divided by the speed is far less than ten minutes, so the ten minutes
  // count. One millisecond earlier the herd is still as the raid left it.
  practice.advance(10 * MINUTE - 1);
  expect(animals()).toEqual([1, 1]);
  practice.advance(1);
  expect(animals()).toEqual([2, 2]);
  practice.advance(24 * HOUR);
  // A herd stops at one and a half times its first size, rounded down: 10 become 15, and 9 become
  // 13.
  expect(animals()).toEqual([15, 13]);
});
