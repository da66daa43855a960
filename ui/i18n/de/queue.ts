/*
 * Words the bot's BUILD queue in German: its empty states, the status of a task and the line that
 * says what a task will do.
 */
import type { queue as english } from '../en/queue.ts';

/**
 * A value lands in the text as it is, so the words around it must suit any building or group:
 * "{{building}} → Stufe {{level}}" with Hauptgebäude and 5 gives "Hauptgebäude → Stufe 5".
 * notInitialized means that no queue exists yet, confirmedEmpty that there are no active tasks.
 */
export const queue: Record<keyof typeof english, string> = {
  'queue.bot.state.notInitialized': 'Noch nicht gestartet – es gibt noch keine BUILD-Warteschlange.',
  'queue.bot.state.confirmedEmpty': 'Keine aktiven BUILD-Aufgaben',
  'queue.bot.status.planned': 'Geplant',
  'queue.bot.status.waiting': 'Wartet',
  'queue.bot.status.ready': 'Bereit',
  'queue.bot.status.running': 'Läuft',
  'queue.bot.status.blocked': 'Blockiert',
  'queue.bot.status.failed': 'Fehlgeschlagen',
  'queue.bot.action.buildingToLevel': '{{building}} → Stufe {{level}}',
  'queue.bot.action.allFieldsToLevel': 'Alle Rohstofffelder → {{level}}',
  'queue.bot.action.groupToLevel': 'Felder „{{group}}“ → Stufe {{level}}',
  'queue.bot.reasonCodeLine': 'Code: {{code}}',
};
