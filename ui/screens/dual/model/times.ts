/*
 * Formats times for the screen: in UTC for everybody, on the local clock, or as an age.
 */
import type { Line } from '../../../i18n/translate.ts';
import { formatTimestamp, formatUtcTime } from '../../../parts/format.ts';

/** One time for all who share the account. */
export function dualTimestamp(iso: string | null): string {
  return formatUtcTime(iso) ?? '-';
}

/** The same on this device's clock, for the title. */
export function localTimestamps(...times: (string | null | undefined)[]): string {
  // The UTC formatter serves as the test here: a time it can't format is left out, separator
  // included.
  return times.flatMap((iso) => (formatUtcTime(iso ?? null) ? formatTimestamp(new Date(iso ?? '')) : [])).join(' · ');
}

export function dualRelativeTime(iso: string | null, nowMs: number): Line | null {
  // Null parses to NaN and ends as null below. Each unit is rounded down: 59 minutes stay minutes,
  // 60 become 1 hour, and 1440 become 1 day. A time in the future gives a negative count and reads
  // as just now.
  const minutes = Math.floor((nowMs - Date.parse(iso ?? '')) / 60_000);
  if (!Number.isFinite(minutes)) return null;
  if (minutes < 1) return { key: 'dual.time.justNow' };
  if (minutes < 60) return { key: 'dual.time.minutesAgo', values: { count: minutes } };
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return { key: 'dual.time.hoursAgo', values: { count: hours } };
  return { key: 'dual.time.daysAgo', values: { count: Math.floor(hours / 24) } };
}
