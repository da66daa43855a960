/*
 * Turns one read of a village into a single list of reconciled slots. Fields and centre slots are
 * first brought to one shape and merged by slot id, then the game's queue entries are bound to
 * them, and each slot is flattened together with its bound entries and the planner's step for it.
 * Completeness is derived from the warnings gathered on the way. The whole-village form runs the
 * same path and also demands both parts of the village.
 */
import { type BuildingCatalogEntry, getBuildingCatalog } from '../../../game/catalog/buildingCatalog.ts';
import { catalogNameLookup } from '../../../game/catalog/catalogLookup.ts';
import type { MainBuildingSlot, ResourceFieldEntry } from './buildingSnapshot.ts';
import type { GameBuildQueueSnapshot } from './gameBuildQueue.ts';
import { bindQueueToSlots, type ProvenQueueEntry } from './queueBinding.ts';
import type { ReconciledBuildState, ReconciledSlot, UnknownOccupiedGid } from './reconciledBuildState.ts';
import type { CanonicalSlot, SlotChain } from './slotChain.ts';

/** The parts of one read of a village; a building snapshot fits. */
export type ReconciliationInput = {
  readonly resourceFields?: readonly ResourceFieldEntry[] | null;
  readonly mainBuildingSlots?: readonly MainBuildingSlot[] | null;
  readonly travianBuildQueue?: Pick<GameBuildQueueSnapshot, 'complete' | 'entries'> | null;
  readonly correlatedQueueEntries?: readonly ProvenQueueEntry[] | null;
  readonly plannerPreview?: FieldPreview | null;
  readonly catalog?: readonly BuildingCatalogEntry[] | null;
};

type FieldPreview = {
  readonly complete: boolean;
  readonly candidates: readonly (FieldStep & { readonly eligible: boolean; readonly reasonCode?: string | null })[];
  readonly selectedCandidate: FieldStep | null;
};

type FieldStep = { readonly aid: string; readonly targetLevel?: number | null };

const PART_NOT_OBSERVED_WARNING = 'village-part-not-observed';

/** Joins what was read with the game's queue. A visit may read one view alone, so that can be complete. */
export function reconcileBuildState(input: ReconciliationInput): ReconciledBuildState {
  const { travianBuildQueue, plannerPreview } = input;
  const { chains, unmatchedQueueEntries, unclearQueueEntries, markerSetBindings } = bindQueueToSlots({
    slots: readCanonicalSlots(input),
    entries: travianBuildQueue?.entries ?? [],
    correlations: input.correlatedQueueEntries ?? [],
    findBuildingKey: catalogNameLookup(input.catalog),
  });

  // A set, so that two entries unclear for the same reason give one warning.
  const warnings = new Set<string>(unclearQueueEntries.map(({ reason }) => reason));
  // Only an explicit false counts: a queue that was not read at all adds no warning and binds
  // nothing.
  if (travianBuildQueue?.complete === false) warnings.add('travian-build-queue-incomplete');
  if (plannerPreview?.complete === false) warnings.add('planner-preview-incomplete');
  const slots = chains.map((chain) => toReconciledSlot(chain, plannerPreview));
  return {
    slots,
    unmatchedQueueEntries,
    unclearQueueEntries,
    markerSetBindings,
    unknownOccupiedGids: getUnknownOccupiedGids(slots),
    complete: warnings.size === 0,
    warnings: [...warnings],
  };
}

/**
 * The same for whoever plans or shows the whole village. Without its centre a village would seem to have no warehouse,
 * and without its fields to meet no prerequisite of theirs: that is incomplete.
 */
export function reconcileWholeVillage(input: ReconciliationInput): ReconciledBuildState {
  const state = reconcileBuildState(input);
  // An empty list counts as not observed, just as null does.
  if (input.resourceFields?.length && input.mainBuildingSlots?.length) return state;
  return { ...state, complete: false, warnings: [...state.warnings, PART_NOT_OBSERVED_WARNING] };
}

/** The buildings that the catalog does not know. */
function getUnknownOccupiedGids(slots: readonly CanonicalSlot[]): UnknownOccupiedGid[] {
  return slots.flatMap(({ slotId, gid, observedLevel, empty, buildingKey }) =>
    empty || gid === null || buildingKey ? [] : { slotId, gid, observedLevel },
  );
}

function readCanonicalSlots({ resourceFields, mainBuildingSlots, catalog }: ReconciliationInput): CanonicalSlot[] {
  const entries = catalog ?? getBuildingCatalog();
  // A field is never empty, even at level 0. A gid that the catalog lacks leaves the key null, and
  // the slot is then listed among the unknown ones.
  const fields = (resourceFields ?? []).map(({ aid, gid, level, underConstruction }) => ({
    slotId: Number.parseInt(aid, 10),
    gid,
    buildingKey: entries.find((entry) => entry.gid === gid)?.key ?? null,
    empty: false,
    special: false,
    observedLevel: level,
    isMaxLevel: null,
    underConstruction,
  }));
  // An empty site counts as level 0, whatever level was read there.
  const centre = (mainBuildingSlots ?? []).map((slot) => (slot.empty ? { ...slot, observedLevel: 0 } : slot));
  // The later entry wins on the same id, so a centre slot replaces a field.
  const bySlotId = new Map([...fields, ...centre].map((slot) => [slot.slotId, slot]));
  // An aid that is no number was parsed to NaN, and its slot is dropped here.
  return [...bySlotId.values()].filter(({ slotId }) => Number.isInteger(slotId)).sort((a, b) => a.slotId - b.slotId);
}

function toReconciledSlot({ slot, bound }: SlotChain, preview: FieldPreview | null | undefined): ReconciledSlot {
  const { slotId, gid, buildingKey, empty, special, observedLevel, isMaxLevel, underConstruction } = slot;
  const isHere = (step: FieldStep) => Number.parseInt(step.aid, 10) === slotId;
  // With several candidates for one field, the last one counts.
  const candidate = preview?.candidates.findLast(isHere);
  const selected = preview?.selectedCandidate;
  // With entries for 6 and then 7 bound to a slot, the one for 7 is taken: its level becomes the
  // in-game target, and the rest of it, without the level, the matched entry. Both are null when
  // nothing is bound.
  const [last = null] = bound.slice(-1).map(({ targetLevel: _, ...entry }) => entry);
  return {
    slotId,
    gid,
    buildingKey,
    empty,
    special,
    observedLevel,
    isMaxLevel,
    underConstruction,
    inGameTargetLevel: bound.at(-1)?.targetLevel ?? null,
    plannedTargetLevel: selected && isHere(selected) ? (selected.targetLevel ?? null) : null,
    matchedQueueEntry: last,
    matchedQueueEntries: bound,
    plannerCandidate: candidate
      ? {
          eligible: candidate.eligible,
          targetLevel: candidate.targetLevel ?? null,
          reasonCode: candidate.reasonCode ?? null,
        }
      : null,
  };
}
