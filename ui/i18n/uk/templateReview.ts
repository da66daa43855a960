/*
 * Ukrainian wording for turning a template into queued building tasks in three steps: preview the
 * plan, approve it, then add it to the queue. The state texts follow those steps and name the next
 * one, and a plan that changed after its preview asks for a second approval. Queuing only stores
 * tasks, which the notice and the queued state both point out.
 */
import type { templateReview as english } from '../en/templateReview.ts';

/**
 * In queueResultSuccess {{already}} follows {{count}} without a space, so queueResultAlready has
 * to keep its leading one: "3" and " (уже додано…" join properly, and an empty value leaves "3.".
 * The approved state quotes the caption of queueTemplate, so the two must be reworded together.
 */
export const templateReview: Record<keyof typeof english, string> = {
  'buildProposal.title': 'Перегляд плану за шаблоном',
  'buildProposal.templateLabel': 'Шаблон',
  'buildProposal.preview': 'Переглянути',
  'buildProposal.approve': 'Схвалити',
  'buildProposal.queueTemplate': 'Додати шаблон до черги',
  'buildProposal.gateNotice': 'Додавання до черги лише зберігає завдання. Бот будує їх, тільки поки BUILD увімкнено.',
  'buildProposal.state.idle': 'Жодного плану ще не переглянуто.',
  'buildProposal.state.previewing': 'Складання повного плану…',
  'buildProposal.state.ready': 'План готовий до перегляду. Схваліть його, щоб продовжити.',
  'buildProposal.state.blocked': 'План заблоковано: усуньте перешкоди перед схваленням.',
  'buildProposal.state.changed': 'План змінився після перегляду. Перевірте його нижче й схваліть знову.',
  'buildProposal.state.approving': 'Збереження схвалення…',
  'buildProposal.state.approved': 'Схвалено. Натисніть «Додати шаблон до черги», щоб зберегти завдання.',
  'buildProposal.state.queuing': 'Збереження схвалених завдань…',
  'buildProposal.state.queued': 'У черзі. Завдання збережено: див. сторінку «Черга». Типово виконання ще вимкнене.',
  'buildProposal.state.error': 'Помилка: {{code}}',
  'buildProposal.noVillageSelected': 'Спершу виберіть село на сторінці «Села».',
  'buildProposal.noTemplateSelected': 'Виберіть шаблон для перегляду.',
  'buildProposal.snapshotMissing':
    'Даних про будівлі цього села ще немає. Натисніть «Оновити дані села», щоб зчитати їх (лише читання; BUILD не вмикається).',
  'buildProposal.queueResultSuccess': 'Додано завдань до черги: {{count}}{{already}}.',
  'buildProposal.queueResultAlready': ' (уже додано раніше, дублікатів не створено)',
  'buildProposal.queueResultFailed': 'Не вдалося додати шаблон до черги: {{code}}',
};
