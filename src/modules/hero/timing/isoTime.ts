import { toIso } from '../../../utils/isoTime.ts';

/** A stored time in milliseconds; null when it is none. */
export function timeOf(text: unknown): number | null {
  const ms = typeof text === 'string' ? Date.parse(text) : Number.NaN;
  return Number.isFinite(ms) ? ms : null;
}

/** Only the form that `toIso` writes: with milliseconds, and in UTC. */
export function isIsoTimestamp(value: unknown): value is string {
  const ms = timeOf(value);
  return ms !== null && toIso(ms) === value;
}

export function toObservedAtIso(value: unknown): string | null {
  const ms = typeof value === 'number' ? new Date(value).getTime() : timeOf(value);
  return ms !== null && ms > 0 ? toIso(ms) : null;
}

/** Whether a time lies less than so long ago; one in the future does not. */
export function isYoungerThan(atMs: number | null, ageMs: number, nowMs: number): boolean {
  return atMs !== null && nowMs >= atMs && nowMs - atMs < ageMs;
}

export function latestOf(...times: (number | null)[]): number | null {
  const known = times.filter((time) => time !== null);
  return known.length > 0 ? Math.max(...known) : null;
}
