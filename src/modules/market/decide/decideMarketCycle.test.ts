/*
 * Runs whole market cycles on a few fixture villages and checks the plans, page reads, skips and
 * waiting needs that come out. The helpers at the top each build a partial input, which decide
 * lays over the fixture's, so a test names just what differs from a starving village 1 with donors
 * around it. Where helpers are spread together, the later one wins for a key that both set. Two
 * groups go past the cycle: one calls computeSendAmounts directly, the other passes decisions on
 * to journalEntriesFor with an earlier journal.
 */
import { describe, expect, test } from 'vitest';
import { marketDefaults } from '../../../config/market.ts';
import type { MarketJournalEntry } from '../journal/journalEntry.ts';
import {
  decisionInput,
  goods,
  HOUR,
  MINUTE,
  NOW,
  PLENTY,
  present,
  STARVING,
  sendPage,
  village,
} from '../market.fixture.ts';
import type { MarketplaceRead, MarketReadFailure } from '../page/marketplaceRead.ts';
import { computeSendAmounts } from './amounts.ts';
import { decideMarketCycle } from './decideMarketCycle.ts';
import { journalEntriesFor } from './decisionEntries.ts';
import type { MarketDecisionInput } from './decisionTypes.ts';
import type { MarketVillageInput } from './villageInput.ts';

type Changes = Partial<MarketDecisionInput>;

const decide = (changes: Changes = {}) => decideMarketCycle(decisionInput(changes));
/**
 * Leaves village 2 as the sole possible donor. The changes come after STARVING, so they can take
 * the hunger away again, as shortOf does with a positive netCrop.
 */
const receiver = (changes: Partial<MarketVillageInput>): Changes => ({
  villages: [village('1', { ...STARVING, ...changes }), village('2')],
});
/**
 * The farther village 3 stands before village 2 in the list, so a result that names 2 can't come
 * from list order.
 */
const nearDonor = (changes: Partial<MarketVillageInput>): Changes => ({
  villages: [village('1', STARVING), village('3'), village('2', changes)],
});
/**
 * Village 3 has its page as well; without it the cycle would stop to ask for that page once
 * village 2 is passed over, and no plan could be checked.
 */
const nearRead = (read: MarketplaceRead): Changes => ({
  pageReads: new Map([
    ['2', read],
    ['3', present()],
  ]),
});
/**
 * A journal of one entry, from village 2 to village 1 unless the entry names another pair.
 */
const journal = (entry: MarketJournalEntry): Changes => ({ journal: [{ donorId: '2', receiverId: '1', ...entry }] });
const switched = (id: string, off: object): Changes => ({
  settings: { ...marketDefaults(), villages: { [id]: { give: true, receive: true, ...off } } },
});
const seenAgo = (ms: number) => ({ stockObservedAt: new Date(NOW - ms).toISOString() });
/**
 * The stock of 13 crop was seen 55 minutes ago and the 1_600 landed 31 minutes ago, so the load is
 * not in the 13 and has to be added. With an arrival 56 minutes ago the 13 already includes it,
 * and the village is hungry.
 */
const delivered = (entry: MarketJournalEntry = {}): Changes => ({
  ...receiver({ stock: goods({ crop: 13 }), ...seenAgo(55 * MINUTE), stockLoadedAtMs: NOW - HOUR }),
  ...journal({ status: 'sent', arrivalAtMs: NOW - 31 * MINUTE, resources: goods({ crop: 1_600 }), ...entry }),
});
/**
 * An active task with neither a shortfall nor a price. As a donor's build it leaves the reserve
 * unknown, so tests add the part they need.
 */
const task = { isBuildOn: true, hasActiveTask: true, headTaskId: 't', blockedShortfall: null, nextTaskCost: null };
/**
 * A netCrop of 1 rules hunger out, so the shortage of wood is the need. Its state has notBeforeMs
 * 0, which means that the delay is over; without it the outcome would be pacing.
 */
