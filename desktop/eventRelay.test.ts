/*
 * Drives the relay through a real command object with one log subscription, and checks what each
 * reader receives. In a scene, log feeds events in, and messagesFor reads them out as 'key:
 * message'.
 */
import { expect, test } from 'vitest';
import { createCommandObject } from '../src/control/commandObject.ts';
import type { LogEntry } from '../src/logging/logStore.ts';
import { createListeners } from '../src/utils/listeners.ts';
import { createEventRelay } from './eventRelay.ts';

function createScene() {
  const lines = createListeners<[LogEntry]>();
  const relay = createEventRelay(createCommandObject({ onLog: lines.add }), ['onLog']);
  const log = (message: string) => lines.notify({ timestamp: 1, level: 'info', message });
  const messagesFor = async (reader: unknown) => {
    const events: [string, LogEntry][] = JSON.parse(await relay.next(reader));
    return events.map(([key, { message }]) => `${key}: ${message}`);
  };
  return { lines, relay, log, messagesFor };
}

test('what happens between two questions waits for the next one, in order', async () => {
  const { log, messagesFor } = createScene();
  // This call subscribes before it returns; a line logged ahead of it would reach nobody.
  const first = messagesFor('page');
  log('one');
  expect(await first).toEqual(['onLog: one']);
  log('two');
  log('three');
  expect(await messagesFor('page')).toEqual(['onLog: two', 'onLog: three']);
});

test('a page that was loaded again begins anew, and leaves one subscription behind', async () => {
  const { lines, relay, log, messagesFor } = createScene();
  const first = messagesFor('page');
  log('one');
  await first;
  log('for the old page');
  // The new reader drops the line kept for the old one.
  const second = messagesFor('page, loaded again');
  log('two');
  expect(await second).toEqual(['onLog: two']);

  relay.stop();
  // Holds only if the change of reader also ended the first subscription, as stop ends just the
  // current ones.
  expect(lines.isEmpty()).toBe(true);
});
