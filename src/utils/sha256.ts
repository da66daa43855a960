import { createHash } from 'node:crypto';

/** SHA-256 of a text in lower-case hexadecimal. */
export function sha256(text: string): string {
  return createHash('sha256').update(text, 'utf8').digest('hex');
}
