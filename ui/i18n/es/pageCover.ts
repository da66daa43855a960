/*
 * Words the Spanish banner shown when something covers the game page, from suspicion through a
 * confirmed verification window to resuming or stopping.
 */
import type { pageCover as english } from '../en/pageCover.ts';

/**
 * A duration is worded first and then placed in since: 135 minutes split into hours 2 and minutes
 * 15 give "2 h 15 min", and with time 14:05 "Desde las 14:05 (2 h 15 min)".
 */
export const pageCover: Record<keyof typeof english, string> = {
  'pageCover.banner.badge': 'Atención',
  'pageCover.banner.covered': 'El juego muestra una ventana de verificación: pulsa el botón en el navegador.',
  'pageCover.banner.suspected': 'Algo parece tapar la página del juego: el bot ha parado y lo está comprobando…',
  'pageCover.banner.resuming': 'La ventana ya no está: primero se miran los ataques y luego sigue el trabajo.',
  'pageCover.banner.flapping': 'La página del juego sigue bloqueando los clics: mira el navegador.',
  'pageCover.banner.stopped': 'El bot se detuvo mientras la página estaba tapada.',
  'pageCover.banner.blind': 'Attack Detection no puede ver ataques',
  'pageCover.banner.telegramNotDelivered': 'Telegram sin entregar',
  'pageCover.banner.since': 'Desde las {{time}} ({{duration}})',
  'pageCover.banner.durationMinutes': '{{minutes}} min',
  'pageCover.banner.durationHours': '{{hours}} h {{minutes}} min',
};