const shortOf = (required: number, changes: Partial<MarketVillageInput> = {}): Changes => ({
  ...receiver({ netCrop: 1, build: { ...task, blockedShortfall: { wood: { required } } }, ...changes }),
  needState: new Map([['1', { reason: 'build-shortage', firstSeenAt: 0, notBeforeMs: 0 }]]),
});

// The shortfall stays at the bare 700 while the load is 800, so the margin shows in resources
// alone.
test('the nearer donor fills a starving village up, with a margin, and rests afterwards', () => {
  const { plans, needState } = decide();
  expect(plans).toMatchObject([
    {
      donorId: '2',
      shortfall: goods({ crop: 700 }),
      resources: goods({ crop: 800 }),
      donorNextAllowedAt: NOW + MINUTE,
    },
  ]);
  expect(needState.size).toBe(0);
});

// With 700 crop missing, half is 350. A stock of 3_350 leaves just that above a reserve of 3_000,
// and 3_349 leaves 349. Likewise two merchants with 175 each carry 350, but with 174 only 348. A
// stock of null counts in the donor's favour, and an observation of merchants from 25 hours ago no
// longer counts against it.
test.each([
  { stock: goods({ crop: 3_350 }), first: '2', why: 'can spare half of what is missing' },
  { stock: goods({ crop: 3_349 }), first: '3', why: 'can spare less than that' },
  { stock: null, first: '2', why: 'may have plenty' },
  { carries: 175, first: '2', why: 'has merchants for half of what is missing' },
  { carries: 174, first: '3', why: 'has merchants for less than that' },
  { carries: 174, known: { createdAt: NOW - 25 * HOUR }, first: '2', why: 'had few merchants yesterday' },
  { carries: 174, known: { durationSec: 3_600, distance: 1 }, first: '2', why: 'sends again before the others arrive' },
])('a hungry village asks $first first: the nearer one $why', ({ stock = PLENTY, carries = 1_000, known, first }) => {
  const merchants = { merchantCapacity: carries, donorObserved: { merchantsTotal: 2 } };
  // The entry goes to village 9, so it tells about the donor's merchants without being a delivery
  // to the hungry village.
  const earlier = journal({ receiverId: '9', ...merchants, ...known });
  // With no pages read, the cycle stops at the first donor it wants to open, so the single read
  // shows who is first in the order.
  expect(decide({ ...nearDonor({ stock }), ...earlier, pageReads: new Map() }).reads).toMatchObject([
    { villageId: first },
  ]);
});

// The rule of half the missing amount is for hunger alone: here 3_001 wood is enough for village 2
// to be asked before village 3, although 1_234 is required.
test('a building is supplied by the nearest who can spare anything', () => {
  // The default for the first village only satisfies the type, in which villages is optional;
  // shortOf sets it.
  const { villages: [builder = village('1')] = [], needState } = shortOf(1_234);
  const villages = [builder, village('3'), village('2', { stock: goods({ wood: 3_001 }) })];
  expect(decide({ villages, needState, pageReads: new Map() }).reads).toMatchObject([{ villageId: '2' }]);
});

// By its stock village 2 would come second, since 3_349 crop leaves less than half of the 700 to
// spare. The hour per unit of distance in the journal makes the trip from village 9 too long for
// an attack in 2.5 hours, and that turns the order round.
test('a hungry village asks nobody first whose merchants would meet an attack', () => {
  const villages = [
    village('1', { ...STARVING, incomingAttackEarliestMs: NOW + 2.5 * HOUR }),
    village('9'),
    village('2', { stock: goods({ crop: 3_349 }) }),
  ];
  const { reads } = decide({ villages, pageReads: new Map(), journal: [{ durationSec: 3_600, distance: 1 }] });
  expect(reads).toMatchObject([{ villageId: '2' }]);
});

