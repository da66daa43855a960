/*
 * Decides which public keys may vouch for updates, from a list of unknown shape. The list is
 * accepted or refused as a whole, with a code for the first rule it breaks: present, well formed
 * with distinct ids, and free of development keys unless the caller allows them.
 */
import { readEd25519PublicKey } from '../../../utils/ed25519.ts';
import { listOf } from '../../../utils/readers.ts';
import { hasExactly } from './checks.ts';

export type TrustedUpdateKey = { keyId: string; publicKeyPem: string };

export type TrustVerdict = { ok: true; keys: readonly TrustedUpdateKey[] } | { ok: false; code: string };

export const TRUSTED_UPDATE_KEY_ID_PATTERN = /^[A-Za-z0-9._:-]{1,128}$/;

const TRUSTED_UPDATE_KEY_FIELDS = ['keyId', 'publicKeyPem'];
const DEVELOPMENT_UPDATE_KEY_ID = 'development-operator-key';
const DEVELOPMENT_UPDATE_KEY_ID_PREFIX = 'taloven-local-dev-';

export function validateTrustedUpdateKeys(entries: unknown, allowDevelopmentKeys: boolean): TrustVerdict {
  if (!Array.isArray(entries) || entries.length === 0) return { ok: false, code: 'update-trust-missing' };
  const keys = listOf(readKey)(entries);
  // The empty fallback only serves a list that could not be read, which the next line refuses.
  const ids = keys?.map(({ keyId }) => keyId) ?? [];
  // Ids must be distinct, since a manifest names its key by id: the same key listed twice gives
  // two ids but a set of one.
  if (!keys || new Set(ids).size !== ids.length) return { ok: false, code: 'update-trust-invalid' };
  if (!allowDevelopmentKeys && ids.some(isDevelopmentUpdateKeyId))
    return { ok: false, code: 'update-trust-development-key' };
  return { ok: true, keys };
}

function readKey(entry: unknown): TrustedUpdateKey | null {
  if (!hasExactly(entry, TRUSTED_UPDATE_KEY_FIELDS)) return null;
  const { keyId, publicKeyPem } = entry;
  if (typeof keyId !== 'string' || typeof publicKeyPem !== 'string') return null;
  // The PEM must really parse as an Ed25519 public key; a plausible id alone is not enough.
  return TRUSTED_UPDATE_KEY_ID_PATTERN.test(keyId) && readEd25519PublicKey(publicKeyPem)
    ? { keyId, publicKeyPem }
    : null;
}

function isDevelopmentUpdateKeyId(keyId: string): boolean {
  return keyId === DEVELOPMENT_UPDATE_KEY_ID || keyId.startsWith(DEVELOPMENT_UPDATE_KEY_ID_PREFIX);
}
