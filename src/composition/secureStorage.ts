import type { CredentialCipher } from '../modules/storage/sealedText.ts';

/** The host's secure storage comes after the composition; until then nothing can be sealed. */
export function createLateCipher(): { cipher: CredentialCipher; provideCipher(cipher: CredentialCipher): void } {
  let provided: CredentialCipher | null = null;
  const required = (): CredentialCipher => {
    if (!provided) throw new Error('There is no secure storage.');
    return provided;
  };

  return {
    cipher: {
      isAvailable: () => provided?.isAvailable() ?? { ok: false, code: 'secure-storage-missing' },
      encrypt: (text) => required().encrypt(text),
      decrypt: (sealed) => required().decrypt(sealed),
    },
    provideCipher(cipher) {
      provided = cipher;
    },
  };
}
