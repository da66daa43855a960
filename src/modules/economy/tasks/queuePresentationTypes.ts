import type { ResourceGroup } from '../../../game/catalog/buildAction.ts';
import type { BuildingCosts } from '../../../game/catalog/buildingLevelData.ts';
import type { FieldChoice, FieldLevel } from '../../../game/catalog/resourceGroupFieldPolicy.ts';
import type { BuildPlanSourceKind } from '../planning/buildPlanSource.ts';
import type { BotBuildTaskStatus } from './botBuildTask.ts';

/** A village's queue as its owner sees it: each task level by level. */
export type BuildQueuePresentation = {
  readonly groups: readonly QueueTaskGroup[];
  readonly heldGroups: readonly HeldQueueTaskGroup[];
  readonly summary: QueueSummary;
};

export type QueueTaskGroup = {
  readonly groupKey: string;
  readonly taskId: string;
  /** Null for all fields at once. */
  readonly buildingKey: string | null;
  readonly group: ResourceGroup | null;
  /** Where the work really goes on, which may be where its building stands already. */
  readonly slotId: number | null;
  readonly reservedSlotIds: readonly number[];
  readonly slotResolved: boolean;
  readonly lifecycleStatus: BotBuildTaskStatus;
  readonly sourceKind: BuildPlanSourceKind | null;
  readonly sourceTemplateId: string | null;
  readonly isResourceGroup: boolean;
  readonly fieldCount: number;
  readonly fields: readonly FieldLevel[];
  readonly targetLevel: number;
  readonly currentLevel: number | null;
  readonly lowestLevel: number | null;
  readonly currentUnknown: boolean;
  readonly nextFieldUpgrade: (FieldChoice & { readonly buildingKey?: string }) | null;
  readonly remainingUpgradeCount: number | null;
  readonly steps: readonly QueueStep[];
};

export type HeldQueueTaskGroup = QueueTaskGroup & {
  readonly held: true;
  readonly hold: {
    readonly reasonCode: string | null;
    readonly queueEntryId: string | null;
    readonly finishesAt: string | null;
    readonly observedAt: string | null;
  };
};

/** One level of a task, for all the fields that have yet to pass it. */
export type QueueStep = {
  readonly stepId: string;
  readonly taskId: string;
  readonly slotId: number | null;
  readonly group: ResourceGroup | null;
  readonly buildingKey: string | null;
  readonly fromLevel: number;
  readonly toLevel: number;
  readonly fieldCount: number;
  readonly fieldSlotIds: readonly number[];
  readonly buildingSlotId: number | null;
  readonly buildingEntries: readonly StepBuildingEntry[];
  /** The first step of its task. */
  readonly isActive: boolean;
  readonly displayStatus: QueueStepDisplayStatus;
  readonly internalStatus: BotBuildTaskStatus;
  readonly reasonCode: string | null;
  readonly cost: BuildingCosts | null;
  readonly unitCost: BuildingCosts | null;
  /** What is paid already. */
  readonly dispatchedCost: BuildingCosts | null;
  readonly remainingSeconds: number | null;
  readonly queuePosition: number | null;
  readonly dispatched: boolean;
};

/** Time and position only where the entry is proven to be this slot's. */
export type StepBuildingEntry = {
  readonly slotId: number;
  readonly remainingSeconds: number | null;
  readonly queuePosition: number | null;
};

export type QueueSummary = {
  readonly activeTaskCount: number;
  readonly activeBuildCount: number;
  readonly futureStepsCount: number;
  readonly queuedCount: number;
  readonly blockedCount: number;
  readonly uncertainCount: number;
  readonly activeBuilds: readonly ActiveBuild[];
  readonly resourcesStillRequired: BuildingCosts;
  /** Neither the world's speed nor what shortens a construction is known, so no total is offered. */
  readonly estimatedTotalSeconds: null;
  readonly estimatedTotalAvailable: false;
  readonly heldCount: number;
};

type ActiveBuild = Pick<QueueStep, 'buildingKey' | 'group' | 'slotId' | 'fromLevel' | 'toLevel' | 'remainingSeconds'>;

export type QueueStepDisplayStatus = (typeof QUEUE_STEP_DISPLAY_STATUS)[keyof typeof QUEUE_STEP_DISPLAY_STATUS];

const QUEUE_STEP_DISPLAY_STATUS = {
  BUILDING: 'building',
  PLANNED: 'planned',
  BLOCKED: 'blocked',
  READY: 'ready',
  UNCERTAIN: 'uncertain',
  WAITING: 'waiting',
  COMPLETED: 'completed',
  HELD: 'held',
} as const;
