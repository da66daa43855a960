import { isSecretClassifiedValue } from '../secretClassification.ts';
import { REDACTED } from './markers.ts';

// Log lines carry what strangers wrote: no pattern here may try the same stretch of text again and again.
const ASSIGNMENT_LINE = /(?:^|\n|\\n)[ \t]*(?:export[ \t]+)?[A-Za-z_]\w*[ \t]*=/g;
const PRIVATE_KEY_LABEL = '(?=[A-Z0-9 ]*PRIVATE KEY)[A-Z0-9 ]*-----';
const PRIVATE_KEY = new RegExp(`-----BEGIN${PRIVATE_KEY_LABEL}.*?(?:-----END${PRIVATE_KEY_LABEL}|$)`, 'gs');
const DATABASE_URL =
  /\b(?:postgres(?:ql)?|mysql|mariadb|mongodb(?:\+srv)?|rediss?|mssql|sqlserver|amqps?):\/\/[^\s"'<>]*/gi;
/** Up to the last "@": a password may hold one too. */
const USER_INFO = /:\/\/(?<=\b[a-z][a-z0-9+.-]*:\/\/)[^\s/?#"'<>]+@/gi;
const BEARER = /\b(bearer)\s+[\w.~+/=-]+/gi;
const WEB_TOKEN = /\beyJ[\w-]{5,}(\.[\w-]{5,}\.[\w-]{5,})?/g;
/** In an address it stands right behind "bot". */
const TELEGRAM_TOKEN = /(?<!\d)\d{6,12}:[\w-]{30,}/g;
const AUTHORIZATION = /\b(authorization\\?["']?\s*[:=]\s*\\?["']?)(?:(?:bearer|basic|token|digest)\s+)?[^\s"'\\,;]+/gi;
const COOKIE = /\b((?:set-)?cookie\\?["']?\s*[:=]\s*)[^\r\n]*/gi;
const RUN = /[^\s"'<>]+/g;

export function looksLikeEnvironmentFile(text: string): boolean {
  return (text.match(ASSIGNMENT_LINE)?.length ?? 0) >= 2;
}

export function redactHighSignalSecrets(text: string): string {
  return text
    .replace(PRIVATE_KEY, REDACTED)
    .replace(DATABASE_URL, REDACTED)
    .replace(USER_INFO, `://${REDACTED}@`)
    .replace(BEARER, `$1 ${REDACTED}`)
    .replace(WEB_TOKEN, (start, rest) => (rest ? REDACTED : start))
    .replace(TELEGRAM_TOKEN, REDACTED);
}

export function redactHeaders(text: string): string {
  return text.replace(AUTHORIZATION, `$1${REDACTED}`).replace(COOKIE, `$1${REDACTED}`);
}

/** Whatever names one of the bot's own secret files or variables. */
export function redactValueTokens(text: string): string {
  if (!isSecretClassifiedValue(text)) return text;
  return text.replace(RUN, (run) => (isSecretClassifiedValue(run) ? REDACTED : run));
}
