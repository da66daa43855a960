import { lazy } from '../../utils/lazy.ts';
import { isRecord } from '../../utils/readers.ts';
import { isSourced, validateBuildingCatalog } from './buildingCatalogChecks.ts';
import { readBuildingDataFile } from './buildingDataFile.ts';
import { type BuildingLevelRow, getBuilding } from './buildingLevelData.ts';
import type { CatalogTribe } from './catalogTribe.ts';

export type BuildingCatalogEntry = {
  readonly gid: number;
  readonly key: string;
  /** As the game's pages show it. */
  readonly name?: string;
  readonly maxLevel: number | null;
  readonly isResourceField: boolean;
  /** Absent when nobody knows whether a village may have several. */
  readonly singleInstance?: boolean;
  readonly additionalInstancesAllowedAfterLevel?: number;
  readonly prerequisites?: readonly BuildingPrerequisite[];
  readonly restrictions?: BuildingRestrictions;
  readonly unsupportedPrerequisites?: readonly UnsupportedPrerequisite[];
  readonly coverage?: BuildingCoverage;
  readonly levels?: readonly BuildingLevelRow[];
};

export type BuildingPrerequisite = { readonly buildingKey: string; readonly level: number };

type BuildingRestrictions = {
  readonly capital?: 'forbidden' | 'required';
  readonly conflictsWith?: readonly string[];
  /** Game ids of buildings the catalog does not hold. */
  readonly notWithGid?: readonly number[];
  readonly tribesAllowed?: readonly CatalogTribe[];
};

/** A condition of the game that nothing here can evaluate. */
export type UnsupportedPrerequisite = { readonly type: string; readonly [detail: string]: unknown };

/** Where each fact comes from. */
type BuildingCoverage = {
  readonly [fact in
    | 'maxLevel'
    | 'singleInstance'
    | 'additionalInstancesAllowedAfterLevel'
    | 'prerequisites'
    | 'restrictions'
    | 'unsupportedPrerequisites']?: string;
};

/** The game's buildings in the order they are listed everywhere; the first call reads and checks the data files. */
export const getBuildingCatalog: () => readonly BuildingCatalogEntry[] = lazy(() => {
  const catalog = withLevels(readBuildingDataFile('shared.json'));
  validateBuildingCatalog(catalog);
  return catalog;
});

const entryByGid = lazy(() => new Map(getBuildingCatalog().map((entry) => [entry.gid, entry])));
const entryByKey = lazy(() => new Map(getBuildingCatalog().map((entry) => [entry.key, entry])));

export function getBuildingCatalogEntry(gid: number): BuildingCatalogEntry | null {
  return entryByGid().get(gid) ?? null;
}

export function getBuildingCatalogEntryByKey(key: string): BuildingCatalogEntry | null {
  return entryByKey().get(key) ?? null;
}

/** Whether the highest level is known from a source; without one a target level is never accepted. */
export function hasSourcedMaxLevel(
  entry: BuildingCatalogEntry | null | undefined,
): entry is BuildingCatalogEntry & { readonly maxLevel: number } {
  return Number.isInteger(entry?.maxLevel) && isSourced(entry?.coverage?.maxLevel);
}

function withLevels(metadata: unknown): unknown {
  if (!Array.isArray(metadata)) return metadata;
  return metadata.map((record: unknown) => {
    const levelData = isRecord(record) && typeof record.gid === 'number' ? getBuilding(record.gid) : null;
    return isRecord(record) && levelData ? { ...record, levels: levelData.levels } : record;
  });
}
