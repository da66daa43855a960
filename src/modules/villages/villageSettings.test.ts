/*
 * Runs the village settings against a test store and a plain config object, with the training
 * building states mocked and console.log captured in lines. Before each test both the store and
 * config are filled with villages '1' and '2'. Most tests send a patch to village '1' through
 * update and then compare the stored record, the record in config, the calls to the mocks or the
 * logged lines. Keeping the stored record apart from the one in config matters throughout, because
 * several rules let the two differ on purpose.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { VillageRecord } from '../../config/village.ts';
import { buildSafeDefaultVillage } from './defaultVillage.ts';
import { hideVillage } from './villageListMerge.ts';
import { createVillageSettings, type VillageSettingsOperations } from './villageSettings.ts';
import { createTestStore } from './villages.fixture.ts';

/**
 * The const type is needed where this object becomes part of a typed village record; STABLE only
 * goes into patches, which are unknown.
 */
const BARRACKS = { type: 'barracks' as const, buildingId: '19', unitId: '1' };
const STABLE = { type: 'stable', buildingId: '20', unitId: '4' };

let store: ReturnType<typeof createTestStore>;
let config: { villages: VillageRecord[] };
let settings: VillageSettingsOperations;
/**
 * Shared by all tests, so beforeEach has to reset each mock.
 */
const states = { clearVillageBuildingStates: vi.fn(), clearBuildingSchedule: vi.fn(), makeVisitDue: vi.fn() };
const lines: string[] = [];

beforeEach(() => {
  // Emptied in place, because the array is a constant that the tests and the spy share.
  lines.length = 0;
  vi.spyOn(console, 'log').mockImplementation((line: string) => void lines.push(line));
  // mockReset also drops a return value that an earlier test has set; the successful default is
  // then put back.
  states.clearVillageBuildingStates.mockReset().mockReturnValue({ ok: true, cleared: [] });
  states.clearBuildingSchedule.mockReset().mockReturnValue({ ok: true, cleared: true });
  states.makeVisitDue.mockReset().mockReturnValue({ ok: true });
  store = createTestStore();
  const villages = [buildSafeDefaultVillage('1', 'Oakford'), buildSafeDefaultVillage('2', 'Millbrook')];
  store.savePersistedVillages(villages);
  // Only the copies in config get availableInSidebar, which lets a test notice if that field leaks
  // into the store.
  config = { villages: villages.map((village) => ({ ...village, availableInSidebar: true })) };
  // The settings hold on to this config object, so tests replace config.villages or its entries,
  // never config itself.
  settings = createVillageSettings({ config, store, getTrainingBuildingStates: () => states, onSettingsChanged() {} });
});

/**
 * Reads settings at call time, so a test that builds its own settings can still use this helper.
 */
const update = (patch: unknown) => settings.updateVillageSettings('1', patch);
const storedVillage = () => store.loadPersistedVillages()[0];

// Each stored object is only the part of the record that must match. Numbers arrive as text and
// are stored as numbers: ' -250 ' becomes -250. In the last case a label of 60 characters is cut
// to 40, and two entries for barracks 19 pass because the second is switched off. The shares of 60
// and 50 pass too, since only barracks:19 is an enabled building, which makes the counted total 60
// and not 110.
test.each<{ patch: object; stored: object }>([
  {
    patch: { maxFieldLevel: '12', maxFieldLevelMode: 'manual' },
    stored: { maxFieldLevel: 12, maxFieldLevelMode: 'manual' },
  },
  { patch: { military: { cropThreshold: ' -250 ' } }, stored: { military: { cropThreshold: -250 } } },
  { patch: { military: { resourceMode: 'military' } }, stored: { military: { resourceMode: 'military' } } },
  {
    patch: {
      military: {
        trainingBuildings: [
          { ...BARRACKS, buildingId: ' 19 ', label: 'x'.repeat(60), amountMode: 'fixed', amountPercent: 50 },
          { ...BARRACKS, enabled: false, amountPerOrder: null, targetQueueSeconds: '900' },
        ],
        resourceShares: { 'barracks:19': '60', 'stable:20': 50 },
      },
    },
    stored: {
      military: {
        trainingBuildings: [
          { ...BARRACKS, enabled: true, label: 'x'.repeat(40), amountMode: 'fixed' },
          { ...BARRACKS, enabled: false, targetQueueSeconds: 900 },
        ],
        resourceShares: { 'barracks:19': 60, 'stable:20': 50 },
      },
    },
  },
])('takes $patch', ({ patch, stored }) => {
  // The preview must accept the patch and yet leave the stored record at its default.
  expect(settings.previewVillageSettingsUpdate('1', patch).success).toBe(true);
  expect(storedVillage()).toEqual(buildSafeDefaultVillage('1', 'Oakford'));

  const result = update(patch);
  // The snapshot is taken after the update, so this ties the returned village to what config now
  // holds.
  expect(result).toEqual({ success: true, village: settings.getVillageSettingsSnapshot()[0] });
  expect(storedVillage()).toMatchObject(stored);
  // The village in config does have this field; it belongs to the run and must not reach the
  // store.
  expect(storedVillage()).not.toHaveProperty('availableInSidebar');
  expect(config.villages[0]).toMatchObject(stored);
});

