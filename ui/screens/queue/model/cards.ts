/*
 * Translates the task groups of a village into the texts, badges and flags that a card shows. The
 * groups come from the stored presentation, and getQueueCardDescriptor combines each with the task
 * list, the countdowns and the hold, if any. Nothing here touches the page or keeps state, so the
 * same moment and group describe the same task again. The dialog's details reuse several of these
 * functions, which keeps both wordings alike.
 */
import type { BotBuildTask } from '../../../../src/modules/economy/tasks/botBuildTask.ts';
import type {
  HeldQueueTaskGroup,
  QueueStep,
  QueueTaskGroup,
} from '../../../../src/modules/economy/tasks/queuePresentationTypes.ts';
import { translate } from '../../../i18n/translate.ts';
import { getResourceLabel, resolveBuildingLabel } from '../../../parts/build/labels.ts';
import { describeTaskReason, type ReasonLine, summarizeTaskAction } from '../../../parts/buildTasks.ts';
import { joinFacts } from '../../../parts/format.ts';
import { getQueueAttemptFinishLabel, getQueueBuildCountdownLabel, type QueueMoment } from './countdowns.ts';
import { type Badge, getStepBadge, getTaskBadge, isHistoryStatus } from './statuses.ts';
import { type CostLine, formatQueueHoldTimestamp, getResourceCostLines, orUnknown } from './words.ts';

/**
 * The two kinds are told apart by the presence of the hold property, tested with 'hold' in group.
 */
export type ShownGroup = QueueTaskGroup | HeldQueueTaskGroup;

/** One task, with a row for each level that it has yet to pass. */
export type QueueCard = {
  taskId: string;
  label: string;
  targetLevel: number;
  /** What goes with it when it is removed; null unless it puts its building on an empty slot. */
  laterLevels: string[] | null;
  levelsLine: string;
  attemptFinishLabel: string | null;
  nextLine: string;
  steps: StepRow[];
  /**
   * Null for a task that isn't held; the card takes its resume button and held texts from this.
   */
  hold: { status: Badge; reason: ReasonLine; evidenceLines: string[] } | null;
};

export type StepRow = { stepId: string; label: string; badges: StepBadge[]; costLines: CostLine[] };

export type StepBadge = Badge & { remainingTimeLabel: string | null };

/** What waits for the owner comes first. */
export function listShownGroups({ build, villageId }: QueueMoment): readonly ShownGroup[] {
  const presentation = build.queuePresentationByVillageId[villageId];
  // Without a summary the list is empty, even if the presentation itself exists.
  return presentation?.summary ? [...presentation.heldGroups, ...presentation.groups] : [];
}

export function getQueueCardDescriptor(moment: QueueMoment, group: ShownGroup): QueueCard {
  const { taskId, targetLevel, isResourceGroup, steps } = group;
  const hold = 'hold' in group ? describeHold(group.hold) : null;
  // With more than one building entry across all steps, the badges name each slot with its own
  // countdown. The card's single finish line is then told to leave its time out.
  const areEntriesShown = isResourceGroup && steps.flatMap(({ buildingEntries }) => buildingEntries).length > 1;
  // A held task gets neither a finish label nor a next field, since its hold explains how it
  // stands.
  return {
    taskId,
    targetLevel,
    hold,
    laterLevels: describeLaterLevels(moment, taskId),
    label: resolveGroupLabel(group),
    levelsLine: describeLevels(group),
    attemptFinishLabel: hold ? null : getQueueAttemptFinishLabel(moment, taskId, { areEntriesShown }),
    nextLine: isResourceGroup && !hold ? describeNextField(group) : '',
    steps: steps.map((step) => getQueueStepRowDescriptor(moment, step, isResourceGroup)),
  };
}

export function findTask({ build, villageId }: QueueMoment, taskId: string): BotBuildTask | undefined {
  // The list includes finished tasks too, so a match need not be in the visible queue.
  return build.botTaskQueue.tasksByVillageId[villageId]?.find(({ id }) => id === taskId);
}

/** Nothing is raised on an empty slot, so the levels after a founding task can't be built without it. */
export function describeLaterLevels({ build, villageId }: QueueMoment, taskId: string): string[] | null {
  const tasks = build.botTaskQueue.tasksByVillageId[villageId] ?? [];
  // The order of the list matters, as only tasks after this one can depend on it. An unknown id
  // gives -1, tasks[-1] is undefined, and the result is null.
  const place = tasks.findIndex(({ id }) => id === taskId);
  const founding = tasks[place]?.action;
  // Null means that the task founds nothing. A founding task with no later levels gives an empty
  // list instead.
  if (founding?.type !== 'construct-building') return null;
  const { slotId, buildingKey } = founding;
  // If the founding task is at index 1 of four, only indexes 2 and 3 are looked at. Of these, the
  // ones for the same slot and the same building stay, unless they are already finished.
  return tasks
    .slice(place + 1)
    .filter(({ action, lifecycle }) => {
      // Some actions have no slotId, so its presence is tested first; that also lets the compiler
      // narrow the type.
      const isOnSlot = 'slotId' in action && action.slotId === slotId && action.buildingKey === buildingKey;
      return isOnSlot && !isHistoryStatus(lifecycle.status);
    })
    .map(({ action }) => summarizeTaskAction(action));
}

