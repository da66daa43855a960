import { type BuildingCatalogEntry, getBuildingCatalog, getBuildingCatalogEntryByKey } from './buildingCatalog.ts';

export type CatalogLookup = (buildingKey: string) => BuildingCatalogEntry | null;

/** Finds buildings by key in the given catalog, or in the system's own when none is given. */
export function catalogLookup(catalog?: readonly BuildingCatalogEntry[] | null): CatalogLookup {
  if (!catalog || catalog === getBuildingCatalog()) return getBuildingCatalogEntryByKey;
  const entryByKey = new Map(catalog.map((entry) => [entry.key, entry]));
  return (buildingKey) => entryByKey.get(buildingKey) ?? null;
}
