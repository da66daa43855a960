/*
 * Builds the wording of the dialogs that come before a task is deleted, force-deleted or resumed,
 * or a queue is cleared. The functions only return texts; asking and acting are left to the
 * caller. The two delete questions share one ending that warns about later levels, so both tell
 * the same about a task.
 */
import { translate } from '../../../i18n/translate.ts';
import type { Question } from '../../../parts/confirmDialog.ts';
import type { QueueCard } from './cards.ts';
import type { TaskDetails } from './details.ts';

/** What is told of a task before it is removed by force. */
export type DoomedTask = Pick<TaskDetails, 'taskId' | 'laterLevels'> & {
  /**
   * Just these two values are read, so full task details fit here, and so does a smaller object
   * that carries only them.
   */
  values: Pick<TaskDetails['values'], 'Action' | 'TaskId'>;
};

export function getQueueDeleteConfirmDescriptor({ label, targetLevel, laterLevels }: QueueCard): Question {
  const body = translate('queue.manage.deleteConfirmBody', { building: label, level: targetLevel });
  return {
    title: translate('queue.manage.deleteConfirmTitle'),
    body: withWhatElseGoes(body, laterLevels),
    cancelLabel: translate('queue.manage.cancel'),
    confirmLabel: translate('queue.manage.confirm'),
  };
}

export function getQueueClearConfirmDescriptor(): Question {
  return {
    title: translate('queue.manage.clearConfirmTitle'),
    body: translate('queue.manage.clearConfirmBody'),
    cancelLabel: translate('queue.manage.cancel'),
    confirmLabel: translate('queue.manage.confirm'),
  };
}

export function getQueueResumeConfirmDescriptor({ label, targetLevel }: QueueCard): Question {
  return {
    title: translate('queue.held.resumeConfirmTitle'),
    body: translate('queue.held.resumeConfirmBody', { building: label, level: targetLevel }),
    cancelLabel: translate('queue.manage.cancel'),
    confirmLabel: translate('queue.held.resume'),
  };
}

/**
 * There is no card here, so the task's Action value fills the place of the building name, and the
 * task id is told as well.
 */
export function getQueueForceDeleteConfirmDescriptor({ values, laterLevels }: DoomedTask): Question {
  const body = translate('queue.manage.forceDeleteConfirmBody', { building: values.Action, task: values.TaskId });
  return {
    title: translate('queue.manage.forceDeleteConfirmTitle'),
    body: withWhatElseGoes(body, laterLevels),
    cancelLabel: translate('queue.manage.cancel'),
    confirmLabel: translate('queue.manage.forceDeleteConfirm'),
  };
}

/**
 * Null and an empty list differ: null leaves the body as it is, while an empty list still adds the
 * founding sentence. With entries a second sentence names them, joined by commas.
 */
function withWhatElseGoes(body: string, laterLevels: readonly string[] | null): string {
  if (!laterLevels) return body;
  const told = `${body} ${translate('queue.manage.deleteFounding')}`;
  if (laterLevels.length === 0) return told;
  return `${told} ${translate('queue.manage.deleteFoundingLevels', { tasks: laterLevels.join(', ') })}`;
}
