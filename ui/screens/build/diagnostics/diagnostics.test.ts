import { expect, test } from 'vitest';
import type { StoredBuildingSnapshot } from '../../../../src/modules/economy/store/storedBuildingSnapshot.ts';
import { createBuildCapacityObservation } from '../../../../src/modules/economy/village/buildCapacity.ts';
import { describeGameQueue } from '../../../parts/build/queueRows.ts';
import { SCENES } from '../../../preview/scenes.ts';
import { getBuildSnapshotRefreshMessage, type RefreshFacts } from '../refreshMessage.ts';
import { getBuildOpsVillageOverviewRows } from './overview.ts';
import { getVillageBuildingSnapshotLines } from './snapshotLines.ts';

const NOW = Date.parse('2026-12-26T12:00:00Z');
const HOME = '20418';
const { build, villages } = SCENES.one({ now: NOW }).status;
const ago = (ms: number) => new Date(NOW - ms).toISOString();

function snapshotWith(changes: Partial<StoredBuildingSnapshot>): StoredBuildingSnapshot | null {
  const whole = build.snapshotsByVillageId[HOME];
  return whole ? { ...whole, ...changes } : null;
}

test.each([
  { apartMs: 59_999, source: 'farm', line: 'Snapshot read 1 min ago · FARM, BUILD visit' },
  {
    apartMs: 60_000,
    source: 'farm',
    line: 'Snapshot: oldest part 1 min ago (resource fields, FARM) · queue 10 s ago (BUILD visit)',
  },
  { apartMs: 0, source: null, line: 'Snapshot read 10 s ago' },
] as const)('parts read $apartMs ms apart', ({ apartMs, source, line }) => {
  const oldest = ago(10_000 + apartMs);
  const snapshot = snapshotWith({
    oldestPartObservedAt: oldest,
    partsObservedAt: { resourceFields: oldest, mainBuildingSlots: ago(10_000), travianBuildQueue: ago(10_000) },
    partsSource: { resourceFields: source, mainBuildingSlots: 'build', travianBuildQueue: 'build' },
  });
  expect(getVillageBuildingSnapshotLines(snapshot, NOW)[0]).toBe(line);
});

const partsObservedAt = { resourceFields: ago(0), mainBuildingSlots: null, travianBuildQueue: ago(0) };
const half = snapshotWith({ snapshotAt: ago(0), partsObservedAt, warnings: ['snapshot-part-not-observed'] });
const lost = snapshotWith({ snapshotAt: ago(1), complete: false, warnings: ['dorf2-navigation-failed'] });

test.each<[Partial<RefreshFacts>, string | null]>([
  [{ failure: { reason: 'dodge-reserved', retryAtMs: null } }, 'Page reserved for AutoDodge — try again later'],
  [{ failure: { reason: 'build-queue-busy', retryAtMs: null }, refreshing: true }, null],
  [{ failure: { reason: 'bot-not-ready', retryAtMs: null } }, 'Snapshot refresh failed: bot-not-ready'],
  [{ returned: lost }, 'Snapshot incomplete: could not open dorf2. Try again.'],
  [{ stored: half, returned: half }, 'Snapshot incomplete (village centre). Try again.'],
  [
    { stored: half, returned: lost },
    'Not read yet: village centre. Press “Reload snapshot” to have the bot read everything.',
  ],
  [{ stored: lost }, null],
])('under "Reload snapshot", case %#', (facts, message) => {
  expect(
    getBuildSnapshotRefreshMessage({ refreshing: false, failure: null, stored: null, returned: null, ...facts }),
  ).toBe(message);
});

test("the game's queue is empty only by a whole reading that nothing newer contradicts", () => {
  const read = build.actualQueueByVillageId[HOME];
  if (!read) throw new Error('The village has no queue.');
  const emptyAt = (observedAt: string) =>
    createBuildCapacityObservation({
      villageId: HOME,
      observedAt,
      actualQueue: { ...read, reason: null, entries: [], activeCount: 0 },
    });
  expect(describeGameQueue(emptyAt(ago(0)), read).queueState.state).toBe('confirmed-empty');
  expect(describeGameQueue(emptyAt(ago(3_600_000)), read).queueState).toEqual({ state: 'entries', count: 2 });
  expect(describeGameQueue(null, { ...read, complete: false, entries: [] }).queueState.state).toBe('incomplete');
  expect(describeGameQueue(null, null).queueState.state).toBe('not-observed');
});

test('a village whose tasks cannot be read needs attention, and is not said to have none', () => {
  const botTaskQueue = { ...build.botTaskQueue, errorsByVillageId: { [HOME]: { code: 'broken', message: null } } };
  expect(getBuildOpsVillageOverviewRows({ ...build, botTaskQueue }, villages)).toMatchObject([
    { durableWorkState: 'error', nextTask: null, attentionTexts: ['The stored tasks could not be read'] },
  ]);
});
