import { setFlagsFromString } from 'node:v8';

/** A program that sleeps most of its days should spare memory rather than time; the earlier it says so, the more. */
export function keepHeapSmall(): void {
  setFlagsFromString('--optimize-for-size');
}
