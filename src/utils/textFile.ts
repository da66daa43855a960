import { readFileSync } from 'node:fs';
import { retryWhileBusy } from './busyFile.ts';

/** The text of a file as an editor may have saved it: UTF-8 or UTF-16, with or without a byte order mark. */
export function readTextFile(path: string): string {
  const bytes = retryWhileBusy(() => readFileSync(path));
  const [first, second] = bytes;
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes);
  return new TextDecoder(first === 0xff && second === 0xfe ? 'utf-16le' : 'utf-8').decode(bytes);
}
