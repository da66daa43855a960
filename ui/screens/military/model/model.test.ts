/*
 * Tests the military editor's model without a page: drafts and the patches built from them, the
 * editor's follow and save cycle, and the texts for visits, units and targets. The fixtures
 * describe one village with a workshop and a barracks, and the helpers derive changed drafts or
 * single rows from it. Most cases start from a saved village, change a few field texts and check
 * what would be sent or shown. Time-dependent cases use small fixed timestamps instead of the real
 * clock.
 */
import { describe, expect, test, vi } from 'vitest';
import type { TrainingBuildingView } from '../../../../src/modules/villages/villageSettingsView.ts';
import { translateLine } from '../../../i18n/translate.ts';
import { isMilitaryDraftDirty, type MilitaryDraftRow, switchRow, type Village, villageToDraft } from './draft.ts';
import { type EditorData, findNextVisit } from './editorData.ts';
import { buildMilitaryPatch, validateMilitaryDraft } from './patch.ts';
import { describeMilitarySaveOutcome } from './saveResult.ts';
import { describeBuildingState, describeTargetWarning, formatDuration } from './texts.ts';
import { getUnitOptions } from './units.ts';
import { createVillageEditor } from './villageEditor.ts';

/**
 * The target is 30 s more than 1 h 30 min on purpose useful: an untouched row must give back
 * 5,430, which shows that the seconds survive the split into hours and minutes.
 */
const BARRACKS: TrainingBuildingView = {
  type: 'barracks',
  buildingId: '19',
  unitId: '1',
  enabled: true,
  label: 'Old guard',
  targetQueueSeconds: 5_430,
  amountMode: 'fixed',
  amountPerOrder: 5,
  amountPercent: null,
};
const WORKSHOP: TrainingBuildingView = { ...BARRACKS, type: 'workshop', buildingId: '21', unitId: '7' };

/**
 * Saves the workshop before the barracks, the reverse of the row order, so a patch that followed
 * the rows would be noticed. The barracks is therefore entry 1.
 */
function villageWith(military: Partial<Village['military']> = {}): Village {
  const trainingBuildings = [WORKSHOP, BARRACKS];
  return {
    id: '7',
    name: 'Holt',
    isCapital: false,
    military: { enabled: true, mode: 'live', trainingBuildings, ...military },
  };
}

/**
 * Merges the changes by type into copied rows. A type without changes spreads undefined, which
 * adds nothing.
 */
function draftWith(
  changes: Partial<Record<MilitaryDraftRow['type'], Partial<MilitaryDraftRow>>>,
  village = villageWith(),
) {
  const draft = villageToDraft(village);
  return { ...draft, rows: draft.rows.map((row) => ({ ...row, ...changes[row.type] })) };
}

/**
 * Takes one row out of a full draft, so an unsaved type such as the stable comes with the same
 * empty fields as in the editor. The unreachable call fails the test and also rules out undefined
 * for the type checker.
 */
function rowOf(type: MilitaryDraftRow['type'], changes: Partial<MilitaryDraftRow> = {}): MilitaryDraftRow {
  const [row] = draftWith({ [type]: changes }).rows.filter((row) => row.type === type);
  return row ?? expect.unreachable();
}

