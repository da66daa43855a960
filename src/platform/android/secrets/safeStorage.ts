import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';

/** Seals texts under the key that the app unwraps from the device's key store. The key lives only in here. */
export type AndroidSafeStorage = Readonly<{
  isEncryptionAvailable(): boolean;
  /** The version, the IV, the tag and the ciphertext, in this order. */
  encryptString(text: string): Buffer;
  decryptString(sealed: Buffer): string;
  /** Keeps a copy, and answers whether it did. */
  replaceKey(key: Buffer): boolean;
}>;

export const ANDROID_DATA_KEY_BYTES = 32;

const ALGORITHM = 'aes-256-gcm';
const SEALED_VERSION = 1;
const IV_END = 13;
const HEADER_BYTES = 29;
const CIPHER_OPTIONS = { authTagLength: HEADER_BYTES - IV_END };
/** What was sealed under another label does not open. */
const LABEL = 'taloven.android.sealed-text.1';

export function createAndroidSafeStorage(): AndroidSafeStorage {
  let held: Buffer | null = null;

  return Object.freeze<AndroidSafeStorage>({
    isEncryptionAvailable: () => held !== null,
    encryptString(text) {
      const iv = randomBytes(IV_END - 1);
      const cipher = createCipheriv(ALGORITHM, heldKey(), iv, CIPHER_OPTIONS).setAAD(Buffer.from(LABEL));
      const ciphertext = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      return Buffer.concat([Buffer.of(SEALED_VERSION), iv, cipher.getAuthTag(), ciphertext]);
    },
    decryptString(sealed) {
      const text = open(heldKey(), sealed);
      if (text === null) throw new Error('The sealed value could not be opened.');
      return text;
    },
    replaceKey(key) {
      if (key.length !== ANDROID_DATA_KEY_BYTES) return false;
      held?.fill(0);
      // Not from the pool that small buffers share.
      held = Buffer.alloc(ANDROID_DATA_KEY_BYTES, key);
      return true;
    },
  });

  function heldKey(): Buffer {
    if (!held) throw new Error('Secure storage is unavailable.');
    return held;
  }
}

function open(key: Buffer, sealed: Buffer): string | null {
  if (sealed.length < HEADER_BYTES || sealed[0] !== SEALED_VERSION) return null;
  try {
    const decipher = createDecipheriv(ALGORITHM, key, sealed.subarray(1, IV_END), CIPHER_OPTIONS);
    decipher.setAAD(Buffer.from(LABEL)).setAuthTag(sealed.subarray(IV_END, HEADER_BYTES));
    return Buffer.concat([decipher.update(sealed.subarray(HEADER_BYTES)), decipher.final()]).toString('utf8');
  } catch {
    return null;
  }
}
