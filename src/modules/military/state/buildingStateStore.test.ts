/*
 * Runs the store against real files in a temporary folder and parses those files separately, so
 * that what is stored is checked apart from what the store answers. The tests follow an entry from
 * counting failed visits and merging units to clearing and forgetting, and end with files and
 * worlds the store can't work with.
 */
import { existsSync, readFileSync } from 'node:fs';
import { beforeEach, expect, test, vi } from 'vitest';
import { activityFeed } from '../../../core/activityFeed.ts';
import { writeJsonFile } from '../../storage/jsonFile.ts';
import { BARRACKS, planned, storeInTemporaryFolder, trainingVillage } from '../military.fixture.ts';
import { UNVISITED } from './buildingState.ts';
import { raisePauseAlert } from './pauseSignals.ts';

const KEY = '123|barracks|19';
const UNITS = { units: [{ unitId: '1', gameUnit: 11, name: 'X' }], unitsObservedAt: 'once' };
const PAUSED = { ...UNVISITED, failedVisits: 2, pausedAt: 'then' };

/**
 * Writes the content past the store, so a test can plant entries and versions that the store
 * itself would not write.
 */
function storeWith(buildings: unknown, version = 1) {
  const { states, file } = storeInTemporaryFolder();
  writeJsonFile(file, { version, buildings });
  return { states, stored: () => JSON.parse(readFileSync(file, 'utf8')).buildings };
}

// `void` keeps the spy from being returned: Vitest would take a returned function for a cleanup
// and call it.
beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}));

test('the second failed visit in a row pauses, and a confirmed one leaves no trace', () => {
  const { states, file } = storeInTemporaryFolder();
  // A confirmed visit to an unknown building changes nothing, so not even an empty file appears.
  states.recordVisitOutcome(KEY, { confirmed: true });
  expect(existsSync(file)).toBe(false);
  const outcomes = ['first', 'second', 'third'].map((reason) =>
    states.recordVisitOutcome(KEY, { confirmed: false, reason }),
  );
  expect(outcomes).toMatchObject([{ paused: false }, { paused: true }, { paused: true, failedVisits: 3 }]);
  // The third failure is counted, but the reason stays that of the visit that caused the pause.
  expect(states.readAllBuildingStates().buildings?.[KEY]?.pauseReason).toBe('second');

  // The alert is raised by hand, since the store does not raise alerts but takes them back.
  raisePauseAlert({ village: trainingVillage('123'), building: BARRACKS, reason: 'second' });
  expect(activityFeed.getActivitySnapshot().alerts).toMatchObject([{ key: `military.paused.${KEY}` }]);
  states.recordVisitOutcome(KEY, { confirmed: true });
  expect([states.readAllBuildingStates().buildings, activityFeed.getActivitySnapshot().alerts]).toEqual([{}, []]);
});

test('units keep what a page did not show again', () => {
  // The 7 is no unit and is gone after the merge.
  const { states, stored } = storeWith({
    [KEY]: { units: [{ unitId: '3', gameUnit: 13, name: 'Z' }, ...UNITS.units, 7] },
  });
  states.recordObservedUnits(KEY, [
    { unitId: '3', gameUnit: null, name: 'Z2' },
    { unitId: '2', gameUnit: 12, name: null },
  ]);
  expect(stored()[KEY].units.map(Object.values)).toEqual([
    ['1', 11, 'X'],
    ['2', 12, null],
    ['3', 13, 'Z2'],
  ]);
});

test('clearing spares units, kept buildings and other villages; forgetting spares only other villages', () => {
  // '1234' begins with '123', so this entry shows that the separator belongs to the comparison.
  // 'soon' is no time: the entry reads as unvisited, yet its raw content has to stay in the file.
  const other = { '1234|barracks|5': { schedule: { needVisitAt: 'soon' }, foreign: true } };
  const { states, stored } = storeWith({
    [KEY]: planned(),
    '123|stable|20': { ...PAUSED, ...UNITS },
    '123|workshop|21': planned(),
    ...other,
  });
  expect(states.clearVillageBuildingStates('123', [KEY]).cleared).toEqual(['123|stable|20', '123|workshop|21']);
  // The stable keeps its place because of its units; the workshop has none and leaves the file.
  expect(stored()).toEqual({ [KEY]: planned(), '123|stable|20': { ...UNVISITED, ...UNITS }, ...other });
  // The first call empties the entry, which then leaves the file. That is why the second finds
  // nothing to clear and forgetting lists the stable alone.
  expect([1, 2].map(() => states.clearBuildingSchedule(KEY).cleared)).toEqual([true, false]);
  expect(states.forgetVillageBuildingStates('123').removed).toEqual(['123|stable|20']);
  expect(stored()).toEqual(other);
  expect(states.readAllBuildingStates().buildings).toEqual({ '1234|barracks|5': UNVISITED });
});

// The first file has an unknown version, the second a list where a record belongs.
test.each([
  [{ [KEY]: PAUSED }, 2],
  [[], 1],
])('the file %j of version %i is left alone until all is cleared', (buildings, version) => {
  const { states, stored } = storeWith(buildings, version);
  const answers = [
    states.getBuildingPause(KEY),
    states.recordBuildingSchedule(KEY, planned().schedule),
    states.clearVillageBuildingStates('123', []),
  ];
  for (const answer of answers) expect(answer).toMatchObject({ ok: false, error: 'military-state-unreadable' });
  expect(stored()).toEqual(buildings);
  // `cleared` is empty because the keys of an unreadable file can't be told.
  expect(states.clearAllBuildingStates()).toEqual({ ok: true, cleared: [], resetUnreadable: true });
  expect(stored()).toEqual({});
});

test('without a world there is no file', () => {
  expect(storeInTemporaryFolder(null).states.clearAllBuildingStates()).toMatchObject({
    error: 'military-state-world-not-selected',
  });
});
