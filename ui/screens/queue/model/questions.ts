import { translate } from '../../../i18n/translate.ts';
import type { Question } from '../../../parts/confirmDialog.ts';
import type { QueueCard } from './cards.ts';
import type { TaskDetails } from './details.ts';

export function getQueueDeleteConfirmDescriptor({ label, targetLevel }: QueueCard): Question {
  return {
    title: translate('queue.manage.deleteConfirmTitle'),
    body: translate('queue.manage.deleteConfirmBody', { building: label, level: targetLevel }),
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

export function getQueueForceDeleteConfirmDescriptor({ values }: TaskDetails): Question {
  return {
    title: translate('queue.manage.forceDeleteConfirmTitle'),
    body: translate('queue.manage.forceDeleteConfirmBody', { building: values.Action, task: values.TaskId }),
    cancelLabel: translate('queue.manage.cancel'),
    confirmLabel: translate('queue.manage.forceDeleteConfirm'),
  };
}
