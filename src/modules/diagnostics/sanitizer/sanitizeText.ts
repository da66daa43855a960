import { redactInlineSecrets } from './inlineSecrets.ts';
import { createKnownSecretRedaction } from './knownSecrets.ts';
import { REDACTED, TRUNCATED_SUFFIX } from './markers.ts';
import { limitOf, type SanitizeOptions } from './options.ts';
import { looksLikeEnvironmentFile, redactHeaders, redactHighSignalSecrets, redactValueTokens } from './secretShapes.ts';
import { normalizeUserPaths } from './userPaths.ts';

/** For many texts under the same options. */
export type TextSanitizer = { text(text: string): string; keyName(key: string): string };

export function createTextSanitizer(options: SanitizeOptions): TextSanitizer {
  const limit = limitOf(options, 'maxStringLength');
  const redactKnown = createKnownSecretRedaction(options.secrets ?? []);
  // Known secrets go first: once a cut or another rule has taken a piece of one, the rest is not found.
  const begin = (text: string) => redactKnown(text).slice(0, 2 * limit);
  const redactShapes = (text: string) => redactHeaders(redactHighSignalSecrets(text));

  return {
    text(whole) {
      const text = begin(whole);
      if (looksLikeEnvironmentFile(text)) return REDACTED;
      return finish(redactValueTokens(redactInlineSecrets(redactShapes(text))));
    },
    keyName: (key) => finish(redactShapes(begin(key))),
  };

  function finish(redacted: string): string {
    const text = normalizeUserPaths(redacted, options);
    return text.length > limit ? text.slice(0, limit) + TRUNCATED_SUFFIX : text;
  }
}

/** A text without its secrets and user folders, and no longer than its bound. */
export function sanitizeDiagnosticsString(text: string, options: SanitizeOptions = {}): string {
  return createTextSanitizer(options).text(text);
}
