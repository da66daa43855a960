/*
 * Checks the form model, the offer drafts and the offer editor together with the back end's own
 * patch validation, without any page elements. The tables lay one edit over a shared loaded state,
 * then look at the dirty flag and the villages in the patch, or at how a refusal is worded and
 * placed. The last test takes the editor through a whole copy, first declined and then confirmed.
 */
import { expect, test, vi } from 'vitest';
import { validateMarketSettingsPatch } from '../../../../src/modules/market/settings/marketChecks.ts';
import * as backEnd from '../../../../src/modules/market/settings/marketFields.ts';
import { WOOD_FOR_CROP } from '../../../preview/market.ts';
import { describeFieldErrors, fieldErrorText } from './fieldErrors.ts';
import {
  buildSettingsPatch,
  formStateFromSettings,
  isFormDirty,
  type MarketFormState,
  removedVillageIdsFrom,
} from './formModel.ts';
import { NEW_OFFER_GROUP, OFFER_LIMITS, precheckOfferTemplate } from './offerDrafts.ts';
import { createOfferEditor } from './offerEditor.ts';

/**
 * Each y equals the id, so the label of village 2 reads V2 (4|2).
 */
const VILLAGES = ['1', '2', '3'].map((id) => ({ id, name: `V${id}`, x: 4, y: Number(id) }));
const ON = { give: true, receive: true };
/**
 * Village 1 has a group with a row, 2 has a switch off and no group, 3 has no stored entry, and 9
 * is stored but not listed.
 */
const SETTINGS = {
  ...backEnd.MARKET_SETTINGS_DEFAULTS,
  villages: {
    1: { ...ON, offers: true, offerTemplates: [WOOD_FOR_CROP] },
    2: { ...ON, give: false, offers: false, offerTemplates: [] },
    9: { ...ON, offers: true },
  },
};
const LOADED = formStateFromSettings(SETTINGS, VILLAGES);
/**
 * The text form of WOOD_FOR_CROP, which is why the row case below can expect that template with
 * only its positions changed.
 */
const ROW = { giveResource: 'lumber', giveAmount: '1000', wantResource: 'crop', wantAmount: '1500', positions: '3' };
const numbers = (typed: MarketFormState['numbers']) => ({ numbers: { ...LOADED.numbers, ...typed } });
/**
 * Replaces all groups with one for village 1, the only group loaded, so no other group looks
 * removed. An empty object stands for an unchanged row.
 */
const rows = (...changes: object[]) => ({
  offerGroups: { 1: { offers: true, offerTemplates: changes.map((change) => ({ ...ROW, ...change })) } },
});

// The columns are the edit, whether it makes the form dirty, and the villages it sends. The second
// case relies on a default of 30 for donorReservePercent. The new group sends no rows, because
// both sides have none.
test.each<[string, Partial<MarketFormState>, boolean, object | undefined]>([
  ['nothing', {}, false, undefined],
  ['the same number', numbers({ donorReservePercent: ' 030 ' }), false, undefined],
  ['a threshold that is off', numbers({ storageThresholdPercent: '' }), false, undefined],
  ['a blank', numbers({ checkIntervalMax: '' }), true, undefined],
  ['a switch', { villages: { ...LOADED.villages, 2: ON } }, true, { 2: { give: true } }],
  ['a new group', { offerGroups: { ...LOADED.offerGroups, 3: NEW_OFFER_GROUP } }, true, { 3: { offers: true } }],
  ['a removed group', { offerGroups: {} }, true, { 1: { offers: false, offerTemplates: [] } }],
  ['a row', rows({ positions: '4' }), true, { 1: { offerTemplates: [{ ...WOOD_FOR_CROP, positions: 4 }] } }],
])('editing %s', (_, change, isDirty, villages) => {
  const form = { ...LOADED, ...change };
  expect([isFormDirty(form, LOADED), buildSettingsPatch(form, LOADED).villages]).toEqual([isDirty, villages]);
});

