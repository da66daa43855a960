/*
 * Checks `validateMaterializedPlan` against plans made by hand. Small builders give a sound entry
 * or plan, and the cases spread their changes over it, so that what they leave alone stays valid.
 * The expected values are lists of codes in the order in which the validator makes its checks.
 */
import { expect, test } from 'vitest';
import { validateMaterializedPlan } from './materializedPlan.ts';

const action = {
  type: 'upgrade-building-to-level',
  slotId: 26,
  buildingKey: 'mainBuilding',
  targetLevel: 5,
  templateStepId: 'step',
  templateStepIndex: 0,
  expandedIndex: null,
  sourceGroup: null,
};
const original = (more: object = {}) => ({
  origin: 'original',
  id: 'original:step:building',
  action,
  owningTemplateStepId: 'step',
  owningTemplateStepIndex: 0,
  dependencyKind: null,
  dependencyRelationship: null,
  sourceTemplateId: null,
  ...more,
});
/**
 * Replaces the nulls of an original entry with what a generated one must have; `more` comes last
 * and can break any of it.
 */
const generated = (more: object = {}) =>
  original({
    origin: 'generated',
    dependencyKind: 'storage',
    sourceTemplateId: 'template',
    dependencyRelationship: { unblocksTemplateStepId: 'step' },
    ...more,
  });
const plan = (entries: unknown, more: object = {}) => ({
  ok: true,
  schemaVersion: 1,
  templateId: null,
  entries,
  totals: {},
  blockers: [],
  warnings: [],
  ...more,
});
const codesOf = (value: unknown) => validateMaterializedPlan(value).errors.map(({ code }) => code);

test('a sound plan is valid, with the notes of older ones', () => {
  const old = original({ capacityUnreachable: [{ code: 'capacity-unreachable' }] });
  const cut = original({ warnings: [{ code: 'target-truncated-capacity' }] });
  expect(validateMaterializedPlan(plan([original(), generated(), old, cut]))).toEqual({ valid: true, errors: [] });
});

test('names every fault of the plan itself', () => {
  expect(codesOf([])).toEqual(['plan-invalid']);
  // The empty entry list passes, so just the version and the missing warnings are named.
  expect(codesOf(plan([], { schemaVersion: 2, warnings: undefined }))).toEqual([
    'schema-version-unsupported',
    'warnings-invalid',
  ]);
  // An empty object fails all seven checks at once, as one fault does not stop the others.
  expect(codesOf({})).toEqual([
    'ok-invalid',
    'schema-version-unsupported',
    'template-id-invalid',
    'entries-invalid',
    'totals-invalid',
    'blockers-invalid',
    'warnings-invalid',
  ]);
});

test.each([
  { why: 'an unknown origin', entry: original({ origin: 'found' }) },
  { why: 'an original entry with a dependency', entry: original({ dependencyKind: 'storage' }) },
  { why: 'an original entry with an empty warning list', entry: original({ warnings: [] }) },
  { why: 'a generated entry without its template', entry: generated({ sourceTemplateId: '' }) },
  { why: 'a generated entry with warnings', entry: generated({ warnings: [{ code: 'target-truncated-capacity' }] }) },
  { why: 'a building on a field slot', entry: original({ action: { ...action, slotId: 12 } }) },
  { why: 'a negative step', entry: original({ owningTemplateStepIndex: -1 }) },
])('refuses $why', ({ entry }) => {
  // The list gets one code for the faulty entry, and the sound one beside it does not change that.
  expect(codesOf(plan([original(), entry]))).toEqual(['entries-invalid']);
});
