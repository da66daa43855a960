/*
 * Describes a build plan as data: its steps with their single-level transitions, the totals, and
 * the codes that say why something was stopped or cut short. A blocker stops an action, whereas a
 * warning may stand beside work that is still planned. Blockers and warnings are unions told apart
 * by their code, so checking it opens the fields that belong to it. Where members share a code, a
 * field such as group has to be tested as well.
 */
import type { AvailabilityBlocker } from '../../../game/catalog/availabilityBlocker.ts';
import type { BuildAction, BuildActionValidationError, ResourceGroup } from '../../../game/catalog/buildAction.ts';
import { CONSTRUCTION_SLOT_BLOCKER_CODE, type ConstructionSlotBlocker } from '../village/constructionSlots.ts';
import type { ProjectedVillageState, StepRefusal } from '../village/projectedVillageState.ts';
import type { BuildTotals, PricedWork } from './buildTotals.ts';

/**
 * A no-op and an unreachable capacity both leave the plan going on. A blocked step ends it, and
 * the steps after it become not-evaluated.
 */
export const BUILD_PLAN_STEP_STATUS = {
  PLANNED: 'planned',
  NO_OP: 'no-op',
  /** Not even the next level fits the largest storage the village can have. */
  UNREACHABLE_CAPACITY: 'unreachable-capacity',
  BLOCKED: 'blocked',
  NOT_EVALUATED: 'not-evaluated',
} as const;

/**
 * Approved plans carry these strings, so renaming one would cut it off from them. The types below
 * repeat the strings as literals and must change together with them.
 */
export const BUILD_PLAN_CODE = {
  INVALID_ACTION: 'invalid-action',
  PROJECTED_STATE_INVALID: 'projected-state-invalid',
  SLOT_NOT_FOUND: 'slot-not-found',
  BUILDING_IDENTITY_MISMATCH: 'building-identity-mismatch',
  CURRENT_LEVEL_UNKNOWN: 'current-level-unknown',
  TARGET_BELOW_CURRENT: 'target-below-current',
  LEVEL_DATA_MISSING: 'level-data-missing',
  RESOURCE_GROUP_NO_FIELDS: 'resource-group-no-fields',
  RESOURCE_FIELD_EFFECTIVE_MAX_EXCEEDED: 'resource-field-effective-max-exceeded',
  ...CONSTRUCTION_SLOT_BLOCKER_CODE,
  WAREHOUSE_CAPACITY_INSUFFICIENT: 'warehouse-capacity-insufficient',
  GRANARY_CAPACITY_INSUFFICIENT: 'granary-capacity-insufficient',
  WAREHOUSE_CAPACITY_UNKNOWN: 'warehouse-capacity-unknown',
  GRANARY_CAPACITY_UNKNOWN: 'granary-capacity-unknown',
  /** No longer raised, but plans approved long ago still carry it. */
  CAPACITY_UNREACHABLE: 'capacity-unreachable',
  TARGET_TRUNCATED_CAPACITY: 'target-truncated-capacity',
  NOT_EVALUATED: 'not-evaluated',
} as const;

/**
 * The values serve both as building keys and as the keys of a plan's storage analysis.
 */
export const STORAGE_BUILDING_KEY = { WAREHOUSE: 'warehouse', GRANARY: 'granary' } as const;

export type StorageBuildingKey = (typeof STORAGE_BUILDING_KEY)[keyof typeof STORAGE_BUILDING_KEY];

export type BuildPlanStepStatus = (typeof BUILD_PLAN_STEP_STATUS)[keyof typeof BUILD_PLAN_STEP_STATUS];

/** One level of one slot. */
export type LevelTransition = PricedWork & {
  readonly slotId: number;
  readonly buildingKey: string;
  /**
   * Zero for the first level of a new construction.
   */
  readonly fromLevel: number;
  readonly toLevel: number;
};

export type BuildPlanStep = PricedWork & {
  readonly index: number;
  /**
   * A copy held by the step, not the caller's object.
   */
  readonly sourceAction: BuildAction;
  readonly status: BuildPlanStepStatus;
  readonly transitions: readonly LevelTransition[];
  readonly blockers: readonly PlanBlocker[];
  readonly warnings: readonly PlanWarning[];
};