// The village holds 500 crop and eats 100 an hour, so a load counts only if it is crop and is
// known to come before hour 5. The 90 that come in 3 hours are taken off the 700, which leaves
// 610. The 5_000 in 3 hours cover everything, and the plan gives way to a skip.
test.each([
  { load: { wood: 5_000 }, inHours: 4, missing: 700, why: 'it cannot eat wood' },
  { load: { crop: 5_000 }, inHours: 6, missing: 700, why: 'that comes too late' },
  { load: { crop: 5_000 }, inHours: undefined, missing: 700, why: 'nobody knows when that comes' },
  { load: { crop: 90 }, inHours: 3, missing: 610, why: 'what follows that would come too late' },
  { load: { crop: 5_000 }, inHours: 3, missing: undefined, why: 'that is enough' },
])('with crop for 5 hours and $load due in $inHours, $missing is sent: $why', ({ load, inHours, missing }) => {
  // Without inHours this stays undefined, and the entry below is then built without the key, as
  // for a delivery whose arrival was not noted.
  const arrivalAtMs = inHours && NOW + inHours * HOUR;
  const delivery = { donorId: '9', status: 'sent' as const, resources: goods(load), durationSec: 3 * 3_600 };
  const { plans, skips } = decide(journal({ ...delivery, ...(arrivalAtMs && { arrivalAtMs }) }));
  expect(plans.map(({ shortfall }) => shortfall.crop)).toEqual(missing ? [missing] : []);
  expect(skips.map(({ code }) => code)).toEqual(missing ? [] : ['delivery-in-transit']);
});

// At 5_000 an hour the 1_000 crop is gone after 12 minutes, long before the 9_000 land in 3 hours.
// Still nothing is sent, because a new load would arrive behind them and find no room.
test('no load is sent after one that it can not overtake, into a granary that this will have filled', () => {
  const delivery = { donorId: '9', status: 'sent' as const, resources: goods({ crop: 9_000 }) };
  const travel = { arrivalAtMs: NOW + 3 * HOUR, durationSec: 3 * 3_600, distance: 1 };
  const hungry = receiver({ netCrop: -5_000, stock: goods({ crop: 1_000 }) });
  expect(decide({ ...hungry, ...journal({ ...delivery, ...travel }) }).plans).toEqual([]);
  // The counter-check: with the same travel time but no load on its way there is a plan, so it is
  // the load that holds the second one back, not the distance.
  expect(decide({ ...hungry, journal: [travel] }).plans).toHaveLength(1);
});

// At 100 crop an hour, 1_200 is the usual 12 hours' supply and 600 is 6 hours' worth. An attack
// after exactly 60 minutes already counts as far enough away.
test.each([
  { minutes: 59, missing: 600, why: 'raiders shall not find much' },
  { minutes: 60, missing: 1_200, why: 'that is time enough' },
])('without crop and $minutes minutes before an attack, a village is sent $missing: $why', ({ minutes, missing }) => {
  const { plans } = decide(receiver({ stock: goods({}), incomingAttackEarliestMs: NOW + minutes * MINUTE }));
  expect(plans).toMatchObject([{ shortfall: goods({ crop: missing }) }]);
});

// The room at arrival counts, not the room now. From village 2 it is 100 free plus 180 eaten, so
// 280. From village 9 the trip outlasts the 900 in stock, so the whole granary of 1_000 is free,
// and more hours on the road would not add to that.
test.each([
  { id: '2', crop: 280, why: 'the village has eaten 180 when the merchants come' },
  { id: '9', crop: 1_000, why: 'it has eaten all' },
])('a granary with room for 100 is sent $crop from ($id|0), as $why', ({ id, crop }) => {
  const capacity = { warehouse: 1_000, granary: 1_000 };
  const { plans } = decide({
    villages: [village('1', { netCrop: -200, stock: goods({ crop: 900 }), capacity }), village(id)],
    pageReads: new Map([[id, present()]]),
    journal: [{ durationSec: 3_600, distance: 1 }],
  });
  expect(plans).toMatchObject([{ donorId: id, resources: goods({ crop }) }]);
});

