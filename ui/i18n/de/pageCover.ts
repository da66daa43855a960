/*
 * Supplies the German banner texts for a game page that is covered or keeps blocking clicks, from
 * the first suspicion to the resumed or stopped bot.
 */
import type { pageCover as english } from '../en/pageCover.ts';

/**
 * The duration texts are fragments that fit the brackets of "since": 1 hour and 5 minutes read "1
 * Std. 5 Min.", and with the time 13:42 the line becomes "Seit 13:42 (1 Std. 5 Min.)". Renaming a
 * placeholder in one language alone fails the dictionary test.
 */
export const pageCover: Record<keyof typeof english, string> = {
  'pageCover.banner.badge': 'Achtung',
  'pageCover.banner.covered': 'Das Spiel zeigt ein Prüffenster – drücke den Knopf im Browser.',
  'pageCover.banner.suspected': 'Die Spielseite scheint verdeckt zu sein – der Bot hat angehalten und prüft…',
  'pageCover.banner.resuming': 'Das Fenster ist weg – erst die Angriffsprüfung, dann geht es weiter.',
  'pageCover.banner.flapping': 'Die Spielseite blockiert immer wieder Klicks – schau im Browser nach.',
  'pageCover.banner.stopped': 'Der Bot wurde gestoppt, während die Seite verdeckt war.',
  'pageCover.banner.blind': 'Attack Detection kann keine Angriffe sehen',
  'pageCover.banner.telegramNotDelivered': 'Telegram nicht zugestellt',
  'pageCover.banner.since': 'Seit {{time}} ({{duration}})',
  'pageCover.banner.durationMinutes': '{{minutes}} Min.',
  'pageCover.banner.durationHours': '{{hours}} Std. {{minutes}} Min.',
};
