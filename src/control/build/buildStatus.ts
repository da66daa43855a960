/*
 * Puts together what is known about building in the selected world from the snapshots, the durable
 * queues, the runtime's observations and the gold decisions. createBuildStatus sets up the
 * memories once; the function it returns runs on each poll, gathers snapshots and queues first,
 * then projects each village's read, and after that the presentations that rest on both. The
 * memories take a key before the real arguments and depend on those arguments keeping their
 * identity between polls. In the records by village id, a missing entry means that nothing came
 * for that village.
 */
import { resolveServerKey } from '../../game/serverKey.ts';
import type { BuildingSnapshotStore } from '../../modules/economy/store/buildSnapshotStore.ts';
import type { BotBuildTaskQueueProjection } from '../../modules/economy/store/queueProjection.ts';
import type { StoredBuildingSnapshot } from '../../modules/economy/store/storedBuildingSnapshot.ts';
import type { BotBuildTask } from '../../modules/economy/tasks/botBuildTask.ts';
import { summarizeBotBuildTaskBuckets } from '../../modules/economy/tasks/botBuildTaskBuckets.ts';
import type { BuildScope } from '../../modules/economy/tasks/taskEnvelope.ts';
import type { BuildReadOuts } from '../../modules/economy/visit/readOuts.ts';
import type { BuildRuntime } from '../../modules/economy/worker/buildRuntime.ts';
import type { VillageSettingsView } from '../../modules/villages/villageSettingsView.ts';
import { readOr } from '../../utils/readOr.ts';
import { rememberLast } from '../../utils/rememberLast.ts';
import { projectNextWake } from '../status/nextWake.ts';
import type { BotTaskQueueStatus, BuildStatus, ByVillage, GoldFinishStatus } from './buildStatusTypes.ts';
import { projectQueuePresentation, projectReadVillage, projectSlotReservations } from './villageProjections.ts';

/** A status snapshot fits as its argument. */
export type ReadBuildStatus = (moment: { villages: readonly ListedVillage[]; generatedAt: number }) => BuildStatus;

export type BuildStatusDeps = {
  isBuildEnabled(): boolean;
  getSelectedGameWorldUrl(): string | null;
  snapshotStore: Pick<BuildingSnapshotStore, 'getBuildSnapshotStoreState'>;
  readOuts: Pick<BuildReadOuts, 'getDurableBuildTaskQueueStatus' | 'getDurableBuildQueueOrderModeStatus'>;
  runtime: Pick<
    BuildRuntime,
    'getBuildCapacityDiagnostics' | 'getBuildCapacityObservations' | 'getEarliestPendingBuildCheckTarget'
  >;
  getBuildGoldFinishDecisions(): readonly (BuildScope & GoldFinishStatus)[];
  /** Null while the worker does not run. */
  getBuildNextWake(): { at: number; reason: string } | null;
};

type ListedVillage = Pick<VillageSettingsView, 'id' | 'isCapital' | 'maxFieldLevel' | 'maxFieldLevelMode'>;

type Queue = BotBuildTaskQueueProjection;

const BUILD_DEADLINE_WAKE_REASON = 'deadline';

/**
 * One shared list, since a fresh empty array on each poll would look like a change to the memories
 * below.
 */
const NO_TASKS: readonly BotBuildTask[] = [];

