/*
 * Finds out what stands at a point: a village of the player first, then the world's own tile, else
 * wilderness. The player's village is brought into the same shape as a foreign one, so callers
 * tell them apart by the owner's id alone.
 */
import { tileAt, villageAt } from '../../model/map.ts';
import { inhabitantsOf } from '../../model/stock.ts';
import type { Owner, Point, Tile, Tribe, World } from '../../model/types.ts';

export type Oasis = Extract<Tile, { kind: 'oasis' }>;
/** What the map shows at a place, the player's own villages among them. */
export type Place = Point &
  (
    | Oasis
    | Extract<Tile, { kind: 'valley' }>
    | { kind: 'village'; id: number; name: string; owner: Owner; tribe: Tribe; population: number }
    | { kind: 'wilderness' }
  );

export function placeAt(world: World, { x, y }: Point): Place {
  const village = villageAt(world, { x, y });
  if (!village) return tileAt(world, { x, y }) ?? { x, y, kind: 'wilderness' };
  const { id, name, tribe } = world.player;
  const owner = { id, name, allianceId: 0 };
  return {
    x,
    y,
    kind: 'village',
    id: village.id,
    name: village.name,
    owner,
    tribe,
    population: inhabitantsOf(village),
  };
}
