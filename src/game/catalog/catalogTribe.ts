import { oneOf } from '../../utils/readers.ts';

/** In the order of the game's tribe ids, from 1; the game knows further tribes that the catalog does not. */
export const SUPPORTED_TRIBES = ['roman', 'teuton', 'gaul'] as const;

export type CatalogTribe = (typeof SUPPORTED_TRIBES)[number];

const asCatalogTribe = oneOf(SUPPORTED_TRIBES);

export function resolveCatalogTribeFromTribeId(tribeId: unknown): CatalogTribe | null {
  return typeof tribeId === 'number' ? (SUPPORTED_TRIBES[tribeId - 1] ?? null) : null;
}

/** The tribe as the catalog names it, from that very name or the game's id; nothing else is understood. */
export function normalizeTribe(rawTribe: unknown): CatalogTribe | null {
  return asCatalogTribe(rawTribe) ?? resolveCatalogTribeFromTribeId(rawTribe);
}
