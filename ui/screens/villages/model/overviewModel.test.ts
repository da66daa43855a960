/*
 * Pins down how the villages table is put together from sources that may each be missing, old or
 * incomplete, such as the stored villages, the game's overview, the build queues, the attack scan
 * and the bot's own visits. Tests take a fixture, swap one source and look at the cell or status
 * that depends on it, passing `NOW` or an offset from it as the current time. The recurring rule
 * is that null or 'unknown' means nobody knows, while zero or 'idle' has to be backed by a
 * reading.
 */
import { expect, test } from 'vitest';
import type { BuildStatus } from '../../../../src/control/build/buildStatusTypes.ts';
import type { Datum } from '../../../../src/modules/dataHub/datums.ts';
import type { ShownEntry, ShownValues } from '../../../../src/modules/dataHub/screenSnapshot.ts';
import type { ActualBuildQueueEntry } from '../../../../src/modules/economy/village/actualBuildQueue.ts';
import { describeAttacks } from './attacks.ts';
import { describeConstruction, readConstructionQueue } from './construction.ts';
import { getVillagesOverviewModel } from './overviewModel.ts';
import { getVillageOverviewRowDescriptors } from './overviewRows.ts';
import { collectPageVillages } from './pageVillages.ts';
import { NOW, sourcesOf } from './sources.fixture.ts';
import type { VillagesSources } from './sources.ts';

const MINUTE = 60_000;
/**
 * Two different overview cells: this one gives no information, while `SAID_NONE` is the game's
 * statement that nothing is there. Given a queue read in part and without entries, only the latter
 * leads to 'idle'.
 */
const SEEN_NOTHING = { state: 'unknown', items: [] } as const;
const SAID_NONE = { state: 'none', items: [] } as const;

/**
 * Carries the same village id that the attack test asks for. The cases override just the two
 * counts.
 */
const GROUP = {
  villageId: '7',
  villageName: null,
  villageCoords: null,
  attacks: [],
  earliestArrivalAt: null,
  latestArrivalAt: null,
  attackCount: 0,
  reportedIncomingCount: null,
  detailPending: false,
  newAttackCount: 0,
};

/**
 * Entries may be partial because `buildWith` fills the other fields from a real entry of the
 * fixture.
 */
type Queue = { complete: boolean; entries: readonly Partial<ActualBuildQueueEntry>[] };

/** The build section with a village whose queue was read like this; null for one that nobody has read. */
function buildWith(villageId: string, queue: Queue | null): BuildStatus {
  const { build } = sourcesOf('one');
  // The first queue, reading and entry of the fixture serve as templates, whichever village they
  // belong to. They are filed again under the requested id.
  const [read] = Object.values(build?.actualQueueByVillageId ?? {});
  const [reading] = Object.values(build?.snapshotsByVillageId ?? {});
  const [entry] = read?.entries ?? [];
  if (!build || !read || !reading || !entry) throw new Error('nothing read');
  // Takes away the queue's own time from the fixture, so it cannot compete with `snapshotAt`,
  // which is set to `NOW` below. The expected finish times count from there.
  const partsObservedAt = { ...reading.partsObservedAt, travianBuildQueue: null };
  const entries = queue?.entries.map((one) => ({ ...entry, ...one })) ?? [];
  // With a null queue the village keeps its snapshot but has no entry among the queues. That
  // differs from an empty queue, which is a reading with nothing in it.
  return {
    ...build,
    actualQueueByVillageId: queue ? { [villageId]: { ...read, complete: queue.complete, entries } } : {},
    snapshotsByVillageId: { [villageId]: { ...reading, snapshotAt: new Date(NOW).toISOString(), partsObservedAt } },
  };
}

test('lists the stored villages, then those of the game’s overview, and none that is lost', () => {
  const sources = sourcesOf('calm');
  const [first, second, third] = sources.villages;
  if (!first || !second || !third) throw new Error('no villages');
  const twin = { ...first, name: 'Twin' };
  // The stored order is third, first, twin, second. The twin shares the id of the first and is
  // dropped as a duplicate; the second is out of the sidebar and must not come back through the
  // overview. What follows is named by the overview alone.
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
  // Without the live status the overview still supplies the coordinates. Once both are gone the
  // text is empty, though the village itself is still listed.
  expect(places({ liveStatus: null })).toEqual(['(-34|57)']);
  expect(places({ liveStatus: null, overview: null })).toEqual(['']);
});

