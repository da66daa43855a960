import { sumOf } from './amounts.ts';
import { levelOf, MARKETPLACE } from './buildings.ts';
import type { Village, World } from './types.ts';

/** As many merchants as the marketplace has levels; free are those neither travelling nor bound by an offer. */
export function merchantsOf(world: World, village: Village): { free: number; all: number } {
  const all = levelOf(village, MARKETPLACE);
  const busy = [...world.deliveries, ...world.offers].filter(({ villageId }) => villageId === village.id);
  return { free: all - sumOf(busy.map(({ merchants }) => merchants)), all };
}
