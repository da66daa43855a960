/*
 * Turkish banner texts for a game page that is covered by another window, following it from
 * suspicion through confirmation to resuming or stopping, with the time since it began.
 */
import type { pageCover as english } from '../en/pageCover.ts';

/**
 * The duration texts produce a string that fits the {{duration}} slot of the since text. Hours 1
 * and minutes 20 give "1 sa 20 dk", and with time 14:05 the whole line reads "Başlangıç: 14:05 (1
 * sa 20 dk)". The resuming text promises an attack scan before work goes on, so it depends on that
 * order.
 */
export const pageCover: Record<keyof typeof english, string> = {
  'pageCover.banner.badge': 'Dikkat',
  'pageCover.banner.covered': 'Oyun bir doğrulama penceresi gösteriyor — tarayıcıdaki düğmeye basın.',
  'pageCover.banner.suspected': 'Oyun sayfasının önü kapanmış görünüyor — bot durdu ve kontrol ediyor…',
  'pageCover.banner.resuming': 'Pencere kapandı — önce saldırı taraması, sonra işe devam.',
  'pageCover.banner.flapping': 'Oyun sayfası tıklamaları engellemeyi sürdürüyor — tarayıcıya bakın.',
  'pageCover.banner.stopped': 'Sayfanın önü kapalıyken bot durdu.',
  'pageCover.banner.blind': 'Attack Detection saldırıları göremiyor',
  'pageCover.banner.telegramNotDelivered': 'Telegram iletilemedi',
  'pageCover.banner.since': 'Başlangıç: {{time}} ({{duration}})',
  'pageCover.banner.durationMinutes': '{{minutes}} dk',
  'pageCover.banner.durationHours': '{{hours}} sa {{minutes}} dk',
};
