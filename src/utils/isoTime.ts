export function toIso(ms: number): string {
  return new Date(ms).toISOString();
}

export function nowIso(): string {
  return toIso(Date.now());
}

/** Any text that names a time. */
export function isTimestamp(value: unknown): value is string {
  return typeof value === 'string' && !Number.isNaN(Date.parse(value));
}

/** The time of day on this machine's clock, as HH:MM:SS. */
export function formatClockTime(ms: number): string {
  return new Date(ms).toTimeString().slice(0, 8);
}

/** Milliseconds, a date or a text that names a time, as UTC text with milliseconds; null for what is no time. */
export function toIsoTime(time: unknown): string | null {
  if (typeof time !== 'number' && typeof time !== 'string' && !(time instanceof Date)) return null;
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? null : date.toISOString();
}
