import { createInterface } from 'node:readline';
import type { Readable } from 'node:stream';

/** One line of the protocol between the app and the back end. */
export type Message = Record<string, unknown>;

/** A request that the native side won't carry out. */
export class Refusal extends Error {
  readonly code: string;

  constructor(code: string) {
    super(code.replaceAll('-', ' '));
    this.code = code;
  }
}

export const eachLine = (input: Readable, take: (line: string) => void) => createInterface({ input }).on('line', take);

/** Something went away while it was being told: nobody waits for it then. */
export const isGone = (): void => {};
