import { REDACTED } from './markers.ts';
import { isSensitiveDiagnosticsKey } from './sensitiveKeys.ts';

/** A name, bare or in quotes that may be escaped, and its separator. */
const KEY = /(?<=^|[^\w.\\-]|\\[nrt])(\\*["']?)([-_.]*[A-Za-z][\w.-]*)\1[ \t]*([:=])[ \t]*/g;
const OPENING_QUOTE = /^\\{0,15}["']/;
const END_AFTER_COLON = /[\r\n,;&}\]]|\\[nrt]|$/;
const END_AFTER_EQUALS = /[\s,;&}\]"'\\]|$/;
const NO_SECRET = /^(?:|true|false|null)$/i;

/** Replaces the value of every pair in a text whose name is sensitive. */
export function redactInlineSecrets(text: string): string {
  const keys = new RegExp(KEY);
  let redacted = '';
  let copiedTo = 0;
  for (let key = keys.exec(text); key; key = keys.exec(text)) {
    const [, , name = '', separator] = key;
    if (!isSensitiveDiagnosticsKey(name)) continue;
    const rest = text.slice(keys.lastIndex);
    const quote = OPENING_QUOTE.exec(rest)?.[0] ?? '';
    const length = quote ? quotedEnd(rest, quote) : findInlineValueEnd(rest, separator);
    if (NO_SECRET.test(rest.slice(0, length))) continue;
    redacted += text.slice(copiedTo, keys.lastIndex) + quote + REDACTED + quote;
    keys.lastIndex += length;
    copiedTo = keys.lastIndex;
  }
  return redacted + text.slice(copiedTo);
}

function findInlineValueEnd(value: string, separator: string | undefined): number {
  if (value.startsWith('{') || value.startsWith('[')) return bracketedEnd(value);
  return value.search(separator === ':' ? END_AFTER_COLON : END_AFTER_EQUALS);
}

/** The closing quote is escaped exactly as deeply as the opening one. */
function quotedEnd(value: string, quote: string): number {
  let backslashes = 0;
  for (let at = quote.length; at < value.length; at += 1) {
    if (value[at] === quote.at(-1) && backslashes === quote.length - 1) return at + 1;
    backslashes = value[at] === '\\' ? backslashes + 1 : 0;
  }
  return value.length;
}

function bracketedEnd(value: string): number {
  let depth = 0;
  let quote: string | null = null;
  for (let at = 0; at < value.length; at += 1) {
    const character = value.charAt(at);
    if (quote) {
      if (character === '\\') at += 1;
      else if (character === quote) quote = null;
    } else if (character === '"' || character === "'") quote = character;
    else if (character === '{' || character === '[') depth += 1;
    else if (character === '}' || character === ']') depth -= 1;
    if (depth === 0) return at + 1;
  }
  return value.length;
}
