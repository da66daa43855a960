/*
 * Checks that catalog data of unknown shape fits BuildingCatalogEntry and does not contradict
 * itself, throwing at the first fault. validateBuildingCatalog sends each entry through
 * checkEntry, which passes its fields to smaller checks and returns what the entry says about
 * other buildings. One shared Identities record collects the gids, keys and names along the way.
 * Only when it is complete does checkRelations judge the references, so an entry may name a
 * building that is listed after it.
 */
import { isNonEmptyText, isRecord, type JsonRecord } from '../../utils/readers.ts';
import type { BuildingCatalogEntry } from './buildingCatalog.ts';
import {
  checkNoLevelMissing,
  checkRowFigures,
  checkRowLevel,
  demand,
  isPositiveInteger,
} from './buildingDataChecks.ts';
import { normalizeBuildingName } from './buildingName.ts';
import { SUPPORTED_TRIBES } from './catalogTribe.ts';

/**
 * Typed as unknown so that `includes` takes a value of any type without a cast.
 */
const SOURCED_COVERAGE_TAGS: readonly unknown[] = ['verified', 'travian-kb'];

/**
 * A new kind of restriction has to be added here as well, or checkRestrictions refuses the entry
 * that uses it.
 */
const RECOGNIZED_RESTRICTION_KEYS: readonly string[] = ['capital', 'conflictsWith', 'notWithGid', 'tribesAllowed'];

/** What one entry says about others; it can be judged only when every entry has been read. */
type Relations = {
  /**
   * The opening of the entry's messages, such as "Building catalog entry 'hut' ", with its
   * trailing blank.
   */
  building: string;
  key: string;
  gid: number;
  /**
   * Keys alone; the levels asked for are checked earlier and not carried along.
   */
  prerequisites: readonly string[];
  conflictsWith: readonly string[];
  /**
   * These must be absent from the catalog, the opposite of the keys above, which must be present.
   */
  notWithGid: readonly number[];
};

/**
 * `names` holds the normalized form and gets nothing from an entry without a name, so it can be
 * smaller than the other two sets.
 */
type Identities = { gids: Set<number>; keys: Set<string>; names: Set<string> };

/**
 * A missing tag is undefined and so counts as unsourced.
 */
export function isSourced(tag: unknown): boolean {
  return SOURCED_COVERAGE_TAGS.includes(tag);
}

/** Fails with the first fault of the catalog: each entry by itself, then the entries against each other. */
export function validateBuildingCatalog(catalog: unknown): asserts catalog is readonly BuildingCatalogEntry[] {
  demand(Array.isArray(catalog), 'Building catalog must be an array.');
  const known: Identities = { gids: new Set(), keys: new Set(), names: new Set() };
  // The argument is worked out before the call, so every entry has passed its own check and
  // `known` is full when the relations are judged.
  checkRelations(
    catalog.map((entry: unknown) => checkEntry(entry, known)),
    known,
  );
}

function checkEntry(entry: unknown, known: Identities): Relations {
  demand(isRecord(entry), 'Building catalog entry must be an object.');
  // Comes first because all later messages name the entry by its key.
  const { gid, key } = checkIdentity(entry, known);
  const building = `Building catalog entry '${key}' `;
  // Coverage that is missing or not an object counts as empty, so the fault shows up at the first
  // fact that needs a tag.
  const coverage = isRecord(entry.coverage) ? entry.coverage : {};
  const { maxLevel, isResourceField } = entry;
  // An unknown maximum must be written as null; leaving the field out is refused. No source is
  // demanded here, since hasSourcedMaxLevel answers that for its callers.
  demand(maxLevel === null || isPositiveInteger(maxLevel), `${building}has invalid maxLevel: ${maxLevel}`);
  demand(typeof isResourceField === 'boolean', `${building}has invalid isResourceField: ${isResourceField}`);
  checkInstances(building, entry, coverage, maxLevel);
  const prerequisites = checkPrerequisites(building, key, entry.prerequisites, coverage);
  const { conflictsWith, notWithGid } = checkRestrictions(building, key, entry.restrictions, coverage);
  checkUnsupportedPrerequisites(building, entry.unsupportedPrerequisites, coverage);
  checkLevels(building, entry.levels, maxLevel);
  return { building, key, gid, prerequisites, conflictsWith, notWithGid };
}

function checkIdentity({ gid, key, name }: JsonRecord, known: Identities): { gid: number; key: string } {
  demand(isPositiveInteger(gid), `Building catalog entry has invalid gid: ${gid}`);
  demand(!known.gids.has(gid), `Building catalog gid must be unique: duplicate gid ${gid}`);
  known.gids.add(gid);
  demand(isNonEmptyText(key), `Building catalog entry (gid ${gid}) has invalid key: ${key}`);
  demand(!known.keys.has(key), `Building catalog key must be unique: duplicate key '${key}'`);
  known.keys.add(key);
  // Names are compared in normalized form: 'Big Hut' and 'big  hut' both become 'big hut' and
  // collide. The message still quotes the name as it was given.
  const comparedName = normalizeBuildingName(name);
  if (comparedName !== '') {
    demand(
      !known.names.has(comparedName),
      `Building catalog name must be unique (normalized): duplicate name '${name}'`,
    );
    known.names.add(comparedName);
  }
  return { gid, key };
}

