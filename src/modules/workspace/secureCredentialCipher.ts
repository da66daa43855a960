/*
 * Turns a host's secure storage into a credential cipher that refuses to work when the storage
 * isn't good enough. Encrypting and decrypting both judge the storage anew on each call and then
 * check the type of what it returned; a failed check ends in one and the same error. Without a
 * storage, the cipher reports a code of its own and refuses both.
 */
import { readOr } from '../../utils/readOr.ts';
import type { CredentialCipher } from '../storage/sealedText.ts';

/** A platform's own secure storage, as its host hands it over. */
export type SafeStorage = {
  isEncryptionAvailable(): unknown;
  encryptString(text: string): unknown;
  decryptString(sealed: Buffer): unknown;
  /** On Linux, the keyring in use. */
  getSelectedStorageBackend?(): string;
};

const SECURE_STORAGE_CODE = {
  AVAILABLE: 'secure-storage-available',
  UNAVAILABLE: 'secure-storage-unavailable',
  BACKEND_INSECURE: 'secure-storage-backend-insecure',
  NOT_PROVIDED: 'secure-storage-not-provided',
} as const;

const INSECURE_LINUX_BACKENDS = ['basic_text', 'unknown'];

/** For a host that has such a storage; the desktop brings a cipher of its own. */
export function createSafeStorageCredentialCipher({
  safeStorage,
  platform = process.platform,
}: {
  safeStorage: SafeStorage | null;
  platform?: string;
}): CredentialCipher {
  if (!safeStorage) return createUnavailableCredentialCipher();

  const isAvailable = () => {
    // A storage that throws when asked counts as unavailable.
    const code = readOr(() => judge(safeStorage, platform), SECURE_STORAGE_CODE.UNAVAILABLE);
    return Object.freeze({ ok: code === SECURE_STORAGE_CODE.AVAILABLE, code });
  };
  return Object.freeze<CredentialCipher>({
    isAvailable,
    encrypt(text) {
      // When the storage isn't available `sealed` is false, which the Buffer check refuses just
      // like an empty result.
      const sealed = isAvailable().ok && safeStorage.encryptString(text);
      return Buffer.isBuffer(sealed) && sealed.length > 0 ? sealed : refuse();
    },
    decrypt(sealed) {
      const text = isAvailable().ok && safeStorage.decryptString(sealed);
      // An empty string is a valid text here, whereas an empty buffer is refused when encrypting.
      return typeof text === 'string' ? text : refuse();
    },
  });
}

export function createUnavailableCredentialCipher(): CredentialCipher {
  const absence = Object.freeze({ ok: false, code: SECURE_STORAGE_CODE.NOT_PROVIDED });
  return Object.freeze({ isAvailable: () => absence, encrypt: refuse, decrypt: refuse });
}

function judge(safeStorage: SafeStorage, platform: string): string {
  // The host's answer is untyped, so only a real `true` counts, not something merely truthy.
  if (safeStorage.isEncryptionAvailable() !== true) return SECURE_STORAGE_CODE.UNAVAILABLE;
  // On Linux, a host that can't name its backend is judged as 'unknown' and so as insecure; on
  // other platforms the backend isn't asked for.
  const isInsecure =
    platform === 'linux' && INSECURE_LINUX_BACKENDS.includes(safeStorage.getSelectedStorageBackend?.() ?? 'unknown');
  return isInsecure ? SECURE_STORAGE_CODE.BACKEND_INSECURE : SECURE_STORAGE_CODE.AVAILABLE;
}

function refuse(): never {
  throw new Error('Secure storage is unavailable.');
}
