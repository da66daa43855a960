/*
 * Supplies Polish texts for the NPC exchange: its schedule, its daily gold budget, and the two
 * dialogs that come before gold may be spent. One dialog covers switching on automatic exchanges,
 * which can then spend gold on their own, and the other covers a single manual run.
 */
import type { npc as english } from '../en/npc.ts';

/**
 * The schedule reasons fall into groups whose wording should stay distinct. Both backoff texts
 * promise a retry after one interval, but one follows a reached threshold and the other a failed
 * visit. The four texts opening with "bez prognozy" each say why no forecast exists: no data, old
 * data, crop that is not rising, or a threshold out of reach. For a manual run, `noLimitBody` and
 * `limitReachedBody` tell apart having no limit from having used it up.
 */
export const npc: Record<keyof typeof english, string> = {
  'npc.autoTitle': 'Auto-NPC',
  'npc.runNow': 'NPC teraz',
  'npc.nextCheckLabel': 'Następna kontrola',
  'npc.budget.usedTodayLabel': 'Zużyto dzisiaj',
  'npc.budget.limitReached': 'Dzienny limit złota NPC wyczerpany',
  'npc.schedule.mode.smart': 'Inteligentnie',
  'npc.schedule.mode.timer': 'Według zegara',
  'npc.schedule.reason.forecast': 'według prognozy',
  'npc.schedule.reason.thresholdReached': 'próg osiągnięty',
  'npc.schedule.reason.thresholdReachedBackoff': 'próg osiągnięty, ponowna próba po jednym odstępie',
  'npc.schedule.reason.retryBackoff': 'ostatnia wizyta nieudana, ponowna próba po jednym odstępie',
  'npc.schedule.reason.maxInterval': 'najdłuższy odstęp',
  'npc.schedule.reason.noData': 'bez prognozy: brak danych',
  'npc.schedule.reason.stale': 'bez prognozy: stare dane',
  'npc.schedule.reason.cropNotRising': 'bez prognozy: zboże nie rośnie',
  'npc.schedule.reason.thresholdUnreachable': 'bez prognozy: próg nieosiągalny',
  'npc.enableWarning.title': 'Włączyć Auto-NPC?',
  'npc.enableWarning.body':
    'Wymiana NPC kosztuje złoto Travian. Gdy Auto-NPC jest włączone, bot może sam wydawać złoto, ilekroć spełnione są warunki.',
  'npc.enableWarning.cancel': 'Anuluj',
  'npc.enableWarning.confirm': 'Włącz',
  'npc.confirmNow.title': 'Uruchomić wymianę NPC?',
  'npc.confirmNow.noLimitBody': 'Nie ma dziennego limitu złota. Wymiana może wydać złoto Travian.',
  'npc.confirmNow.limitReachedBody':
    'Dzisiejszy limit złota na NPC jest wyczerpany. Kolejna wymiana może go przekroczyć.',
  'npc.confirmNow.cancel': 'Anuluj',
  'npc.confirmNow.confirm': 'Uruchom raz',
};
