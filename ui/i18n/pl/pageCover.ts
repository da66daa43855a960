/*
 * Words a banner in Polish for the time when something covers the game page, from first suspicion
 * through resuming or stopping. Further entries report undelivered Telegram messages and how long
 * the condition has lasted.
 */
import type { pageCover as english } from '../en/pageCover.ts';

/**
 * The duration texts are built to sit inside the `since` text: with hours 1 and minutes 15, the
 * inner part is "1 h 15 min", and the whole reads "Od 14:05 (1 h 15 min)". The parentheses belong
 * to the outer text, so do not add them to the inner ones.
 */
export const pageCover: Record<keyof typeof english, string> = {
  'pageCover.banner.badge': 'Uwaga',
  'pageCover.banner.covered': 'Gra pokazuje okno weryfikacji — naciśnij przycisk w przeglądarce.',
  'pageCover.banner.suspected': 'Wygląda na to, że strona gry jest zasłonięta — bot wstrzymał działania i sprawdza…',
  'pageCover.banner.resuming': 'Okno zniknęło — najpierw skan ataków, potem praca rusza dalej.',
  'pageCover.banner.flapping': 'Strona gry wciąż blokuje kliknięcia — sprawdź przeglądarkę.',
  'pageCover.banner.stopped': 'Bot zatrzymał się, gdy strona była zasłonięta.',
  'pageCover.banner.blind': 'Attack Detection nie widzi ataków',
  'pageCover.banner.telegramNotDelivered': 'Nie dostarczono przez Telegram',
  'pageCover.banner.since': 'Od {{time}} ({{duration}})',
  'pageCover.banner.durationMinutes': '{{minutes}} min',
  'pageCover.banner.durationHours': '{{hours}} h {{minutes}} min',
};
