import type { pageCover as english } from '../en/pageCover.ts';

export const pageCover: Record<keyof typeof english, string> = {
  'pageCover.banner.badge': 'Dikkat',
  'pageCover.banner.covered': 'Oyun bir doğrulama penceresi gösteriyor — tarayıcıda düğmeye bas.',
  'pageCover.banner.suspected': 'Oyun sayfasının önü kapanmış görünüyor — bot durdu ve kontrol ediyor…',
  'pageCover.banner.resuming': 'Pencere kapandı — önce saldırı kontrolü, sonra işe devam.',
  'pageCover.banner.flapping': 'Oyun sayfası tıklamaları engellemeyi sürdürüyor — tarayıcıya bak.',
  'pageCover.banner.stopped': 'Sayfanın önü kapalıyken bot durdu.',
  'pageCover.banner.blind': 'Attack Detection saldırıları göremiyor',
  'pageCover.banner.telegramNotDelivered': 'Telegram iletilemedi',
  'pageCover.banner.since': '{{time}} itibarıyla ({{duration}})',
  'pageCover.banner.durationMinutes': '{{minutes}} dk',
  'pageCover.banner.durationHours': '{{hours}} sa {{minutes}} dk',
};
