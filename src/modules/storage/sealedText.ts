import { asText, type Reader } from '../../utils/readers.ts';

/** Seals short secrets with the platform's secure storage; `encrypt` and `decrypt` throw when they can't. */
export type CredentialCipher = {
  isAvailable(): { ok: boolean; code: string };
  encrypt(text: string): Buffer;
  decrypt(sealed: Buffer): string;
};

/** Shorter texts may turn up in sealed bytes by chance. */
const SHORTEST_TELLING_BYTES = 4;

export const asBase64: Reader<string> = (raw) => /^[A-Za-z0-9+/]+={0,2}$/.exec(asText(raw) ?? '')?.[0] ?? null;

export function canSeal(cipher: CredentialCipher): boolean {
  try {
    return cipher.isAvailable().ok === true;
  } catch {
    return false;
  }
}

/** A secret as it may be stored, in Base64; null unless the sealing proves that it hides the text and gives it back. */
export function sealText(cipher: CredentialCipher, text: string): string | null {
  try {
    const sealed = cipher.encrypt(text);
    const clear = Buffer.from(text);
    const isHidden = clear.length < SHORTEST_TELLING_BYTES ? !sealed.equals(clear) : !sealed.includes(clear);
    return sealed.length > 0 && isHidden && cipher.decrypt(sealed) === text ? sealed.toString('base64') : null;
  } catch {
    return null;
  }
}

/** Null when it can't be opened: sealed elsewhere, damaged, or the secure storage is away. */
export function unsealText(cipher: CredentialCipher, sealed: string): string | null {
  try {
    return cipher.decrypt(Buffer.from(sealed, 'base64'));
  } catch {
    return null;
  }
}
