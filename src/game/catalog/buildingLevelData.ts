/*
 * Looks up the costs, build times and capacities of building levels by game id or building key.
 * The first lookup reads levels.json, checks it as a whole and indexes it in one map that all
 * later lookups share. Callers get copies, so they cannot alter that shared data.
 * validateLevelDataStore throws at the first fault, which keeps a faulty file from being indexed.
 */
import { lazy } from '../../utils/lazy.ts';
import { isNonEmptyText, isRecord } from '../../utils/readers.ts';
import {
  checkNoLevelMissing,
  checkRowFigures,
  checkRowLevel,
  demand,
  isPositiveInteger,
} from './buildingDataChecks.ts';
import { readBuildingDataFile } from './buildingDataFile.ts';

export type BuildingCosts = {
  readonly wood: number;
  readonly clay: number;
  readonly iron: number;
  readonly crop: number;
};

/** What raising a building from the level before to this one takes, and what one building of this level gives. */
export type BuildingLevelRow = BuildingCosts & {
  readonly level: number;
  readonly upkeep?: number;
  readonly buildTimeSeconds1x: number;
  /**
   * Given on all levels of a building or on none, as a positive integer that never falls from one
   * level to the next.
   */
  readonly storageCapacity?: number;
};

export type BuildingLevelDataEntry = {
  readonly gid: number;
  readonly buildingKey: string;
  /**
   * In file order, which the check does not force to be ascending; find a row by its `level`, not
   * by its index.
   */
  readonly levels: readonly BuildingLevelRow[];
};

/** A number is a game id, a text a building key; "10" is a key. */
type GidOrKey = number | string;

/**
 * Each entry is stored twice, under its gid and under its key. A Map does not convert between
 * number and text, so 10 and "10" cannot collide.
 */
const entryByGidOrKey = lazy(() => {
  const entries = readBuildingDataFile('levels.json');
  // Must come before the map is built, where a duplicate gid or key would silently replace the
  // earlier entry.
  validateLevelDataStore(entries);
  return new Map<GidOrKey, BuildingLevelDataEntry>(
    entries.flatMap((entry) => [
      [entry.gid, entry],
      [entry.buildingKey, entry],
    ]),
  );
});

export function getBuilding(gidOrKey: GidOrKey): BuildingLevelDataEntry | null {
  const entry = entryByGidOrKey().get(gidOrKey);
  if (!entry) return null;
  // The rows are copied one by one, because copying the array alone would still share the row
  // objects.
  return { gid: entry.gid, buildingKey: entry.buildingKey, levels: entry.levels.map((row) => ({ ...row })) };
}

export function getBuildingCosts(gidOrKey: GidOrKey, level: number): BuildingCosts | null {
  const row = findRow(gidOrKey, level);
  // Picks the four costs by name, so that upkeep, build time and capacity do not slip into the
  // result.
  return row ? { wood: row.wood, clay: row.clay, iron: row.iron, crop: row.crop } : null;
}

function findRow(gidOrKey: GidOrKey, level: number): BuildingLevelRow | undefined {
  return entryByGidOrKey()
    .get(gidOrKey)
    ?.levels.find((row) => row.level === level);
}

/** Fails with the first fault of the level data. */
export function validateLevelDataStore(content: unknown): asserts content is readonly BuildingLevelDataEntry[] {
  demand(Array.isArray(content), 'Building level data store must be an array.');
  const gids = new Set<number>();
  const keys = new Set<string>();
  for (const entry of content) {
    demand(isRecord(entry), 'Building level data entry must be an object.');
    const { gid, buildingKey, levels } = entry;
    demand(isPositiveInteger(gid), `Building level data entry has invalid gid: ${gid}`);
    demand(!gids.has(gid), `Building level data gid must be unique: duplicate gid ${gid}`);
    gids.add(gid);
    demand(
      isNonEmptyText(buildingKey),
      `Building level data entry (gid ${gid}) has invalid buildingKey: ${buildingKey}`,
    );
    demand(!keys.has(buildingKey), `Building level data buildingKey must be unique: duplicate key '${buildingKey}'`);
    keys.add(buildingKey);
    checkLevels(`Building level data entry '${buildingKey}' `, levels);
  }
}

function checkLevels(building: string, rows: unknown): void {
  demand(Array.isArray(rows) && rows.length > 0, `${building}must have a non-empty levels array.`);
  const seen = new Set<number>();
  const capacityByLevel = new Map<number, number>();
  for (const entry of rows) {
    const { level, row } = checkRowLevel(building, entry, seen);
    // Only upkeep may be missing here; the catalog check also lets the build time be absent.
    checkRowFigures(building, level, row, ['upkeep']);
    const { storageCapacity } = row;
    // A row without a capacity is skipped for now; checkCapacities notices the gap by counting.
    if (storageCapacity === undefined) continue;
    demand(
      isPositiveInteger(storageCapacity),
      `${building}level ${level} has invalid storageCapacity: ${storageCapacity}`,
    );
    capacityByLevel.set(level, storageCapacity);
  }
  // Must precede the capacity check: only when the levels run from 1 without gaps does the number
  // of rows equal the top level.
  checkNoLevelMissing(building, seen);
  if (capacityByLevel.size > 0) checkCapacities(building, rows.length, capacityByLevel);
}

function checkCapacities(building: string, topLevel: number, capacityByLevel: ReadonlyMap<number, number>): void {
  demand(capacityByLevel.size === topLevel, `${building}declares storageCapacity on some levels but not all.`);
  let previous = 0;
  for (let level = 1; level <= topLevel; level += 1) {
    // The fallback to 0 only satisfies the type, since the count above has shown that every level
    // has a capacity.
    const capacity = capacityByLevel.get(level) ?? 0;
    // Equal neighbours pass: 100, 100, 120 is accepted, while 100 followed by 90 fails at level 2.
    demand(
      capacity >= previous,
      `${building}has non-monotonic storageCapacity at level ${level}: ${capacity} < ${previous}`,
    );
    previous = capacity;
  }
}
