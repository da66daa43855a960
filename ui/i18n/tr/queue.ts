/*
 * Turkish texts for the BUILD task queue: its empty states, the status of a task, and the line
 * that describes what a task will do.
 */
import type { queue as english } from '../en/queue.ts';

/**
 * notInitialized and confirmedEmpty must stay distinct: the first says no queue exists yet, the
 * second that there is one without active tasks. Level 5 for group X gives “X” tarlaları → seviye
 * 5; the arrow spares the level a case ending that would vary with the number.
 */
export const queue: Record<keyof typeof english, string> = {
  'queue.bot.state.notInitialized': 'Henüz başlamadı — BUILD görev kuyruğu daha yok.',
  'queue.bot.state.confirmedEmpty': 'Etkin BUILD görevi yok',
  'queue.bot.status.planned': 'Planlandı',
  'queue.bot.status.waiting': 'Bekliyor',
  'queue.bot.status.ready': 'Hazır',
  'queue.bot.status.running': 'Sürüyor',
  'queue.bot.status.blocked': 'Engelli',
  'queue.bot.status.failed': 'Başarısız',
  'queue.bot.action.buildingToLevel': '{{building}} → seviye {{level}}',
  'queue.bot.action.allFieldsToLevel': 'Tüm hammadde tarlaları → {{level}}',
  'queue.bot.action.groupToLevel': '“{{group}}” tarlaları → seviye {{level}}',
  'queue.bot.reasonCodeLine': 'Kod: {{code}}',
};
