import { expect, test } from 'vitest';
import { describeVillageFacts } from './detailFacts.ts';
import { getVillageDetailModel } from './detailModel.ts';
import { NOW, sourcesOf } from './sources.fixture.ts';
import type { BuildingReading } from './sources.ts';

const UNREAD = {
  snapshotAt: null,
  partsObservedAt: { travianBuildQueue: null },
  partsSource: null,
  troopsAtHome: null,
  movements: null,
};

function factsOf(reading: Partial<BuildingReading>): Record<string, unknown> {
  const sources = sourcesOf('one');
  const selectedVillageId = sources.villages[0]?.id ?? '';
  const build = { snapshotsByVillageId: { [selectedVillageId]: { ...UNREAD, ...reading } } };
  const village = getVillageDetailModel({ ...sources, selectedVillageId, build }, NOW);
  if (!village) throw new Error('no village');
  return Object.fromEntries(describeVillageFacts(village).map(({ labelKey, lines }) => [labelKey, lines]));
}

test('troops are told apart, and nobody is left out', () => {
  const facts = factsOf({
    troopsAtHome: {
      state: 'rows',
      troopTotal: 1204,
      units: [
        { unitId: 'u21', name: 'Phalanx', count: 1204, kind: 'troop' },
        { unitId: 'uhero', name: null, count: 1, kind: 'hero' },
        { unitId: 'u99', name: 'Ghost', count: null, kind: 'unknown' },
      ],
    },
  });
  expect(facts['villages.detail.troopsAtHome']).toEqual([{ text: 'Phalanx 1 204 · 1 204 in total' }]);
  expect(facts['villages.detail.hero']).toEqual([{ text: 'uhero 1' }]);
  expect(facts['villages.detail.troopsUnclassified']).toEqual([{ text: 'u99 Ghost N.A.' }]);
  expect(facts).not.toHaveProperty('villages.detail.animals');
});

test('what the page did not show is never "none"', () => {
  const absent = factsOf({
    troopsAtHome: { state: 'absent', units: [], troopTotal: null },
    movements: { state: 'absent', rows: [], observedAt: null },
  });
  const none = factsOf({
    troopsAtHome: { state: 'none', units: [], troopTotal: 0 },
    movements: { state: 'none', rows: [], observedAt: null },
  });
  for (const key of ['villages.detail.troopsAtHome', 'villages.detail.movements']) {
    expect(absent[key]).toEqual([{ text: 'N.A.' }]);
    expect(none[key]).toEqual([{ text: 'none' }]);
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
  const rows = [movement, { ...movement, section: 'unknown', kind: null, seconds: null, assumed: true }] as const;
  const facts = factsOf({ movements: { state: 'rows', rows, observedAt: new Date(NOW).toISOString() } });
  expect(facts['villages.detail.movements']).toEqual([
    { text: 'incoming — attacks: 2', finishAtMs: NOW + 60_000, hint: '' },
    { text: 'direction unknown — def1: 2', finishAtMs: null, hint: 'direction assumed' },
  ]);
});
