import { NOTHING } from './amounts.ts';
import { distance, isAt } from './map.ts';
import { store } from './stock.ts';
import { newId, schedule } from './time.ts';
import type { Amounts, Movement, Point, Tribe, Troops, Village, World } from './types.ts';
import { addTroops, HERO, presentUnits, unitOf, withoutNoughts } from './units.ts';

export type Attack = Movement & { kind: 'attack' | 'raid' };

const HOUR_MS = 3_600_000;

/** How long troops take: the slowest of them sets the pace. */
export function travelMs(world: World, tribe: Tribe, troops: Troops, from: Point, to: Point): number {
  const speeds = presentUnits(troops).map(([key]) => (key === HERO ? world.hero.speed : unitOf(tribe, key).speed));
  return Math.round((distance(from, to) / (Math.min(...speeds) * world.speed)) * HOUR_MS);
}

/** Sets troops on their way. `arrive` runs when they get there, after their movement has left the list. */
export function setOut(
  world: World,
  journey: Omit<Movement, 'id' | 'sentAt' | 'loot'> & { loot?: Amounts },
  arrive: (movement: Movement) => void,
): Movement {
  const movement: Movement = { loot: NOTHING, ...journey, id: newId(world), sentAt: world.now };
  world.movements.push(movement);
  schedule(world, movement.arrivesAt, () => {
    if (!world.movements.includes(movement)) return;
    takeOffTheRoad(world, movement);
    world.note('troops arrived', { movement: movement.id, kind: movement.kind, to: movement.to });
    arrive(movement);
  });
  const { id, kind, homeId, to, troops } = movement;
  world.note('troops set out', { movement: id, kind, village: homeId, to, troops: withoutNoughts(troops) });
  return movement;
}

/** Its sender calls a movement off: it is gone as if it had never been. */
export function recall(world: World, movement: Movement): void {
  if (!world.movements.includes(movement)) return;
  takeOffTheRoad(world, movement);
  world.note('troops recalled', { movement: movement.id, kind: movement.kind, to: movement.to });
}

function takeOffTheRoad(world: World, movement: Movement): void {
  world.movements = world.movements.filter((other) => other !== movement);
}

/** Own troops leave their village: they are no longer at home. */
export function leaveHome(village: Village, troops: Troops): void {
  village.troops = addTroops(village.troops, troops, -1);
}

/** Sends own troops back from where they are, with what they carry. */
export function sendHome(world: World, sent: Movement, troops: Troops, loot: Amounts = NOTHING): void {
  const home = world.villages.find(({ id }) => id === sent.homeId);
  if (!home || presentUnits(troops).length === 0) return;
  const hurry = troops[HERO] ? 1 + world.hero.itemReturnSpeed / 100 : 1;
  const arrivesAt = world.now + (sent.arrivesAt - sent.sentAt) / hurry;
  const wayHome = {
    ...sent,
    kind: 'return' as const,
    from: sent.to,
    to: { x: home.x, y: home.y },
    troops,
    loot,
    arrivesAt,
  };
  setOut(world, wayHome, () => {
    home.troops = addTroops(home.troops, troops);
    store(home, loot);
  });
}

export const isAttack = (movement: Movement): movement is Attack =>
  movement.kind === 'attack' || movement.kind === 'raid';
const byArrival = (a: Movement, b: Movement): number => a.arrivesAt - b.arrivesAt;

/** Everything on its way to a village, the next arrival first. */
export const incoming = (world: World, village: Point): Movement[] =>
  world.movements.filter(({ to }) => isAt(to, village)).sort(byArrival);

/** Attacks and raids on a village: the one truth behind its mark, its movement box and the rally point's lists. */
export const attacksOn = (world: World, village: Point): Movement[] => incoming(world, village).filter(isAttack);

/** A village's own troops on their way to somewhere else. */
export const outgoing = (world: World, village: Village): Movement[] =>
  world.movements.filter(({ homeId, kind }) => homeId === village.id && kind !== 'return').sort(byArrival);
