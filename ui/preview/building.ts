/*
 * Makes a build section for preview villages out of a short list of works. buildSection lays its
 * own values over the readings, and those over the idle section; worksOf picks works by the
 * village's place in the list, and taskQueueOf turns them into tasks and counts. Visit times are
 * reckoned from the now that is passed in, not from the clock.
 */
import type { BotTaskQueueStatus, BuildStatus, ByVillage } from '../../src/control/build/buildStatusTypes.ts';
import type { BotBuildTask, BotBuildTaskStatus } from '../../src/modules/economy/tasks/botBuildTask.ts';
import type { ReasonLike } from '../../src/modules/economy/tasks/reasonLike.ts';
import { buildReadings } from './villageReadings.ts';
import type { PreviewVillage } from './villages.ts';

type Work = { buildingKey: string; targetLevel: number; status: BotBuildTaskStatus; reason?: ReasonLike | null };

const MINUTE = 60_000;
const SERVER_HOST = 'https://ts4.example.travian.com';

/**
 * The order matters: worksOf cuts works off the front, so the running one must stay first to
 * appear in the first village alone.
 */
const WORKS: readonly Work[] = [
  { buildingKey: 'warehouse', targetLevel: 12, status: 'running' },
  { buildingKey: 'granary', targetLevel: 11, status: 'waiting', reason: { code: 'construction-queue-full' } },
  { buildingKey: 'clayPit', targetLevel: 10, status: 'planned' },
  {
    buildingKey: 'marketplace',
    targetLevel: 14,
    status: 'blocked',
    reason: { code: 'resource-insufficient', details: { etaState: 'storage-too-small' } },
  },
];
const CANCELLED: Work = { buildingKey: 'cranny', targetLevel: 4, status: 'held' };

/** Before any village was read or given a task. */
export const IDLE_BUILD: BuildStatus = {
  enabled: false,
  lastSnapshotAt: null,
  lastUpdatedVillageId: null,
  snapshotsByVillageId: {},
  plannerPreviewsByVillageId: {},
  reconciledStateByVillageId: {},
  availabilityByVillageId: {},
  actualQueueByVillageId: {},
  botTaskQueue: { ...taskQueueOf({}), initialized: false },
  orderModeByVillageId: {},
  orderModeErrorsByVillageId: {},
  capacityDiagnostics: [],
  capacityByVillageId: {},
  goldFinishByVillageId: {},
  queuePresentationByVillageId: {},
  durableSlotReservationsByVillageId: {},
  nextWake: null,
};

export function buildSection(villages: readonly PreviewVillage[], now: number): BuildStatus {
  const villageId = villages[0]?.id ?? null;
  return {
    ...IDLE_BUILD,
    ...buildReadings(villages, now),
    enabled: true,
    nextWake: {
      at: now + 3.7 * MINUTE,
      reason: 'deadline',
      villageId,
      buildingType: null,
      visitReason: 'queue-completion',
    },
    botTaskQueue: taskQueueOf(Object.fromEntries(villages.map(({ id }, index) => [id, worksOf(index)]))),
    capacityDiagnostics: villages.map(({ id }, index) => {
      // Visits are spread out: 4 minutes from now for the first village, 15 for the second, 26 for
      // the third.
      const at = new Date(now + (4 + index * 11) * MINUTE).toISOString();
      const scope = { scope: `${SERVER_HOST}::${id}`, serverHost: SERVER_HOST, villageId: id };
      const waits = { decidingTaskId: null, storageWait: null, awaitedCosts: [] };
      return { ...scope, ...waits, nextVisitAt: at, baseVisitAt: at, nextVisitReason: 'queue-completion' };
    }),
  };
}

/**
 * Has to stay a hoisted function, because IDLE_BUILD calls it with an empty record while the
 * module is still loading.
 */
export function taskQueueOf(worksByVillageId: ByVillage<readonly Work[]>): BotTaskQueueStatus {
  const villages = Object.entries(worksByVillageId);
  return {
    initialized: true,
    tasksByVillageId: Object.fromEntries(
      villages.map(([id, works]) => [id, works.map((work, place) => taskOf(id, work, place))]),
    ),
    countsByVillageId: Object.fromEntries(villages.map(([id, works]) => [id, count(works)])),
    executionMetaByTaskId: {},
    errorsByVillageId: {},
  };
}

/** Only the first village is built in right now, and every third has nothing to build. */
function worksOf(village: number): Work[] {
  // Village 1 starts at index 2 and gets the clay pit and marketplace; village 3 starts at index 1
  // and gets the granary too; villages 2 and 5 get none.
  const works = village % 3 === 2 ? [] : WORKS.slice(village === 0 ? 0 : 1 + (village % 3));
  // Added to a copy, so WORKS keeps its length. Village 5 has no other work, since 5 % 3 is 2, and
  // its queue holds the cranny alone.
  return village % 4 === 1 ? [...works, CANCELLED] : works;
}

/**
 * A clay pit is put in slot 5 whatever its place; other buildings get 20 plus their place, which
 * keeps their slots apart within a village. The place also makes the task id, so moving a work
 * changes its id.
 */
function taskOf(villageId: string, { buildingKey, targetLevel, status, reason }: Work, place: number): BotBuildTask {
  const trace = { templateStepId: `step-${place}`, templateStepIndex: place, expandedIndex: null, sourceGroup: null };
  return {
    id: `${villageId}-${place}`,
    villageId,
    source: null,
    action: {
      type: 'upgrade-building-to-level',
      slotId: buildingKey === 'clayPit' ? 5 : 20 + place,
      buildingKey,
      targetLevel,
      ...trace,
    },
    lifecycle: {
      status,
      reason: reason ? { details: {}, source: null, ...reason } : null,
      evidence: null,
      history: [],
    },
  };
}

function count(works: readonly Work[]): BotTaskQueueStatus['countsByVillageId'][string] {
  const of = (...statuses: BotBuildTaskStatus[]) => works.filter(({ status }) => statuses.includes(status)).length;
  const active = {
    queued: of('planned', 'waiting', 'ready'),
    blocked: of('blocked', 'failed'),
    executing: of('running'),
  };
  // Held works stay out of the active count. The second village has one planned, one blocked and
  // one held: activeCount is 2 and heldCount 1.
  const activeCount = active.queued + active.blocked + active.executing;
  return { ...active, activeCount, historyCount: of('completed', 'skipped'), heldCount: of('held'), invalidCount: 0 };
}
