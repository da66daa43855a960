/*
 * Tests the supplied building data and the rules of the catalog check. The first two tests go
 * through the lazily built catalog, so they also fail when the data files themselves break a rule.
 * The later tables hand small made-up catalogs straight to validateBuildingCatalog, which throws
 * at the first fault. The helpers between them build a minimal entry, and each case overrides just
 * the fields it is about.
 */
import { expect, test } from 'vitest';
import { getBuildingCatalog, getBuildingCatalogEntry, hasSourcedMaxLevel } from './buildingCatalog.ts';
import { validateBuildingCatalog } from './buildingCatalogChecks.ts';
import { normalizeBuildingName } from './buildingName.ts';

test('holds every building with a row for each of its levels', () => {
  const catalog = getBuildingCatalog();
  expect(catalog).toHaveLength(38);
  expect(catalog.filter((entry) => entry.isResourceField).map((entry) => entry.gid)).toEqual([1, 2, 3, 4]);
  for (const entry of catalog) {
    expect(hasSourcedMaxLevel(entry), entry.key).toBe(true);
    // The fallback to 0 is there for the type: the line before has already shown that maxLevel is
    // an integer.
    expect(entry.levels, entry.key).toHaveLength(entry.maxLevel ?? 0);
    const holdsGoods = entry.key === 'warehouse' || entry.key === 'granary';
    // Looking at the first row is enough, because the check of the level data refuses a building
    // that gives a capacity on some levels but not on others.
    expect(entry.levels?.[0]?.storageCapacity !== undefined, entry.key).toBe(holdsGoods);
  }
});

test('finds buildings and levels by game id', () => {
  expect(getBuildingCatalogEntry(10)?.key).toBe('warehouse');
  // A gid the catalog does not hold gives null, not the undefined of the map lookup behind it.
  expect(getBuildingCatalogEntry(12)).toBeNull();
  expect(getBuildingCatalogEntry(23)?.maxLevel).toBe(10);
  // Index 1 is level 2 only while the data file lists the rows in ascending order; the checks
  // accept rows in any order. The match ignores the costs and other fields of the row.
  expect(getBuildingCatalogEntry(10)?.levels?.[1]).toMatchObject({ level: 2, storageCapacity: 1700 });
  expect(getBuildingCatalogEntry(10)?.levels).toHaveLength(20);
});

// Both halves of the rule are needed: an integer maximum with an unlisted tag or no tag fails, and
// so does a verified tag on an unknown maximum.
test.each([
  { maxLevel: 20, coverage: { maxLevel: 'travian-kb' }, sourced: true },
  { maxLevel: 20, coverage: { maxLevel: 'guessed' }, sourced: false },
  { maxLevel: 20, coverage: {}, sourced: false },
  { maxLevel: null, coverage: { maxLevel: 'verified' }, sourced: false },
])('a maximum of $maxLevel with $coverage is sourced: $sourced', ({ maxLevel, coverage, sourced }) => {
  expect(hasSourcedMaxLevel({ gid: 1, key: 'hut', isResourceField: false, maxLevel, coverage })).toBe(sourced);
});

test('compares names without capitals and with single blanks', () => {
  // The blanks inside the name are no-break spaces, so these have to be folded like ordinary ones.
  expect(normalizeBuildingName(' Main\u00a0\u00a0BUILDING ')).toBe('main building');
  // A value that is not text becomes the empty string, which the catalog check treats as having no
  // name.
  expect(normalizeBuildingName(7)).toBe('');
});

/**
 * `more` is spread last, so a case can replace a field or blank it with undefined. Without
 * overrides the entry passes the check with no coverage, since it declares nothing that needs a
 * source.
 */
const hut = (more: object = {}) => ({ gid: 1, key: 'hut', maxLevel: 5, isResourceField: false, ...more });
const barn = (more: object = {}) => hut({ gid: 2, key: 'barn', ...more });
/**
 * Leaves out upkeep and build time, which the catalog check lets a row omit.
 */
