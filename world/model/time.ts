import { grow } from './stock.ts';
import type { World, WorldEvent } from './types.ts';

/** Lets something happen at its time. It must look for itself whether it still applies. */
export function schedule(world: World, at: number, happen: () => void): void {
  const event: WorldEvent = { at, happen };
  const later = world.events.findIndex((other) => other.at > at);
  world.events.splice(later < 0 ? world.events.length : later, 0, event);
}

/** Lives through everything up to a moment, in order: stocks stand right at each event. */
export function advanceTo(world: World, moment: number): void {
  for (let next = world.events[0]; next && next.at <= moment; next = world.events[0]) {
    world.events.shift();
    pass(world, next.at);
    next.happen();
  }
  pass(world, moment);
}

/** A number never used before, for anything that needs one. */
export function newId(world: World): number {
  world.lastId += 1;
  return world.lastId;
}

function pass(world: World, moment: number): void {
  if (moment <= world.now) return;
  for (const village of world.villages) grow(world, village, moment - world.now);
  world.now = moment;
}
