/*
 * Runs the visit gate through a table of cases, one changed circumstance at a time. The default is
 * an approved strict head and a snapshot read by 'farm' at NOW, judged 60 seconds later. The
 * limits are 600 seconds for the queue and views, 300 for the stock, and 5 for the settling
 * margin. Each row overrides only what it is about, and the expected times follow from these
 * numbers.
 */
import { expect, test } from 'vitest';
import type { ConcreteBuildAction } from '../../../../game/catalog/concreteBuildAction.ts';
import type { StoredBuildingSnapshot } from '../../store/storedBuildingSnapshot.ts';
import { construct, field, metaOf, NOW, SCOPE, taskOf, upgrade } from '../../tasks/tasks.fixture.ts';
import { eachSnapshotPart } from '../../village/buildingSnapshot.ts';
import { type GameVillage, order, PLENTY, snapshotOf, timeAfter, villageOf } from '../villageRead.fixture.ts';
import type { DurableBuildHeadPreview, HeadPreviewCandidate } from './headPreview.ts';
import { evaluatePassiveVisitGate } from './passiveVisitGate.ts';

/**
 * The overrides are spread over the defaults one level deep, so a row that sets partsSource
 * replaces the sources of all parts.
 */
type Case = {
  why: string;
  actions?: ConcreteBuildAction[];
  village?: Partial<GameVillage>;
  stored?: Partial<StoredBuildingSnapshot>;
  preview?: Partial<DurableBuildHeadPreview>;
  head?: Partial<HeadPreviewCandidate>;
  /**
   * Time between the read and the judgement; a negative value puts the read in the future.
   */
  ageSeconds?: number;
  notBeforeMs?: number;
  answer: object;
};

const MAIN = upgrade(26, 'mainBuilding', 3);
const WOOD = field(1, 'woodcutter', 2);
/**
 * The same slot and level as MAIN, so the head waits for its own construction. The 605 seconds
 * expected in those rows are 600 of countdown and 5 of margin.
 */
const BUSY_MAIN = { orders: [order(26, 3)] };
const refused = (reason: string) => ({ skip: false, ready: false, reason: `passive-${reason}` });
/**
 * Counts from NOW, the time of the read, and not from the judgement a minute later.
 */
const skipped = (reason: string, seconds: number) => ({
  skip: true,
  reason: `passive-${reason}`,
  until: timeAfter(seconds),
});

