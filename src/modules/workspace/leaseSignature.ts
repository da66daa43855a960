/*
 * Checks an Ed25519 signature over a lease payload. The payload becomes canonical text and the raw
 * signature becomes bytes, either of them null when that fails; a caller needs both before it can
 * try a key.
 */
import { verify } from 'node:crypto';
import { canonicalStringify } from '../../game/catalog/canonicalJson.ts';
import { readEd25519PublicKey } from '../../utils/ed25519.ts';
import { asFilledText } from '../../utils/readers.ts';
import { readOr } from '../../utils/readOr.ts';
import type { TrustedLeaseKey } from '../controlPlane/deployment.ts';

export const LEASE_SIGNATURE_ALGORITHM = 'ed25519';

/** 64 bytes in standard Base64, padded or not. */
const SIGNATURE_PATTERN = /^[A-Za-z0-9+/]{86}={0,2}$/;

/** The text that is signed; null for a payload that has none. */
export function canonicalizeLeasePayload(payload: unknown): string | null {
  return readOr(() => canonicalStringify(payload), null);
}

export function decodeSignature(raw: unknown): Buffer | null {
  const text = asFilledText(raw) ?? '';
  // Buffer.from skips characters that aren't Base64 instead of failing, so the pattern has to come
  // first. 86 characters carry 516 bits, just enough for 64 bytes (512).
  return SIGNATURE_PATTERN.test(text) ? Buffer.from(text, 'base64') : null;
}

export function verifyAgainstKey({ publicKeyPem }: TrustedLeaseKey, canonicalText: string, signature: Buffer): boolean {
  const key = readEd25519PublicKey(publicKeyPem);
  // Ed25519 does its own hashing, so no digest is named.
  return key !== null && readOr(() => verify(null, Buffer.from(canonicalText), key, signature), false);
}
