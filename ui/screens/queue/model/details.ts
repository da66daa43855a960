/*
 * Collects what the detail dialog shows about a finished task or a queue step. The task's details
 * are the base, and a step's details spread over them and replace what the step knows better. The
 * lookups run on the moment given, so calling again with a newer moment gives fresh times, or null
 * once the task or step is gone.
 */
import type { BotBuildTaskExecutionMeta } from '../../../../src/modules/economy/store/queueProjection.ts';
import { translate } from '../../../i18n/translate.ts';
import { describeTaskReason, type ReasonLine, summarizeTaskAction } from '../../../parts/buildTasks.ts';
import { NOTHING } from '../../../parts/format.ts';
import {
  describeCurrentLevel,
  describeLaterLevels,
  describeStep,
  findTask,
  listShownGroups,
  resolveGroupLabel,
} from './cards.ts';
import { getQueueAttemptFinishLabel, getQueueBuildCountdownLabel, type QueueMoment } from './countdowns.ts';
import { explainTaskStatus, getStepBadge, getTaskBadge, isHistoryStatus } from './statuses.ts';
import { getResourceCostLines, orUnknown, shortenTaskId } from './words.ts';

export type TaskDetails = {
  taskId: string;
  laterLevels: string[] | null;
  /** By the end of their element's id; what is missing is not known. */
  values: Partial<Record<DetailName, string>> & { Action: string; TaskId: string };
  reason: ReasonLine;
  evidence: ReasonLine;
  attemptFinishLabel: string | null;
  forceDeleteEligible: boolean;
};

/**
 * Derived from the list below, so a new name there is at once allowed as a key in values.
 */
type DetailName = (typeof DETAIL_NAMES)[number];

/**
 * Each name is joined to the fixed start of an element id by the dialog, so a name added here
 * needs a field on the page.
 */
export const DETAIL_NAMES = [
  'Village',
  'Action',
  'Step',
  'CurrentLevel',
  'FinalTarget',
  'Status',
  'InternalStatus',
  'StatusExplanation',
  'Resources',
  'RemainingTime',
  'TaskId',
  'LatestAttempt',
  'Recovery',
  'Source',
] as const;

/** Of a task in the history. */
export function getBotTaskDetails(moment: QueueMoment, taskId: string): TaskDetails | null {
  const task = findTask(moment, taskId);
  if (!task) return null;
  const { status, reason, evidence } = task.lifecycle;
  // Used for both status fields here. A step later replaces Status with its own badge label, while
  // InternalStatus keeps the task's.
  const statusLabel = getTaskBadge(status).label;
  // Step, levels, resources, times and attempts are left out of the values, and the dialog writes
  // them as unknown. The history offers no forced deletion.
  return {
    taskId,
    laterLevels: describeLaterLevels(moment, taskId),
    values: {
      Action: summarizeTaskAction(task.action),
      Status: statusLabel,
      InternalStatus: statusLabel,
      StatusExplanation: explainTaskStatus(status),
      TaskId: shortenTaskId(taskId),
      Source: orUnknown(task.source?.templateId),
    },
    reason: formatReasonLike(reason, 'queue.bot.reason.none'),
    evidence: formatReasonLike(evidence, 'queue.bot.evidence.none'),
    attemptFinishLabel: null,
    forceDeleteEligible: false,
  };
}

export function getQueueStepDetails(moment: QueueMoment, stepId: string): TaskDetails | null {
  // Searches the held groups as well as the others, since a step id alone doesn't say where it
  // belongs.
  const group = listShownGroups(moment).find(({ steps }) => steps.some((step) => step.stepId === stepId));
  const step = group?.steps.find((one) => one.stepId === stepId);
  const ofTask = step && getBotTaskDetails(moment, step.taskId);
  // All three are needed. A step still present in the groups gives null if its task is missing
  // from the village's list.
  if (!group || !step || !ofTask) return null;
  // May be undefined for a task that was never tried; the attempt then reads as none and the
  // recovery as not required.
  const meta = moment.build.botTaskQueue.executionMetaByTaskId[step.taskId];
  const costs = getResourceCostLines(step.cost).map(({ label, value }) => `${label} ${value}`);
  // The order of the spreads matters: later entries win, so TaskId, InternalStatus and Source
  // remain from the task. The finish label is asked for without areEntriesShown, so the dialog can
  // give a time that the card leaves to its badges. Forced deletion is offered until the group's
  // status belongs to the history.
  return {
    ...ofTask,
    values: {
      ...ofTask.values,
      Action: resolveGroupLabel(group),
      Step: describeStep(step),
      CurrentLevel: describeCurrentLevel(group),
      FinalTarget: translate('queue.step.target', { level: group.targetLevel }),
      Status: getStepBadge(step.displayStatus).label,
      StatusExplanation: NOTHING,
      Resources: costs.join('   ') || NOTHING,
      RemainingTime:
        step.remainingSeconds === null
          ? translate('queue.taskDetail.actualQueueEvidenceNone')
          : getQueueBuildCountdownLabel(moment, step),
      LatestAttempt: describeLatestAttempt(meta),
      Recovery: translate(`queue.taskDetail.recovery${meta?.recoveryRequiresResolution ? 'Required' : 'None'}`),
    },
    attemptFinishLabel: 'hold' in group ? null : getQueueAttemptFinishLabel(moment, step.taskId),
    forceDeleteEligible: !isHistoryStatus(group.lifecycleStatus),
  };
}

function formatReasonLike(
  reason: { code: string; details?: unknown } | null,
  none: 'queue.bot.reason.none' | 'queue.bot.evidence.none',
): ReasonLine {
  // A missing reason and one with an empty code are treated alike and get the given text for none.
  return reason?.code ? describeTaskReason(reason.code, reason.details) : { text: translate(none), tooltip: '' };
}

function describeLatestAttempt(meta: BotBuildTaskExecutionMeta | undefined): string {
  if (!meta?.latestAttemptId) return translate('queue.taskDetail.attemptNone');
  // An attempt without an outcome code is shown as unresolved, which differs from no attempt at
  // all.
  return translate('queue.taskDetail.attemptValue', {
    attempt: shortenTaskId(meta.latestAttemptId),
    outcome: meta.latestAttemptOutcomeCode ?? translate('queue.taskDetail.attemptOutcomeUnresolved'),
  });
}
