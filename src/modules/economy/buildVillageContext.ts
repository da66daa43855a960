/*
 * Gathers the village and tribe facts for a build from a village list and two ids. Village ids are
 * compared as text, so 7 and "7" are the same village.
 */
import { type CatalogTribe, resolveCatalogTribeFromTribeId } from './catalogTribe.ts';

export type BuildExecutionVillageContext = {
  village: { id: string; isCapital: boolean | null } | null;
  tribe: CatalogTribe | null;
};

type VillageId = string | number | null | undefined;
type Villages = readonly { readonly id: string | number; readonly isCapital?: boolean | null }[] | null | undefined;

/** Null while it is unknown: an unmarked village is proof only when exactly one other village carries the mark. */
export function resolveVillageCapitalStatus(villages: Villages, villageId: VillageId): boolean | null {
  const id = String(villageId ?? '');
  if (id === '' || !villages?.some((village) => String(village.id) === id)) return null;
  // With villages 1, 2 and 3 and only 2 marked, 2 gives true and 3 gives false; with two marks all
  // give null.
  const [capital, ...others] = villages.filter((village) => village.isCapital === true);
  return capital && others.length === 0 ? String(capital.id) === id : null;
}

export function createBuildExecutionVillageContext(subject: {
  villages: Villages;
  villageId: VillageId;
  tribeId?: unknown;
}): BuildExecutionVillageContext {
  const id = String(subject.villageId ?? '');
  // An id missing from the list still yields a village, with its capital status unknown.
  return {
    village: id === '' ? null : { id, isCapital: resolveVillageCapitalStatus(subject.villages, id) },
    tribe: resolveCatalogTribeFromTribeId(subject.tribeId),
  };
}
