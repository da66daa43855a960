import type { Line } from '../../../i18n/translate.ts';
import { formatTimestamp } from '../../../parts/format.ts';

/** In the time of this device, as everywhere else on the page. */
export function dualTimestamp(iso: string | null): string {
  const time = Date.parse(iso ?? '');
  return Number.isNaN(time) ? '-' : formatTimestamp(time);
}

export function dualRelativeTime(iso: string | null, nowMs: number): Line | null {
  const minutes = Math.floor((nowMs - Date.parse(iso ?? '')) / 60_000);
  if (!Number.isFinite(minutes)) return null;
  if (minutes < 1) return { key: 'dual.time.justNow' };
  if (minutes < 60) return { key: 'dual.time.minutesAgo', values: { count: minutes } };
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return { key: 'dual.time.hoursAgo', values: { count: hours } };
  return { key: 'dual.time.daysAgo', values: { count: Math.floor(hours / 24) } };
}
