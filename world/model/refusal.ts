import type { Village, World } from './types.ts';

export type OrderKind =
  'construction' | 'finishing' | 'training' | 'troops' | 'adventure' | 'merchants' | 'offer' | 'exchange';

/** Tells the ledger of an order that the game did not take, and answers that nothing came of it. */
export function refuse(world: World, village: Village | undefined, order: OrderKind, reason: string): null {
  world.note('order refused', { order, village: village?.id ?? null, reason });
  return null;
}
