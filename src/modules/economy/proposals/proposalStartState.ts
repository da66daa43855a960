import type { ConcreteBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import {
  findUnclearQueueEntriesBlockingAction,
  resolveUnclearQueueScopeOfState,
  summarizeUnclearQueueEntries,
  UNCLEAR_QUEUE_ENTRY_REASON_CODE,
  type UnclearQueueEntrySummary,
} from '../village/buildUnclearQueueEntries.ts';
import {
  createProjectedVillageStateExcludingUnclearQueue,
  type ProjectionResult,
} from '../village/projectedVillageState.ts';
import type { ReconciledBuildState } from '../village/reconciledBuildState.ts';
import type { PlanEntry } from './materializedPlan.ts';

/** The first entry of a plan that an unclear entry of the game's queue could concern. */
export type UnclearQueueRefusal = {
  readonly code: typeof UNCLEAR_QUEUE_ENTRY_REASON_CODE;
  readonly details: Pick<
    PlanEntry,
    'origin' | 'dependencyKind' | 'owningTemplateStepId' | 'owningTemplateStepIndex'
  > & {
    readonly planEntryId: string;
    readonly action: ActionSummary;
    readonly villageWide: boolean;
    readonly unclearQueueEntries: readonly UnclearQueueEntrySummary[];
  };
};

/** The same for a draft of several direct requests, naming the item at fault. */
export type DraftItemRefusal = {
  readonly code: typeof DRAFT_ITEM_INVALID_CODE;
  readonly details: { readonly itemIndex: number; readonly itemError: UnclearQueueRefusal };
};

type ActionSummary = {
  readonly type: ConcreteBuildAction['type'];
  readonly buildingKey: string | null;
  readonly group: string | null;
  readonly slotId: number | null;
  readonly targetLevel: number;
  readonly affectedSlotIds: readonly number[] | null;
};

const DRAFT_ITEM_INVALID_CODE = 'direct-request-draft-item-invalid';

/**
 * The village a proposal starts from, without the queue entries that belong to no certain slot. It carries their
 * summaries, so that a changed set of them changes the proposal's digest. Refused when they could be anywhere.
 */
export function createProposalStartingProjectedState(reconciledState: ReconciledBuildState | null): ProjectionResult {
  const { complete, villageWide, entries } = resolveUnclearQueueScopeOfState(reconciledState);
  if (villageWide) return { ok: false, reason: 'reconciled-state-incomplete', state: null };
  const start = createProjectedVillageStateExcludingUnclearQueue(reconciledState);
  if (!start.ok || complete) return start;
  return { ...start, state: { ...start.state, unclearQueueEntries: summarizeUnclearQueueEntries(entries) } };
}

/** Null when no unclear queue entry could concern the plan. */
export function findUnclearQueueEntryConcerningPlan({
  reconciledState,
  entries,
  draft = false,
}: {
  readonly reconciledState: ReconciledBuildState | null;
  readonly entries: readonly PlanEntry[];
  readonly draft?: boolean;
}): UnclearQueueRefusal | DraftItemRefusal | null {
  for (const entry of entries) {
    const concern = findUnclearQueueEntriesBlockingAction(reconciledState, entry.action);
    if (!concern.blocking) continue;
    const { id, origin, dependencyKind, owningTemplateStepId, owningTemplateStepIndex, action } = entry;
    const itemError: UnclearQueueRefusal = {
      code: UNCLEAR_QUEUE_ENTRY_REASON_CODE,
      details: {
        planEntryId: id,
        origin,
        dependencyKind,
        owningTemplateStepId,
        owningTemplateStepIndex,
        action: summarizeAction(action),
        villageWide: concern.villageWide,
        unclearQueueEntries: summarizeUnclearQueueEntries(concern.entries),
      },
    };
    // A draft's items are the plan's template steps, in the same order.
    return draft
      ? { code: DRAFT_ITEM_INVALID_CODE, details: { itemIndex: owningTemplateStepIndex, itemError } }
      : itemError;
  }
  return null;
}

function summarizeAction(action: ConcreteBuildAction): ActionSummary {
  const { type, targetLevel } = action;
  return 'group' in action
    ? {
        type,
        buildingKey: null,
        group: action.group,
        slotId: null,
        targetLevel,
        affectedSlotIds: action.affectedSlotIds,
      }
    : { type, buildingKey: action.buildingKey, group: null, slotId: action.slotId, targetLevel, affectedSlotIds: null };
}
