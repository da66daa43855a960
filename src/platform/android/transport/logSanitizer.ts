import { sanitizeDiagnosticsString } from '../../../modules/diagnostics/sanitizer/sanitizeText.ts';

const MAX_LOG_LINE_LENGTH = 2_000;
/** Leaves a secret that lies across the limit whole enough to be recognised. */
const CUT_MARGIN = 64;
const QUERY_REDACTED = '?[query]';

const BOT_TOKEN = /bot\d+:[A-Za-z0-9_-]+/g;
const PATH_WITH_QUERY = /(\/[^\s?#"'<>]*)[?#][^\s"'<>]*/g;
const SCRIPT_WITH_QUERY = /(?<=[\w.-])(\.php)\?[^\s"'<>]*/gi;

/** A log text as it may leave the process: without queries, bot tokens and whatever else looks like a secret. */
export function sanitizeAndroidLogText(text: string): string {
  return text.split('\n').map(sanitizeAndroidLogLine).join('\n');
}

export function sanitizeAndroidLogLine(line: string): string {
  if (line === '') return line;
  const bounded = line.slice(0, MAX_LOG_LINE_LENGTH + CUT_MARGIN).replace(BOT_TOKEN, 'bot[REDACTED]');
  return sanitizeDiagnosticsString(stripUrlQueries(bounded), { maxStringLength: MAX_LOG_LINE_LENGTH });
}

function stripUrlQueries(text: string): string {
  return text.replace(PATH_WITH_QUERY, `$1${QUERY_REDACTED}`).replace(SCRIPT_WITH_QUERY, `$1${QUERY_REDACTED}`);
}
