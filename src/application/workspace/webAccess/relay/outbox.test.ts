/*
 * Checks the outbox through its public methods: which events it gives up, how batches are cut and
 * what is altered on the way in. The expected numbers depend on the limits in the terms module and
 * have to change with them.
 */
import { expect, test } from 'vitest';
import { createOutbox } from './outbox.ts';

const value = (value: unknown) => ({ ok: true, value }) as const;

test('a full outbox gives up its oldest log lines first, and keeps only the newest state', () => {
  const outbox = createOutbox();
  outbox.addEvent('attack', value('first'));
  outbox.addEvent('activity:changed', value('old'));
  for (let line = 0; line < 598; line++) outbox.addEvent('bot:log', value(line));
  // Replaces the old activity event, so room is made without another drop. The oversized line and
  // the failed conversion below bring the count to 102.
  outbox.addEvent('activity:changed', value('new'));
  outbox.addEvent('bot:log', value('x'.repeat(262_144)));
  outbox.addEvent('bot:log', { ok: false, code: 'web-relay-unserializable' });

  expect(outbox.count()).toMatchObject({ pendingEvents: 500, droppedEvents: 102 });
  const payloads = outbox.takeBatch().events.map(({ payload }) => payload);
  expect([...payloads.slice(0, 2), ...payloads.slice(-2)]).toEqual(['first', 100, 597, 'new']);
});

test.each([
  { sizes: Array(65).fill(1), batches: [64, 1] },
  { sizes: [300_000, 300_000, 1], batches: [1, 2] },
])('results go out in batches of $batches, measured in bytes', ({ sizes, batches }) => {
  const outbox = createOutbox();
  // Each "ü" takes two bytes in UTF-8. Two results of 300,000 exceed 1.2 million bytes together,
  // so the second waits and leaves with the third.
  for (const size of sizes) outbox.addResult({ id: 'id', ...value('ü'.repeat(size)) });
  expect(batches.map(() => outbox.takeBatch().results.length)).toEqual(batches);
});

test("a result too large is answered as such, and no viewer learns this device's right", () => {
  const outbox = createOutbox();
  outbox.addResult({ id: 'id', ...value('x'.repeat(1_048_576)) });
  outbox.addEvent('workspace:state-changed', value({ mayEdit: true, settings: { mayEdit: true, revision: 3 } }));
  expect(outbox.takeBatch()).toEqual({
    results: [{ id: 'id', ok: false, code: 'web-relay-response-too-large' }],
    events: [{ kind: 'workspace:state-changed', payload: { settings: { revision: 3 } } }],
  });
});