// The donor has a need of its own here, but for a starving receiver only other starving villages
// are barred from giving. Its own need stays in needState and begins its delay, while that of
// village 1 is gone with the plan.
test('a donor that waits for wood to build with has crop for a starving village all the same', () => {
  const wood = { required: 9_500 };
  const build = { ...task, blockedShortfall: { wood }, nextTaskCost: goods({ wood: wood.required }) };
  const { plans, needState } = decide(nearDonor({ build }));
  expect(plans).toMatchObject([{ donorId: '2', receiverId: '1', resources: goods({ crop: 800 }) }]);
  expect([...needState.keys()]).toEqual(['2']);
});

// A queue without a price leaves the reserve unknown. With BUILD off that no longer stops a gift
// to a hungry village, but it still stops one to a building.
test.each([
  { need: 'hunger', changes: receiver({}), donors: ['2'] },
  { need: 'a building', changes: shortOf(1_234), donors: [] },
])('while BUILD is off, a donor whose queue has no known price gives for $need: $donors', ({ changes, donors }) => {
  const build = { ...task, isBuildOn: false };
  const villages = (changes.villages ?? []).map((known) => (known.id === '2' ? { ...known, build } : known));
  expect(decide({ ...changes, villages }).plans.map(({ donorId }) => donorId)).toEqual(donors);
});

// The limits are tested on both sides. With 600 crop there is no need yet, but seen an hour ago it
// is 500 by now: a need, and too old a stock to act on, so the page is read first. A stock may be
// 5 minutes old and not a millisecond more. A delivery blocks a build step until 10 minutes after
// its arrival, and at exactly 10 minutes it is over. An attack in exactly an hour lets a build
// step through, unless the merchants are known to take time on the road.
test.each<[string, Changes, string | null]>([
  ['crop for exactly the alert hours', receiver({ stock: goods({ crop: 600 }) }), null],
  ['as much an hour ago', receiver({ stock: goods({ crop: 600 }), ...seenAgo(HOUR) }), 'read'],
  ['a new need', { needState: new Map() }, 'pacing'],
  ['receiving off', switched('1', { receive: false }), 'receive-disabled'],
  ['storage unknown', receiver({ capacity: { warehouse: 1, granary: null } }), 'receiver-stock-unknown'],
  ['place unknown', receiver({ x: null }), 'receiver-coordinates-unknown'],
  ['a build step', shortOf(1_234), 'plan'],
  ['a step larger than the warehouse', shortOf(10_001), 'build-cost-exceeds-capacity'],
  ['a step whose price is nonsense', shortOf(-1), null],
  ['a build step without attack data', { ...shortOf(1_234), attackDataAvailable: false }, 'attack-data-unavailable'],
  ['hunger without attack data', { attackDataAvailable: false }, 'plan'],
  [
    'a build step and an attack in 59 minutes',
    shortOf(1_234, { incomingAttackEarliestMs: NOW + 59 * MINUTE }),
    'incoming-attack',
  ],
  ['one and an attack in an hour', shortOf(1_234, { incomingAttackEarliestMs: NOW + HOUR }), 'plan'],
  [
    'that attack, and merchants known to take time',
    { ...shortOf(1_234, { incomingAttackEarliestMs: NOW + HOUR }), journal: [{ durationSec: 60, distance: 1 }] },
    'incoming-attack',
  ],
  [
    'any attack in a dry run',
    { ...shortOf(1_234, { incomingAttackEarliestMs: NOW + 9 * HOUR }), liveMode: false },
    'incoming-attack',
  ],
  ['hunger and an attack', receiver({ incomingAttackEarliestMs: NOW }), 'plan'],
  ['the same in a dry run', { ...receiver({ incomingAttackEarliestMs: NOW }), liveMode: false }, 'plan'],
  [
    'a build step and a delivery just landed',
    { ...shortOf(1_234), ...journal({ status: 'sent', arrivalAtMs: NOW - 10 * MINUTE + 1 }) },
    'delivery-in-transit',
  ],
  [
    'one and a delivery without an arrival',
    { ...shortOf(1_234), ...journal({ status: 'unverified' }) },
    'delivery-in-transit',
  ],
  ['a delivery ten minutes ago', journal({ status: 'sent', arrivalAtMs: NOW - 10 * MINUTE }), 'plan'],
  [
    'a stock seen before that',
    { ...journal({ status: 'sent', arrivalAtMs: NOW - 10 * MINUTE }), ...receiver(seenAgo(1)) },
    'read',
  ],
  ['hardly any crop when it was seen, before a delivery', delivered(), null],
  ['as little after one', delivered({ arrivalAtMs: NOW - 56 * MINUTE }), 'read'],
  ['as little before one that nobody saw leave', delivered({ status: 'unverified', donorId: '3' }), 'read'],
  ['a stock five minutes old', receiver(seenAgo(5 * MINUTE)), 'plan'],
  ['an older one', receiver(seenAgo(5 * MINUTE + 1)), 'read'],
  ['its page shows enough', { pageReads: new Map([['1', present()]]) }, null],
  [
    'its page failed',
    { pageReads: new Map([['1', { status: 'failed', reason: 'market-slot-failed' }]]) },
    'receiver-read-failed',
  ],
])('a receiver with %s', (_, changes, outcome) => {
  const { plans, reads, skips } = decide(changes);
  // Reduces a decision to one word: a plan goes before a read, a read before a skip, and null
  // means that no need was found. The last skip is the receiver's own, since the cycle adds the
  // skips of its donors before it.
  expect((plans[0] && 'plan') ?? (reads[0] && 'read') ?? skips.at(-1)?.code ?? null).toBe(outcome);
});

