/*
 * Turns the items of a draft into row texts, one descriptor per item and in the same order.
 * Building, slot and levels come from the resolved preview item when there is one; otherwise they
 * are worked out from the request and the slot model. Costs, notes and the error mark come from
 * the review, so they appear only while that review belongs to the draft. The functions keep no
 * state and leave the drawing to the caller.
 */
import type {
  DirectDraftItem,
  ResolvedDirectBuildRequest,
} from '../../../../src/modules/economy/direct/directBuildRequest.ts';
import type { DirectSlotActionModel } from '../../../../src/modules/economy/direct/slotPanelTypes.ts';
import type { PlanEntry } from '../../../../src/modules/economy/proposals/materializedPlan.ts';
import { translate } from '../../../i18n/translate.ts';
import { getDirectDraftErrorItemIndex } from '../../../parts/build/errors.ts';
import { getGroupLabel, getResourceLabel, getWorkLabel, resolveBuildingLabel } from '../../../parts/build/labels.ts';
import { formatLiveAmount, NOT_AVAILABLE } from '../../../parts/format.ts';
import { LIVE_RESOURCE_KEYS } from '../../../parts/liveVillage.ts';
import { getDirectCardQueuedTopLevel } from '../levels.ts';
import { findSlotCard } from '../slots/slotModel.ts';
import type { DirectBuildState } from './directBuild.ts';

export type DirectDraftRowDescriptor = {
  index: number;
  text: string;
  costText: string | null;
  noteText: string | null;
  error: boolean;
};

type DirectDraftFacts = { building: string; slotId: number | null; from: number | null; to: number | null };

/** Levels count from the level in the game; costs are what each row adds to the plan. */
export function getDirectDraftRowDescriptors(
  { items, review, isReviewOfDraft }: DirectBuildState,
  model: DirectSlotActionModel | null,
): DirectDraftRowDescriptor[] {
  // A review of another request must not lend its plan or its error to these rows. Both then count
  // as absent, and the rows describe the bare requests.
  const { preview, error } = isReviewOfDraft ? review : { preview: null, error: null };
  const work = preview?.proposal.content.work;
  const errorIndex = error && getDirectDraftErrorItemIndex(error.code, error.details);

  return items.map((request, index) => {
    // Step ids count from 1 while itemIndex counts from 0: the item at index 0 owns the entries of
    // "draft-step-1".
    const stepId = `draft-step-${index + 1}`;
    const resolved = preview?.resolved.items?.find(({ itemIndex }) => itemIndex === index)?.resolved;
    const entries =
      work?.entries.filter((entry) => entry.origin === 'original' && entry.owningTemplateStepId === stepId) ?? [];
    // An empty entry list means "nothing to add" only if the whole plan is ok, has no blockers and
    // no warning names this step. Otherwise the entries may be absent for another reason, and the
    // note stays away.
    const isPlanned =
      work?.ok && work.blockers.length === 0 && !work.warnings.some((warning) => warning.stepId === stepId);
    const noteKey =
      resolved?.physicalUpgradeCount === 0
        ? 'buildDirect.draft.rowAlreadyReached'
        : 'buildDirect.draft.rowNothingToAdd';
    return {
      index,
      text: describeRow(index + 1, request, resolved ? factsOfResolved(resolved) : factsOfRequest(request, model)),
      costText: entries.length > 0 ? describeCost(entries) : null,
      noteText: isPlanned && entries.length === 0 ? translate(noteKey) : null,
      error: index === errorIndex,
    };
  });
}

function describeRow(
  number: number,
  request: DirectDraftItem,
  { building, slotId, from, to }: DirectDraftFacts,
): string {
  const text = translate(slotId === null ? 'buildDirect.draft.rowGroup' : 'buildDirect.draft.row', {
    number,
    building,
    slot: slotId ?? '-',
    from: from ?? NOT_AVAILABLE,
    to: to ?? (request.kind.endsWith('-max') ? translate('buildDirect.draft.levelMax') : NOT_AVAILABLE),
  });
  // The presence of the key counts, not its value, so a request without gold has to leave the key
  // out.
  return 'finishWithGold' in request ? `${text} · ${translate('buildDirect.group.finishWithGold')}` : text;
}

function factsOfResolved({
  buildingKey,
  group,
  slotId,
  currentLevel,
  targetLevel,
  queuedTopLevel,
}: ResolvedDirectBuildRequest): DirectDraftFacts {
  // Queued levels move the start only if they lie strictly between the current level and the
  // target. With level 3, queue up to 5 and target 8, a single slot reads from 5 to 8; with target
  // 5 it reads from 3 to 5. A group keeps its current level.
  const isBetween =
    queuedTopLevel !== null && queuedTopLevel > (currentLevel ?? 0) && queuedTopLevel < (targetLevel ?? 0);
  const from = isBetween && group === null ? queuedTopLevel : currentLevel;
  return { building: getWorkLabel(group ? null : buildingKey, group), slotId, from, to: targetLevel };
}

function factsOfRequest(request: DirectDraftItem, model: DirectSlotActionModel | null): DirectDraftFacts {
  const asked = 'targetLevel' in request ? request.targetLevel : null;
  if ('group' in request) {
    const from = model?.resourceGroups.find(({ group }) => group === request.group)?.lowestLevel ?? null;
    return { building: getGroupLabel(request.group), slotId: null, from, to: asked };
  }
  const { slotId, kind } = request;
  // A request that names its building starts from level 0 and needs no slot card.
  if ('buildingKey' in request)
    return { building: resolveBuildingLabel(request.buildingKey), slotId, from: 0, to: asked };
  const card = findSlotCard(model, slotId);
  const from = card && getDirectCardQueuedTopLevel(card);
  const next = from === null ? null : from + 1;
  // An asked level wins. Without one, a "-max" request takes the card's maximum and others go one
  // level up, so a queue top of 4 gives 5. If the maximum is unknown, null makes describeRow write
  // the word for it.
  const to = asked ?? (kind.endsWith('-max') ? (card?.maxLevel ?? null) : next);
  return { building: resolveBuildingLabel(card?.buildingKey), slotId, from, to };
}

function describeCost(entries: readonly PlanEntry[]): string {
  return LIVE_RESOURCE_KEYS.map((key) => {
    return `${getResourceLabel(key)} ${formatLiveAmount(entries.reduce((sum, { cost }) => sum + cost[key], 0))}`;
  }).join(' / ');
}