const row = (level: number, more: object = {}) => ({ level, wood: 1, clay: 1, iron: 1, crop: 1, ...more });
/**
 * The sourced tag carries the entry past the coverage demand, so that the restrictions themselves
 * are judged.
 */
const restricted = (restrictions: unknown) => hut({ restrictions, coverage: { restrictions: 'verified' } });
const needing = (...prerequisites: unknown[]) => hut({ prerequisites, coverage: { prerequisites: 'travian-kb' } });
/**
 * The spread is shallow: a `coverage` in `more` replaces both tags at once, which is how a case
 * drops one of them.
 */
const several = (threshold: unknown, more: object = {}) =>
  hut({
    singleInstance: false,
    additionalInstancesAllowedAfterLevel: threshold,
    coverage: { singleInstance: 'verified', additionalInstancesAllowedAfterLevel: 'verified' },
    ...more,
  });

// Two entries may share the name 5, because a name that is not text is never compared. The rows 2
// and 1 show that order does not matter, and that fewer rows than maxLevel 5 are allowed.
test.each([
  { why: 'an unknown maximum without levels', catalog: [hut({ maxLevel: null })] },
  { why: 'an empty restriction record', catalog: [restricted({})] },
  { why: 'a threshold while the maximum is unknown', catalog: [several(10, { maxLevel: null })] },
  { why: 'entries without a name', catalog: [hut({ name: 5 }), barn({ name: 5 })] },
  { why: 'level rows without a build time', catalog: [hut({ levels: [row(2), row(1)] })] },
])('accepts $why', ({ catalog }) => {
  expect(() => validateBuildingCatalog(catalog)).not.toThrow();
});

// These messages are written out in full, because an identity fault is found before the opening
// with the entry's key is put together.
test.each([
  [null, 'Building catalog must be an array.'],
  [[7], 'Building catalog entry must be an object.'],
  [[hut({ gid: '1' })], 'Building catalog entry has invalid gid: 1'],
  [[hut(), hut()], 'Building catalog gid must be unique: duplicate gid 1'],
  [[hut({ key: '' })], 'Building catalog entry (gid 1) has invalid key: '],
  [[hut(), hut({ gid: 2 })], "Building catalog key must be unique: duplicate key 'hut'"],
  [
    [hut({ name: 'Big Hut' }), barn({ name: 'big  hut' })],
    "Building catalog name must be unique (normalized): duplicate name 'big  hut'",
  ],
])('refuses faulty identities %#', (catalog, message) => {
  // An Error instance makes toThrow compare the whole message; a plain string would also match a
  // part of it.
  expect(() => validateBuildingCatalog(catalog)).toThrow(new Error(message));
});

