/*
 * Translates the build queue display into Polish: whether a queue exists, the status of a task,
 * and a one-line description of its action.
 */
import type { queue as english } from '../en/queue.ts';

/**
 * `notInitialized` and `confirmedEmpty` must not be merged: the first says the queue does not
 * exist yet, the second that it holds no active tasks. A building "Magazyn" with level 5 reads
 * "Magazyn → poziom 5".
 */
export const queue: Record<keyof typeof english, string> = {
  'queue.bot.state.notInitialized': 'Jeszcze nie uruchomione — kolejka zadań BUILD jeszcze nie istnieje.',
  'queue.bot.state.confirmedEmpty': 'Brak aktywnych zadań BUILD',
  'queue.bot.status.planned': 'Zaplanowane',
  'queue.bot.status.waiting': 'Czeka',
  'queue.bot.status.ready': 'Gotowe do startu',
  'queue.bot.status.running': 'W toku',
  'queue.bot.status.blocked': 'Zablokowane',
  'queue.bot.status.failed': 'Nieudane',
  'queue.bot.action.buildingToLevel': '{{building}} → poziom {{level}}',
  'queue.bot.action.allFieldsToLevel': 'Wszystkie pola surowców → {{level}}',
  'queue.bot.action.groupToLevel': 'Pola „{{group}}” → poziom {{level}}',
  'queue.bot.reasonCodeLine': 'Kod: {{code}}',
};
