/*
 * Labels for the bot's own BUILD queue: its state, the status of tasks, and what a task will do.
 */
import type { queue as english } from '../en/queue.ts';

/**
 * notInitialized and confirmedEmpty must stay distinct: the first says no queue exists yet, the
 * second that there is currently nothing to build.
 */
export const queue: Record<keyof typeof english, string> = {
  'queue.bot.state.notInitialized': 'Ще не запущено — черги завдань BUILD поки немає.',
  'queue.bot.state.confirmedEmpty': 'Завдань BUILD зараз немає',
  'queue.bot.status.planned': 'Заплановано',
  'queue.bot.status.waiting': 'Очікує',
  'queue.bot.status.ready': 'Готове до старту',
  'queue.bot.status.running': 'Виконується',
  'queue.bot.status.blocked': 'Заблоковано',
  'queue.bot.status.failed': 'Не вдалося',
  'queue.bot.action.buildingToLevel': '{{building}} → рівень {{level}}',
  'queue.bot.action.allFieldsToLevel': 'Усі ресурсні поля → {{level}}',
  'queue.bot.action.groupToLevel': 'Поля «{{group}}» → рівень {{level}}',
  'queue.bot.reasonCodeLine': 'Код: {{code}}',
};
