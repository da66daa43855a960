/*
 * Settles what happens when troops arrive, foreign ones at an own village or own ones at their
 * goal. Peaceful arrivals become guests through `reinforce`; attacks go through `fight`, whose
 * loss shares are then applied to the troops on both sides. Own troops that fought or scouted are
 * sent home with what is left of them, and only a real raid yields a report for the farm list.
 * Villages and tiles are changed in place, so the next arrival meets the survivors.
 */
import { minus, NOTHING, sumOf } from './amounts.ts';
import { type Force, fallen, fight } from './combat.ts';
import { fighterOf } from './hero.ts';
import { hurtHero } from './heroLife.ts';
import { lootOasis, lootVillage, plunder } from './loot.ts';
import { tileAt, villageAt } from './map.ts';
import { type Attack, isAttack, sendHome } from './movements.ts';
import type { LastRaid, Movement, Point, Tile, Troops, Village, World } from './types.ts';
import { addTroops, HERO, presentUnits, scoutOf, withoutNoughts } from './units.ts';

/** What a raid brought, as its row of a farm list shows it. */
export type RaidReport = Pick<LastRaid, 'result' | 'loot'>;
export type RaidTarget = Extract<Tile, { kind: 'oasis' | 'village' }>;

const NATURE = 4;

/** Foreign troops reach an own village. The hero hides from a fight. */
export function foreignTroopsArrive(world: World, village: Village, movement: Movement): void {
  if (!isAttack(movement)) {
    reinforce(world, village, movement);
    return;
  }
  const { id, kind, tribe, troops } = movement;
  const home = { tribe: world.player.tribe, troops: village.troops };
  // The village's own troops and all guests defend together and lose the same share.
  const { wins, attackerLoses, defenderLoses } = fight({ tribe, troops, hero: null }, [home, ...village.guests], kind);
  // Only the attackers who survive carry loot.
  const loot = wins ? plunder(village.stock, tribe, without(troops, attackerLoses)) : NOTHING;
  // Must be counted before the troops are reduced below, or the share would be taken from the
  // survivors.
  const losses = withoutNoughts(fallen(village.troops, defenderLoses));
  village.stock = minus(village.stock, loot);
  village.troops = without(village.troops, defenderLoses);
  village.guests = village.guests
    .map((guests) => ({ ...guests, troops: without(guests.troops, defenderLoses) }))
    .filter((guests) => presentUnits(guests.troops).length > 0);
  world.note('attack landed', { attack: id, village: village.id, place: movement.to, repelled: !wins, losses, loot });
}

/** Own troops reach the place they were sent to. Whoever is left after a fight turns back with the loot. */
export function ownTroopsArrive(world: World, movement: Movement): RaidReport | null {
  // An own village comes first: troops that reach one stay there, even if they set out as an
  // attack.
  const village = villageAt(world, movement.to);
  const target = raidTargetAt(world, movement.to);
  if (village) reinforce(world, village, movement);
  else if (!target || !isAttack(movement)) sendHome(world, movement, movement.troops);
  else if (areScouts(movement)) sendHome(world, movement, spy(movement, target));
  else return raid(world, movement, target);
  return null;
}

export function raidTargetAt(world: World, point: Point): RaidTarget | null {
  const tile = tileAt(world, point);
  return tile && tile.kind !== 'valley' ? tile : null;
}

/** Scouts by themselves look around, and only other scouts notice them. */
export function areScouts({ tribe, troops }: Pick<Movement, 'tribe' | 'troops'>): boolean {
  const units = presentUnits(troops);
  return units.length > 0 && units.every(([key]) => key === scoutOf(tribe));
}

function raid(world: World, movement: Attack, target: RaidTarget): RaidReport {
  const { id, kind, tribe, troops } = movement;
  // The hero fights only if he is among the troops; null also keeps his health out of the rest of
  // the raid.
  const hero = troops[HERO] ? fighterOf(world) : null;
  const defenders: Force =
    target.kind === 'oasis' ? { tribe: NATURE, troops: target.animals, defenceFactor: world.animalsDefence } : target;
  const { wins, attackerLoses, defenderLoses, healthLoss } = fight({ tribe, troops, hero }, [defenders], kind);

  // Read before `hurtHero` changes it, for the note further down.
  const healthBefore = world.hero.health;
  const heroFalls = hero !== null && hurtHero(world, healthLoss);
  // The hero is not lost by share like the others: he counts as one loss when his health gives
  // out.
  const lost = { ...fallen(troops, attackerLoses), ...(heroFalls && { [HERO]: 1 }) };
  const back = addTroops(troops, lost, -1);

  const killed = fallen(defenders.troops, defenderLoses);
  const left = addTroops(defenders.troops, killed, -1);
  if (target.kind === 'oasis') target.animals = left;
  else target.troops = left;

  // An oasis is looted whatever the outcome, with the killed animals passed along; a village gives
  // something only after a win.
  const loot =
    target.kind === 'oasis'
      ? lootOasis(world, target, killed, tribe, back)
      : wins
        ? lootVillage(world, target, tribe, back)
        : NOTHING;
  world.note('raid fought', {
    movement: id,
    village: movement.homeId,
    place: movement.to,
    wins,
    loot,
    losses: withoutNoughts(lost),
    killed: withoutNoughts(killed),
    ...(hero && { heroHealth: { before: healthBefore, after: world.hero.health } }),
  });
  sendHome(world, movement, back, loot);
  // A win counts as `losses` as soon as a single unit, the hero included, did not survive.
  return { result: wins ? (presentUnits(lost).length > 0 ? 'losses' : 'won') : 'lost', loot: sumOf(loot) };
}

/** The scouts that come back. */
function spy({ tribe, troops }: Movement, target: RaidTarget): Troops {
  const scouts = troops[scoutOf(tribe)] ?? 0;
  const watchers = target.kind === 'village' ? (target.troops[scoutOf(target.tribe)] ?? 0) : 0;
  // Five watchers against ten scouts cost 0.5 ** 1.5, about 35 percent of them; as many watchers
  // as scouts cost all. There is at least one scout here, since `areScouts` was asked first, so
  // nothing is divided by zero.
  return without(troops, Math.min(1, (watchers / scouts) ** 1.5));
}

/** Troops stay as guests. An own hero makes the village his home. */
function reinforce(world: World, village: Village, { homeId, from, tribe, troops }: Movement): void {
  // A foreign movement has no `homeId`, so a hero in it stays a guest like the rest.
  const heroMoves = homeId !== null && troops[HERO];
  if (heroMoves) {
    village.troops = addTroops(village.troops, { [HERO]: 1 });
    world.hero.homeId = village.id;
  }
  // The own hero has just joined the village's troops and must not be counted among the guests
  // too. If he came alone, nobody is left and no empty group is added.
  const guests = heroMoves ? addTroops(troops, { [HERO]: 1 }, -1) : troops;
  if (presentUnits(guests).length > 0) village.guests.push({ from, tribe, troops: guests });
}

const without = (troops: Troops, share: number): Troops => addTroops(troops, fallen(troops, share), -1);
