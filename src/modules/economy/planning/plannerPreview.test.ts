/*
 * Checks createBuildPlannerPreview from the observed fields of a village to the selected field and
 * the reasons against the others. The preview helper builds a snapshot from short tuples. Unless a
 * test passes its own catalog, the expected costs and limits come from the built-in one.
 */
import { expect, test } from 'vitest';
import { getBuildingCatalog } from '../../../game/catalog/buildingCatalog.ts';
import type { FieldLimitSettings } from '../../../game/catalog/resourceFieldLevelPolicy.ts';
import { createBuildPlannerPreview } from './plannerPreview.ts';

type Field = readonly [aid: string, gid: number, level: number];

/**
 * The options are spread last, so a snapshot given there replaces the one made from fields, which
 * can then be an empty list.
 */
const preview = (fields: readonly Field[], villageConfig: FieldLimitSettings | null = null, options = {}) =>
  createBuildPlannerPreview({
    snapshot: { did: '7', resourceFields: fields.map(([aid, gid, level]) => ({ aid, gid, level })) },
    villageConfig,
    buildConfig: null,
    ...options,
  });

test('selects the lowest field, among equals that of the lowest type', () => {
  // The two fields at level 3 go before the one at 5. Between them gid 1 wins over gid 4, although
  // its aid 17 is higher than 2, so the type decides before the slot.
  const { selectedCandidate } = preview([
    ['2', 4, 3],
    ['17', 1, 3],
    ['5', 2, 5],
  ]);
  expect(selectedCandidate).toMatchObject({
    aid: '17',
    targetLevel: 4,
    cost: { wood: 185, clay: 465, iron: 235, crop: 280 },
    reasonText: 'Selected as the lowest-level eligible resource field (woodcutter, level 3 -> 4).',
  });
});

const manual = (maxFieldLevel: number): FieldLimitSettings => ({ maxFieldLevelMode: 'manual', maxFieldLevel });
const CONFIGURED = 'woodcutter is already at or above the configured max field level';
const ALLOWED = 'woodcutter is already at the maximum level currently allowed for this village';

// The lower limit counts. A configured 12 leaves the game's 10 in force, at 10 both are equal and
// the configured one is named, and at 8 the field is already past it.
test.each<[FieldLimitSettings | null, string, string]>([
  [null, 'catalog-max-level-reached', `${ALLOWED} (10).`],
  [manual(12), 'catalog-max-level-reached', `${ALLOWED} (10).`],
  [manual(10), 'max-field-level-reached', `${CONFIGURED} (10).`],
  [manual(8), 'max-field-level-reached', `${CONFIGURED} (8).`],
])('with %j a field at 10 is done: %s', (villageConfig, code, reasonText) => {
  const { candidates, blockers, selectedCandidate } = preview([['1', 1, 10]], villageConfig);
  expect({ blockers, selectedCandidate }).toEqual({ blockers: [code], selectedCandidate: null });
  expect(candidates).toMatchObject([{ eligible: false, reasonCode: code, reasonText }]);
});

test('a capital goes on above 10', () => {
  // The same field is finished in an ordinary village; only isCapital opens level 11.
  expect(preview([['1', 1, 10]], { isCapital: true }).selectedCandidate?.targetLevel).toBe(11);
});

test('without any field there is nothing to say', () => {
  expect(preview([])).toMatchObject({
    did: '7',
    villageName: null,
    complete: false,
    blockers: ['no-resource-fields-observed'],
  });
});

test('a partial snapshot and missing data are named', () => {
  const snapshot = { complete: false, resourceFields: [{ aid: '1', gid: 1, level: 3 }] };
  const [woodcutter] = getBuildingCatalog();
  // The entry keeps its maximum level and loses only its price rows, so the field stays eligible
  // while its cost is unknown.
  const catalog = woodcutter ? [{ ...woodcutter, levels: [] }] : [];
  const partial = preview([], null, { snapshot, catalog });
  expect(partial.warnings).toEqual(['preview-based-on-partial-snapshot']);
  expect(partial.selectedCandidate).toMatchObject({ cost: null, warnings: ['catalog-level-data-missing'] });

  // Without an entry the field is still listed as a candidate. Neither level limit stopped it, so
  // the village gets the general blocker.
  const unknown = preview([], null, { snapshot, catalog: [] });
  expect(unknown.blockers).toEqual(['no-eligible-candidates']);
  expect(unknown.candidates[0]?.reasonText).toBe('No catalog entry found for gid 1; cannot evaluate upgrade.');
});
