import { eachResource, minus, NOTHING, plus, sumOf } from './amounts.ts';
import { rewardFor } from './hero.ts';
import { gainExperience } from './heroLife.ts';
import { schedule } from './time.ts';
import type { Amounts, Tile, Tribe, Troops, World } from './types.ts';
import { HERO, presentUnits, unitOf } from './units.ts';

/** So long after a raid a village has made good what was taken. */
const RECOVERY_MS = 6 * 3_600_000;

/** As much of a stock as troops can carry, of everything the same part. */
export function plunder(stock: Amounts, tribe: Tribe, troops: Troops): Amounts {
  const part = Math.min(1, roomOf(tribe, troops) / Math.max(1, sumOf(stock)));
  return eachResource((i) => Math.floor((stock[i] ?? 0) * part));
}

export function lootVillage(
  world: World,
  village: Extract<Tile, { kind: 'village' }>,
  tribe: Tribe,
  troops: Troops,
): Amounts {
  const loot = plunder(village.stock, tribe, troops);
  village.stock = minus(village.stock, loot);
  schedule(world, world.now + RECOVERY_MS / world.speed, () => {
    village.stock = plus(village.stock, loot);
  });
  return loot;
}

/** Killed animals are worth what the hero gets for them; without him only as much as his troops can carry. */
export function lootOasis(
  world: World,
  oasis: Extract<Tile, { kind: 'oasis' }>,
  killed: Troops,
  tribe: Tribe,
  troops: Troops,
): Amounts {
  const { experience, lootOfEachResource } = rewardFor(killed);
  const reward = eachResource(() => lootOfEachResource);
  if (troops[HERO]) gainExperience(world, experience);
  const loot = troops[HERO] ? reward : plunder(reward, tribe, troops);
  oasis.lastRaid = { at: world.now, loot: sumOf(loot), couldCarry: Math.max(sumOf(loot), roomOf(tribe, troops)) };
  return presentUnits(troops).length > 0 ? loot : NOTHING;
}

const roomOf = (tribe: Tribe, troops: Troops): number =>
  sumOf(presentUnits(troops).map(([key, count]) => count * unitOf(tribe, key).carries));
