import type { Movement, Village, World } from './types.ts';

/** Foreign troops reach an own village. */
export function foreignTroopsArrive(world: World, village: Village, { id, kind, from, tribe, troops }: Movement): void {
  if (kind === 'support') village.guests.push({ from, tribe, troops });
  else world.note('attack landed', { attack: id, village: village.id });
}