// The check stops at its first fault, so each entry must be sound up to the one meant, and several
// cases pin the order. The unknown key 'moon' is reported before the bad capital 'no', for
// example, and an empty prerequisite list still fails for want of a source.
test.each([
  [[hut({ maxLevel: undefined })], 'has invalid maxLevel: undefined'],
  [[hut({ isResourceField: 0 })], 'has invalid isResourceField: 0'],
  [[hut({ singleInstance: 'yes' })], 'has invalid singleInstance: yes'],
  [
    [hut({ singleInstance: false, coverage: { singleInstance: 'travian-kb' } })],
    "declares singleInstance without coverage.singleInstance:'verified'",
  ],
  [[several(0)], 'has invalid additionalInstancesAllowedAfterLevel: 0'],
  [
    [several(3, { singleInstance: true })],
    'declares additionalInstancesAllowedAfterLevel without singleInstance:false',
  ],
  [
    [several(3, { coverage: { singleInstance: 'verified' } })],
    "declares additionalInstancesAllowedAfterLevel without coverage.additionalInstancesAllowedAfterLevel:'verified'",
  ],
  [[several(10)], 'has additionalInstancesAllowedAfterLevel 10 exceeding maxLevel 5'],
  [[hut({ prerequisites: {} })], 'has invalid prerequisites: expected an array.'],
  [[hut({ prerequisites: [] })], "declares prerequisites without coverage.prerequisites:'verified' or 'travian-kb'"],
  [[needing([])], 'has invalid prerequisite entry: expected a plain object.'],
  [[needing({ level: 1 })], 'has a prerequisite with invalid buildingKey: undefined'],
  [[needing({ buildingKey: 'hut', level: 1 })], 'has a self-referencing prerequisite.'],
  [[needing({ buildingKey: 'barn', level: 0 })], "has a prerequisite on 'barn' with invalid level: 0"],
  [
    [needing({ buildingKey: 'barn', level: 1 }, { buildingKey: 'barn', level: 1 })],
    "has a duplicate prerequisite: 'barn' level 1",
  ],
  [[needing({ buildingKey: 'barn', level: 1 })], "has a prerequisite on unknown buildingKey: 'barn'"],
  [[restricted([])], 'has invalid restrictions: expected a plain object.'],
  [[hut({ restrictions: {} })], "declares restrictions without coverage.restrictions:'verified' or 'travian-kb'"],
  [[restricted({ capital: 'no', moon: 1 })], "has an unrecognized restriction key: 'moon'"],
  [[restricted({ tribesAllowed: [] })], 'has invalid restrictions.tribesAllowed: expected a non-empty array.'],
  [[restricted({ tribesAllowed: ['Roman'] })], "has an unsupported restrictions.tribesAllowed entry: 'Roman'"],
  [[restricted({ tribesAllowed: ['gaul', 'gaul'] })], "has a duplicate restrictions.tribesAllowed entry: 'gaul'"],
  [[restricted({ notWithGid: [] })], 'has invalid restrictions.notWithGid: expected a non-empty array.'],
  [[restricted({ notWithGid: [9, 9] })], 'has invalid restrictions.notWithGid: expected unique positive gids.'],
  [[restricted({ capital: 'no' })], 'has invalid restrictions.capital: no'],
  [[restricted({ conflictsWith: 'barn' })], 'has invalid restrictions.conflictsWith: expected an array.'],
  [[restricted({ conflictsWith: [1] })], 'has an invalid restrictions.conflictsWith entry: 1'],
  [[restricted({ conflictsWith: ['hut'] })], 'has a self-referencing restrictions.conflictsWith entry.'],
  [[restricted({ conflictsWith: ['barn', 'barn'] })], "has a duplicate restrictions.conflictsWith entry: 'barn'"],
  [
    [restricted({ notWithGid: [2] }), barn()],
    'has restrictions.notWithGid 2, a catalogued building: use conflictsWith.',
  ],
  [[restricted({ conflictsWith: ['barn'] })], "has a restrictions.conflictsWith entry on unknown buildingKey: 'barn'"],
  [
    [restricted({ conflictsWith: ['barn'] }), barn()],
    "declares restrictions.conflictsWith 'barn', but 'barn' does not declare the reverse conflict back — conflictsWith must be symmetric.",
  ],
  [[hut({ unsupportedPrerequisites: [] })], 'has invalid unsupportedPrerequisites: expected a non-empty array.'],
  [
    [hut({ unsupportedPrerequisites: [{ type: 'moon' }] })],
    'declares unsupportedPrerequisites without a sourced coverage.unsupportedPrerequisites tag',
  ],
  [
    [hut({ unsupportedPrerequisites: [{}], coverage: { unsupportedPrerequisites: 'verified' } })],
    'has an invalid unsupportedPrerequisites entry: expected an object with a string type.',
  ],
  [[hut({ levels: {} })], 'has invalid levels: expected an array.'],
  [[hut({ maxLevel: null, levels: [row(1)] })], 'has level 1 exceeding maxLevel null'],
  [[hut({ levels: [row(1, { iron: null })] })], 'level 1 has invalid iron: null'],
  [[hut({ levels: [row(1), row(3)] })], 'has non-contiguous levels starting from 1: got [1, 3]'],
])('refuses an entry that %#', (catalog, message) => {
  // Every fault here is blamed on 'hut', also where 'barn' stands beside it to make a reference
  // resolve.
  expect(() => validateBuildingCatalog(catalog)).toThrow(new Error(`Building catalog entry 'hut' ${message}`));
});
