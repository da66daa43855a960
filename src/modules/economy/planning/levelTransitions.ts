/*
 * Turns a building's climb into single-level transitions and works out how far a village can carry
 * them. expandLevelTransitions prices the levels, truncateUnreachableTransitions can cut off the
 * tail, and applyTransitions plays transitions through with a storage check before each. The last
 * two go level by level on a draft, because a level raised earlier can change the storage that
 * later ones are measured against.
 */
import type { CatalogLookup } from '../../../game/catalog/catalogLookup.ts';
import {
  draftVillage,
  type ProjectedVillageState,
  raiseInDraft,
  type StepRefusal,
  type VillageDraft,
} from '../village/projectedVillageState.ts';
import { BUILD_PLAN_CODE, type LevelTransition, type PlanBlocker, type TruncationWarning } from './buildPlan.ts';
import type { PlanningContext } from './planningContext.ts';
import {
  checkStorageForTransitionCost,
  findUnreachableStorageSide,
  type UnreachableStorageSide,
} from './storagePreflight.ts';

/** One building going up on its slot. */
export type LevelRun = {
  readonly slotId: number;
  readonly buildingKey: string;
  readonly fromLevel: number;
  readonly toLevel: number;
};

/**
 * Narrows the truncation warnings to those that name a slot, which a run can always fill in.
 */
export type RunTruncation = Extract<TruncationWarning, { slotId: number }>;

/** Each level has its own price in the catalog; a level without one is a blocker. */
export function expandLevelTransitions(
  { slotId, buildingKey, fromLevel, toLevel }: LevelRun,
  findEntry: CatalogLookup,
): LevelTransition[] | PlanBlocker {
  // A missing entry or one without levels becomes an empty list, so the first wanted level is then
  // reported as missing.
  const rows = findEntry(buildingKey)?.levels ?? [];
  const transitions: LevelTransition[] = [];
  // The starting level already stands, so a run from 3 to 5 needs the rows for 4 and 5. If toLevel
  // is not above fromLevel, the result is an empty list and no blocker.
  for (let level = fromLevel + 1; level <= toLevel; level += 1) {
    const row = rows.find((candidate) => candidate.level === level);
    // One gap rejects the whole run: the levels priced before it are not returned.
    if (!row) return { code: BUILD_PLAN_CODE.LEVEL_DATA_MISSING, slotId, buildingKey, missingLevel: level };
    transitions.push({
      slotId,
      buildingKey,
      fromLevel: level - 1,
      toLevel: level,
      cost: { wood: row.wood, clay: row.clay, iron: row.iron, crop: row.crop },
      buildTimeSeconds: row.buildTimeSeconds1x,
    });
  }
  return transitions;
}

/** Without the levels that even the village's storages at their top levels could not pay for. */
export function truncateUnreachableTransitions(
  { slotId, buildingKey, fromLevel, toLevel }: LevelRun,
  transitions: readonly LevelTransition[],
  state: ProjectedVillageState,
  { truncateUnreachableCapacity, findEntry }: PlanningContext,
): { transitions: readonly LevelTransition[]; warning: RunTruncation | null } {
  const unreachable = truncateUnreachableCapacity
    ? findFirstUnreachableTransition(transitions, state, findEntry)
    : null;
  if (!unreachable) return { transitions, warning: null };
  // The index equals the number of levels that stay. From level 3 with the first unreachable
  // transition at index 2, levels 4 and 5 stay and the truncated target is 3 + 2 = 5. Index 0
  // leaves no transitions and a target equal to the current level.
  const { index, side } = unreachable;
  return {
    transitions: transitions.slice(0, index),
    warning: {
      code: BUILD_PLAN_CODE.TARGET_TRUNCATED_CAPACITY,
      slotId,
      buildingKey,
      currentLevel: fromLevel,
      requestedTargetLevel: toLevel,
      truncatedTargetLevel: fromLevel + index,
      ...side,
    },
  };
}

/** The village with all levels built, each checked against the storage of its own moment; or the first blocker. */
export function applyTransitions(
  transitions: readonly LevelTransition[],
  state: ProjectedVillageState,
  context: PlanningContext,
): { state: ProjectedVillageState } | PlanBlocker {
  const draft = draftVillage(state);
  for (const transition of transitions) {
    // Checked before the raise, so a storage building that goes up is measured while the draft
    // still has it at its old level.
    const blocker = checkStorageForTransitionCost(transition.cost, draft, context);
    if (blocker) return blocker;
    const reason = raise(draft, transition, context.findEntry);
    const { slotId, buildingKey } = transition;
    if (reason) return { code: BUILD_PLAN_CODE.LEVEL_DATA_MISSING, slotId, buildingKey, reason };
  }
  return { state: draft };
}

function findFirstUnreachableTransition(
  transitions: readonly LevelTransition[],
  state: ProjectedVillageState,
  findEntry: CatalogLookup,
): { index: number; side: UnreachableStorageSide } | null {
  const draft = draftVillage(state);
  for (const [index, transition] of transitions.entries()) {
    const side = findUnreachableStorageSide(transition.cost, draft, findEntry);
    if (side) return { index, side };
    // A refused raise ends the search without a cut. Turning a refusal into a blocker is left to
    // applyTransitions.
    if (raise(draft, transition, findEntry)) return null;
  }
  return null;
}

/**
 * Changes the draft in place. Null means the level was added; otherwise the result is the reason
 * it was refused.
 */
function raise(
  draft: VillageDraft,
  { slotId, buildingKey, toLevel }: LevelTransition,
  findEntry: CatalogLookup,
): StepRefusal | null {
  return raiseInDraft(draft, { slotId, buildingKey, targetLevel: toLevel }, findEntry);
}