// The first update sets three optional fields and the second clears them with an empty text or
// null. toEqual then shows that only the three fields that are always written remain.
test('what is cleared leaves no trace in the file', () => {
  update({ military: { cropThreshold: 5, resourceMode: 'military', resourceShares: { 'barracks:19': 1 } } });
  update({ military: { cropThreshold: '', resourceMode: null, resourceShares: null } });
  expect(storedVillage()?.military).toEqual({ enabled: false, mode: 'dry-run', trainingBuildings: [] });
});

/**
 * Wraps the entries as a patch that replaces the whole list of training buildings.
 */
const training = (...trainingBuildings: unknown[]) => ({ military: { trainingBuildings } });

// A case without a message accepts any text. Several cases sit just past a limit: level 21 where
// 20 is the highest, or 599 seconds. The building id 19 is refused as a number, though the text
// '19' is accepted elsewhere. The 51 shares are refused although no building is enabled, so their
// sum is not the cause. The last case has both buildings enabled, so 60 and 50 do add up to 110.
test.each<{ error: string; message?: string; patch: unknown }>([
  { error: 'invalid-patch', patch: null },
  { error: 'invalid-enabled', patch: { enabled: 'yes' } },
  { error: 'invalid-max-field-level', patch: { maxFieldLevel: 21 } },
  { error: 'invalid-max-field-level', patch: { maxFieldLevel: 3.5 } },
  { error: 'invalid-max-field-level', patch: { maxFieldLevel: null } },
  {
    error: 'invalid-max-field-level-mode',
    message: 'maxFieldLevelMode must be one of: auto, manual.',
    patch: { maxFieldLevelMode: 'off' },
  },
  { error: 'invalid-military-patch', patch: { military: [] } },
  { error: 'invalid-military-mode', patch: { military: { mode: 'LIVE' } } },
  { error: 'invalid-military-crop-threshold', patch: { military: { cropThreshold: '12x' } } },
  { error: 'invalid-training-buildings', patch: { military: { trainingBuildings: {} } } },
  {
    error: 'invalid-training-building-type',
    message:
      'Unknown training building type: wall. Expected one of: barracks, stable, workshop, greatBarracks, greatStable.',
    patch: training({ ...BARRACKS, type: 'wall' }),
  },
  { error: 'invalid-building-id', patch: training({ ...BARRACKS, buildingId: 19 }) },
  {
    error: 'duplicate-training-building',
    message: 'Duplicate active barracks entry for buildingId 19.',
    patch: training(BARRACKS, BARRACKS),
  },
  {
    error: 'invalid-amount-percent',
    message: 'amountPercent is required when amountMode is "percentage".',
    patch: training({ ...BARRACKS, amountMode: 'percentage', amountPercent: '' }),
  },
  { error: 'invalid-target-queue-seconds', patch: training({ ...BARRACKS, targetQueueSeconds: 599 }) },
  { error: 'invalid-military-resource-shares', patch: { military: { resourceShares: { 'wall:3': 10 } } } },
  {
    error: 'invalid-military-resource-shares',
    patch: {
      military: { resourceShares: Object.fromEntries(Array.from({ length: 51 }, (_, i) => [`stable:${i}`, 1])) },
    },
  },
  {
    error: 'military-resource-shares-over-100',
    message: 'The resource shares of the enabled training buildings add up to 110%; at most 100% is allowed.',
    patch: {
      military: { resourceShares: { 'barracks:19': 60, 'stable:20': 50 }, trainingBuildings: [BARRACKS, STABLE] },
    },
  },
])('refuses $patch as $error', ({ error, message = expect.any(String), patch }) => {
  // A deep copy, so that a change inside a nested military object would show up as well.
  const before = structuredClone(config.villages);
  expect(update(patch)).toEqual({ success: false, error, message });
  expect(config.villages).toEqual(before);
});

