/*
 * Words the banner shown while something covers the game page, from suspicion through confirmation
 * to resuming or stopping.
 */
import type { pageCover as english } from '../en/pageCover.ts';

/**
 * A duration text fills the slot in since. For 135 minutes, hours is 2 and minutes the remainder
 * 15, giving "2 год 15 хв"; passing 135 as minutes there would overstate it.
 */
export const pageCover: Record<keyof typeof english, string> = {
  'pageCover.banner.badge': 'Увага',
  'pageCover.banner.covered': 'Гра показує вікно перевірки — натисніть кнопку в браузері.',
  'pageCover.banner.suspected': 'Схоже, сторінку гри щось перекрило — бот зупинив дії та перевіряє…',
  'pageCover.banner.resuming': 'Вікно зникло — спершу перевірка атак, потім робота продовжиться.',
  'pageCover.banner.flapping': 'Сторінка гри й далі блокує натискання — перевірте браузер.',
  'pageCover.banner.stopped': 'Бот зупинився, поки сторінку було перекрито.',
  'pageCover.banner.blind': 'Attack Detection не бачить атак',
  'pageCover.banner.telegramNotDelivered': 'Telegram не доставлено',
  'pageCover.banner.since': 'З {{time}} ({{duration}})',
  'pageCover.banner.durationMinutes': '{{minutes}} хв',
  'pageCover.banner.durationHours': '{{hours}} год {{minutes}} хв',
};
