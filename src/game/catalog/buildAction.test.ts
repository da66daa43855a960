/*
 * Checks which faults the validator finds in a build action, and in what order, and that resource
 * groups resolve to fresh lists. Small builders make a valid action of each type, and a table row
 * then spoils one or more fields. A row expects each fault as its code and field in one string.
 */
import { expect, test } from 'vitest';
import { resolveResourceGroupBuildingKeys, validateBuildAction } from './buildAction.ts';

/**
 * The fields in `more` are spread last, so a row can replace a default, add an unknown field, or
 * set one to undefined.
 */
const construct = (more: object = {}) => ({
  type: 'construct-building',
  buildingKey: 'smithy',
  targetLevel: 3,
  slotPreference: { mode: 'auto' },
  ...more,
});
const preferring = (slotPreference: unknown) => construct({ slotPreference });
/**
 * Palisade at 20 is accepted as it stands, which makes 21 in the table the first level beyond its
 * maximum.
 */
const upgrade = (more: object = {}) => ({
  type: 'upgrade-building-to-level',
  slotId: 40,
  buildingKey: 'palisade',
  targetLevel: 20,
  ...more,
});
const field = (more: object = {}) => ({
  type: 'upgrade-resource-field-to-level',
  slotId: 5,
  buildingKey: 'clayPit',
  targetLevel: 20,
  ...more,
});
const group = (more: object = {}) => ({
  type: 'upgrade-resource-group-to-level',
  group: 'all',
  targetLevel: 20,
  ...more,
});

// The first five rows are valid. Several later ones break two things at once, to show which faults
// are reported together and which one suppresses another: an unknown key with level 99 yields only
// the key fault, since no maximum is known.
test.each([
  [construct(), []],
  [preferring({ mode: 'fixed', slotId: 38 }), []],
  [upgrade(), []],
  [field(), []],
  [group(), []],
  [[], ['action-invalid null']],
  ['build', ['action-invalid null']],
  [{ type: 'demolish', slotId: 7 }, ['action-type-unknown type']],
  [preferring(null), ['slot-preference-required slotPreference']],
  [preferring('auto'), ['slot-preference-invalid slotPreference']],
  [preferring({ mode: 'Auto' }), ['slot-preference-mode-invalid slotPreference']],
  [preferring({ mode: 'auto', slotId: 20 }), ['slot-preference-invalid slotPreference']],
  [
    preferring({ mode: 'fixed', slotId: 40, near: 'wall' }),
    ['slot-preference-invalid slotPreference', 'fixed-slot-id-invalid slotPreference'],
  ],
  [upgrade({ slotId: undefined }), ['slot-id-required slotId']],
  [upgrade({ slotId: null }), ['slot-id-invalid slotId']],
  [upgrade({ slotId: 18 }), ['slot-id-invalid slotId']],
  [
    upgrade({ buildingKey: '', targetLevel: '5' }),
    ['building-key-required buildingKey', 'target-level-invalid targetLevel'],
  ],
  [upgrade({ targetLevel: 21 }), ['target-level-exceeds-max targetLevel']],
  [field({ slotId: 19 }), ['slot-id-invalid slotId']],
  [field({ buildingKey: 'warehouse' }), ['building-key-not-resource-field buildingKey']],
  [field({ buildingKey: 'castle', targetLevel: 99 }), ['building-key-unknown buildingKey']],
  [group({ targetLevel: 99 }), ['target-level-exceeds-max targetLevel']],
  [group({ group: 'stone', targetLevel: 99 }), ['resource-group-invalid group']],
  [
    construct({ targetLevel: 2.5, why: 1, because: 2 }),
    ['target-level-invalid targetLevel', 'unsupported-field because', 'unsupported-field why'],
  ],
])('judges the form of action %#', (action, faults) => {
  const { valid, errors } = validateBuildAction(action);
  // A fault of the whole action has a null field, which the template prints as "null". The
  // comparison is sensitive to order.
  expect(errors.map(({ code, field }) => `${code} ${field}`)).toEqual(faults);
  expect(valid).toBe(faults.length === 0);
});

test('a group answers a list of its own each time', () => {
  // Removes the last key from the answer. Had the shared list been handed out, 'cropland' would be
  // missing from the next one.
  resolveResourceGroupBuildingKeys('all')?.pop();
  expect(resolveResourceGroupBuildingKeys('all')).toEqual(['woodcutter', 'clayPit', 'ironMine', 'cropland']);
  expect(resolveResourceGroupBuildingKeys('iron')).toEqual(['ironMine']);
  // Every plain object inherits `toString`, so this fails if the group lookup accepts inherited
  // names.
  expect(resolveResourceGroupBuildingKeys('toString')).toBeNull();
});