describe('a draft', () => {
  // A string stands for the one expected error code, an object for fields of the patched barracks.
  // The targets probe both limits: 48 h passes as 172,800 s while 48 h 1 min does not, and 10 min
  // passes as 600 s while 9 min does not. An empty hours field next to filled minutes counts as
  // zero.
  test.each<[Partial<MilitaryDraftRow>, string | object]>([
    [{}, BARRACKS],
    [{ targetMinutes: '31' }, { targetQueueSeconds: 5_460 }],
    [{ targetHours: '', targetMinutes: '10' }, { targetQueueSeconds: 600 }],
    [
      { targetHours: '48', targetMinutes: '0', amountPerOrder: '1000' },
      { targetQueueSeconds: 172_800, amountPerOrder: 1_000 },
    ],
    [{ targetHours: '48', targetMinutes: '1' }, 'target-out-of-range'],
    [{ targetHours: '0', targetMinutes: '9' }, 'target-out-of-range'],
    [{ targetMinutes: '60' }, 'target-invalid'],
    [{ targetHours: '1.5' }, 'target-invalid'],
    [{ amountPerOrder: '0' }, 'cap-invalid'],
    [{ unitId: '', enabled: false }, 'unit-invalid'],
    [{ share: '101' }, 'share-invalid'],
  ])('of the barracks with %j gives %j', (barracks, expected) => {
    const draft = draftWith({ barracks });
    const errors = validateMilitaryDraft(draft).map(({ code }) => code);
    // Compares the whole error list, so an additional error would fail too, and expects that an
    // invalid draft yields no patch at all.
    if (typeof expected === 'string') expect([errors, buildMilitaryPatch(draft)]).toEqual([[expected], null]);
    else expect(buildMilitaryPatch(draft)?.trainingBuildings[1]).toMatchObject(expected);
  });

  // An empty text is sent as null, whereas undefined here comes from a patch that was refused.
  // Minus one million is still accepted, one above a million is not, and neither is a fraction.
  test.each([
    ['-1000000', -1_000_000],
    ['', null],
    ['1000001', undefined],
    ['12.5', undefined],
  ])('sends the crop threshold "%s" as %s', (cropThreshold, sent) => {
    expect(buildMilitaryPatch({ ...draftWith({}), cropThreshold })?.cropThreshold).toBe(sent);
  });

  test('keeps the saved order, adds new rows behind it, and leaves out what was emptied or removed', () => {
    const emptied = { targetHours: '', targetMinutes: '', amountPerOrder: '' };
    // The second barracks has no row, so it turns into an extra and blocks the draft until it is
    // marked as removed.
    const village = villageWith({ trainingBuildings: [WORKSHOP, BARRACKS, BARRACKS] });
    const draft = draftWith({ barracks: emptied, stable: { enabled: true, unitId: '4' } }, village);
    expect(validateMilitaryDraft(draft)).toEqual([{ code: 'building-duplicate', place: 0 }]);
    const patch = buildMilitaryPatch({ ...draft, extras: draft.extras.map((extra) => ({ ...extra, removed: true })) });
    expect(patch).not.toHaveProperty('resourceShares');
    // The workshop stays first and the stable, new and without a saved id, comes last with
    // building 20. toEqual treats undefined properties as absent, so the emptied target and amount
    // may be missing or undefined.
    expect(patch?.trainingBuildings).toEqual([
      WORKSHOP,
      { ...BARRACKS, targetQueueSeconds: undefined, amountPerOrder: undefined },
      { type: 'stable', buildingId: '20', enabled: true, unitId: '4' },
    ]);
  });

  test('adds up only the shares of enabled rows, and sends an empty table for the last one cleared', () => {
    const sharesOf = (...made: Parameters<typeof draftWith>) => buildMilitaryPatch(draftWith(...made))?.resourceShares;
    // 60 and 50 make 110, over the full 100, so there is no patch. With the workshop off only 60
    // counts, yet both shares are still sent.
    expect(sharesOf({ barracks: { share: '60' }, workshop: { share: '50' } })).toBeUndefined();
    expect(sharesOf({ barracks: { share: '60' }, workshop: { share: '50', enabled: false } })).toEqual({
      'barracks:19': 60,
      'workshop:21': 50,
    });
    // Clearing the only saved share has to send an empty table; undefined would mean that the
    // shares were left alone.
    expect(sharesOf({ barracks: { share: '' } }, villageWith({ resourceShares: { 'barracks:19': 9 } }))).toEqual({});
  });

  test('is clean with blanks around a value, and again after a new row was on and off', () => {
    const stable = rowOf('stable');
    // switchRow changes the row in place, and the row takes unit 3 because it had none.
    switchRow(stable, true, '3');
    expect([stable.unitId, isMilitaryDraftDirty(draftWith({ stable }), villageWith())]).toEqual(['3', true]);
    switchRow(stable, false, '3');
    // The stable is off and unsaved again, so it drops out of the comparison, and the blank before
    // the 5 is trimmed away.
    expect(isMilitaryDraftDirty(draftWith({ stable, barracks: { amountPerOrder: ' 5' } }), villageWith())).toBe(false);
  });
});

