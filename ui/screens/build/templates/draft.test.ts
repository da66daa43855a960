/*
 * Pins the rules of the draft helpers without a page: what a draft becomes when it is made ready
 * for saving, which typed levels count, which move buttons are off and what is selected after a
 * deletion. The savable form also goes through the library's own validator, so a form that the
 * library would refuse fails here.
 */
import { expect, test } from 'vitest';
import { validateBuildTemplate } from '../../../../src/modules/economy/templates/buildTemplate.ts';
import {
  isTemplateDraftDirty,
  parseTargetLevelInput,
  resolveReorderDisabledState,
  selectAdjacentTemplateIdAfterDelete,
  toSavableTemplate,
} from './draft.ts';
import { CRANNY, FIELDS, templateOf } from './templates.fixture.ts';

const NOTE = { id: 'note', type: 'note', text: 'Wall' } as const;
const MARKED = { ...CRANNY, finishWithGold: true };

test.each([
  { why: 'nothing marked', steps: [{ ...CRANNY, finishWithGold: false }], schema: 1, marks: [undefined, undefined] },
  { why: 'a mark under a switch that is off', steps: [MARKED, FIELDS], schema: 2, marks: [false, true, false] },
  { why: 'a count', steps: [{ ...FIELDS, count: 2 }], schema: 3, marks: [undefined, undefined] },
  { why: 'a note beside a mark', steps: [MARKED, NOTE], schema: 3, marks: [false, true, undefined] },
])('a draft with $why is sent as schema $schema, which the library takes', ({ steps, schema, marks }) => {
  const draft = templateOf('a', { steps });
  const sent = toSavableTemplate(draft);
  expect(sent.schemaVersion).toBe(schema);
  // The first mark is the template's own, the rest belong to its steps in order. Undefined stands
  // for a part without the key, such as a note; false is a mark that was written out.
  expect([sent, ...sent.steps].map((part) => ('finishWithGold' in part ? part.finishWithGold : undefined))).toEqual(
    marks,
  );
  expect(validateBuildTemplate(sent).errors).toEqual([]);
  expect(isTemplateDraftDirty(draft, sent)).toBe(false);
  expect(isTemplateDraftDirty({ ...draft, finishWithGold: true }, sent)).toBe(true);
});

test('a target level is a whole number from 1', () => {
  expect([' 12 ', '007'].map(parseTargetLevelInput)).toEqual([12, 7]);
  // '0' passes as digits but is below 1; the others fail the digit pattern.
  expect(['0', '-3', '+3', '2.5', '1e2', 'abc', ''].filter((typed) => parseTargetLevelInput(typed) !== null)).toEqual(
    [],
  );
});

test.each([
  { selected: 'cranny', disabled: ['up', 'top'] },
  { selected: 'fields', disabled: [] },
  { selected: 'note', disabled: ['down', 'bottom'] },
  { selected: null, disabled: ['up', 'top', 'down', 'bottom'] },
])('with step $selected selected, $disabled are disabled', ({ selected, disabled }) => {
  // Names are compared in order, so the result's keys must stay in the order up, top, down,
  // bottom.
  const buttons = Object.entries(resolveReorderDisabledState([CRANNY, FIELDS, NOTE], selected));
  expect(buttons.filter(([, isDisabled]) => isDisabled).map(([name]) => name)).toEqual(disabled);
});

// 'x' is in no list: its place of -1 is raised to 0, which picks 'a'.
test.each([
  { ids: ['a', 'b', 'c'], deleted: 'b', next: 'c' },
  { ids: ['a', 'b', 'c'], deleted: 'c', next: 'b' },
  { ids: ['a', 'b'], deleted: 'x', next: 'a' },
  { ids: ['a'], deleted: 'a', next: null },
])('deleting $deleted of $ids selects $next', ({ ids, deleted, next }) => {
  expect(
    selectAdjacentTemplateIdAfterDelete(
      ids.map((id) => ({ id })),
      deleted,
    ),
  ).toBe(next);
});