// One row for each way to pass over village 2, and reserve-unknown twice: once without build data
// and once with a task that has no price. In the donor-cooldown row both donors are pausing, but
// the page of village 3 has been read already, so its pause is ignored. Ends at NOW + 1 still
// block, by a single millisecond.
test.each<[string, Changes]>([
  ['give-disabled', switched('2', { give: false })],
  ['is-receiver', nearDonor(STARVING)],
  ['coordinates-unknown', nearDonor({ y: null })],
  ['no-marketplace', { knownAbsentMarketplaces: ['2'] }],
  ['unverified-pair', journal({ status: 'unverified', arrivalAtMs: 1, pairBlockedUntil: NOW + 1 })],
  ['refused-pair-cooldown', journal({ status: 'refused', createdAt: NOW - 29 * MINUTE })],
  [
    'donor-cooldown',
    {
      donorCooldowns: new Map([
        ['2', NOW + 1],
        ['3', NOW + 1],
      ]),
      pageReads: new Map([['3', present()]]),
    },
  ],
  ['donor-gap', journal({ status: 'would-send', receiverId: '9', donorNextAllowedAt: NOW + 1 })],
  ['read-failed', nearRead({ status: 'failed', reason: 'market-slot-failed' })],
  ['merchants-unreadable', nearRead(present(sendPage({}, { usable: null })))],
  ['no-free-merchants', nearRead(present(sendPage({}, { usable: 0 })))],
  ['capacity-unknown', nearDonor({ capacity: null })],
  ['reserve-unknown', nearDonor({ build: null })],
  ['reserve-unknown', nearDonor({ build: task })],
  ['nothing-above-reserve', nearRead(present(sendPage({ stock: goods({ crop: 3_000 }) })))],
])('the farther donor gives where the nearer is passed over: %s', (code, changes) => {
  const { plans, skips } = decide(changes);
  expect([skips[0], plans[0]]).toMatchObject([{ donorId: '2', code }, { donorId: '3' }]);
});

// The price of crop is as high as PLENTY itself, so nothing is left to give. The clay can't fit
// into storage, yet that does not release the crop kept for the same step.
test('a donor keeps its next price of crop, also while its storages are too small for the clay', () => {
  const nextTaskCost = { ...PLENTY, clay: 10_001 };
  expect(decide(nearDonor({ build: { ...task, nextTaskCost } })).plans).toMatchObject([{ donorId: '3' }]);
});

