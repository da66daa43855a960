import { compileUnicodeRegExp } from '../../../utils/unicodeText.ts';
import { escapeRegExp } from './escapeRegExp.ts';
import { REDACTED } from './markers.ts';

/** A shorter one counts only as a word of its own, or an account named "Al" would tear up every line. */
const SHORTEST_INSIDE_WORDS = 5;
/** Where the runtime lacks the tables for it, whatever is no plain sign counts. */
const LETTER = compileUnicodeRegExp('\\p{L}', 'u') ? '[\\p{L}\\p{N}]' : '[0-9a-z\\u00c0-\\u1fff\\u3040-\\ud7ff]';

/** Finds the secrets in any letter case, also as an address or a JSON text would carry them. */
export function createKnownSecretRedaction(secrets: readonly string[]): (text: string) => string {
  const spellings = new Set(secrets.filter((secret) => secret.trim() !== '').flatMap(spellingsOf));
  if (spellings.size === 0) return (text) => text;
  // The marker finds itself, so that a second pass leaves it whole.
  const longestFirst = [...spellings.add(REDACTED)].sort((one, other) => other.length - one.length);
  const pattern = new RegExp(longestFirst.map(patternOf).join('|'), 'giu');
  return (text) => text.replace(pattern, REDACTED);
}

function spellingsOf(secret: string): string[] {
  const inForm = new URLSearchParams({ '': secret }).toString().slice(1);
  return [secret, inForm, encodeURIComponent(Buffer.from(secret).toString()), JSON.stringify(secret).slice(1, -1)];
}

function patternOf(spelling: string): string {
  const literal = escapeRegExp(spelling);
  return spelling.length < SHORTEST_INSIDE_WORDS ? `${literal}(?<!${LETTER}${literal})(?!${LETTER})` : literal;
}
