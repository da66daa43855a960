/*
 * Emits an error on both output streams and checks that the watcher neither aborts its signal nor
 * says anything.
 */
import { expect, test } from 'vitest';
import { watchForEnd } from './ending.ts';

test('a full disk or an ended reader takes the program its output, not its work', () => {
  const told: string[] = [];
  const { signal } = watchForEnd((text) => told.push(text));
  for (const stream of [process.stdout, process.stderr]) stream.emit('error', new Error('write ENOSPC'));
  expect([signal.aborted, told]).toEqual([false, []]);
});
