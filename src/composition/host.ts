import type { CredentialCipher } from '../modules/storage/sealedText.ts';

/** What only the program around the back end can bring. */
export type HostServices = {
  safeStorage: CredentialCipher;
  /** Asks the owner whether a dangerous step may be taken; without a window it may not. */
  confirm(request: unknown): Promise<boolean>;
  /** Saves a text where the owner wants it; answers the file's name, or null when the owner doesn't. */
  saveText(file: { fileName: string; text: string }): Promise<string | null>;
  /** The path of the file that the owner chose, or null. */
  chooseFile(): Promise<string | null>;
};

/** The host comes after the composition; until then nothing can be sealed and nobody can be asked. */
export function createLateHost(): { host: HostServices; provideHost(services: HostServices): void } {
  let provided: HostServices | null = null;
  const storage = (): CredentialCipher => {
    if (!provided) throw new Error('There is no secure storage.');
    return provided.safeStorage;
  };

  return {
    host: {
      safeStorage: {
        isAvailable: () => provided?.safeStorage.isAvailable() ?? { ok: false, code: 'secure-storage-missing' },
        encrypt: (text) => storage().encrypt(text),
        decrypt: (sealed) => storage().decrypt(sealed),
      },
      confirm: async (request) => provided?.confirm(request) ?? false,
      saveText: async (file) => provided?.saveText(file) ?? null,
      chooseFile: async () => provided?.chooseFile() ?? null,
    },
    provideHost(services) {
      provided = services;
    },
  };
}
