import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { chmodSync, readFileSync, statSync } from 'node:fs';
import { createLogger } from '../src/logging/logger.ts';
import { writeFileWhole } from '../src/modules/storage/jsonFile.ts';
import type { CredentialCipher } from '../src/modules/storage/sealedText.ts';
import { retryWhileBusy } from '../src/utils/busyFile.ts';
import { errorCode } from '../src/utils/errors.ts';

const ALGORITHM = 'aes-256-gcm';
const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;
const OWNER_ONLY = 0o600;

const log = createLogger('STORAGE', '💾');

/** Seals the owner's secrets with a key in a file that only the owner's account reads. */
export function createSecureStorage(keyFile: () => string): CredentialCipher {
  return {
    isAvailable() {
      try {
        ensureKey(keyFile());
        return { ok: true, code: 'secure-storage-available' };
      } catch {
        return { ok: false, code: 'secure-storage-unavailable' };
      }
    },
    encrypt(text) {
      const nonce = randomBytes(NONCE_BYTES);
      const cipher = createCipheriv(ALGORITHM, ensureKey(keyFile()), nonce);
      const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      return Buffer.concat([nonce, cipher.getAuthTag(), sealed]);
    },
    decrypt(bytes) {
      const key = readKey(keyFile());
      if (!key) throw new Error('The key that sealed this is lost.');
      const nonce = bytes.subarray(0, NONCE_BYTES);
      const tag = bytes.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES);
      const decipher = createDecipheriv(ALGORITHM, key, nonce, { authTagLength: TAG_BYTES }).setAuthTag(tag);
      return decipher.update(bytes.subarray(NONCE_BYTES + TAG_BYTES), undefined, 'utf8') + decipher.final('utf8');
    },
  };
}

function ensureKey(path: string): Buffer {
  const known = readKey(path);
  if (known) return known;
  const key = randomBytes(KEY_BYTES);
  // An empty file never was a key: the disk was full.
  const keepsOld = Boolean(statSync(path, { throwIfNoEntry: false })?.size);
  writeFileWhole(path, key, { mode: OWNER_ONLY, keepsOld });
  if (keepsOld) {
    log.warn("It had sealed the Telegram token, the proxy's password and the device's credential: set them up anew.");
  }
  return key;
}

/** Null when there is no key, or what is there can't be one. */
function readKey(path: string): Buffer | null {
  try {
    const { mode, size } = statSync(path);
    // Somebody opened it to others, who may have read it; from now on they can't.
    if (process.platform !== 'win32' && mode & 0o077) chmodSync(path, OWNER_ONLY);
    return size === KEY_BYTES ? retryWhileBusy(() => readFileSync(path)) : null;
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return null;
    throw error;
  }
}
