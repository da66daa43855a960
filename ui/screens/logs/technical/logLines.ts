import type { LogEntry, LogLevel } from '../../../../src/logging/logStore.ts';

export const MAX_LOG_DOM_NODES = 500;
const AUTO_SCROLL_THRESHOLD_PX = 24;

/** As the device writes it, whatever language the page has. */
const timeFormat = new Intl.DateTimeFormat(undefined, { timeStyle: 'medium' });

const LEVEL_CLASSES: Partial<Record<LogLevel, string>> = { warn: 'log-warn', error: 'log-error' };

export function levelClassName(level: LogLevel): string {
  return LEVEL_CLASSES[level] ?? 'log-info';
}

export function formatLogLine({ timestamp, message }: LogEntry): string {
  return `[${timeFormat.format(timestamp)}] ${message}`;
}

/** Whether the newest line is in sight, so that the next one should be too. */
export function isNearBottom({
  scrollHeight,
  scrollTop,
  clientHeight,
}: Pick<Element, 'scrollHeight' | 'scrollTop' | 'clientHeight'>): boolean {
  return scrollHeight - scrollTop - clientHeight <= AUTO_SCROLL_THRESHOLD_PX;
}

/** The lines that arrived while the history was on its way follow it, each once. */
export function joinHistory(history: readonly LogEntry[], live: readonly LogEntry[]): LogEntry[] {
  const known = new Set(history.map(identityOf));
  return [...history, ...live.filter((entry) => !known.has(identityOf(entry)))];
}

function identityOf({ timestamp, level, message }: LogEntry): string {
  return `${timestamp} ${level} ${message}`;
}
