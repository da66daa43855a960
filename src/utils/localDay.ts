/** "2026-03-05": a day's counters start again at local midnight. */
export function localDayKey(ms: number): string {
  const date = new Date(ms);
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}

/** The local midnight at which the day's counters start again. */
export function nextLocalDayMs(nowMs: number): number {
  return new Date(nowMs).setHours(24, 0, 0, 0);
}

export function isSameLocalDay(atMs: number | null, nowMs: number): boolean {
  return atMs !== null && localDayKey(atMs) === localDayKey(nowMs);
}
