/*
 * Turns a short plan of slots into the village states that planning code works on. The plan
 * becomes a reconciled read without orders or doubts, and that read becomes a projection. A
 * further step is then taken on a draft of the projection, so tests can chain steps by passing on
 * the returned state.
 */
import { getBuildingCatalogEntryByKey } from '../../../game/catalog/buildingCatalog.ts';
import { catalogLookup } from '../../../game/catalog/catalogLookup.ts';
import { isSpecialCitySlotId } from '../../../game/catalog/slotDomain.ts';
import {
  createProjectedVillageStateExcludingUnclearQueue,
  draftVillage,
  type ProjectedVillageState,
  type ProjectionResult,
  raiseInDraft,
} from './projectedVillageState.ts';
import type { ReconciledBuildState } from './reconciledBuildState.ts';

/** What stands on each slot that was read: a building with its level, or null for an empty slot. */
export type SlotPlan = Readonly<Record<number, readonly [buildingKey: string, level: number | null] | null>>;

/** A village as a complete read shows it. */
export function reconciledVillage(plan: SlotPlan): ReconciledBuildState {
  // Object keys are strings, so the slot id is turned back into a number. An empty slot has level
  // 0, while a building whose level is unknown keeps null; a key that the catalogue does not have
  // gets a null gid.
  const slots = Object.entries(plan).map(([id, building]) => ({
    slotId: Number(id),
    gid: building ? (getBuildingCatalogEntryByKey(building[0])?.gid ?? null) : null,
    buildingKey: building ? building[0] : null,
    empty: building === null,
    special: isSpecialCitySlotId(Number(id)),
    observedLevel: building ? building[1] : 0,
    isMaxLevel: false,
    underConstruction: false,
    inGameTargetLevel: null,
    plannedTargetLevel: null,
    matchedQueueEntry: null,
    matchedQueueEntries: [],
    plannerCandidate: null,
  }));
  return {
    slots,
    unmatchedQueueEntries: [],
    unclearQueueEntries: [],
    markerSetBindings: [],
    unknownOccupiedGids: [],
    complete: true,
    warnings: [],
  };
}

export function projectedVillage(plan: SlotPlan): ProjectedVillageState {
  const { state } = createProjectedVillageStateExcludingUnclearQueue(reconciledVillage(plan));
  if (!state) throw new Error('The fixture is a complete read.');
  return state;
}

/** The village with one more step taken, as the planner takes it. */
export function applyProjectedBuildingLevel(
  village: ProjectedVillageState,
  step: Parameters<typeof raiseInDraft>[1],
): ProjectionResult {
  // A reason from raiseInDraft means that the step was refused: the draft is then dropped and the
  // state is null.
  const draft = draftVillage(village);
  const reason = raiseInDraft(draft, step, catalogLookup());
  return reason ? { ok: false, reason, state: null } : { ok: true, reason: null, state: draft };
}
