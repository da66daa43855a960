import { toIsoTime } from '../../utils/isoTime.ts';
import { asRecord, asText, isRecord, type JsonRecord } from '../../utils/readers.ts';
import { readOr } from '../../utils/readOr.ts';
import { DIAGNOSTICS_LIMITS } from './diagnosticsFormat.ts';
import type { SanitizeOptions } from './sanitizer/options.ts';
import { sanitizeDiagnostics } from './sanitizer/sanitizeDiagnostics.ts';
import { createTextSanitizer } from './sanitizer/sanitizeText.ts';
import { asScalar, type SectionReader } from './stateSections.ts';

const { maxJournalEvents, maxLogMessageLength } = DIAGNOSTICS_LIMITS;

/** The log comes oldest first. */
export function recentLogsReader(maxEntries: number, hidden: SanitizeOptions): SectionReader {
  const sanitize = createTextSanitizer({ ...hidden, maxStringLength: maxLogMessageLength });
  const readEntry = ({ timestamp, level, message }: JsonRecord) => ({
    timestamp: toIsoTime(timestamp),
    level: asText(level),
    message: sanitize.text(asText(message) ?? JSON.stringify(sanitizeDiagnostics(message, hidden))),
  });
  return (log) => {
    if (!Array.isArray(log)) return null;
    return readWindow(log, log.slice(Math.max(0, log.length - maxEntries)), maxEntries, readEntry);
  };
}

/** The journal comes newest first. */
export const readRecentEvents: SectionReader = (events) =>
  Array.isArray(events) ? readWindow(events, events.slice(0, maxJournalEvents), maxJournalEvents, readEvent) : null;

function readWindow(
  all: readonly unknown[],
  window: readonly unknown[],
  maxEntries: number,
  read: (entry: JsonRecord) => JsonRecord | null,
): JsonRecord {
  const entries = window.filter(isRecord).flatMap((entry) => readOr(() => read(entry), null) ?? []);
  return {
    maxEntries,
    totalAvailable: all.length,
    returned: entries.length,
    truncated: all.length > window.length,
    malformedCount: window.length - entries.length,
    entries,
  };
}

function readEvent({ module, kind, severity, villageId, villageName, params, details, at }: JsonRecord) {
  if (typeof module !== 'string' || typeof kind !== 'string') return null;
  return {
    module,
    kind,
    severity: asText(severity),
    villageId: asText(villageId),
    villageName: asText(villageName),
    params: scalarsOf(params),
    details: Array.isArray(details) ? details.map(scalarsOf) : [],
    at: toIsoTime(at),
  };
}

function scalarsOf(raw: unknown): JsonRecord {
  return Object.fromEntries(Object.entries(asRecord(raw) ?? {}).filter(([, value]) => asScalar(value) === value));
}
