/*
 * Checks the facts of a village from the stored reading through to the finished lines. Each test
 * replaces part of one fixture reading, lets getVillageDetailModel and describeVillageFacts run in
 * turn, and compares the lines under their label keys. The expected texts are those the dictionary
 * gives, so a change of wording shows up here too.
 */
import { expect, test } from 'vitest';
import type { StoredBuildingSnapshot } from '../../../../src/modules/economy/store/storedBuildingSnapshot.ts';
import { describeVillageFacts } from './detailFacts.ts';
import { getVillageDetailModel } from './detailModel.ts';
import { NOW, sourcesOf } from './sources.fixture.ts';

/**
 * Months count from 0, so 1 is February. The date is made from local time, which lets the expected
 * 09:30 hold in other time zones.
 */
const READ = { observedAt: new Date(2026, 1, 28, 9, 30).toISOString(), assumed: false };
const READ_AT = 'Read 28 Feb, 09:30';

/**
 * Selects the first fixture village and lays the given fields over its stored reading; whatever is
 * not given stays as in the fixture.
 */
function factsOf(reading: Partial<StoredBuildingSnapshot>): Record<string, unknown> {
  const { build, ...sources } = sourcesOf('one');
  const selectedVillageId = sources.villages[0]?.id ?? '';
  const stored = build?.snapshotsByVillageId[selectedVillageId];
  if (!stored) throw new Error('nothing read');
  const snapshotsByVillageId = { [selectedVillageId]: { ...stored, ...reading } };
  const village = getVillageDetailModel(
    { ...sources, selectedVillageId, build: { ...build, snapshotsByVillageId } },
    NOW,
  );
  if (!village) throw new Error('no village');
  // Keyed by label, so a fact that was left out is simply a missing property.
  return Object.fromEntries(describeVillageFacts(village).map(({ labelKey, lines }) => [labelKey, lines]));
}

test('troops are told apart, and nobody is left out', () => {
  const facts = factsOf({
    troopsAtHome: {
      ...READ,
      state: 'rows',
      troopTotal: 1204,
      units: [
        { unitId: 'u21', name: 'Phalanx', count: 1204, kind: 'troop', tribe: null },
        { unitId: 'uhero', name: null, count: 1, kind: 'hero', tribe: null },
        { unitId: 'u99', name: 'Ghost', count: null, kind: 'unknown', tribe: null },
      ],
    },
  });
  // The total is the troopTotal of the reading, so neither the hero nor the unit without a count
  // changes it.
  expect(facts['villages.detail.troopsAtHome']).toEqual([{ text: 'Phalanx 1 204 · 1 204 in total', hint: READ_AT }]);
  expect(facts['villages.detail.hero']).toEqual([{ text: 'uhero 1' }]);
  // An unclassified unit shows id and name together, and its missing count as N.A.
  expect(facts['villages.detail.troopsUnclassified']).toEqual([{ text: 'u99 Ghost N.A.' }]);
  expect(facts).not.toHaveProperty('villages.detail.animals');
});

test('what the page did not show is never "none"', () => {
  const absent = factsOf({
    troopsAtHome: { ...READ, state: 'absent', units: [], troopTotal: null },
    movements: { ...READ, state: 'absent', rows: [] },
  });
  const none = factsOf({
    troopsAtHome: { ...READ, state: 'none', units: [], troopTotal: 0 },
    movements: { ...READ, state: 'none', rows: [] },
  });
  for (const key of ['villages.detail.troopsAtHome', 'villages.detail.movements']) {
    // No hint is expected here: a time of reading would suggest that the page had shown something.
    expect(absent[key]).toEqual([{ text: 'N.A.' }]);
    expect(none[key]).toEqual([{ text: 'none', hint: READ_AT }]);
  }
});

test('a movement says where it goes, what it is and when it arrives', () => {
  const movement = {
    section: 'incoming',
    type: 'def1',
    kind: 'attack',
    count: 2,
    seconds: 60,
    assumed: false,
  } as const;
  // The second row has no kind and no time, so it must fall back to its raw type and go without a
  // countdown.
  const rows = [movement, { ...movement, section: 'unknown', kind: null, seconds: null, assumed: true }] as const;
  const facts = factsOf({ movements: { ...READ, state: 'rows', rows } });
  // The first countdown ends 60 seconds after the reading, at 09:31, whatever NOW is. The time of
  // reading stands in a line of its own at the end.
  expect(facts['villages.detail.movements']).toEqual([
    { text: 'incoming — attacks: 2', finishAtMs: Date.parse(READ.observedAt) + 60_000, hint: '' },
    { text: 'direction unknown — def1: 2', finishAtMs: null, hint: 'direction assumed' },
    { text: '', hint: READ_AT },
  ]);
});
