/**
 * Turns details, durations and times into short text for messages; an empty or missing detail adds
 * nothing.
 */
export function formatWhyDetail(detail: object | null | undefined): string {
  return detail && Object.keys(detail).length > 0 ? ` | ${JSON.stringify(detail)}` : '';
}

/**
 * Rounds to minutes before splitting, so 59.5 minutes gives '~1 h'. Negative durations show as '~0
 * min'.
 */
export function formatDuration(ms: number): string {
  const minutes = Math.max(0, Math.round(ms / 60_000));
  if (minutes < 60) return `~${minutes} min`;
  const rest = minutes % 60;
  return `~${Math.floor(minutes / 60)} h${rest > 0 ? ` ${rest} min` : ''}`;
}

/** Hours and minutes on this machine's clock. */
export function formatClock(ms: number): string {
  const date = new Date(ms);
  return [date.getHours(), date.getMinutes()].map((part) => String(part).padStart(2, '0')).join(':');
}