export function resolveGroupLabel({ group, buildingKey, targetLevel }: QueueTaskGroup): string {
  // Tested first because 'all' is no single resource and has a label of its own, the only one here
  // that includes the target level.
  if (group === 'all') return translate('queue.bot.action.allFieldsToLevel', { level: targetLevel });
  if (buildingKey) return resolveBuildingLabel(buildingKey);
  return orUnknown(group && getResourceLabel(group));
}

export function describeStep({ fromLevel, toLevel }: QueueStep): string {
  return translate('queue.step.label', { from: fromLevel, to: toLevel });
}

export function describeCurrentLevel({ currentUnknown, currentLevel }: QueueTaskGroup): string {
  // A level of 0 is known and is shown as such; only null or the flag counts as unknown.
  return currentUnknown || currentLevel === null
    ? translate('queue.step.currentUnknown')
    : translate('queue.step.current', { level: currentLevel });
}

function describeLevels(group: ShownGroup): string {
  const { slotId, reservedSlotIds, lowestLevel } = group;
  const reserved =
    reservedSlotIds.length > 0 && translate('queue.step.physicalSlots', { slots: reservedSlotIds.join(', ') });
  // A fixed slot wins. The reserved slots are named only while none is fixed, and with no reserved
  // slots either, place is false.
  const place = slotId === null ? reserved : translate('queue.step.physicalSlot', { slot: slotId });
  const target = translate('queue.step.target', { level: group.targetLevel });
  // Resource groups stand for a number of fields, so they show the field count and the lowest
  // level in place of one current level, and return before the slot and status parts.
  if (group.isResourceGroup) {
    const lowest =
      !group.currentUnknown && lowestLevel !== null && translate('queue.step.lowestLevel', { level: lowestLevel });
    return joinFacts(place, translate('queue.step.fieldCount', { count: group.fieldCount }), lowest, target);
  }
  const unresolved = !group.slotResolved && translate('queue.step.physicalSlotUnresolved');
  // A held card already carries its status as a badge in the header, so the line leaves it out.
  const status = !('hold' in group) && getTaskBadge(group.lifecycleStatus).label;
  return joinFacts(place, unresolved, describeCurrentLevel(group), target, status);
}

/**
 * Either part can be missing. A remaining count of 0 is still told, as only null is left out.
 */
function describeNextField({ nextFieldUpgrade: next, remainingUpgradeCount: count }: QueueTaskGroup): string {
  return joinFacts(
    next &&
      translate('queue.step.nextField', { slot: next.slotId, from: next.currentLevel, to: next.attemptedTargetLevel }),
    count !== null && translate('queue.step.remainingUpgrades', { count }),
  );
}

function getQueueStepRowDescriptor(moment: QueueMoment, step: QueueStep, isResourceGroup: boolean): StepRow {
  const status = getStepBadge(step.displayStatus);
  const building = (slot: number) => translate('queue.step.buildingSlot', { slot });
  // Two entries on slots 3 and 7 give two badges, each with its slot as label and its own time.
  // Otherwise there is one badge, which names the slot if a resource step has one and the status
  // if not. The class always comes from the step's status.
  const badges =
    isResourceGroup && step.buildingEntries.length > 1
      ? step.buildingEntries.map((entry) => ({
          ...status,
          label: building(entry.slotId),
          remainingTimeLabel: getQueueBuildCountdownLabel(moment, { ...entry, toLevel: step.toLevel }),
        }))
      : [
          {
            ...status,
            label: isResourceGroup && step.buildingSlotId !== null ? building(step.buildingSlotId) : status.label,
            remainingTimeLabel: step.remainingSeconds === null ? null : getQueueBuildCountdownLabel(moment, step),
          },
        ];
  const fieldCount = isResourceGroup && translate('queue.step.fieldCount', { count: step.fieldCount });
  return {
    stepId: step.stepId,
    label: joinFacts(describeStep(step), fieldCount),
    badges,
    costLines: getResourceCostLines(step.cost),
  };
}

/**
 * Everything in the hold except the reason code is gathered in times, from which the two evidence
 * dates are read by name.
 */
function describeHold({ reasonCode, ...times }: HeldQueueTaskGroup['hold']): QueueCard['hold'] {
  const reason = reasonCode
    ? describeTaskReason(reasonCode, null)
    : { text: translate('queue.bot.reason.none'), tooltip: '' };
  // Only the text is replaced for this reason; the tooltip from describeTaskReason stays.
  const isCancelled = reasonCode === 'externally-cancelled';
  return {
    status: getTaskBadge('held'),
    reason: isCancelled ? { ...reason, text: translate('queue.held.reason.externallyCancelled') } : reason,
    evidenceLines: (['finishesAt', 'observedAt'] as const).flatMap((name) => {
      // A time that can't be formatted yields an empty array, which flatMap drops. The evidence
      // thus has no, one or two lines, the finish first.
      const time = formatQueueHoldTimestamp(times[name]);
      return time ? translate(`queue.held.evidence.${name}`, { time }) : [];
    }),
  };
}