/** The stores answer the very same records until something changes, so a poll works out only what has changed. */
export function createBuildStatus(deps: BuildStatusDeps): ReadBuildStatus {
  const { readOuts, runtime } = deps;
  const countTasks = rememberLast(summarizeBotBuildTaskBuckets);
  const presentQueue = rememberLast(projectQueuePresentation);
  const reserveSlots = rememberLast(projectSlotReservations);
  // Later records win for the same task id; the fresh target keeps the stores' own records
  // unchanged.
  const joinMetas = rememberLast((...metas: Queue['executionMetaByTaskId'][]) => Object.assign({}, ...metas));
  // The settings come as single values: a village changed in place is still the same object, and
  // only its values show the change.
  const readVillage = rememberLast(
    (
      villageId: string,
      snapshot: StoredBuildingSnapshot,
      correlations: Queue['queueCorrelations'],
      isCapital?: boolean,
      maxFieldLevel?: number | null,
      maxFieldLevelMode?: string | null,
    ) => projectReadVillage(villageId, snapshot, correlations, { isCapital, maxFieldLevel, maxFieldLevelMode }),
  );

  return ({ villages, generatedAt }) => {
    const serverHost = deps.getSelectedGameWorldUrl();
    const listed = Object.fromEntries(villages.map((village) => [village.id, village]));
    const { latestByVillageId, lastSnapshotAt, lastUpdatedVillageId } = deps.snapshotStore.getBuildSnapshotStoreState();
    const snapshots = selectSnapshotsOfCurrentWorld(latestByVillageId, serverHost);
    // Without a selected world nothing is asked, and the null makes each leave the village out.
    // The read-outs are handed over as bare functions, so they must work without their object as
    // this.
    const askEach = <Answer>(ask: (scope: BuildScope) => Answer) =>
      each(listed, (_, villageId) => (serverHost ? ask({ serverHost, villageId }) : null));
    const queues = askEach(readOuts.getDurableBuildTaskQueueStatus);
    const orderModes = askEach(readOuts.getDurableBuildQueueOrderModeStatus);
    const botTaskQueue = summarizeQueues(queues);
    // A damaged queue and an absent one both give an empty list here; the counts and errors tell
    // them apart.
    const tasksOf = (id: string) => botTaskQueue.tasksByVillageId[id] ?? NO_TASKS;
    // Runs over the snapshots, not the listed villages: a village that was read but is not listed
    // still gets a projection, with its settings undefined and no correlations.
    const reads = each(snapshots, (snapshot, id) => {
      const { isCapital, maxFieldLevel, maxFieldLevelMode } = listed[id] ?? {};
      // The first id is the key of the memory, the second is the function's own argument.
      return readVillage(id, id, snapshot, queues[id]?.queueCorrelations, isCapital, maxFieldLevel, maxFieldLevelMode);
    });

    return {
      enabled: deps.isBuildEnabled(),
      lastSnapshotAt,
      lastUpdatedVillageId,
      snapshotsByVillageId: snapshots,
      plannerPreviewsByVillageId: each(reads, ({ plannerPreview }) => plannerPreview),
      reconciledStateByVillageId: each(reads, ({ reconciledState }) => reconciledState),
      availabilityByVillageId: each(reads, ({ availability }) => availability),
      actualQueueByVillageId: each(reads, ({ actualQueue }) => actualQueue),
      botTaskQueue,
      orderModeByVillageId: each(orderModes, ({ orderMode }) => orderMode),
      orderModeErrorsByVillageId: each(orderModes, ({ error }) => error),
      capacityDiagnostics: runtime.getBuildCapacityDiagnostics(),
      capacityByVillageId: Object.fromEntries(
        runtime.getBuildCapacityObservations().map(({ villageId, observation }) => [villageId, observation]),
      ),
      goldFinishByVillageId: projectGoldFinishes(readOr(deps.getBuildGoldFinishDecisions, []), serverHost),
      queuePresentationByVillageId: each(listed, (_, id) => presentQueue(id, tasksOf(id), reads[id])),
      durableSlotReservationsByVillageId: each(listed, (_, id) => reserveSlots(id, tasksOf(id))),
      nextWake: projectNextWake(() => readBuildNextWake(generatedAt), generatedAt),
    };
  };

  // With one task in village 1, a damaged file in 2 and no queue in 3, the tasks hold 1, the
  // errors hold 2, and the counts hold 1 and 3, the latter as zero.
  function summarizeQueues(queues: ByVillage<Queue>): BotTaskQueueStatus {
    const all = Object.values(queues);
    return {
      initialized: all.some(({ initialized }) => initialized),
      tasksByVillageId: each(queues, ({ tasksByVillageId }, id) => tasksByVillageId[id]),
      executionMetaByTaskId: joinMetas('all', ...all.map(({ executionMetaByTaskId }) => executionMetaByTaskId)),
      errorsByVillageId: each(queues, ({ error }) => error),
      countsByVillageId: each(queues, ({ error, tasksByVillageId }, id) =>
        error ? null : countTasks(id, tasksByVillageId[id] ?? NO_TASKS),
      ),
    };
  }

  /** The scheduler knows only that a visit is due; which one, the schedules tell. */
  function readBuildNextWake(nowMs: number) {
    const wake = deps.getBuildNextWake();
    // Any other reason makes target false, so the wake goes out without a village even when a
    // visit is pending.
    const target = wake?.reason === BUILD_DEADLINE_WAKE_REASON && runtime.getEarliestPendingBuildCheckTarget(nowMs);
    if (!wake || !target) return wake;
    const { villageId, taskId, visitReason, atMs } = target;
    // The two times may differ: a wake at 5,000 for a visit due at 4,000 keeps 5,000 as at and
    // gives 4,000 as visitAt.
    return { ...wake, villageId, taskId: taskId ?? undefined, visitReason, visitAt: atMs };
  }
}

/** Another world may have a village of the same number. */
function selectSnapshotsOfCurrentWorld(snapshots: ByVillage<StoredBuildingSnapshot>, serverHost: string | null) {
  const key = serverHost && resolveServerKey(serverHost);
  // A snapshot without a server key passes for any world. With no world selected the key is null,
  // and only such snapshots pass.
  return each(snapshots, (snapshot) => (!snapshot.serverKey || snapshot.serverKey === key ? snapshot : null));
}

function projectGoldFinishes(rows: readonly (BuildScope & GoldFinishStatus)[], serverHost: string | null) {
  // Unlike the snapshots, the decisions all pass when no world is selected. Of several rows for
  // one village the last wins.
  return Object.fromEntries(
    rows
      .filter((row) => !serverHost || row.serverHost === serverHost)
      .map(({ villageId, decision, reason, price, details, decidedAt, press }) => {
        const pressed = press && { outcome: press.outcome, reason: press.reason, at: press.at, price: press.price };
        return [villageId, { decision, reason, price, details, decidedAt, press: pressed }];
      }),
  );
}

/** A village of which nothing comes is left out. */
function each<From, To>(
  byVillage: ByVillage<From>,
  project: (value: From, villageId: string) => To | null | undefined,
): ByVillage<To> {
  const projected: Record<string, To> = {};
  for (const [villageId, value] of Object.entries(byVillage)) {
    const answer = project(value, villageId);
    // Only null and undefined drop out; false, zero and an empty text stay. The error records rely
    // on this, as a queue without an error brings null.
    if (answer !== null && answer !== undefined) projected[villageId] = answer;
  }
  return projected;
}