test('an editor follows what is saved only while it is clean, and keeps the edits of a failed save', async () => {
  // Only the first call rejects. The later resolved value is set just before the save that should
  // succeed, so the order of the steps below matters.
  const update = vi.fn().mockRejectedValueOnce(new Error('gone'));
  const onSaved = vi.fn();
  const editor = createVillageEditor(villageWith(), { updateVillageMilitarySettings: update, onChange() {}, onSaved });
  const type = (cropThreshold: string) => editor.edit((draft) => Object.assign(draft, { cropThreshold }));
  // The draft is still clean, so the new saved value replaces it.
  editor.follow(villageWith({ cropThreshold: 1 }));
  expect(editor.read()).toMatchObject({ draft: { cropThreshold: '1' }, isDirty: false });
  // From here on the draft is dirty: the next follow leaves 1.5 in place and only reports the
  // change made elsewhere. The fraction is invalid, but no error shows before a save is tried.
  type('1.5');
  editor.follow(villageWith({ cropThreshold: 2 }));
  expect(editor.read()).toMatchObject({ draft: { cropThreshold: '1.5' }, isChangedElsewhere: true, errors: [] });

  // An invalid draft stops before the update is called, which the empty call list proves.
  await editor.save();
  expect([update.mock.calls, editor.read().errors.length]).toEqual([[], 1]);
  type('3');
  // This save is valid and uses up the rejection. It ends as a failed result, and the draft stays
  // dirty with its edits.
  await editor.save();
  expect(editor.read()).toMatchObject({ isDirty: true, errors: [], result: { values: { reason: 'ipc-failed' } } });

  update.mockResolvedValue({ success: true, village: villageWith({ cropThreshold: 3 }) });
  // Two saves at once must lead to one request. Together with the rejected call that makes two
  // updates in total, and onSaved runs once.
  await Promise.all([editor.save(), editor.save()]);
  expect(update).toHaveBeenLastCalledWith('7', { military: expect.objectContaining({ cropThreshold: 3 }) });
  expect([update.mock.calls.length, onSaved.mock.calls.length]).toEqual([2, 1]);
  expect(editor.read()).toMatchObject({ isDirty: false, draft: { cropThreshold: '3' }, result: { tone: 'success' } });
});

// An answer with neither error nor reason falls back to unknown-error.
test.each([
  [{ error: 'invalid-unit-id' }, 'Choose a unit.'],
  [{ reason: 'storage-persistence-blocked-layout' }, 'Saving is off'],
  [{ error: 'shared-settings-conflict' }, 'Settings changed on another device.'],
  [{}, 'Save failed: unknown-error'],
])('the answer %j reads "%s"', (answer, text) => {
  expect(translateLine(describeMilitarySaveOutcome(answer))).toContain(text);
});

/**
 * A building with failed visits but no pause and no plan; the cases below override what they need.
 */
const STATE = { failedVisits: 2, pausedAt: null, pauseReason: null, schedule: null };
/**
 * Neither x nor y parses as a date, so texts built from this schedule show N.A. for the times.
 */
const SCHEDULE = { needVisitAt: 'x', observedAt: null, queueEndAt: 'y', reason: 'new', fillable: true };

// The keys join village id, type and building id, as findBuildingState does. The cases go from no
// data through unavailable and empty data to a plan, and the last one shows that a pause takes
// precedence over the schedule.
test.each<[EditorData | null, string]>([
  [null, 'Loading the visit plan…'],
  [{ buildings: null }, 'Visit plan unavailable.'],
  [{ buildings: {} }, 'No visit planned yet.'],
  [
    { buildings: { '7|barracks|19': { ...STATE, schedule: SCHEDULE } } },
    'Next visit: N.A. (other reason) · queue ends N.A.',
  ],
  [
    { buildings: { '7|barracks|19': { ...STATE, schedule: SCHEDULE, pausedAt: 'x' } } },
    'after 2 failed visits (unknown reason)',
  ],
])('with %j the barracks say "%s"', (data, text) => {
  expect(describeBuildingState(data, '7', rowOf('barracks')).text).toContain(text);
});

