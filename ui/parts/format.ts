import { getLanguage } from '../i18n/translate.ts';

/** What was never read. */
export const NOT_AVAILABLE = 'N.A.';
/** What does not apply. */
export const NOTHING = '—';

const DAY_MS = 24 * 3_600_000;

const DATE_AND_TIME: Intl.DateTimeFormatOptions = {
  day: 'numeric',
  month: 'short',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
};

/** Making one costs more than a thousand uses. */
const dateTimeFormats = new Map<string, Intl.DateTimeFormat>();

/** Whole, with a space between thousands. */
export function formatLiveAmount(value: number | null | undefined): string {
  if (!isNumber(value)) return NOT_AVAILABLE;
  const digits = String(Math.floor(Math.abs(value))).replace(/\B(?=(\d{3})+$)/g, ' ');
  return value < 0 && digits !== '0' ? `-${digits}` : digits;
}

/** For running text: no line ends within "80 000", nor between an amount of hundreds and its name. */
export function keepFiguresWhole(text: string): string {
  return text.replace(/ (?=\d{3}\b)/g, '\u00a0');
}

/** 3661 → 1:01:01 */
export function formatCountdownSeconds(seconds: number | null | undefined): string {
  if (!isNumber(seconds)) return NOT_AVAILABLE;
  const { hours, minutes, rest } = split(seconds);
  return `${hours}:${pad(minutes)}:${pad(rest)}`;
}

export function formatDurationMs(ms: number | null | undefined): string {
  return isNumber(ms) && ms >= 0 ? formatCountdownSeconds(ms / 1000) : NOT_AVAILABLE;
}

/** The time left to a moment as 00:03:41. */
export function formatClockCountdown(targetMs: number | null | undefined, nowMs: number = Date.now()): string {
  if (!isNumber(targetMs)) return NOTHING;
  const { hours, minutes, rest } = split((targetMs - nowMs) / 1000);
  return `${pad(hours)}:${pad(minutes)}:${pad(rest)}`;
}

/** The time left to a moment as 3:41, and two hours as 120:00; 00:00 once it has come. */
export function formatMinutesCountdown(targetMs: number | null, nowMs: number = Date.now()): string {
  if (targetMs === null) return NOTHING;
  if (targetMs <= nowMs) return '00:00';
  const seconds = Math.floor((targetMs - nowMs) / 1000);
  return `${Math.floor(seconds / 60)}:${pad(seconds % 60)}`;
}

/** 09:05, in the device's time zone. */
export function formatTimeOfDay(time: number | Date): string {
  const date = new Date(time);
  return `${pad(date.getHours())}:${pad(date.getMinutes())}`;
}

/** 14:31:07, in the device's time zone. */
export function formatTimeWithSeconds(time: number | Date): string {
  const date = new Date(time);
  return `${formatTimeOfDay(date)}:${pad(date.getSeconds())}`;
}

/** 09:05 today, 27.12 09:05 on another day. */
export function formatNearTime(time: number, nowMs: number): string {
  const date = new Date(time);
  const isToday = date.toDateString() === new Date(nowMs).toDateString();
  return isToday ? formatTimeOfDay(date) : formatDayAndTime(date);
}

/** With its day once it is a whole day away. */
export function formatClock(time: number | null | undefined, nowMs: number): string {
  if (typeof time !== 'number') return NOTHING;
  return Math.abs(time - nowMs) < DAY_MS ? formatTimeOfDay(time) : formatNearTime(time, nowMs);
}

/** 27.12 09:05 */
export function formatDayAndTime(time: number | Date): string {
  const date = new Date(time);
  return `${pad(date.getDate())}.${pad(date.getMonth() + 1)} ${formatTimeOfDay(date)}`;
}

/** 2026-12-26 11:48 UTC, which reads the same in every country; null for what is no time. */
export function formatUtcTime(iso: string | null): string | null {
  const time = new Date(iso ?? Number.NaN);
  return Number.isNaN(time.getTime()) ? null : `${time.toISOString().slice(0, 16).replace('T', ' ')} UTC`;
}

/** 2026-12-26 11:48, for columns of times. */
export function formatTimestamp(time: number | Date): string {
  const date = new Date(time);
  return `${date.getFullYear()}-${pad(date.getMonth() + 1)}-${pad(date.getDate())} ${formatTimeOfDay(date)}`;
}

/** Date and time as the owner's language writes them. */
export function formatDateTime(time: number | Date): string {
  const locale = localeOfPage();
  let format = dateTimeFormats.get(locale);
  if (!format) {
    format = new Intl.DateTimeFormat(locale, DATE_AND_TIME);
    dateTimeFormats.set(locale, format);
  }
  return format.format(time);
}

/** Sat 26 Dec, in the owner's language; for the few places that name a day. */
export function formatDay(time: number | Date): string {
  return new Date(time).toLocaleDateString(localeOfPage(), { weekday: 'short', day: 'numeric', month: 'short' });
}

export function formatCoordinates({ x, y }: { x: number; y: number }): string {
  return `(${x}|${y})`;
}

/** The facts that are known, on one line. */
export function joinFacts(...facts: (string | null | false | undefined)[]): string {
  return facts.filter(Boolean).join(' · ');
}

export function isNumber(value: unknown): value is number {
  return Number.isFinite(value);
}

function split(seconds: number): { hours: number; minutes: number; rest: number } {
  const left = Math.max(0, Math.floor(seconds));
  return { hours: Math.floor(left / 3600), minutes: Math.floor(left / 60) % 60, rest: left % 60 };
}

/** English as it is written where a day has 24 hours. */
export function localeOfPage(): string {
  const language = getLanguage();
  return language === 'en' ? 'en-GB' : language;
}

function pad(value: number): string {
  return String(value).padStart(2, '0');
}
