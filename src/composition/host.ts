import type { SignInDialogs } from '../application/workspace/webAccess/approvals.ts';
import type { CredentialCipher } from '../modules/storage/sealedText.ts';
import { createUnavailableCredentialCipher } from '../modules/workspace/secureCredentialCipher.ts';

/** What only the program around the back end can bring. */
export type HostServices = SignInDialogs & {
  safeStorage: CredentialCipher;
  /** Asks the owner whether a dangerous step may be taken; without a window it may not. */
  confirm(request: unknown): Promise<boolean>;
  /** Saves a text where the owner wants it; answers the file's name, or null when the owner doesn't. */
  saveText(file: { fileName: string; text: string }): Promise<string | null>;
  /** The path of the file that the owner chose, or null. */
  chooseFile(): Promise<string | null>;
  /** Shows an address in the owner's own browser; answers whether that started. */
  openInBrowser(url: string): Promise<boolean>;
};

/** The host comes after the composition; until then nothing can be sealed and nobody can be asked. */
export function createLateHost(): { host: HostServices; provideHost(services: HostServices): void } {
  let provided: HostServices | null = null;
  const storage = () => provided?.safeStorage ?? createUnavailableCredentialCipher();

  return {
    host: {
      safeStorage: {
        isAvailable: () => storage().isAvailable(),
        encrypt: (text) => storage().encrypt(text),
        decrypt: (sealed) => storage().decrypt(sealed),
      },
      confirm: async (request) => provided?.confirm(request) ?? false,
      reviewSignIn: async (request) => provided?.reviewSignIn(request) ?? null,
      tellSignInUndecided: () => provided?.tellSignInUndecided(),
      saveText: async (file) => provided?.saveText(file) ?? null,
      chooseFile: async () => provided?.chooseFile() ?? null,
      openInBrowser: async (url) => provided?.openInBrowser(url) ?? false,
    },
    provideHost(services) {
      provided = services;
    },
  };
}
