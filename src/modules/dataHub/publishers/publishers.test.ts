/*
 * Runs the publishers against a real hub and compares what the data screen would show with the
 * expected entries. Each row of the table holds one publish call and its result; one test runs
 * every row in a fresh hub, another runs them all under a selected world that does not fit. The
 * last test covers how training reads of several buildings merge. Values pass through the screen
 * snapshot, so long lists are expected as counts.
 */
import { expect, test } from 'vitest';
import { createDataHub } from '../dataHub.ts';
import { takeScreenSnapshot } from '../screenSnapshot.ts';
import { createDataHubPublishers, type DataHubPublishers } from './publishers.ts';
import type { TrainingPageRead } from './reads.ts';

const HOST = 'ts1.travian.com';
/**
 * Date.UTC counts months from 0, so 4 is May; UTC keeps the ISO texts the same in every time zone.
 */
const AT_MS = Date.UTC(2026, 4, 1, 12);
const after = (seconds: number) => new Date(AT_MS + seconds * 1000).toISOString();
const AT = after(0);
const ON_PAGE = { pageUrl: `https://${HOST}/build.php`, villageId: '7', observedAtMs: AT_MS };
const STOCK = { wood: 1, clay: 2, iron: 3, crop: 0 };
const CAPACITY = { warehouse: 800, granary: 900 };
const CAPACITIES = { warehouseCapacity: 800, granaryCapacity: 900 };

/**
 * A null url means that no world is selected. The keys of values() join village id and datum with
 * a colon, and account datums have nothing before it, as in ':gold'.
 */
function setUp(url: string | null = `https://${HOST}`) {
  const access = { hub: createDataHub(), getSelectedGameWorldUrl: () => url };
  const shown = () => takeScreenSnapshot(access).entries;
  const values = () => Object.fromEntries(shown().map((one) => [`${one.villageId ?? ''}:${one.datum}`, one.value]));
  return { hub: access.hub, publishers: createDataHubPublishers(access), shown, values };
}

/**
 * Each row and the queue itself end 60 seconds after the read, so a read at 30 seconds ends at 90.
 * A null count is a row whose number is unknown.
 */
function training(building: string, seconds: number, counts: (number | null)[]): TrainingPageRead {
  const rows = counts.map((count) => ({ unitClass: 'u21', count, seconds: 60 }));
  const observation = { formPresent: true, queue: { known: true, endSeconds: 60, rows } };
  return { ...ON_PAGE, building, observedAtMs: AT_MS + seconds * 1000, observation };
}

/**
 * The array index serves as village id, so villages 0, 1 and 2 report 0, null and 3. Village 7
 * stands only in the snapshots, which tells the two passes apart in the results.
 */
const scan = (complete: boolean) => ({
  pageUrl: ON_PAGE.pageUrl,
  scannedAtMs: AT_MS,
  complete,
  reportedVillages: [0, null, 3].map((incomingAttacksAmount, villageId) => ({ villageId, incomingAttacksAmount })),
  accountAttackCounts: { 0: 0 },
  villageSnapshots: [{ villageId: '7', capturedAt: AT_MS, resources: { ...STOCK, lumber: 1, ...CAPACITIES } }],
});

