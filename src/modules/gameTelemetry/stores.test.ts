/*
 * Runs both stores and the hooks together against real files in a temporary folder. setUp gives
 * each test a scene with the clock and the selected world, which the test may change as it goes.
 * Calling start again builds new stores over the same folder, which plays a restart and shows what
 * really reached the disk.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createGameTelemetryHooks, type GameTelemetryHooks } from './gameTelemetryHooks.ts';
import { createTroopObservationStore } from './troopObservationStore.ts';
import { createUsageCounterStore } from './usageCounterStore.ts';
import { MAX_COUNT } from './values.ts';

/**
 * Months count from zero, so 4 is May and this is noon on 2026-05-01.
 */
const NOON = Date.UTC(2026, 4, 1, 12);
const DAY = 86_400_000;
const iso = (afterMs: number) => new Date(NOON + afterMs).toISOString();

function setUp() {
  const root = mkdtempSync(join(tmpdir(), 'telemetry-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  // The folder of the world is made up front, so that a test can place a usage file before a store
  // has written one.
  mkdirSync(join(root, 'ts1.travian.com'));
  // The stores read the scene through functions at each call, so a change reaches stores that
  // already exist.
  const scene: { nowMs: number; url: string | null } = { nowMs: NOON, url: 'https://ts1.travian.com' };
  const folder = { rootDir: () => root, getSelectedGameWorldUrl: () => scene.url };
  const start = () => {
    const troops = createTroopObservationStore(folder);
    const usage = createUsageCounterStore({ ...folder, now: () => scene.nowMs });
    return { troops, usage, hooks: createGameTelemetryHooks({ troops, usage }) };
  };
  return { scene, start, usageFile: join(root, 'ts1.travian.com', 'usage.json'), ...start() };
}

test('counts by UTC day, keeps the last day counted before, and goes on after a restart', () => {
  const { scene, start, usage } = setUp();
  const days = () =>
    start()
      .usage.getUsage()
      ?.days.map(({ day, final, totals }) => [day, final, totals.farmCycles]);
  // Each count goes through a new store, so the days must carry over by way of the file.
  const countOn = (day: number) => {
    scene.nowMs = NOON + day * DAY;
    start().usage.count('farmCycles');
  };
  // Day 0 gets one count and is closed by day 1, which gets two. Day 4 closes day 1, and day 0 is
  // forgotten. Day 3 lies before day 4, so its count is added to day 4, which ends with two.
  for (const day of [0, 1, 1, 4, 3]) countOn(day);
  expect(days()).toEqual([
    ['2026-05-02', true, 2],
    ['2026-05-05', false, 2],
  ]);
  // Reading alone is enough to show day 4 as final. Day 1 is gone, as only one closed day is kept.
  scene.nowMs = NOON + 5 * DAY;
  expect(days()).toEqual([['2026-05-05', true, 2]]);

  // The store made first follows the change of world and finds no days there. With no world
  // selected, a count is refused and the usage is null.
  scene.url = 'https://ts2.travian.com';
  expect(usage.getUsage()).toEqual({ days: [] });
  scene.url = null;
  expect([usage.count('farmCycles'), usage.getUsage()]).toEqual([false, null]);
});

// The cases include a text cut short, a list, another version and a state whose closed member is
// absent, where only null would do.
test.each([
  '{"version":1,"curr',
  '',
  '[]',
  '{"version":2,"current":null,"closed":null}',
  '{"version":1,"current":null}',
])('leaves the file %j as it is, says so once, and counts in memory', (content) => {
  const { usage, usageFile } = setUp();
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  writeFileSync(usageFile, content);
  // Both counts are taken although nothing can be stored, and the single log line below covers all
  // the calls.
  expect([usage.count('farmCycles'), usage.count('farmCycles')]).toEqual([true, true]);
  expect(usage.getUsage()?.days[0]?.totals).toEqual({ farmCycles: 2 });
  expect(readFileSync(usageFile, 'utf8')).toBe(content);
  expect(log.mock.calls).toEqual([
    ['📊 TELEMETRY | TELEMETRY_USAGE_UNREADABLE | local file kept untouched; counting in memory only'],
  ]);
});

// The village member is the expected bucket of village 7. A case without it expects no village at
// all.
test.each<{ why: string; report(hooks: GameTelemetryHooks): void; totals: object; village?: object }>([
  {
    why: 'only farm cycles that sent',
    // Of three calls only the first counts, with its 3 lists.
    report({ reportFarmCycleUsage }) {
      for (const action of ['farm_sent', 'farm_dry_run', 'skip']) reportFarmCycleUsage({ action, count: 3 });
    },
    totals: { farmCycles: 1, farmListsStarted: 3 },
  },
  {
    why: 'an order and its units',
    report: (hooks) => hooks.reportMilitaryOrderConfirmed({ villageId: 7, troopId: 't2', amount: 40 }),
    totals: { militaryOrders: 1, militaryUnitsOrdered: { t2: 40 } },
    village: { militaryOrders: 1, militaryUnitsOrdered: { t2: 40 } },
  },
  {
    why: 'dodges by how they ended',
    report(hooks) {
      const job = { targetVillageDid: '7' };
      for (const scheduled of [true, false]) hooks.reportAutoDodgeScheduleUsage({ scheduled, job });
      // The ending is passed as the job key, and the lookup hands it back as the status. Two
      // endings count as executed, and "late" and "failed" as failed.
      for (const end of ['executed', 'executed-late', 'late', 'failed', 'cancelled', 'skipped-no-troops']) {
        hooks.reportAutoDodgeJobUsage((status) => ({ ...job, status }), end);
      }
      // The lookup throws, and the hook must neither pass that on nor count anything.
      hooks.reportAutoDodgeJobUsage(() => expect.unreachable(), 'a lookup that fails');
      // These 5 have no village: the total of failed dodges is 2 + 5 = 7, while the village keeps
      // 2.
      hooks.reportAutoDodgeLateOnRestoreUsage({ lateOnRestoreCount: 5 });
    },
    totals: { autoDodgeScheduled: 1, autoDodgeExecuted: 2, autoDodgeFailed: 7 },
    village: { autoDodgeScheduled: 1, autoDodgeExecuted: 2, autoDodgeFailed: 2 },
  },
  {
    why: 'gold that was charged for an unconfirmed exchange',
    report: (hooks) => hooks.reportNpcExchangeUsage({ redeemed: false, goldCharged: 5 }),
    totals: { npcGoldSpent: 5 },
  },
  {
    why: 'up to the largest count, and for no village what is not one’s',
    report({ reportUsage }) {
      // Farm cycles belong to the account, so village 7 gets no bucket.
      reportUsage('farmCycles', { villageId: '7' });
      // The first amount reaches the cap, the 1 cannot pass it, and the -1 is refused. "x1" is no
      // village id, so just the totals rise.
      for (const amount of [MAX_COUNT, 1, -1]) reportUsage('attacksDetected', { villageId: 'x1', amount });
    },
    totals: { farmCycles: 1, attacksDetected: MAX_COUNT },
  },
])('counts $why', ({ report, totals, village }) => {
  const { hooks, start } = setUp();
  report(hooks);
  const villages = village ? { 7: village } : {};
  expect(start().usage.getUsage()).toEqual({ days: [{ day: '2026-05-01', final: false, totals, villages }] });
});

test("puts a village's troops together from its training pages, until the rally point is read later", () => {
  const { hooks, troops, start } = setUp();
  const entry = () => start().troops.getVillageEntries()['7'];
  const readPage = (building: string, afterMs: number, troopId: string, seconds: number[] | null) => {
    // "u25" becomes "t5", as (25 - 1) % 10 + 1 = 5. Zero seconds stand for a hero row here, which
    // has no unit number and must not appear in the queue.
    const rows = seconds?.map((left) => ({ unitClass: left ? 'u25' : 'uhero', count: 2, seconds: left })) ?? null;
    const observation = { formPresent: true, units: [{ troopId, present: 5 }], queue: { known: rows !== null, rows } };
    hooks.reportTrainingPageObservation({ villageId: 7, building, observedAtMs: NOON + afterMs, observation });
  };
  const readRallyPoint = (did: string, afterMs: number) => {
    const table = { did, unitCellCount: 2, t1: 9, t2: 0, t3: 0, total: 9 };
    hooks.reportRallyPointTroops({ villageId: 7, observedAtMs: NOON + afterMs, troops: table });
  };

  // The barracks keep the queue read at 0, as their later pages bring none, and it ends at 90 s.
  // The stable's ends at 1 + 9 = 10 s and so comes first. The last page is refused, because its
  // building is not among those tracked.
  readPage('barracks', 0, 't1', [90, 0]);
  readPage('stable', 1_000, 't4', [9]);
  readPage('barracks', 2_000, 't1', null);
  readPage('greatBarracks', 3_000, 't2', []);
  const revision = troops.getRevision();
  // The same units at a later time leave the revision alone. The rally point read at that same
  // moment does not win, and the table of village 8 is not taken for village 7.
  readPage('barracks', 4_000, 't1', null);
  readRallyPoint('7', 4_000);
  readRallyPoint('8', 9_000);
  expect(troops.getRevision()).toBe(revision);
  expect(entry()).toEqual({
    troops: { observedAt: iso(4_000), source: 'training-page', units: { t1: 5, t4: 5 } },
    trainingQueue: [
      { building: 'stable', unit: 't5', count: 2, endsAt: iso(10_000) },
      { building: 'barracks', unit: 't5', count: 2, endsAt: iso(90_000) },
    ],
    trainingQueueObservedAt: iso(1_000),
  });

  // One millisecond later is enough for the rally point to win. t2 stays with its 0, while t3 lies
  // beyond the two cells.
  readRallyPoint('7', 4_001);
  expect(entry()?.troops).toEqual({ observedAt: iso(4_001), source: 'rally-point', units: { t1: 9, t2: 0 } });
  expect(troops.getRevision()).toBe(revision + 1);
});
