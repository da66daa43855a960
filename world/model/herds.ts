import { schedule } from './time.ts';
import type { Troops, World } from './types.ts';
import { presentUnits } from './units.ts';

const GROWS_EVERY_MS = 3_600_000;
/** However fast the world goes, a fight that was simulated can still be fought as it was. */
const STEADY_MS = 10 * 60_000;
const GROWTH = 0.1;
const MOST = 1.5;

/** Animals come back after a fight, until there are half as many again as at the beginning. */
export function letHerdsGrow(world: World): void {
  const oases = world.tiles.flatMap((tile) => (tile.kind === 'oasis' ? [{ oasis: tile, first: tile.animals }] : []));
  const growAll = () => {
    for (const { oasis, first } of oases) oasis.animals = grown(oasis.animals, first);
    world.note('herds grew');
    next();
  };
  const next = () => schedule(world, world.now + Math.max(STEADY_MS, GROWS_EVERY_MS / world.speed), growAll);
  next();
}

function grown(animals: Troops, first: Troops): Troops {
  const grow = (now: number, atFirst: number) =>
    Math.max(now, Math.min(Math.floor(atFirst * MOST), now + Math.ceil(atFirst * GROWTH)));
  const kinds = presentUnits(first).map(([key, atFirst]) => [key, grow(animals[key] ?? 0, atFirst)]);
  return { ...animals, ...Object.fromEntries(kinds) };
}
