/** Milliseconds, a date or a text that names a time, as UTC text with milliseconds; null for what is no time. */
export function toIsoTime(time: unknown): string | null {
  if (typeof time !== 'number' && typeof time !== 'string' && !(time instanceof Date)) return null;
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? null : date.toISOString();
}