// At 360 seconds the queue is within its 600 but the stock is past its 300, so no task can be
// proven safe. 600.001 seconds is one millisecond over the limit. A full queue with 900 and 300
// seconds left frees up after the shorter one, at 305 with the margin. An unmet prerequisite has
// no countdown, so its skip lasts until the read reaches the age limit of 600.
test.each<Case>([
  { why: 'a free queue and a safe head', answer: { ready: true, taskId: 'task-0', source: 'farm', ageMs: 60_000 } },
  { why: 'another world', stored: { serverKey: 'ts2.example.com' }, answer: refused('scope-mismatch') },
  {
    why: "the visit's own read",
    stored: { partsSource: eachSnapshotPart(() => 'build') },
    answer: refused('own-read'),
  },
  { why: 'nobody vouches', stored: { partsSource: eachSnapshotPart(() => null) }, answer: refused('queue-unread') },
  { why: 'too old', ageSeconds: 600.001, answer: refused('too-old') },
  { why: 'from the future', ageSeconds: -1, answer: refused('too-old') },
  {
    why: 'read when the owner changed the queue',
    notBeforeMs: Date.parse(NOW),
    answer: refused('before-invalidation'),
  },
  { why: 'an open attempt', preview: { reconciliationPending: true }, answer: refused('reconciliation-pending') },
  { why: 'a stock too old to go by', ageSeconds: 360, answer: refused('no-decision') },
  { why: 'a held slot', head: { slotHeld: true }, answer: refused('no-decision') },
  { why: 'no approval', head: { approvalOk: false }, answer: refused('no-decision') },
  {
    why: 'a full queue',
    village: { orders: [order(3, 2, 900), order(4, 2, 300)] },
    answer: skipped('queue-full', 305),
  },
  {
    why: 'a full queue with a countdown missing',
    village: { orders: [order(3, 2, null), order(4, 2, 300)] },
    answer: refused('no-decision'),
  },
  { why: 'the head waits for itself', village: BUSY_MAIN, answer: skipped('slot-pending', 605) },
  {
    why: 'the next task can take the free lane',
    actions: [MAIN, WOOD],
    village: BUSY_MAIN,
    answer: { ready: true, taskId: 'task-1' },
  },
  {
    why: 'the next task only lacks resources',
    actions: [MAIN, WOOD],
    village: { ...BUSY_MAIN, stock: { ...PLENTY, wood: 0 } },
    answer: refused('no-decision'),
  },
  {
    why: 'no lane is proven for the next task',
    actions: [MAIN, WOOD],
    village: { ...BUSY_MAIN, lanes: null },
    answer: skipped('slot-pending', 605),
  },
  {
    why: 'a prerequisite is being built',
    actions: [construct(19, 'barracks', 1)],
    village: { orders: [order(26, 3, 120)] },
    answer: skipped('prerequisite-under-construction', 125),
  },
  {
    why: 'a prerequisite is missing',
    actions: [construct(19, 'barracks', 1)],
    village: { orders: [order(3, 2)] },
    answer: skipped('prerequisites-unmet', 600),
  },
  {
    why: 'strict order stops at its head',
    actions: [construct(19, 'barracks', 1), WOOD],
    answer: refused('no-decision'),
  },
  {
    why: 'flexible order does not',
    actions: [construct(19, 'barracks', 1), WOOD],
    preview: { orderMode: 'flexible' },
    answer: { ready: true, taskId: 'task-1' },
  },
])('$why', ({ actions = [MAIN], ageSeconds = 60, notBeforeMs, ...subject }) => {
  const village = villageOf(subject.village);
  // The position gives the id, so task-0 is the head and task-1 the one that may take its place.
  const tasks = actions.map((action, index) => taskOf(`task-${index}`, action));
  const [first, ...rest] = tasks.map((task) => ({ task, approvalOk: true, slotHeld: false, queuedTargetLevel: null }));
  // The head's overrides touch the first task only. The same object also opens the candidates
  // below, because the gate expects the head to be the first of them.
  const head = first && { ...first, ...subject.head };

  // The row's own values come last in the snapshot and the preview, so they win over the defaults.
  const answer = evaluatePassiveVisitGate({
    snapshot: {
      ...snapshotOf(village),
      serverKey: 'ts1.example.com',
      partsSource: eachSnapshotPart(() => 'farm'),
      readAt: NOW,
      troopsAtHome: null,
      movements: null,
      stock: village.stock && { ...village.stock, observedAt: NOW },
      ...subject.stored,
    },
    head: head
      ? {
          orderMode: 'strict',
          reconciliationPending: false,
          head,
          candidates: [head, ...rest],
          knownCorrelations: [],
          slotContext: { tasks, taskMeta: Object.fromEntries(tasks.map(({ id }) => [id, metaOf()])) },
          ...subject.preview,
        }
      : null,
    intendedServerHost: SCOPE.serverHost,
    intendedVillageId: SCOPE.villageId,
    villageContext: { village: null, tribe: 'gaul', getNetCrop: () => null },
    nowMs: Date.parse(timeAfter(ageSeconds)),
    maxAgeMs: 600_000,
    resourcesMaxAgeMs: 300_000,
    settlingMarginMs: 5_000,
    notBeforeMs,
  });

  // Fields that a row does not name, such as observedAt, are not compared.
  expect(answer).toMatchObject(subject.answer);
});