const READS: { why: string; publish(publishers: DataHubPublishers): void; recorded: object }[] = [
  {
    why: 'a passive read stands without its half-read stock',
    // One null amount drops the whole stock, while the negative crop is valid for production and
    // comes back as netCrop -35.
    publish: ({ publishPassiveVillage }) =>
      publishPassiveVillage({
        serverKey: HOST,
        villageId: '7',
        view: 'resource',
        production: { ...STOCK, crop: -35 },
        fresh: {
          documentAt: AT,
          stock: { ...STOCK, iron: null },
          resourceFields: [{}, {}],
          travianBuildQueue: { complete: true, entries: [{}] },
          constructionQueueLimit: { limit: 2 },
          ...CAPACITIES,
        },
      }),
    recorded: {
      '7:capacity': CAPACITY,
      '7:fields': { count: 2 },
      '7:buildQueue': { entryCount: 1, constructionQueueLimit: 2 },
      '7:production': { ...STOCK, crop: -35 },
      '7:netCrop': -35,
    },
  },
  {
    why: 'no gold is gold too, and an unknown Plus is none',
    // Null means unread, so a gold of 0 must be recorded while the other three leave no entry.
    publish: ({ publishLiveStatusObservation }) =>
      publishLiveStatusObservation({
        pageHost: HOST,
        observedAt: AT,
        account: { gold: 0, silver: null, tribe: null, plusActive: null },
        village: null,
      }),
    recorded: { ':gold': 0 },
  },
  {
    why: 'farm lists',
    publish: ({ publishFarmListTargets }) => {
      const list = { readAt: AT, rows: [{ slotId: '1', targetName: null, x: 1, y: 2 }] };
      publishFarmListTargets({ host: HOST, readAt: AT, lists: { 1: list, 2: list } });
    },
    recorded: { ':farmListTargets': { listCount: 2, targetCount: 2 } },
  },
  {
    why: "only the build module's own parts, and no incomplete queue",
    // The fields are left out because 'farm' read them, the queue because it is incomplete. The
    // empty slot is not counted, which leaves 1 of 2.
    publish: ({ publishBuildSnapshot }) =>
      publishBuildSnapshot({
        villageId: 7,
        record: {
          serverKey: HOST,
          resourceFields: [{}],
          mainBuildingSlots: [{}, { empty: true }],
          travianBuildQueue: { complete: false, entries: [] },
          ...CAPACITIES,
          partsObservedAt: { resourceFields: AT, mainBuildingSlots: AT, travianBuildQueue: AT },
          partsSource: { resourceFields: 'farm', mainBuildingSlots: 'build-refresh', travianBuildQueue: 'build' },
        },
      }),
    recorded: { '7:slots': { count: 1 }, '7:capacity': CAPACITY },
  },
  {
    why: 'production only where page and visit are of one world',
    // The second call uses village 8, so a production recorded by mistake would show up under a
    // key of its own.
    publish({ publishBuildProduction }) {
      publishBuildProduction({ ...ON_PAGE, serverHost: HOST, observedAt: AT, production: STOCK });
      publishBuildProduction({ ...ON_PAGE, villageId: 8, serverHost: 'other.com', observedAt: AT, production: STOCK });
    },
    recorded: { '7:production': STOCK, '7:netCrop': 0 },
  },
  {
    why: 'no capacity from warehouses that differ',
    // The stock of 1, 2, 3 and 0 is whole. As maxStorage, the same 1, 2 and 3 contradict each
    // other, so the valid 5 for crop is not used either.
    publish: ({ publishTrainingPage }) => {
      const rows = { r1: 1, r2: 2, r3: 3, r4: 0 };
      const observation = { formPresent: true, stock: rows, maxStorage: { ...rows, r4: 5 } };
      publishTrainingPage({ ...ON_PAGE, building: 'stable', observation });
    },
    recorded: { '7:stock': STOCK },
  },
  {
    why: 'no more merchants than there are',
    // 6 of 5 merchants is impossible, so village 7 keeps just its empty offer list. Village 8
    // tests the lower edge, where 0 of 5 is valid, and has no offers to record.
    publish({ publishMarketplace }) {
      publishMarketplace({ ...ON_PAGE, page: 'offer', merchants: { available: 6, total: 5 }, offers: [] });
      publishMarketplace({ ...ON_PAGE, villageId: 8, page: 'sendResources', merchants: { available: 0, total: 5 } });
    },
    recorded: { '7:openOffers': { count: 0 }, '8:merchants': { available: 0, total: 5 } },
  },
  {
    why: 'the statistics count arriving attacks alone, and say nothing of an unknown cell',
    // The att1 icons add up to 2 + 1 = 3, and the 9 of att2 stays out. The unknown training cell
    // gives no datum, and village 8 shows that an incomplete overview records nothing.
    publish({ publishStatisticsOverview }) {
      const icon = (token: string, count: number) => ({ classTokens: [token], count, alt: null, href: null });
      const overview = { complete: true, observedAt: AT };
      const row = {
        villageId: '7',
        constructionActivity: { state: 'none' as const, entries: [] },
        troopTrainingActivity: { state: 'unknown' as const, entries: [] },
        merchants: { state: 'observed' as const, available: 2, capacity: 5, text: null, href: null },
        attacks: {
          state: 'observed' as const,
          text: null,
          entries: [icon('att1', 2), icon('att2', 9), icon('att1', 1)],
        },
      };
      publishStatisticsOverview({ serverHost: HOST, overview: { ...overview, villages: [row] } });
      const villages = [{ ...row, villageId: '8' }];
      publishStatisticsOverview({ serverHost: HOST, overview: { ...overview, complete: false, villages } });
    },
    recorded: {
      '7:statsConstruction': { count: 0, buildings: [] },
      '7:statsMerchants': { available: 2, total: 5 },
      '7:statsAttacks': { total: 3, byClass: { att1: 3 } },
    },
  },
  {
    why: 'a complete scan flags villages',
    // Village 2, with its amount of 3, gets no flag. Village 1 is missing from
    // accountAttackCounts, so its count is null.
    publish: ({ publishAttackScan }) => publishAttackScan({ ...scan(true), villageSnapshots: null }),
    recorded: {
      '0:attackFlags': { attackPresent: false, count: 0 },
      '1:attackFlags': { attackPresent: true, count: null },
    },
  },
  {
    why: 'an incomplete scan only tells of stores',
    publish: ({ publishAttackScan }) => publishAttackScan(scan(false)),
    recorded: { '7:stock': STOCK, '7:capacity': CAPACITY },
  },
];

test.each(READS)('$why', ({ publish, recorded }) => {
  const { publishers, values } = setUp();
  publish(publishers);
  expect(values()).toEqual(recorded);
});

test.each([null, 'https://ts2.travian.com'])('nothing is recorded while the selected world is %s', (url) => {
  const { hub, publishers } = setUp(url);
  for (const { publish } of READS) publish(publishers);
  // The hub's own counter is asked, because a snapshot without a selected world is empty whatever
  // the hub holds.
  expect(hub.getStats().recorded).toBe(0);
});

test("a village's training buildings join in one datum, each with its newest read", () => {
  const { publishers, shown } = setUp();
  const reads = [
    training('barracks', 0, [1]),
    training('stable', 30, [4, null]),
    training('barracks', 20, [2, 3]),
    training('barracks', 10, []),
  ];
  for (const read of reads) publishers.publishTrainingPage(read);
  // The barracks read at 20 seconds replaces the one at 0, and the one at 10 comes too late to
  // count. 2 + 3 gives 5 units, while the null makes the stable's sum unknown. The datum itself
  // carries 30 seconds, the time of its newest building.
  expect(shown()).toMatchObject([
    {
      observedAt: after(30),
      value: {
        barracks: { rowCount: 2, unitCount: 5, endsAt: after(80) },
        stable: { rowCount: 2, unitCount: null, endsAt: after(90) },
      },
    },
  ]);
});
