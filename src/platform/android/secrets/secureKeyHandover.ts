/*
 * Turns an unknown hand-over value into either a 32-byte key or a code that says why there is
 * none. The result is a union on `available`, so callers must check that before they use `key`.
 */
import { asBase64 } from '../../../modules/storage/sealedText.ts';
import { asText, isRecord } from '../../../utils/readers.ts';
import { ANDROID_DATA_KEY_BYTES } from './safeStorage.ts';

/** Whoever takes the key wipes it afterwards. */
export type SecureKeyHandover = Readonly<
  { available: true; key: Buffer; code: string } | { available: false; key: null; code: string }
>;

const SECURE_KEY_HANDOVER_CODE = {
  DELIVERED: 'android-secure-key-delivered',
  MALFORMED: 'android-secure-key-malformed',
  UNAVAILABLE: 'android-keystore-unavailable',
} as const;

/**
 * A code from outside is passed on only in this narrow form; any other text becomes UNAVAILABLE.
 */
const NATIVE_CODE = /^[a-z0-9-]{1,64}$/;

/** A damaged hand-over can leave the device without sealing, never with a weaker seal. */
export function parseSecureKeyHandover(handover: unknown): SecureKeyHandover {
  const { DELIVERED, MALFORMED, UNAVAILABLE } = SECURE_KEY_HANDOVER_CODE;
  if (!isRecord(handover)) return absent(MALFORMED);
  if (handover.available !== true) return absent(NATIVE_CODE.exec(asText(handover.code) ?? '')?.[0] ?? UNAVAILABLE);

  // Text that isn't base64 becomes an empty buffer, whose length 0 then fails the check below.
  const key = Buffer.from(asBase64(handover.key) ?? '', 'base64');
  if (key.length === ANDROID_DATA_KEY_BYTES) return Object.freeze({ available: true, key, code: DELIVERED });
  // Nobody receives a key of the wrong length, so it is wiped here.
  key.fill(0);
  return absent(MALFORMED);
}

const absent = (code: string): SecureKeyHandover => Object.freeze({ available: false, key: null, code });
