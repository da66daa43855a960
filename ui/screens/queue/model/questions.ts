import { translate } from '../../../i18n/translate.ts';
import type { Question } from '../../../parts/confirmDialog.ts';
import type { QueueCard } from './cards.ts';
import type { TaskDetails } from './details.ts';

export function getQueueDeleteConfirmDescriptor({ label, targetLevel, isFounding }: QueueCard): Question {
  const body = translate('queue.manage.deleteConfirmBody', { building: label, level: targetLevel });
  return {
    title: translate('queue.manage.deleteConfirmTitle'),
    body: withWhatElseGoes(body, isFounding),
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

export function getQueueForceDeleteConfirmDescriptor({ values, isFounding }: TaskDetails): Question {
  const body = translate('queue.manage.forceDeleteConfirmBody', { building: values.Action, task: values.TaskId });
  return {
    title: translate('queue.manage.forceDeleteConfirmTitle'),
    body: withWhatElseGoes(body, isFounding),
    cancelLabel: translate('queue.manage.cancel'),
    confirmLabel: translate('queue.manage.forceDeleteConfirm'),
  };
}

function withWhatElseGoes(body: string, isFounding: boolean): string {
  return isFounding ? `${body} ${translate('queue.manage.deleteFounding')}` : body;
}