// The older form has no military object but isMilitaryEnabled, barracksId and unitId on the
// village itself.
test('a record of the older form reads as one barracks, and an update gives it the new form', () => {
  const { military: _, ...village } = buildSafeDefaultVillage('1', 'Oakford');
  config.villages[0] = { ...village, isMilitaryEnabled: true, barracksId: '19', unitId: '2' };
  store.savePersistedVillages(config.villages);
  expect(settings.isLegacyMilitaryRecord('1')).toBe(true);
  // An unknown village gives false instead of an error.
  expect(settings.isLegacyMilitaryRecord('9')).toBe(false);

  // An empty patch is enough, because an update writes back all settings of the village, not just
  // the named ones. The old barracksId stays, since the new fields are laid over the stored
  // record.
  update({});
  expect(settings.isLegacyMilitaryRecord('1')).toBe(false);
  expect(storedVillage()).toMatchObject({
    barracksId: '19',
    military: { enabled: true, mode: 'dry-run', trainingBuildings: [{ ...BARRACKS, unitId: '2', enabled: true }] },
  });
});

// The patch names only maxFieldLevel, yet the stored barracks entry gains its amount fields and an
// empty label, because the settings are completed before the patch is laid over them.
test('an update writes the training buildings it does not name as the owner sees them', () => {
  const { military: _, ...village } = buildSafeDefaultVillage('1', 'Oakford');
  const military = { enabled: true, mode: 'live' as const, trainingBuildings: [{ ...BARRACKS, enabled: true }] };
  config.villages[0] = { ...village, military };
  store.savePersistedVillages(config.villages);
  update({ maxFieldLevel: 5 });
  const amounts = { amountMode: 'fixed', amountPerOrder: null, amountPercent: null };
  expect(storedVillage()?.military?.trainingBuildings).toEqual([{ ...BARRACKS, enabled: true, ...amounts, label: '' }]);
});

// Config says capital and the store says not; an update must carry neither mark over to the other
// side.
test('the capital marked for this run stays there, and the stored mark in the file', () => {
  config.villages[0] = { ...buildSafeDefaultVillage('1', 'Oakford'), isCapital: true };
  update({ maxFieldLevel: 5 });
  expect(config.villages[0]?.isCapital).toBe(true);
  expect(storedVillage()?.isCapital).toBe(false);
});

// Hiding sets enabled to false in config only. The store still holds true, which has to survive an
// update that doesn't name the field.
test('a hidden village is not stored as switched off, unless the owner says so', () => {
  config.villages[0] = hideVillage(buildSafeDefaultVillage('1', 'Oakford'));
  update({ military: { enabled: true } });
  expect(config.villages[0]).toMatchObject({ enabled: false, availableInSidebar: false });
  expect(storedVillage()?.enabled).toBe(true);
  update({ enabled: false });
  expect(storedVillage()?.enabled).toBe(false);
  update({ enabled: true });
  expect(storedVillage()?.enabled).toBe(true);
  // The stored value is now true, but the village is still hidden and so stays off in this run.
  expect(config.villages[0]?.enabled).toBe(false);
});

// The mocks stand for the stored pauses and planned visits; their keys are made of village id,
// building type and building id.
test('what a change makes pointless is cleared', () => {
  update({ military: { enabled: true, trainingBuildings: [BARRACKS, STABLE] } });
  // The second argument holds the keys of the buildings that are active after the update: both
  // here, and none once military is switched off below.
  expect(states.clearVillageBuildingStates).toHaveBeenLastCalledWith('1', ['1|barracks|19', '1|stable|20']);
  expect(states.clearBuildingSchedule).not.toHaveBeenCalled();

  update(training({ ...BARRACKS, unitId: '2' }, STABLE));
  // Only the barracks got another unit, so the planned visit of the unchanged stable stays.
  expect(states.clearBuildingSchedule.mock.calls).toEqual([['1|barracks|19']]);

  // The log names the keys that the mock reports as cleared, here the stable alone.
  states.clearVillageBuildingStates.mockReturnValue({ ok: true, cleared: ['1|stable|20'] });
  update({ military: { enabled: false } });
  expect(states.clearVillageBuildingStates).toHaveBeenLastCalledWith('1', []);
  expect(lines).toEqual([
    '⚔️ MILITARY | Village 1 | ▶️ Planned visit cleared for 1|barracks|19 (unit or target changed)',
    '⚔️ MILITARY | Village 1 | ▶️ Pause and planned visit cleared for 1|stable|20 (switched off in settings)',
  ]);
});

