/*
 * Names the four resources of the exchange in one fixed order and builds, sums and prints amounts
 * by them.
 */
import type { ResourceAmounts } from '../../config/npcExchange.ts';

export type NpcResource = keyof ResourceAmounts;

export type PerNpcResource<T> = Record<NpcResource, T>;

/** What the warehouse holds; the granary holds the crop. */
export const WAREHOUSE_RESOURCES = ['lumber', 'clay', 'iron'] as const;

/** In the dialog's order, which also decides between equals. */
export const NPC_RESOURCES = [...WAREHOUSE_RESOURCES, 'crop'] as const;

/**
 * Calls `read` once for each resource, in the dialog's order.
 */
export function eachNpcResource<T>(read: (key: NpcResource) => T): PerNpcResource<T> {
  return { lumber: read('lumber'), clay: read('clay'), iron: read('iron'), crop: read('crop') };
}

/**
 * An unknown amount counts as 0, so the sum may be too low.
 */
export function totalOf(amounts: PerNpcResource<number | null>, keys: readonly NpcResource[] = NPC_RESOURCES): number {
  return keys.reduce((total, key) => total + (amounts[key] ?? 0), 0);
}

/**
 * An unknown amount is printed as "null".
 */
export function formatAmounts(amounts: PerNpcResource<number | null>, separator = ' / '): string {
  return NPC_RESOURCES.map((key) => String(amounts[key])).join(separator);
}
