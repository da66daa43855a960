/*
 * Keeps adventures on offer around the hero's home and plays out the one he sets out for.
 * `beginAdventures` refills the list through a timer that schedules itself, and `findAdventure`
 * picks a free place. `startAdventure` takes an adventure off the list, moves the hero out of his
 * village and leaves the outcome to a callback that runs on arrival.
 */
import { eachResource } from './amounts.ts';
import { heroHome, heroIsHome } from './hero.ts';
import { gainExperience, hurtHero } from './heroLife.ts';
import { isAt, tileAt, villageAt, wrap } from './map.ts';
import { leaveHome, sendHome, setOut, travelMs } from './movements.ts';
import { newId, schedule } from './time.ts';
import type { Adventure, Movement, Point, World } from './types.ts';
import { HERO } from './units.ts';

const THE_HERO = { [HERO]: 1 };
const PLACES = [
  ['forest', 'Forest'],
  ['old_ruin', 'Old ruin'],
  ['cave', 'Cave'],
  ['lake', 'Lake'],
  ['mountain', 'Mountain'],
  ['swamp', 'Swamp'],
] as const;
/** What an adventure costs in health, and brings in experience and in each resource. */
const OUTCOMES = {
  normal: { healthLoss: 5, experience: 20, loot: 400 },
  hard: { healthLoss: 14, experience: 60, loot: 1200 },
};
const HARD_EVERY = 4;
const DISTANCES = { least: 4, most: 34 };
const NEXT_AFTER_MS = 6 * 3_600_000;
const MOST_BY_THEMSELVES = 12;

/** Adds adventures, at once and then one every few hours. */
export function beginAdventures(world: World, more: number): void {
  for (let found = 0; found < more; found++) {
    const adventure = findAdventure(world);
    world.adventures.push(adventure);
    world.note('adventure found', adventure);
  }
  // The timer goes on even when 12 or more are on offer; it then adds none, and finding resumes
  // once the list is shorter. World speed shortens the wait: at speed 3 it is two hours.
  schedule(world, world.now + NEXT_AFTER_MS / world.speed, () =>
    beginAdventures(world, world.adventures.length < MOST_BY_THEMSELVES ? 1 : 0),
  );
}

/** How long the hero takes to get there. */
export function adventureMs(world: World, adventure: Adventure): number {
  const home = heroHome(world);
  return home ? travelMs(world, world.player.tribe, THE_HERO, home, adventure) : 0;
}

/** Sends the hero to the adventure at a place, if he is at home and it is still on offer. */
export function startAdventure(world: World, place: Point): { adventure: Adventure; movement: Movement } | null {
  const home = heroHome(world);
  const adventure = world.adventures.find((each) => isAt(each, place));
  if (!home || !adventure || !heroIsHome(world)) return null;
  // Taken off at departure, so the same adventure cannot be started twice, nor does it return if
  // the hero falls.
  world.adventures = world.adventures.filter((other) => other !== adventure);
  leaveHome(home, THE_HERO);
  const journey = {
    kind: 'adventure' as const,
    homeId: home.id,
    tribe: world.player.tribe,
    troops: THE_HERO,
    from: { x: home.x, y: home.y },
    to: { x: adventure.x, y: adventure.y },
    arrivesAt: world.now + adventureMs(world, adventure),
  };
  const movement = setOut(world, journey, (arrived) => {
    const { healthLoss, experience, loot } = OUTCOMES[adventure.hard ? 'hard' : 'normal'];
    world.note('adventure done', adventure);
    // If the hero falls, he gains nothing and no journey home begins. With a damage reduction of 3
    // a normal adventure costs 2 health, and a reduction above the loss costs none.
    if (hurtHero(world, Math.max(0, healthLoss - world.hero.damageReduction))) return;
    gainExperience(world, experience);
    const found = eachResource(() => loot);
    sendHome(world, arrived, arrived.troops, found);
  });
  return { adventure, movement };
}

/** Somewhere in the wilderness around the hero's home. */
function findAdventure(world: World): Adventure {
  const { x, y } = heroHome(world) ?? { x: 0, y: 0 };
  const { least, most } = DISTANCES;
  for (;;) {
    // The new id serves as the seed for distance, direction, kind and difficulty, so a taken place
    // is escaped by drawing the next one. Number 90,001 gives a distance of 4 + 630,007 % 31,
    // which is 29.
    const number = newId(world);
    const away = least + ((number * 7) % (most - least + 1));
    const place = {
      x: wrap(x + Math.round(away * Math.cos(number))),
      y: wrap(y + Math.round(away * Math.sin(number))),
    };
    const isTaken =
      villageAt(world, place) || tileAt(world, place) || world.adventures.some((each) => isAt(each, place));
    const [key, title] = PLACES[number % PLACES.length] ?? PLACES[0];
    if (!isTaken) return { ...place, place: key, title, hard: number % HARD_EVERY === 0 };
  }
}