test('an untouched form saves what is stored, and only a known list makes villages gone', () => {
  // Village 9 is not in the form, so the patch does not mention it and its stored offers must
  // survive the merge.
  expect(validateMarketSettingsPatch(buildSettingsPatch(LOADED, LOADED), SETTINGS)).toMatchObject({
    value: { ...SETTINGS, villages: { 1: SETTINGS.villages[1], 9: { offers: true } } },
  });
  const listed = VILLAGES.map((village) => ({ ...village, ...ON, offers: false, available: village.id !== '3' }));
  const gone = removedVillageIdsFrom({ rows: listed, unlistedVillageIds: ['9'] }, { isShared: true });
  // Village 3 is listed as unavailable and 9 is unlisted; on a shared account both are sent as
  // null.
  expect(buildSettingsPatch(LOADED, LOADED, gone).villages).toEqual({ 3: null, 9: null });
  expect(removedVillageIdsFrom({ rows: [], unlistedVillageIds: ['1', '9'] }, { isShared: true })).toEqual([]);
  expect(removedVillageIdsFrom({ rows: listed, unlistedVillageIds: ['9'] }, { isShared: false })).toEqual(['3']);
});

// The last column is where the form shows the error. A bad interval marks both of its inputs, and
// a least margin of 99 is reported at the greatest margin. A row differing only in positions
// counts as a repeat. The last case has 21 equal rows, yet just the limit is reported.
test.each<[Partial<MarketFormState>, string, object]>([
  [numbers({ checkIntervalMin: '0' }), 'Check every: must be a whole number from 1 to 120', { inputs: { length: 2 } }],
  [numbers({ marginMinPercent: '99' }), 'Extra margin: The least margin', { inputs: ['marginMaxPercent'] }],
  [{ ...numbers({ storageThresholdPercent: '' }), useStorageThreshold: true }, 'from 1 to 100', { offers: true }],
  [rows({}, { giveAmount: '2.5' }), 'Amount given: must be', { villageId: '1', rowIndex: 1, rowField: 'giveAmount' }],
  [rows({}, { positions: '1' }), 'This row repeats', { group: true, rowIndex: 1, rowField: null }],
  [rows(...Array(OFFER_LIMITS.maxTemplates + 1).fill({})), 'At most 20', { group: true, rowIndex: null }],
])('the back end refuses (%#): $1', (change, text, place) => {
  const verdict = validateMarketSettingsPatch(buildSettingsPatch({ ...LOADED, ...change }, LOADED), SETTINGS);
  // A patch accepted by mistake gives an empty list, which fails the expectations below.
  const errors = verdict.valid
    ? []
    : describeFieldErrors({ success: false, ...verdict }, backEnd.MARKET_SETTINGS_LIMITS);
  expect(errors).toMatchObject([place]);
  expect(errors.map((error) => fieldErrorText(error))).toEqual([expect.stringContaining(text)]);
});

// With 1000 given, 2000 is exactly twice as much and passes, while 2001 is too much. A blank
// amount is not judged yet.
test.each([
  [{ wantAmount: '2000' }, []],
  [{ giveAmount: '' }, []],
  [{ wantAmount: '2001', wantResource: 'lumber' }, ['offer-same-resource', 'offer-ratio-above-two']],
])('while %o is typed: %o', (change, errors) => {
  expect(precheckOfferTemplate({ ...ROW, ...change }).map(({ error }) => error)).toEqual(errors);
});

test('a copy switches nothing on, and replaces rows only when the owner agrees', async () => {
  // The owner declines the first time and agrees the second.
  const confirm = vi.fn().mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  const editor = createOfferEditor({ confirm, onChange() {} });
  editor.load(VILLAGES, { ...LOADED.offerGroups, 2: { offers: true, offerTemplates: [{ ...ROW, positions: '9' }] } });
  editor.openCopy('1');
  for (const id of ['2', '3']) editor.chooseTarget(id, true);
  const before = editor.state();
  await editor.applyCopy();
  // Declining must leave the very same state object, so the copy stays open with its targets
  // chosen.
  expect(editor.state()).toBe(before);
  // V3 is not named, as it has no rows to lose.
  expect(confirm.mock.lastCall?.[0].body).toContain('in V2 (4|2). Replace them with the rows of V1 (4|1)?');

  await editor.applyCopy();
  // The source is edited after the copy to show that the copied rows do not change with it: they
  // keep 3 positions.
  editor.editRow('1', 0, 'positions', '5');
  expect(editor.state()).toMatchObject({
    copy: null,
    groups: { 2: { offers: true, offerTemplates: [ROW] }, 3: { offers: false, offerTemplates: [ROW] } },
  });
});
