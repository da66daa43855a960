import { type RelayAnswer, refuseRequest } from '../../application/workspace/webAccess/relay/terms.ts';
import { createKnownSecretRedaction } from '../../modules/diagnostics/sanitizer/knownSecrets.ts';
import { createTextSanitizer } from '../../modules/diagnostics/sanitizer/sanitizeText.ts';

export type KnownSecrets = {
  /** Taken out of every text. */
  credentials: readonly string[];
  /** Taken out of prose only: a village is often called after its player. */
  names: readonly string[];
};

const WITHHELD_FIELDS: readonly string[] = ['telegramChatIds'];
/** Log lines and error texts may quote anything: addresses, paths, headers. */
const PROSE_FIELDS: readonly string[] = ['message', 'lastError', 'errorMessage'];

/** A value as it may leave this device: plain JSON data, without a secret. */
export function toWireValue(value: unknown, { credentials, names }: KnownSecrets): RelayAnswer {
  const redact = createKnownSecretRedaction(credentials);
  const prose = createTextSanitizer({ secrets: [...credentials, ...names] });

  try {
    const text = JSON.stringify(value ?? null, (field, member: unknown) => {
      if (WITHHELD_FIELDS.includes(field)) return undefined;
      if (typeof member !== 'string') return member;
      return PROSE_FIELDS.includes(field) ? prose.text(member) : redact(member);
    });
    return { ok: true, value: JSON.parse(text) };
  } catch {
    return refuseRequest('web-relay-unserializable');
  }
}
