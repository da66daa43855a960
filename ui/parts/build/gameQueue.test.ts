/*
 * Checks the state of the game's queue, the text of the queue pill and the text of the next visit
 * against one fixed moment. Times are written as minutes from that moment, so the real clock plays
 * no part. The first two groups use small handmade queues; the last takes a preview scene and
 * changes one part of it at a time.
 */
import { expect, test } from 'vitest';
import { SCENES } from '../../preview/scenes.ts';
import { createConstructionTimingTracker } from '../constructionTiming.ts';
import { type BuildOpsCapacityDescriptor, getBuildOpsCapacityDescriptor } from './capacity.ts';
import { getBuildNextVisitDescriptor } from './nextVisit.ts';
import { getBuildQueuePillDescriptor } from './queuePill.ts';
import type { BuildOpsQueue } from './queueRows.ts';
import { getBuildOpsTravianQueueDescriptor } from './travianQueue.ts';

/**
 * Built from local parts, so that a clock text such as 12:04 does not hang on the time zone of the
 * machine.
 */
const NOW = new Date(2030, 4, 14, 12).getTime();
const ms = (minutes: number) => NOW + minutes * 60_000;
const at = (minutes: number) => new Date(ms(minutes)).toISOString();
const UNREAD: BuildOpsQueue = { queueRows: [], queueState: { state: 'incomplete', count: null } };

/** Read ten minutes ago; its rows end so many minutes from now. */
function queueEnding(...ends: (number | null)[]): BuildOpsQueue {
  // The remaining time counts from the reading ten minutes ago: an end at 20 gives (20 + 10) * 60
  // = 1800 seconds, and an end at -1 gives 540, which ran out a minute ago.
  const queueRows = ends.map((end) => ({
    queuePosition: null,
    queueEntryId: null,
    buildingName: null,
    targetLevel: null,
    slotId: null,
    matched: false,
    finishesAt: null,
    blocksNextAttempt: null,
    observedAt: at(-10),
    remainingSeconds: end === null ? null : (end + 10) * 60,
  }));
  // No arguments mean a queue that was read and found empty, unlike UNREAD, whose count is null.
  return { queueRows, queueState: { state: ends.length > 0 ? 'entries' : 'confirmed-empty', count: ends.length } };
}

// A blocked verdict with a check time ahead sets the finish, 10 here, even though a row ends at 9.
// An ambiguous one takes the nearest end, 5 out of 20 and 5. In the last row the verdict is a
// minute older than the empty queue, so the state stays unknown.
test.each<[string, Partial<BuildOpsCapacityDescriptor>, BuildOpsQueue, object]>([
  [
    'blocked',
    { state: 'blocked', nextUsefulBuildCheckAt: at(10) },
    queueEnding(9, 20),
    { count: 2, finishAtMs: ms(10) },
  ],
  [
    'occupied',
    { state: 'blocked', nextUsefulBuildCheckAt: at(-1) },
    queueEnding(-2, 20),
    { count: 2, finishAtMs: null },
  ],
  ['occupied', { state: 'ambiguous' }, queueEnding(20, 5), { count: 2, finishAtMs: ms(5) }],
  ['unknown', { state: 'ambiguous' }, queueEnding(-5, -1), { count: null }],
  ['free', { state: 'available' }, queueEnding(), { count: 0, observedAtMs: ms(-10) }],
  ['unknown', { state: 'available', observedAt: at(-11) }, queueEnding(), { count: null }],
])("the game's queue is %s after the verdict %j", (state, verdict, queue, expected) => {
  // The verdict is spread last so that a row can replace the common observation time.
  const capacity = { ...getBuildOpsCapacityDescriptor(null), observed: true, observedAt: at(-10), ...verdict };
  const detail = { ...queue, capacity, actualQueueObservedAt: at(-10), actualQueueProjection: UNREAD };
  expect(getBuildOpsTravianQueueDescriptor(detail, NOW)).toMatchObject({ state, ...expected });
});

// The pill shows the latest end, 20 and not 5. A row without a time still counts, and one that has
// run out shows zero.
test.each([
  ['Under construction: 3 · 0:20:00', queueEnding(20, 5, null)],
  ['Under construction: 1 · 0:00:00', queueEnding(-1)],
  ['Under construction: 1', queueEnding(null)],
  ['Travian queue is empty', queueEnding()],
  ['Travian queue: N.A.', UNREAD],
])('the pill reads "%s"', (text, queue) => {
  // A tracker of its own for each case, so nothing carries over to the next.
  const countdown = { nowMs: NOW, tracker: createConstructionTimingTracker() };
  expect(getBuildQueuePillDescriptor({ id: '7', ...queue }, countdown).text).toBe(text);
});

test('the next visit has a time only while exactly one lies ahead', () => {
  const { status } = SCENES.one({ now: NOW });
  const { villages, build } = status;
  const rows = build.capacityDiagnostics;
  const text = (changes: Partial<typeof build>, nowMs = NOW, bot = status.bot) =>
    getBuildNextVisitDescriptor({ bot, villages, build: { ...build, ...changes } }, villages[0]?.id ?? null, nowMs)
      ?.text;
  expect(text({})).toBe('Next visit: 12:04 — construction finishes');
  // Five minutes on, the scene's visit at 12:04 has passed; without any row there is no time
  // either.
  expect([text({}, ms(5)), text({ capacityDiagnostics: [] })]).toEqual(
    Array(2).fill('Next visit: with the next cycle'),
  );
  // Doubled rows make the village's row ambiguous, and a stopped bot has no next visit to tell.
  expect([
    text({ capacityDiagnostics: [...rows, ...rows] }),
    text({}, NOW, { state: 'stopped', lastError: null }),
  ]).toEqual(Array(2).fill('Next visit: N.A.'));
  expect(text({ enabled: false })).toBeUndefined();
});
