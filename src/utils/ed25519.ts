import { createPublicKey, type KeyObject } from 'node:crypto';
import { readOr } from './readOr.ts';

export const ED25519_SIGNATURE_BYTES = 64;

/** Never from a private key, of which the public one could be derived: that has no place among trusted keys. */
export function readEd25519PublicKey(pem: unknown): KeyObject | null {
  if (typeof pem !== 'string' || pem.includes('PRIVATE KEY') || !pem.includes('BEGIN PUBLIC KEY')) return null;
  const key = readOr(() => createPublicKey(pem), null);
  return key?.asymmetricKeyType === 'ed25519' ? key : null;
}

/** The bytes of a text in standard Base64, when there are so many and the text is the only way to write them. */
export function readCanonicalBase64(text: unknown, length: number): Buffer | null {
  const bytes = typeof text === 'string' ? Buffer.from(text, 'base64') : null;
  return bytes?.length === length && bytes.toString('base64') === text ? bytes : null;
}
