/*
 * Formats the moments, ages and durations of build work and reads date texts into epoch
 * milliseconds. The current time comes in as an argument.
 */
import { translate } from '../../i18n/translate.ts';
import { formatClockCountdown, formatDayAndTime, formatTimeOfDay } from '../format.ts';

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

/** 09:05; with day and month from 24 hours ahead. */
export function formatDirectClock(atMs: number, nowMs: number): string {
  const clock = formatTimeOfDay(atMs);
  // A moment already past gives a negative difference and so the clock alone.
  return atMs - nowMs < DAY_MS ? clock : formatDayAndTime(atMs);
}

export function formatDirectAge(observedAtMs: number, nowMs: number): string {
  // A reading from the future counts as 0 minutes old; begun minutes are cut off.
  const minutes = Math.floor(Math.max(0, nowMs - observedAtMs) / MINUTE_MS);
  if (minutes < 60) return translate('build.page.need.ageMinutes', { minutes });
  // 125 minutes become 2 hours and 5 minutes.
  return translate('build.page.need.ageHours', { hours: Math.floor(minutes / 60), minutes: minutes % 60 });
}

/** 3661 → 01:01:01 */
export function formatDurationHms(seconds: number): string {
  return formatClockCountdown(seconds * 1000, 0);
}

/** Epoch milliseconds of a date text; null for anything else. */
export function parseTime(value: unknown): number | null {
  const atMs = typeof value === 'string' ? Date.parse(value) : Number.NaN;
  return Number.isFinite(atMs) ? atMs : null;
}
