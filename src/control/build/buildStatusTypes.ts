import type { BuildPlannerPreview } from '../../modules/economy/planning/plannerPreview.ts';
import type { BotBuildTaskExecutionMeta } from '../../modules/economy/store/queueProjection.ts';
import type { FailedVisitWarning, StoredBuildingSnapshot } from '../../modules/economy/store/storedBuildingSnapshot.ts';
import type { BotBuildTask } from '../../modules/economy/tasks/botBuildTask.ts';
import type { BotBuildTaskCounts } from '../../modules/economy/tasks/botBuildTaskBuckets.ts';
import type { BuildQueueOrderMode } from '../../modules/economy/tasks/queueOrderMode.ts';
import type { BuildQueuePresentation } from '../../modules/economy/tasks/queuePresentationTypes.ts';
import type { DurableSlotReservationProjection } from '../../modules/economy/tasks/slotReservations.ts';
import type { ActualBuildQueue } from '../../modules/economy/village/actualBuildQueue.ts';
import type { BuildCapacityObservation } from '../../modules/economy/village/buildCapacity.ts';
import type { ObservedBuildingAvailabilityResult } from '../../modules/economy/village/buildingAvailability.ts';
import type { ReconciledBuildState } from '../../modules/economy/village/reconciledBuildState.ts';
import type { VisitScheduleRow } from '../../modules/economy/worker/visitBook.ts';
import type { NextWake } from '../status/nextWake.ts';

/** All that the screens show about building in the selected world. Its records are shared between polls: read only. */
export type BuildStatus = {
  enabled: boolean;
  lastSnapshotAt: string | null;
  lastUpdatedVillageId: string | null;
  /** This and the four below have the villages that anybody has read. */
  snapshotsByVillageId: ByVillage<StoredBuildingSnapshot>;
  plannerPreviewsByVillageId: ByVillage<BuildPlannerPreview>;
  reconciledStateByVillageId: ByVillage<ReconciledBuildState>;
  /** By the building's key. */
  availabilityByVillageId: ByVillage<Readonly<Record<string, ObservedBuildingAvailabilityResult>>>;
  actualQueueByVillageId: ByVillage<ShownActualQueue>;
  botTaskQueue: BotTaskQueueStatus;
  orderModeByVillageId: ByVillage<BuildQueueOrderMode>;
  orderModeErrorsByVillageId: ByVillage<StatusError>;
  /** When and why each village is visited next. */
  capacityDiagnostics: readonly VisitScheduleRow[];
  capacityByVillageId: ByVillage<BuildCapacityObservation>;
  goldFinishByVillageId: ByVillage<GoldFinishStatus>;
  queuePresentationByVillageId: ByVillage<BuildQueuePresentation | FailedPresentation>;
  durableSlotReservationsByVillageId: ByVillage<DurableSlotReservationProjection & { error?: StatusError }>;
  nextWake: NextWake | null;
};

export type BotTaskQueueStatus = {
  /** Whether any village has a stored queue. */
  initialized: boolean;
  tasksByVillageId: ByVillage<readonly BotBuildTask[]>;
  executionMetaByTaskId: Readonly<Record<string, BotBuildTaskExecutionMeta>>;
  errorsByVillageId: ByVillage<StatusError>;
  /** A village whose tasks can't be read has none: unknown is never shown as zero. */
  countsByVillageId: ByVillage<BotBuildTaskCounts>;
};

export type ShownActualQueue = Omit<ActualBuildQueue, 'reason'> & {
  readonly reason: ActualBuildQueue['reason'] | 'last-visit-failed';
  readonly visitFailure?: { warning: FailedVisitWarning; at: string };
};

/** The last decision on finishing a village's constructions with gold. */
export type GoldFinishStatus = {
  decision: 'finish' | 'wait' | 'skip';
  reason: string | null;
  price: number | null;
  details: Readonly<Record<string, unknown>> | null;
  decidedAt: string | null;
  press: { outcome: string; reason: string | null; at: string | null; price: number | null } | null;
};

type FailedPresentation = { groups: readonly []; summary: null; error: StatusError };

export type StatusError = { code: string; message: string | null };

export type ByVillage<Value> = Readonly<Record<string, Value>>;