// Ages are in minutes. A whole scan that is exactly 20 minutes old still proves that there are no
// attacks, and 20.001 is too old. A reported group counts even when the scan is 60 minutes old and
// incomplete, and then the larger of 1 and 3 is told.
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
  const villages = group ? [{ ...GROUP, ...group }] : [];
  // No overview and no overview cell are passed, so the group and the scan alone decide the
  // number.
  expect(describeAttacks('7', { attackGroups: { scanMeta, villages }, overview: null }, undefined, NOW).incoming).toBe(
    incoming,
  );
});

const work = (queuePosition: number | null, targetLevel: number | null) => {
  // The empty keys override those of the template entry, which leaves `buildingName` as the name
  // to show. The case that puts 'ironMine' back shows that an observed key wins over that name.
  const unknown = { buildingKey: null, observedBuildingKey: null, buildingName: `Work ${queuePosition}` };
  return { ...unknown, queuePosition, targetLevel, remainingSeconds: 90 };
};

// The first queue is given as position 2, then 1, and 'Work 1' must still be shown. A target level
// of 1 reads as '0 → 1', and a target of 0 stays at '0 → 0' instead of going below zero. An empty
// queue that was read whole outweighs the overview's 'Wall'; one read in part gives way to the
// overview, whose items carry no level or finish time.
test.each<{
  queue: Queue | null;
  /**
   * Undefined stands for a village that the overview has no row for.
   */
  seen: Parameters<typeof describeConstruction>[1];
  expected: object;
}>([
  {
    queue: { complete: true, entries: [work(2, 4), work(1, 1)] },
    seen: SAID_NONE,
    expected: { state: 'busy', name: 'Work 1', levelText: '0 → 1', timing: { finishAtMs: NOW + 90_000 } },
  },
  { queue: { complete: true, entries: [work(1, 0)] }, seen: undefined, expected: { levelText: '0 → 0' } },
  {
    queue: { complete: true, entries: [{ ...work(1, 4), observedBuildingKey: 'ironMine' }] },
    seen: undefined,
    expected: { name: 'Iron Mine' },
  },
  { queue: { complete: true, entries: [] }, seen: { state: 'observed', items: ['Wall'] }, expected: { state: 'idle' } },
  {
    queue: { complete: false, entries: [] },
    seen: { state: 'observed', items: ['Wall', 'Barracks'] },
    expected: { state: 'busy', name: 'Wall, Barracks', levelText: '', timing: null, queueObservedAt: null },
  },
  { queue: { complete: false, entries: [] }, seen: SAID_NONE, expected: { state: 'idle' } },
  { queue: null, seen: SEEN_NOTHING, expected: { state: 'unknown' } },
])('construction: $expected', ({ queue, seen, expected }) => {
  expect(describeConstruction(readConstructionQueue(buildWith('7', queue), '7', NOW), seen)).toMatchObject(expected);
});

test('a construction is over when its time is, though nobody has looked since', () => {
  // The works end 90, 200 and 300 seconds after the reading.
  const entries = [work(1, 3), { ...work(2, 4), remainingSeconds: 200 }, { ...work(3, 5), remainingSeconds: 300 }];
  const build = buildWith('7', { complete: true, entries });
  const shownAfter = (seconds: number) => {
    const queue = readConstructionQueue(build, '7', NOW + seconds * 1_000);
    // 'idle' is this test's own word for a missing name. The second number tells how many works
    // are still left in the queue.
    return [describeConstruction(queue, SEEN_NOTHING).name ?? 'idle', queue.works.length];
  };
  // A work is over at the very second it ends: at 89 all three are left, at 90 the first is gone.
  // At 299 only the third remains, and at 300 none does.
  expect([89, 90, 299, 300].map(shownAfter)).toEqual([
    ['Work 1', 3],
    ['Work 2', 2],
    ['Work 3', 1],
    ['idle', 0],
  ]);
});

test('once the works that were read are over, a queue read in part says nothing', () => {
  const build = buildWith('7', { complete: false, entries: [work(1, 3)] });
  const stateAfter = (seconds: number) =>
    describeConstruction(readConstructionQueue(build, '7', NOW + seconds * 1_000), SEEN_NOTHING).state;
  // At 90 seconds the one known work has ended. As the queue was not read whole, further works may
  // exist, so the state is 'unknown' where a complete queue would give 'idle'.
  expect([89, 90].map(stateAfter)).toEqual(['busy', 'unknown']);
});

