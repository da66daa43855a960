import { heroHome } from './hero.ts';
import { leaveHome } from './movements.ts';
import { schedule } from './time.ts';
import type { World } from './types.ts';
import { addTroops, HERO } from './units.ts';

const HOUR_MS = 3_600_000;
const DAY_MS = 24 * HOUR_MS;
/** Percent of health a day that every hero regains. */
const HEALTH_A_DAY = 48;
const FULL_HEALTH = 100;
const REVIVAL_MS = 6 * HOUR_MS;

/** From now on the hero regains health, one percent after the other. One without any begins dead. */
export function beginHeroLife(world: World): void {
  if (world.hero.health === 0) fall(world);
  regenerate(world);
}

/** Costs the hero health. Answers whether he falls. */
export function hurtHero(world: World, healthLoss: number): boolean {
  world.hero.health = Math.max(0, world.hero.health - healthLoss);
  if (world.hero.health > 0) return false;
  fall(world);
  return true;
}

export function gainExperience({ hero }: World, experience: number): void {
  hero.experience += Math.round(experience * (1 + hero.itemExperience / 100));
}

function regenerate(world: World): void {
  const { hero, now, speed } = world;
  schedule(world, now + DAY_MS / ((HEALTH_A_DAY + hero.itemHealth) * speed), () => {
    if (hero.health > 0) hero.health = Math.min(FULL_HEALTH, hero.health + 1);
    regenerate(world);
  });
}

/** A dead hero comes back to life in his home village. */
function fall(world: World): void {
  const { hero, now, speed } = world;
  const home = heroHome(world);
  if (home?.troops[HERO]) leaveHome(home, { [HERO]: 1 });
  hero.revivesAt = now + REVIVAL_MS / speed;
  world.note('hero fell');
  schedule(world, hero.revivesAt, () => {
    delete hero.revivesAt;
    hero.health = FULL_HEALTH;
    if (home) home.troops = addTroops(home.troops, { [HERO]: 1 });
    world.note('hero revived');
  });
}