/**
 * Both facts need the tag 'verified' itself; 'travian-kb', which is enough for prerequisites and
 * restrictions, is refused here.
 */
function checkInstances(building: string, entry: JsonRecord, coverage: JsonRecord, maxLevel: number | null): void {
  const { singleInstance, additionalInstancesAllowedAfterLevel: threshold } = entry;
  if (singleInstance !== undefined) {
    demand(typeof singleInstance === 'boolean', `${building}has invalid singleInstance: ${singleInstance}`);
    demand(
      coverage.singleInstance === 'verified',
      `${building}declares singleInstance without coverage.singleInstance:'verified'`,
    );
  }
  if (threshold === undefined) return;
  const field = 'additionalInstancesAllowedAfterLevel';
  demand(isPositiveInteger(threshold), `${building}has invalid ${field}: ${threshold}`);
  // An absent singleInstance fails too: a threshold makes sense only where several buildings are
  // expressly allowed.
  demand(singleInstance === false, `${building}declares ${field} without singleInstance:false`);
  demand(coverage[field] === 'verified', `${building}declares ${field} without coverage.${field}:'verified'`);
  // With a maximum of 5 a threshold of 5 passes and 10 fails. An unknown maximum leaves nothing to
  // compare with.
  demand(
    maxLevel === null || threshold <= maxLevel,
    `${building}has ${field} ${threshold} exceeding maxLevel ${maxLevel}`,
  );
}

/**
 * Returns the keys of the buildings asked for; whether they exist is left to checkRelations.
 */
function checkPrerequisites(building: string, ownKey: string, prerequisites: unknown, coverage: JsonRecord): string[] {
  if (prerequisites === undefined) return [];
  demand(Array.isArray(prerequisites), `${building}has invalid prerequisites: expected an array.`);
  // Asked before the contents are looked at, so even an empty list needs a source.
  demand(
    isSourced(coverage.prerequisites),
    `${building}declares prerequisites without coverage.prerequisites:'verified' or 'travian-kb'`,
  );
  const seen = new Set<string>();
  return prerequisites.map((prerequisite: unknown) => {
    demand(isRecord(prerequisite), `${building}has invalid prerequisite entry: expected a plain object.`);
    const { buildingKey, level } = prerequisite;
    demand(isNonEmptyText(buildingKey), `${building}has a prerequisite with invalid buildingKey: ${buildingKey}`);
    demand(buildingKey !== ownKey, `${building}has a self-referencing prerequisite.`);
    demand(isPositiveInteger(level), `${building}has a prerequisite on '${buildingKey}' with invalid level: ${level}`);
    // Building and level together identify a prerequisite, and the same text serves the duplicate
    // check and its message.
    const described = `'${buildingKey}' level ${level}`;
    demand(!seen.has(described), `${building}has a duplicate prerequisite: ${described}`);
    seen.add(described);
    return buildingKey;
  });
}

function checkRestrictions(
  building: string,
  ownKey: string,
  restrictions: unknown,
  coverage: JsonRecord,
): Pick<Relations, 'conflictsWith' | 'notWithGid'> {
  if (restrictions === undefined) return { conflictsWith: [], notWithGid: [] };
  demand(isRecord(restrictions), `${building}has invalid restrictions: expected a plain object.`);
  demand(
    isSourced(coverage.restrictions),
    `${building}declares restrictions without coverage.restrictions:'verified' or 'travian-kb'`,
  );
  // Without this a misspelt restriction would be silently ignored. An empty record has no keys and
  // passes, provided it is sourced.
  for (const key of Object.keys(restrictions)) {
    demand(RECOGNIZED_RESTRICTION_KEYS.includes(key), `${building}has an unrecognized restriction key: '${key}'`);
  }
  const { tribesAllowed, notWithGid, capital, conflictsWith } = restrictions;
  if (tribesAllowed !== undefined) checkTribes(building, tribesAllowed);
  const gids = notWithGid === undefined ? [] : readForeignGids(building, notWithGid);
  demand(
    capital === undefined || capital === 'forbidden' || capital === 'required',
    `${building}has invalid restrictions.capital: ${capital}`,
  );
  return {
    notWithGid: gids,
    conflictsWith: conflictsWith === undefined ? [] : readConflicts(building, ownKey, conflictsWith),
  };
}

function checkTribes(building: string, tribes: unknown): void {
  demand(
    Array.isArray(tribes) && tribes.length > 0,
    `${building}has invalid restrictions.tribesAllowed: expected a non-empty array.`,
  );
  tribes.forEach((tribe, index) => {
    const entry = `restrictions.tribesAllowed entry: '${tribe}'`;
    demand(SUPPORTED_TRIBES.includes(tribe), `${building}has an unsupported ${entry}`);
    // indexOf finds the first occurrence: in ['gaul', 'gaul'] the second entry has index 1 but is
    // found at 0, so it is a duplicate.
    demand(tribes.indexOf(tribe) === index, `${building}has a duplicate ${entry}`);
  });
}