// Village 4 has crop for less than a minute and village 1 for 5 hours, so 4 comes first and takes
// the only donor. The wake time for village 1 comes from the plan made a moment before, as the
// journal does not know of it yet.
test('the hungrier village is served first, a donor gives once, and the other learns when to try again', () => {
  const villages = [village('1', STARVING), village('2'), village('4', { netCrop: -100, stock: goods({ crop: 1 }) })];
  const due = { reason: 'starvation', firstSeenAt: 0, notBeforeMs: 0 } as const;
  const { plans, skips } = decide({
    villages,
    needState: new Map([
      ['1', due],
      ['4', due],
    ]),
  });
  expect(plans.map(({ receiverId }) => receiverId)).toEqual(['4']);
  expect(skips.at(-1)).toMatchObject({
    receiverId: '1',
    code: 'no-donor',
    wakeCode: 'donor-gap',
    wakeAtMs: NOW + MINUTE,
  });
});

// 1_234 with 10 percent is about 1_357 and goes out as 1_400. A need of 2_000 on merchants for
// 1_000 is halved for both resources alike. With 1_100 the second merchant would carry just 100
// and is filled up, but with 500 he goes as he is. In the last row wood has room for 1_000 only,
// so the rest of the filling is clay.
test.each([
  { need: { wood: 1_234 }, marginPercent: 10, carries: 1_400, is: { wood: 1_400 }, merchants: 1 },
  { need: { wood: 1_400, clay: 600 }, carries: 500, is: { wood: 700, clay: 300 }, merchants: 2 },
  { need: { wood: 1_100 }, is: { wood: 2_000 }, merchants: 2 },
  { need: { wood: 1_500 }, is: { wood: 1_500 }, merchants: 2 },
  { need: { wood: 900, clay: 200 }, free: 1_000, is: { wood: 1_000, clay: 1_000 }, merchants: 2 },
])('$need is sent as $is', ({ need, marginPercent = 0, carries = 1_000, free = 5_000, is, merchants }) => {
  const inputs = { need: goods(need), receiverFree: { ...PLENTY, wood: free }, reserve: goods({}), marginPercent };
  const means = { stock: PLENTY, merchantCapacity: carries, usableMerchants: 2 };
  expect(computeSendAmounts(inputs, means)).toMatchObject({ amounts: goods(is), merchants });
});

describe('the journal takes only news', () => {
  // The clock given here is the journal's alone; the decision is made at NOW in every case, so a
  // later nowMs ages the earlier entries without changing the plan.
  const entriesFor = (changes: Changes, earlier: MarketJournalEntry[] = [], nowMs = NOW) =>
    journalEntriesFor(decide(changes), {
      nowMs,
      mode: 'dry-run',
      journal: earlier,
      attacks: { available: true, unavailableReason: null },
    });
  // Village 2 is the only donor and its page has failed, so village 1 ends with a skip that
  // carries the reason of the failure.
  const failing = (reason: MarketReadFailure): Changes => ({
    ...receiver({}),
    ...nearRead({ status: 'failed', reason }),
  });

  // The window is open at its end: after 29 minutes the plan is a repeat, after exactly 30 it is
  // news. A village that eats twice as much gets a load that rounds to another thousand, which is
  // news at once.
  test('a plan again after half an hour, or with other thousands', () => {
    const first = entriesFor({});
    expect(first[0]).not.toHaveProperty('sendInputs');
    expect(entriesFor({}, first, NOW + 29 * MINUTE)).toEqual([]);
    expect(entriesFor({}, first, NOW + 30 * MINUTE)).toHaveLength(1);
    expect(entriesFor(receiver({ netCrop: -200 }), first)).toHaveLength(1);
  });

  // Skips have no time window. The same failure stays silent until its reason changes or until
  // another entry for the village, here a would-send, comes after it.
  test('a skip again when its reasons change, or after anything else', () => {
    const first = entriesFor(failing('market-slot-failed'));
    expect(entriesFor(failing('market-slot-failed'), first)).toEqual([]);
    expect(entriesFor(failing('market-page-unverified'), first)).toHaveLength(1);
    expect(entriesFor(failing('market-slot-failed'), [...first, ...entriesFor({})])).toHaveLength(1);
  });
});