test('a queue that has run out has no end to tell', () => {
  // The queue ends at 1,000 ms. At 999 the end is still told, at 1,000 it is left out, so the end
  // must lie strictly after now.
  const schedule = { ...SCHEDULE, queueEndAt: new Date(1_000).toISOString() };
  const textAt = (nowMs: number) =>
    describeBuildingState({ buildings: { '7|barracks|19': { ...STATE, schedule } } }, '7', rowOf('barracks'), nowMs)
      .text;
  expect(textAt(999)).toContain(' · queue ends ');
  expect(textAt(1_000)).toBe('Next visit: N.A. (other reason)');
});

// Each case but the first takes away one condition for a visit, and any one missing is enough for
// null. The pause needs no valid date, just a value.
test.each([
  { why: 'the bot trains', visitAt: 5_000 },
  { why: 'it is stopped, or training is off', isAtWork: false, visitAt: null },
  { why: 'the village is off', village: { enabled: false }, visitAt: null },
  { why: 'the building is paused', state: { pausedAt: 'x' }, visitAt: null },
])('the next visit is counted down to $visitAt: $why', ({ isAtWork = true, village = {}, state = {}, visitAt }) => {
  // Goes through an ISO text and back, so 5,000 ms must come out unchanged.
  const schedule = { ...SCHEDULE, needVisitAt: new Date(5_000).toISOString() };
  const data = { buildings: { '7|barracks|19': { ...STATE, schedule, ...state } } };
  const context = { data, tribeId: 3, isReadOnly: false, isAtWork };
  expect(findNextVisit(context, villageWith({ enabled: true, ...village }), rowOf('barracks'))).toBe(visitAt);
});

// The cases cover the sources of a unit's label. A name from the tribe's table gives 3 ·
// Pathfinder, and a unit without one is Unit 4. A chosen unit outside the list, here 9, is added
// at the end. Units reported in the building's own state replace the list, which leaves the stable
// with the Druid alone.
test.each([
  [3, rowOf('greatStable'), '3 · Pathfinder,Unit 4,Unit 5,Unit 6'],
  [2, rowOf('barracks', { unitId: '9' }), 'Unit 1,Unit 2,Unit 3,Unit 4,Unit 9'],
  [5, rowOf('greatBarracks'), 'Unit 1,Unit 2,Unit 3,Unit 4,Unit 5,Unit 6'],
  [3, rowOf('stable'), '5 · Druid'],
])('units of tribe %i, case %#', (tribeId, row, labels) => {
  // Stored for the stable only, so the great stable in the first case still uses the tribe's list.
  const buildings = { '7|stable|20': { ...STATE, units: [{ unitId: '5', gameUnit: 25, name: 'Druid' }] } };
  const data = { buildings, unitNames: { 3: { 3: 'Pathfinder' } } };
  expect(
    getUnitOptions({ data, tribeId, isReadOnly: false, isAtWork: false }, '7', row)
      .map(({ label }) => label)
      .join(),
  ).toBe(labels);
});

test('a target below the minimum batch is warned of', () => {
  const defaults = { targetQueueSeconds: 14_400, minTrainingBatchSeconds: 1_800 };
  const warningAt = (targetMinutes: string) =>
    describeTargetWarning(rowOf('barracks', { targetHours: '', targetMinutes }), defaults);
  // The minimum batch of 1,800 s is 30 min: 29 falls below it, 30 meets it, and an empty target
  // brings no warning.
  expect(['29', '30', ''].map(warningAt)).toEqual([expect.stringContaining('(30 min)'), null, null]);
  // Durations are told in whole minutes, so 90 s becomes 2 min, and a zero minutes part is left
  // out.
  expect([14_400, 5_400, 90].map(formatDuration)).toEqual(['4 h', '1 h 30 min', '2 min']);
});