export type BuildPlan = {
  /**
   * Cut targets and steps with nothing to do leave this true; a blocked step or an unusable
   * village makes it false.
   */
  readonly ok: boolean;
  readonly steps: readonly BuildPlanStep[];
  /**
   * Counts the steps before the first blocked one.
   */
  readonly totals: BuildTotals;
  readonly warnings: readonly PlanWarning[];
  readonly blockers: readonly PlanBlocker[];
  /**
   * Null if the starting village was refused. After a blocked step it holds the village as the
   * earlier steps left it.
   */
  readonly finalProjectedState: ProjectedVillageState | null;
  readonly storageAnalysis: Readonly<Record<StorageBuildingKey, StorageSideAnalysis>>;
};

export type StorageSideAnalysis = {
  /** The dearest single level, never a sum. */
  readonly maximumRequiredCapacity: number;
  readonly startingAvailableCapacity: number | null;
  readonly finalAuthoritativeAvailableCapacity: number | null;
  /**
   * False, for example, when a level needs 92245 of a resource and the warehouse holds 80000.
   */
  readonly sufficientForAllPlannedTransitions: boolean;
};

/** A level that needs more storage than the village has at that point. */
export type StorageShortageBlocker = {
  /**
   * Names the storage that falls short, warehouse or granary.
   */
  readonly code: 'warehouse-capacity-insufficient' | 'granary-capacity-insufficient';
  readonly requiredCapacity: number;
  readonly availableCapacity: number;
  /** How large a single such building would have to be. */
  readonly minimumSingleBuildingLevel: number | null;
};

/**
 * The codes invalid-action and current-level-unknown each occur in two members, one of them for a
 * single slot or a list of errors, the other for a group or the action list. Their code alone
 * doesn't tell which fields are there.
 */
export type PlanBlocker =
  | StorageShortageBlocker
  | AvailabilityBlocker
  | ConstructionSlotBlocker
  | { readonly code: 'invalid-action'; readonly errors: readonly BuildActionValidationError[] }
  | { readonly code: 'invalid-action'; readonly field: 'actions' }
  | { readonly code: 'projected-state-invalid' | 'warehouse-capacity-unknown' | 'granary-capacity-unknown' }
  | { readonly code: 'slot-not-found'; readonly slotId: number }
  | {
      readonly code: 'building-identity-mismatch';
      readonly slotId: number;
      readonly expectedBuildingKey: string;
      /**
       * Null when the slot is empty.
       */
      readonly actualBuildingKey: string | null;
    }
  | { readonly code: 'current-level-unknown'; readonly slotId: number; readonly buildingKey: string }
  | { readonly code: 'current-level-unknown' | 'resource-group-no-fields'; readonly group: ResourceGroup }
  | {
      /**
       * Raised for a strictly lower target; an equal one is a no-op.
       */
      readonly code: 'target-below-current';
      readonly slotId: number;
      readonly buildingKey: string;
      readonly currentLevel: number;
      readonly targetLevel: number;
    }
  | ({ readonly code: 'level-data-missing'; readonly slotId: number; readonly buildingKey: string } & (
      | { readonly missingLevel: number }
      | { readonly reason: StepRefusal }
    ))
  | ({
      readonly code: 'resource-field-effective-max-exceeded';
      readonly requestedLevel: number;
      readonly effectiveMaxLevel: number;
    } & ({ readonly slotId: number; readonly buildingKey: string } | { readonly group: ResourceGroup }));

/** Levels that not even the largest storage could pay for are left out of the plan. */
export type TruncationWarning = {
  readonly code: 'target-truncated-capacity';
  readonly buildingKey: string;
  /**
   * A treasury asked for level 20 that can be paid for up to 15 has 20 here and 15 in the next
   * field.
   */
  readonly requestedTargetLevel: number;
  readonly truncatedTargetLevel: number;
  readonly storageBuildingKey: StorageBuildingKey;
  readonly capacityCode: StorageShortageBlocker['code'];
  readonly requiredCapacity: number;
  readonly maximumCapacity: number;
} & ({ readonly slotId: number; readonly currentLevel: number } | { readonly group: ResourceGroup });

/**
 * The bare not-evaluated warning marks the steps that follow a blocked one.
 */
export type PlanWarning = TruncationWarning | { readonly code: 'not-evaluated' };

/**
 * Takes anything with a code, so it can narrow blockers of wider types too. The codes for an
 * unknown capacity don't match, as they carry no amounts.
 */
export function isStorageShortage(blocker: { readonly code: string }): blocker is StorageShortageBlocker {
  return (
    blocker.code === BUILD_PLAN_CODE.WAREHOUSE_CAPACITY_INSUFFICIENT ||
    blocker.code === BUILD_PLAN_CODE.GRANARY_CAPACITY_INSUFFICIENT
  );
}
