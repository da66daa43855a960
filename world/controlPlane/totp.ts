import { createHmac, randomInt } from 'node:crypto';

const BASE32 = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567';
const STEP_MS = 30_000;

export const randomBase32 = (length: number) => Array.from({ length }, () => BASE32[randomInt(32)]).join('');

/** What an authenticator app shows for this key at that time (RFC 6238). */
export function totpCode(secret: string, at: number): string {
  const bits = [...secret].map((letter) => BASE32.indexOf(letter).toString(2).padStart(5, '0')).join('');
  const key = Buffer.from((bits.match(/.{8}/g) ?? []).map((byte) => Number.parseInt(byte, 2)));
  const step = Buffer.alloc(8);
  step.writeBigUInt64BE(BigInt(Math.floor(at / STEP_MS)));
  const digest = createHmac('sha1', key).update(step).digest();
  const number = digest.readUInt32BE(digest.readUInt8(19) & 0x0f) & 0x7fffffff;
  return String(number % 1_000_000).padStart(6, '0');
}

/** The code before and the one after count too. */
export function isTotpCode(code: unknown, secret: string, at: number): boolean {
  return [-STEP_MS, 0, STEP_MS].some((offset) => totpCode(secret, at + offset) === code);
}
