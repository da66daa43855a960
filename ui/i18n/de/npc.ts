/*
 * Holds the German wording for trading with the NPC: its schedule, the daily gold limit and the
 * questions put to the user before gold is spent. The English family is imported for its type
 * alone, so its keys are checked at compile time and its texts are not loaded from here.
 */
import type { npc as english } from '../en/npc.ts';

/**
 * A key missing here, or one that English lacks, is a compile error; the wording is free, because
 * the values are plain strings. Keep "NPC" whole inside compounds such as "NPC-Tausch", since the
 * dictionary test looks for it wherever the English text has it. noLimitBody says that no daily
 * limit exists, limitReachedBody that today's is used up, so one can't stand in for the other.
 */
export const npc: Record<keyof typeof english, string> = {
  'npc.autoTitle': 'Auto-NPC',
  'npc.runNow': 'NPC jetzt',
  'npc.nextCheckLabel': 'Nächste Prüfung',
  'npc.budget.usedTodayLabel': 'Heute verbraucht',
  'npc.budget.limitReached': 'Tageslimit für NPC-Gold erreicht',
  'npc.schedule.mode.smart': 'Intelligent',
  'npc.schedule.mode.timer': 'Timer',
  'npc.schedule.reason.forecast': 'nach Vorhersage',
  'npc.schedule.reason.thresholdReached': 'Schwelle erreicht',
  'npc.schedule.reason.thresholdReachedBackoff': 'Schwelle erreicht, neuer Versuch nach einem Intervall',
  'npc.schedule.reason.retryBackoff': 'letzter Besuch fehlgeschlagen, neuer Versuch nach einem Intervall',
  'npc.schedule.reason.maxInterval': 'längstes Intervall',
  'npc.schedule.reason.noData': 'ohne Vorhersage: keine Daten',
  'npc.schedule.reason.stale': 'ohne Vorhersage: Daten veraltet',
  'npc.schedule.reason.cropNotRising': 'ohne Vorhersage: Getreide wächst nicht',
  'npc.schedule.reason.thresholdUnreachable': 'ohne Vorhersage: Schwelle unerreichbar',
  'npc.enableWarning.title': 'Auto-NPC einschalten?',
  'npc.enableWarning.body':
    'Der NPC-Tausch kostet Travian-Gold. Mit Auto-NPC darf der Bot selbst Gold ausgeben, sobald die Bedingungen erfüllt sind.',
  'npc.enableWarning.cancel': 'Abbrechen',
  'npc.enableWarning.confirm': 'Einschalten',
  'npc.confirmNow.title': 'NPC-Tausch starten?',
  'npc.confirmNow.noLimitBody': 'Es gibt kein Tageslimit für Gold. Der Tausch kann Travian-Gold kosten.',
  'npc.confirmNow.limitReachedBody':
    'Das heutige Goldlimit für NPC ist aufgebraucht. Ein weiterer Tausch kann es überschreiten.',
  'npc.confirmNow.cancel': 'Abbrechen',
  'npc.confirmNow.confirm': 'Einmal starten',
};
