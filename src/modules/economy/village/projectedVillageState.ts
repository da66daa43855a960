import type { CatalogLookup } from '../../../game/catalog/catalogLookup.ts';
import type { QueuedTaskProjections } from './buildQueuedTaskProjection.ts';
import type { UnclearQueueEntrySummary } from './buildUnclearQueueEntries.ts';
import type { ReconciledBuildState, ReconciledSlot } from './reconciledBuildState.ts';

/** A village on paper: what the game shows, and the levels planned on top of it. Plain data, never changed in place. */
export type ProjectedVillageState = {
  readonly slots: readonly ProjectedSlot[];
  /** Planning trusts a state only when this is true. */
  readonly complete: boolean;
  readonly appliedSteps: readonly AppliedBuildStep[];
  /** The bot's own queued tasks that are part of the starting point. */
  readonly queuedTasks?: QueuedTaskProjections;
  /** Entries of the game's queue that were left out because they belong to no certain slot. */
  readonly unclearQueueEntries?: readonly UnclearQueueEntrySummary[];
};

export type ProjectedSlot = {
  readonly slotId: number;
  readonly special: boolean;
  readonly observed: ObservedSlotFacts;
  readonly projectedEmpty: boolean;
  readonly projectedBuildingKey: string | null;
  /** 0 on an empty slot, null when unknown. */
  readonly projectedLevel: number | null;
};

type ObservedSlotFacts = Readonly<
  Pick<
    ReconciledSlot,
    'gid' | 'buildingKey' | 'empty' | 'observedLevel' | 'isMaxLevel' | 'inGameTargetLevel' | 'plannedTargetLevel'
  >
>;

export type BuildingLevelStep = {
  readonly slotId: number;
  readonly buildingKey: string;
  readonly targetLevel: number;
};

type AppliedBuildStep = { readonly kind: 'set-building-level' } & BuildingLevelStep;

export type ProjectionResult =
  | { ok: true; reason: null; state: ProjectedVillageState }
  | { ok: false; reason: 'reconciled-state-incomplete' | StepRefusal; state: null };

export type StepRefusal =
  | 'invalid-slot-id'
  | 'invalid-building-key'
  | 'invalid-target-level'
  | 'unknown-slot'
  | 'unknown-building-key'
  | 'special-slot-construction-unsafe'
  | 'unknown-building-identity'
  | 'building-identity-mismatch'
  | 'projected-level-unknown'
  | 'target-below-current-level'
  | 'max-level-unverified'
  | 'target-exceeds-max-level';

/** A state that only its planner holds yet, so that many steps need one copy. Once handed on, it changes no more. */
export type VillageDraft = {
  readonly slots: ProjectedSlot[];
  readonly complete: boolean;
  readonly appliedSteps: AppliedBuildStep[];
};

/** The starting point of planning. Of an incomplete read, the caller has proved the unclear queue entries irrelevant. */
export function createProjectedVillageStateExcludingUnclearQueue(
  reconciledState: Pick<ReconciledBuildState, 'slots'> | null,
): ProjectionResult {
  if (!reconciledState) return { ok: false, reason: 'reconciled-state-incomplete', state: null };
  const slots = reconciledState.slots.map(projectSlot);
  return { ok: true, reason: null, state: { slots, complete: true, appliedSteps: [] } };
}

/** A state that planning may build on. */
export function isUsableState(state: ProjectedVillageState | null | undefined): state is ProjectedVillageState {
  return state?.complete === true && Array.isArray(state.slots);
}

export function draftVillage({ slots, complete, appliedSteps }: ProjectedVillageState): VillageDraft {
  return { slots: [...slots], complete, appliedSteps: [...appliedSteps] };
}

/** Takes one step in a draft; a refused step leaves it as it was. */
export function raiseInDraft(
  draft: VillageDraft,
  step: BuildingLevelStep,
  findEntry: CatalogLookup,
): StepRefusal | null {
  const { slotId, buildingKey, targetLevel } = step;
  if (!Number.isInteger(slotId)) return 'invalid-slot-id';
  if (!buildingKey) return 'invalid-building-key';
  if (!Number.isInteger(targetLevel) || targetLevel < 1) return 'invalid-target-level';
  const index = draft.slots.findIndex((slot) => slot.slotId === slotId);
  const slot = draft.slots[index];
  if (!slot) return 'unknown-slot';
  const entry = findEntry(buildingKey);
  if (!entry) return 'unknown-building-key';
  const refusal = checkOccupant(slot, buildingKey) ?? checkLevel(slot, targetLevel, entry.maxLevel);
  if (refusal) return refusal;
  draft.slots[index] = {
    ...slot,
    projectedEmpty: false,
    projectedBuildingKey: buildingKey,
    projectedLevel: targetLevel,
  };
  draft.appliedSteps.push({ kind: 'set-building-level', slotId, buildingKey, targetLevel });
  return null;
}

/** How high a building stands anywhere in the village; 0 when it stands nowhere. */
export function getProjectedBuildingLevel(
  projectedState: ProjectedVillageState | null | undefined,
  buildingKey: string,
): number | null {
  if (!projectedState) return null;
  return projectedState.slots.reduce(
    (highest, slot) => (holds(slot, buildingKey) ? Math.max(highest, slot.projectedLevel ?? 0) : highest),
    0,
  );
}

export function findSlot(state: ProjectedVillageState, slotId: number): ProjectedSlot | undefined {
  return state.slots.find((slot) => slot.slotId === slotId);
}

export function holds(slot: ProjectedSlot, buildingKey: string): boolean {
  return !slot.projectedEmpty && slot.projectedBuildingKey === buildingKey;
}

function projectSlot(slot: ReconciledSlot): ProjectedSlot {
  const { slotId, special, gid, buildingKey, empty, observedLevel, isMaxLevel, inGameTargetLevel, plannedTargetLevel } =
    slot;
  return {
    slotId,
    special,
    observed: { gid, buildingKey, empty, observedLevel, isMaxLevel, inGameTargetLevel, plannedTargetLevel },
    projectedEmpty: empty,
    projectedBuildingKey: empty ? null : buildingKey,
    projectedLevel: empty ? 0 : startingLevel(observedLevel, inGameTargetLevel),
  };
}

/** Levels the game already has in its queue are paid for and count as built. */
function startingLevel(observedLevel: number | null, inGameTargetLevel: number | null): number | null {
  return observedLevel === null ? null : Math.max(observedLevel, inGameTargetLevel ?? observedLevel);
}

function checkOccupant(slot: ProjectedSlot, buildingKey: string): StepRefusal | null {
  if (slot.projectedEmpty) return slot.special ? 'special-slot-construction-unsafe' : null;
  if (!slot.projectedBuildingKey) return 'unknown-building-identity';
  return slot.projectedBuildingKey === buildingKey ? null : 'building-identity-mismatch';
}

function checkLevel(slot: ProjectedSlot, targetLevel: number, maxLevel: number | null): StepRefusal | null {
  const currentLevel = slot.projectedEmpty ? 0 : slot.projectedLevel;
  if (currentLevel === null) return 'projected-level-unknown';
  if (targetLevel < currentLevel) return 'target-below-current-level';
  if (maxLevel === null) return 'max-level-unverified';
  return targetLevel > maxLevel ? 'target-exceeds-max-level' : null;
}
