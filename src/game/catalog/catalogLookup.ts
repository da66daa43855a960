import { lazy } from '../../utils/lazy.ts';
import { type BuildingCatalogEntry, getBuildingCatalog, getBuildingCatalogEntryByKey } from './buildingCatalog.ts';
import { normalizeBuildingName } from './buildingName.ts';

export type CatalogLookup = (buildingKey: string) => BuildingCatalogEntry | null;

type Catalog = readonly BuildingCatalogEntry[];

const systemKeyByName = lazy(() => indexByName(getBuildingCatalog()));

/** Finds buildings by key in the given catalog, or in the system's own when none is given. */
export function catalogLookup(catalog?: Catalog | null): CatalogLookup {
  if (!catalog || catalog === getBuildingCatalog()) return getBuildingCatalogEntryByKey;
  const entryByKey = new Map(catalog.map((entry) => [entry.key, entry]));
  return (buildingKey) => entryByKey.get(buildingKey) ?? null;
}

/** The same by the name that the game's pages show; answers the building's key. */
export function catalogNameLookup(catalog?: Catalog | null): (shownName: string | null) => string | null {
  const keyByName = catalog ? indexByName(catalog) : systemKeyByName();
  return (shownName) => keyByName.get(normalizeBuildingName(shownName)) ?? null;
}

function indexByName(catalog: Catalog): ReadonlyMap<string, string> {
  return new Map(catalog.flatMap(({ name, key }) => (name ? [[normalizeBuildingName(name), key]] : [])));
}
