import { expect, test } from 'vitest';
import { describeAttacks } from './attacks.ts';
import { describeConstruction, readConstructionQueue } from './construction.ts';
import { getVillagesOverviewModel } from './overviewModel.ts';
import { getVillageOverviewRowDescriptors } from './overviewRows.ts';
import { collectPageVillages } from './pageVillages.ts';
import { NOW, sourcesOf } from './sources.fixture.ts';
import type { BuildQueue, BuildReadings } from './sources.ts';

const MINUTE = 60_000;
const SEEN_NOTHING = { state: 'unknown', items: [] } as const;
const SAID_NONE = { state: 'none', items: [] } as const;

test('lists the stored villages, then those of the game’s overview, and none that is lost', () => {
  const sources = sourcesOf('calm');
  const [first, second, third] = sources.villages;
  if (!first || !second || !third) throw new Error('no villages');
  const twin = { ...first, name: 'Twin' };
  const villages = collectPageVillages({
    ...sources,
    villages: [third, first, twin, { ...second, availableInSidebar: false }],
  });
  expect(villages.map(({ name }) => name)).toEqual([
    third.name,
    first.name,
    ...sources.villages.slice(3).map(({ name }) => name),
  ]);
});

test('a place on the map is only what the game showed', () => {
  const sources = sourcesOf('one');
  const places = (changes: object) => collectPageVillages({ ...sources, ...changes }).map((one) => one.coordinatesText);
  expect(places({ liveStatus: null })).toEqual(['(−34|57)']);
  expect(places({ liveStatus: null, overview: null })).toEqual(['']);
});

test.each([
  {
    group: { attackCount: 1, reportedIncomingCount: 3 },
    age: 60,
    complete: false,
    incoming: 3,
    why: 'the larger count',
  },
  {
    group: { attackCount: 2, reportedIncomingCount: null },
    age: 0,
    complete: true,
    incoming: 2,
    why: 'the only count',
  },
  { group: null, age: 20, complete: true, incoming: 0, why: 'a fresh scan saw none' },
  { group: null, age: 20.001, complete: true, incoming: null, why: 'the scan is old' },
  { group: null, age: 1, complete: false, incoming: null, why: 'the scan is not whole' },
])('$incoming attacks are on their way: $why', ({ group, age, complete, incoming }) => {
  const scanMeta = { lastScanAt: NOW - age * MINUTE, complete };
  const villages = group ? [{ villageId: '7', ...group }] : [];
  expect(describeAttacks('7', { scanMeta, villages }, undefined, NOW).incoming).toBe(incoming);
});

const work = (queuePosition: number | null, targetLevel: number | null) => {
  return { queuePosition, targetLevel, buildingName: `Work ${queuePosition}`, remainingSeconds: 90 };
};

test.each<{ queue: BuildQueue | null; seen: Parameters<typeof describeConstruction>[1]; expected: object }>([
  {
    queue: { complete: true, entries: [work(2, 4), work(1, 1)] },
    seen: SAID_NONE,
    expected: { state: 'busy', name: 'Work 1', levelText: '0 → 1', timing: { finishAtMs: NOW + 90_000 } },
  },
  { queue: { complete: true, entries: [work(1, 0)] }, seen: undefined, expected: { levelText: '0 → 0' } },
  { queue: { complete: true, entries: [] }, seen: { state: 'observed', items: ['Wall'] }, expected: { state: 'idle' } },
  {
    queue: { complete: false, entries: [] },
    seen: { state: 'observed', items: ['Wall', 'Barracks'] },
    expected: { state: 'busy', name: 'Wall, Barracks', levelText: '', timing: null, queueObservedAt: null },
  },
  { queue: { complete: false, entries: [] }, seen: SAID_NONE, expected: { state: 'idle' } },
  { queue: null, seen: SEEN_NOTHING, expected: { state: 'unknown' } },
])('construction: $expected', ({ queue, seen, expected }) => {
  const snapshotAt = new Date(NOW).toISOString();
  const reading = { snapshotAt, partsObservedAt: { travianBuildQueue: null }, partsSource: null };
  const build: BuildReadings = {
    actualQueueByVillageId: queue ? { 7: queue } : {},
    snapshotsByVillageId: { 7: { ...reading, troopsAtHome: null, movements: null } },
  };
  expect(describeConstruction(readConstructionQueue(build, '7'), seen)).toMatchObject(expected);
});

test('the game’s words for movements and training stay as they are', () => {
  const { overview } = sourcesOf('one');
  const [village] = overview?.overview?.villages ?? [];
  if (!village) throw new Error('no overview');
  const icon = { classTokens: [], href: null, count: null };
  const unit = { unitClass: null, href: null, buildingGid: null, label: null, alt: null, unitName: null, count: null };
  village.attacks = {
    state: 'observed',
    entries: [' 2 X  Attack ', 'Own troops', null].map((alt) => ({ ...icon, alt })),
    text: null,
  };
  village.troopTrainingActivity = {
    state: 'observed',
    entries: [{ ...unit, unitName: 'Phalanx', count: 4 }, { ...unit, alt: 'Rams' }, unit],
  };
  village.merchants.available = null;
  expect(getVillageOverviewRowDescriptors(overview).get(village.villageId)).toMatchObject({
    attacks: { items: ['Attack (2)', 'Own troops'] },
    troopsText: 'Phalanx ×4, Rams',
    merchantsText: null,
  });
});

test('a village is only idle when no attack can be on its way', () => {
  const sources = { ...sourcesOf('one'), build: { actualQueueByVillageId: {} } };
  const [village] = sources.villages;
  if (!village) throw new Error('no village');
  const build = { actualQueueByVillageId: { [village.id]: { complete: true, entries: [] } } };
  const statusOf = (changes: object) => getVillagesOverviewModel({ ...sources, ...changes }, NOW).rows[0]?.status;
  expect(statusOf({ build })).toBe('idle');
  expect(statusOf({ build, attackGroups: null }), 'the overview says so').toBe('idle');
  expect(statusOf({ build, attackGroups: null, overview: null })).toBe('unknown');
  expect(statusOf({})).toBe('unknown');
  const villages = [{ villageId: village.id, attackCount: 1, reportedIncomingCount: null }];
  expect(statusOf({ attackGroups: { scanMeta: { lastScanAt: null, complete: false }, villages } })).toBe('attention');
});