// Of the four updates only the step from dry-run to live clears the schedules, once for each
// building; the later change of resource mode and the return to dry-run add no call.
test('a village that goes live waits for no visit that a dry run has planned', () => {
  update({ military: { enabled: true, mode: 'dry-run', trainingBuildings: [BARRACKS, STABLE] } });
  update({ military: { mode: 'live' } });
  update({ military: { resourceMode: 'military' } });
  update({ military: { mode: 'dry-run' } });
  expect(states.clearBuildingSchedule.mock.calls).toEqual([['1|barracks|19'], ['1|stable|20']]);
  expect(lines[0]).toBe('⚔️ MILITARY | Village 1 | ▶️ Planned visit cleared for 1|barracks|19 (switched to live)');
});

// The due list holds the buildings whose visit is brought forward. A change that counts for the
// whole village concerns both, and a changed barracks entry only the barracks. Switching off the
// stable makes the barracks due although its own entry is the same. The switch to dry-run makes
// none due.
test.each([
  { military: { resourceMode: 'military' }, due: ['1|barracks|19', '1|stable|20'] },
  { military: { resourceShares: { 'barracks:19': 40 } }, due: ['1|barracks|19', '1|stable|20'] },
  { military: { cropThreshold: -250 }, due: ['1|barracks|19', '1|stable|20'] },
  { ...training({ ...BARRACKS, amountPerOrder: 9 }, STABLE), due: ['1|barracks|19'] },
  { ...training(BARRACKS, { ...STABLE, enabled: false }), due: ['1|barracks|19'] },
  { military: { mode: 'dry-run' }, due: [] },
])('with $military no visit waits for what the settings before asked', ({ military, due }) => {
  const resourceShares = { 'stable:20': 70 };
  update({ military: { enabled: true, mode: 'live', trainingBuildings: [BARRACKS, STABLE], resourceShares } });
  // Forgets the calls of the update that set the scene but keeps the mocked return value, which
  // mockReset would drop.
  states.makeVisitDue.mockClear();
  update({ military });
  // Each call has a list of arguments; flattening them gives the keys in call order and would also
  // reveal an extra argument.
  expect(states.makeVisitDue.mock.calls.flat()).toEqual(due);
});

// What counts is which fields the patch names, not whether a value differs: enabled is already
// true in the second case and still concerns training.
test.each([
  { patch: { maxFieldLevel: 12 }, concernsTraining: false },
  { patch: { enabled: true }, concernsTraining: true },
  { patch: { military: { cropThreshold: 5 } }, concernsTraining: true },
])('the workers hear whether $patch concerns training', ({ patch, concernsTraining }) => {
  const onSettingsChanged = vi.fn();
  // Built anew because the settings from beforeEach have a callback that does nothing.
  settings = createVillageSettings({ config, store, getTrainingBuildingStates: () => states, onSettingsChanged });
  update(patch);
  expect(onSettingsChanged.mock.calls).toEqual([[{ villageId: '1', concernsTraining }]]);
});

// Clearing comes after the save, so its failure ends up as a log line and not in the result.
test('a change is saved even when its pauses can not be cleared', () => {
  states.clearVillageBuildingStates.mockReturnValue({ ok: false, error: 'military-state-unreadable', cleared: [] });
  expect(update({ enabled: false }).success).toBe(true);
  expect(lines).toEqual([
    '⚔️ MILITARY | Village 1 | ⚠️ Building pauses could not be checked (military-state-unreadable)',
  ]);
});

// An unknown id is refused before the store is asked. With no world the store throws, and as
// config changes only after a save, the village stays enabled there.
test('without a world, or without the village, nothing is changed', () => {
  expect(settings.updateVillageSettings('9', {})).toEqual({
    success: false,
    error: 'unknown-village',
    message: 'Unknown village id: 9',
  });
  store.world = null;
  expect(update({ enabled: false })).toEqual({
    success: false,
    error: 'persistence-failed',
    message: 'No game world selected; refusing to persist village settings.',
  });
  expect(config.villages[0]?.enabled).toBe(true);
});