test('training and merchants are also known from the bot’s own visits', () => {
  const { villages, ...sources } = sourcesOf('one');
  const villageId = villages[0]?.id ?? '';
  // The type parameter ties the value to its datum, so a merchants entry cannot be given a
  // training value by mistake.
  const seen = <D extends Datum>(datum: D, ageMs: number, value: ShownValues[D]): ShownEntry => {
    return { villageId, datum, value, ageMs, observedAt: '', source: { module: '', page: '' } };
  };
  const training = (endMs: number) => ({ rowCount: 1, unitCount: 64, endsAt: new Date(endMs).toISOString() });
  // Both merchant readings cover the same village; the expected '3 / 20' is the younger one. The
  // stable's training ends exactly at `NOW` and therefore must not appear beside the barracks.
  const entries = [
    seen('statsMerchants', 2, { available: 14, total: 20 }),
    seen('merchants', 1, { available: 3, total: 20 }),
    seen('trainingQueue', 1, { barracks: training(NOW + MINUTE), stable: training(NOW) }),
  ];
  // The overview is left out, so training and merchants can come from the visits alone.
  const rowWith = (hub: VillagesSources['hub']) =>
    getVillagesOverviewModel({ ...sources, villages, overview: null, hub }, NOW).rows[0];
  // The time is matched by its shape because the clock text depends on the local time zone.
  expect(rowWith({ ok: true, serverKey: '', takenAt: '', entries })).toMatchObject({
    troopsText: expect.stringMatching(/^Barracks: 64 units until \d\d:\d\d$/),
    merchantsText: '3 / 20',
  });
  expect(rowWith(null)).toMatchObject({ troopsText: null, merchantsText: null });
});

test('the game’s words for movements and training stay as they are', () => {
  const { overview } = sourcesOf('one');
  // This is the object inside `overview`, not a copy, so the assignments below change the snapshot
  // that is handed over afterwards.
  const [village] = overview?.overview?.villages ?? [];
  if (!village) throw new Error('no overview');
  const icon = { classTokens: [], href: null, count: null };
  const unit = { unitClass: null, href: null, buildingGid: null, label: null, alt: null, unitName: null, count: null };
  // The first text loses its outer spaces and its count moves to the end: ' 2 X  Attack ' becomes
  // 'Attack (2)'. The entry without a text is dropped.
  village.attacks = {
    state: 'observed',
    entries: [' 2 X  Attack ', 'Own troops', null].map((alt) => ({ ...icon, alt })),
    text: null,
  };
  // The name and count give 'Phalanx ×4', the second unit falls back to its alt text, and the last
  // has nothing to show and is left out.
  village.troopTrainingActivity = {
    state: 'observed',
    entries: [{ ...unit, unitName: 'Phalanx', count: 4 }, { ...unit, alt: 'Rams' }, unit],
  };
  // One missing number is enough to make the whole merchants text null.
  village.merchants.available = null;
  expect(getVillageOverviewRowDescriptors(overview).get(village.villageId)).toMatchObject({
    attacks: { items: ['Attack (2)', 'Own troops'] },
    troopsText: 'Phalanx ×4, Rams',
    merchantsText: null,
  });
});

test('a village is only idle when no attack can be on its way', () => {
  const sources = sourcesOf('one');
  const villageId = sources.villages[0]?.id ?? '';
  const build = buildWith(villageId, { complete: true, entries: [] });
  // The default is a village whose queue nobody has read. Because the changes are spread last, a
  // case can replace that build.
  const statusOf = (changes: Partial<VillagesSources>) =>
    getVillagesOverviewModel({ ...sources, build: buildWith(villageId, null), ...changes }, NOW).rows[0]?.status;
  expect(statusOf({ build })).toBe('idle');
  expect(statusOf({ build, attackGroups: null }), 'the overview says so').toBe('idle');
  // One minute past the 20 that a reading stays valid for, so its word that there are no movements
  // no longer proves anything now.
  const old = sources.overview && { ...sources.overview, observedAt: new Date(NOW - 21 * MINUTE).toISOString() };
  expect(statusOf({ build, attackGroups: null, overview: old }), 'the overview said so once').toBe('unknown');
  expect(statusOf({ build, attackGroups: null, overview: null })).toBe('unknown');
  expect(statusOf({})).toBe('unknown');
  const sumOf = (changes: Partial<VillagesSources>) =>
    getVillagesOverviewModel({ ...sources, ...changes }, NOW).summary.underAttack;
  // With sources that rule out attacks the sum is 0. Without the scan and the overview it is null,
  // because a zero would claim more than is known.
  expect([sumOf({}), sumOf({ attackGroups: null, overview: null })]).toEqual([0, null]);
  const villages = [{ ...GROUP, villageId, attackCount: 1 }];
  // A known attack is enough for 'attention', even though the scan has no time, is incomplete and
  // the queue was never read.
  expect(statusOf({ attackGroups: { scanMeta: { lastScanAt: null, complete: false }, villages } })).toBe('attention');
});
