/*
 * Describes the extra levels that a requested building needs first, and turns them back into build
 * actions. topUpStorage wraps the steps of liftShortage as storage rows. replayGeneratedSequence
 * plans rows through planSingleAction, each on the village the previous one left. describeRow
 * gives both kinds of row the same fields, from which buildReplayAction chooses between
 * construction and upgrade.
 */
import { BUILD_ACTION_TYPE, type BuildAction, SLOT_PREFERENCE_MODE } from '../../../game/catalog/buildAction.ts';
import type { ProjectedVillageState } from '../village/projectedVillageState.ts';
import { BUILD_PLAN_STEP_STATUS, type StorageShortageBlocker } from './buildPlan.ts';
import { planSingleAction } from './buildPlanner.ts';
import type { PricedWork } from './buildTotals.ts';
import type { RequiredFor } from './planFinding.ts';
import { type PlanningScope, scopeOf } from './planningContext.ts';
import { liftShortage, type StorageDependencyBlocker, type StorageDependencyStep } from './storageDependencies.ts';

/** One level of a building that another building requires. */
type PrerequisiteStep = PricedWork & {
  readonly kind: 'prerequisite-construct' | 'prerequisite-upgrade';
  readonly buildingKey: string;
  readonly slotId: number;
  readonly fromLevel: number;
  readonly toLevel: number;
  readonly resultingLevel: number | null;
  readonly requiredFor: RequiredFor;
};

export type StorageRow = { readonly kind: 'storage' } & StorageDependencyStep;

/** Work that nobody asked for, but that something asked for needs first. */
export type DependencyRow = PrerequisiteStep | StorageRow;

/**
 * Callers tell the outcomes apart by rows: null comes with a blocker and no village, an array with
 * the village after it.
 */
export type StorageTopUp =
  | { readonly rows: readonly StorageRow[]; readonly state: ProjectedVillageState }
  | { readonly rows: null; readonly blocker: StorageDependencyBlocker };

/** The storage levels that lift a shortage, and the village with them built. */
export function topUpStorage(
  shortage: StorageShortageBlocker,
  startingState: ProjectedVillageState,
  scope: PlanningScope,
): StorageTopUp {
  const { sequence, blocker, state } = liftShortage(shortage, startingState, scope);
  // With a blocker the sequence is dropped, so a partly lifted shortage is not handed out as rows.
  return blocker ? { rows: null, blocker } : { rows: sequence.map((step) => ({ kind: 'storage', ...step })), state };
}

/** The village with all rows built in their order; null when one of them cannot be. */
export function replayGeneratedSequence(
  rows: readonly DependencyRow[],
  startingState: ProjectedVillageState,
  options: PlanningScope,
): ProjectedVillageState | null {
  // Callers may pass full planning options, and this strips what belongs to one plan. An observed
  // capacity would otherwise hold for the whole replay and hide what the storage rows add.
  const scope = scopeOf(options);
  let state = startingState;
  for (const row of rows) {
    const planned = planSingleAction(buildReplayAction(row), state, scope);
    // Later rows may build on this one, so a blocked row voids the whole replay instead of being
    // skipped.
    if (planned.step.status === BUILD_PLAN_STEP_STATUS.BLOCKED) return null;
    state = planned.state;
  }
  return state;
}

/** A row in the terms all dependencies share. */
export function describeRow(row: DependencyRow) {
  return row.kind === 'storage'
    ? {
        isConstruction: row.action === 'construct',
        buildingKey: row.storageBuildingKey,
        fromLevel: row.currentLevel,
        toLevel: row.targetLevel,
      }
    : {
        isConstruction: row.kind === 'prerequisite-construct',
        buildingKey: row.buildingKey,
        fromLevel: row.fromLevel,
        toLevel: row.toLevel,
      };
}

function buildReplayAction(row: DependencyRow): BuildAction {
  const { slotId } = row;
  const { isConstruction, buildingKey, toLevel: targetLevel } = describeRow(row);
  if (!isConstruction) return { type: BUILD_ACTION_TYPE.UPGRADE_BUILDING_TO_LEVEL, slotId, buildingKey, targetLevel };
  // The slot is fixed to the one in the row. Automatic placement could pick another, and later
  // upgrade rows for the same building would then point at the wrong slot.
  const slotPreference = { mode: SLOT_PREFERENCE_MODE.FIXED, slotId };
  return { type: BUILD_ACTION_TYPE.CONSTRUCT_BUILDING, buildingKey, targetLevel, slotPreference };
}