function readForeignGids(building: string, gids: unknown): number[] {
  const field = `${building}has invalid restrictions.notWithGid: expected`;
  demand(Array.isArray(gids) && gids.length > 0, `${field} a non-empty array.`);
  // A set drops repeats, so [9, 9] gives size 1 against length 2 and fails.
  demand(gids.every(isPositiveInteger) && new Set(gids).size === gids.length, `${field} unique positive gids.`);
  return gids;
}

/**
 * An empty list is accepted here, unlike for tribesAllowed and notWithGid.
 */
function readConflicts(building: string, ownKey: string, keys: unknown): string[] {
  demand(Array.isArray(keys), `${building}has invalid restrictions.conflictsWith: expected an array.`);
  return keys.map((key: unknown, index) => {
    demand(isNonEmptyText(key), `${building}has an invalid restrictions.conflictsWith entry: ${key}`);
    demand(key !== ownKey, `${building}has a self-referencing restrictions.conflictsWith entry.`);
    demand(keys.indexOf(key) === index, `${building}has a duplicate restrictions.conflictsWith entry: '${key}'`);
    return key;
  });
}

function checkUnsupportedPrerequisites(building: string, conditions: unknown, coverage: JsonRecord): void {
  if (conditions === undefined) return;
  demand(
    Array.isArray(conditions) && conditions.length > 0,
    `${building}has invalid unsupportedPrerequisites: expected a non-empty array.`,
  );
  demand(
    isSourced(coverage.unsupportedPrerequisites),
    `${building}declares unsupportedPrerequisites without a sourced coverage.unsupportedPrerequisites tag`,
  );
  // Only `type` is checked; further details of a condition are let through unread.
  demand(
    conditions.every((condition) => isRecord(condition) && isNonEmptyText(condition.type)),
    `${building}has an invalid unsupportedPrerequisites entry: expected an object with a string type.`,
  );
}

function checkLevels(building: string, rows: unknown, maxLevel: number | null): void {
  // Levels are optional, and null counts as absent.
  if (rows === undefined || rows === null) return;
  demand(Array.isArray(rows), `${building}has invalid levels: expected an array.`);
  const seen = new Set<number>();
  for (const entry of rows) {
    const { level, row } = checkRowLevel(building, entry, seen);
    // A maximum of null refuses any row, so levels can be given only where the maximum is known.
    demand(maxLevel !== null && level <= maxLevel, `${building}has level ${level} exceeding maxLevel ${maxLevel}`);
    // Upkeep and build time may be left out here, but a value that is present must still be a
    // finite number of at least 0.
    checkRowFigures(building, level, row, ['upkeep', 'buildTimeSeconds1x']);
  }
  // Has to wait for the last row, as rows may come in any order. It looks for gaps from level 1
  // upwards, not for the maximum: levels 1 to 3 pass with a maximum of 5.
  checkNoLevelMissing(building, seen);
}

/**
 * Each rule runs over all entries before the next begins, so an unknown prerequisite in the last
 * entry is reported before a bad conflict in the first.
 */
function checkRelations(entries: readonly Relations[], known: Identities): void {
  for (const { building, prerequisites } of entries) {
    const unknown = prerequisites.find((key) => !known.keys.has(key));
    demand(unknown === undefined, `${building}has a prerequisite on unknown buildingKey: '${unknown}'`);
  }
  for (const { building, notWithGid } of entries) {
    const catalogued = notWithGid.find((gid) => known.gids.has(gid));
    demand(
      catalogued === undefined,
      `${building}has restrictions.notWithGid ${catalogued}, a catalogued building: use conflictsWith.`,
    );
  }
  // Runs before the symmetry check, which would otherwise report an unknown building as one that
  // fails to return the conflict.
  for (const { building, conflictsWith } of entries) {
    const unknown = conflictsWith.find((key) => !known.keys.has(key));
    demand(
      unknown === undefined,
      `${building}has a restrictions.conflictsWith entry on unknown buildingKey: '${unknown}'`,
    );
  }
  const conflicts = new Map(entries.map((entry) => [entry.key, entry.conflictsWith]));
  for (const { building, key, conflictsWith } of entries) {
    // If 'hut' lists 'barn' and 'barn' lists nothing, the lookup of 'barn' gives an empty list
    // without 'hut', so 'barn' is the one-sided conflict.
    const oneSided = conflictsWith.find((other) => !conflicts.get(other)?.includes(key));
    demand(
      oneSided === undefined,
      `${building}declares restrictions.conflictsWith '${oneSided}', but '${oneSided}' does not declare the reverse conflict back — conflictsWith must be symmetric.`,
    );
  }
}
