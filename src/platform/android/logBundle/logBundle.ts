import type { LogEntry } from '../../../logging/logStore.ts';
import { toIso } from '../../../utils/isoTime.ts';
import { asInteger, asRecord, asText, within } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import { type AndroidBundleInfo, describeAndroidBundleInfo } from '../bundleInfo.ts';
import { sanitizeAndroidLogLine } from '../transport/logSanitizer.ts';

export type LogBundleContent = {
  info: AndroidBundleInfo;
  /** What the app says of the device. */
  device: unknown;
  runtimeEntries: readonly LogEntry[];
  /** The ends of the app's own two log files; null where there is none. */
  javaLogBackup: string | null;
  javaLog: string | null;
  secrets: readonly string[];
  now: number;
  nodeVersion: string;
};

export const JAVA_LOG_FILE = 'java-log.txt';

const MOST_ENTRIES = 5_000;
/** Cutting out anything shorter would shred the log. */
const MIN_SECRET_LENGTH = 4;
const SECRET_REDACTED = '[REDACTED]';
const LONGEST_DEVICE_TEXT = 40;

const asSdk = within(1, 999, asInteger);

/** One text for whoever looks into a problem, without the device's secrets in any spelling that a log knows. */
export function buildLogBundle(content: LogBundleContent): string {
  const entries = content.runtimeEntries.slice(-MOST_ENTRIES);
  const sections = [
    [
      '# TALOVEN Android log bundle',
      `created ${toIso(content.now)}`,
      `app ${describeAndroidBundleInfo(content.info)}`,
      `device ${describeDevice(content.device)}`,
      `node ${content.nodeVersion}`,
    ],
    [`## runtime log (in-app, last ${entries.length} entries)`, ...entries.flatMap(linesOfEntry)],
    [`## ${JAVA_LOG_FILE}.1 (older)`, ...linesOfFile(content.javaLogBackup)],
    [`## ${JAVA_LOG_FILE} (current)`, ...linesOfFile(content.javaLog)],
  ];
  const spellings = spell(content.secrets);
  const clean = (line: string) =>
    sanitizeAndroidLogLine(spellings.reduce((text, spelling) => text.replaceAll(spelling, SECRET_REDACTED), line));
  return `${sections.map((lines) => lines.map(clean).join('\n')).join('\n\n')}\n`;
}

function describeDevice(device: unknown): string {
  const { release, sdkInt, manufacturer, model } = asRecord(device) ?? {};
  const name = (raw: unknown) =>
    (asText(raw) ?? '')
      .replace(/[^\w .()-]/g, '')
      .trim()
      .slice(0, LONGEST_DEVICE_TEXT) || 'unknown';
  return `Android ${name(release)} (SDK ${asSdk(sdkInt) ?? '?'}), ${name(manufacturer)} ${name(model)}`;
}

function linesOfEntry({ timestamp, level, message }: LogEntry): string[] {
  return message.split('\n').map((line) => `${toIso(timestamp)} ${level} ${line}`);
}

function linesOfFile(text: string | null): string[] {
  return text === null ? ['(none)'] : text.replace(/\n$/, '').split('\n');
}

/** The longest first, so that none is left in pieces by one that it contains. */
function spell(secrets: readonly string[]): string[] {
  const spellings = secrets
    .filter((secret) => secret.length >= MIN_SECRET_LENGTH)
    .flatMap((secret) => [
      secret,
      JSON.stringify(secret).slice(1, -1),
      readOr(() => encodeURIComponent(secret), secret),
    ]);
  return [...new Set(spellings)].sort((a, b) => b.length - a.length);
}
