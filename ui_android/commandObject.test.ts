/*
 * Runs the Android command object against a port made of plain functions. What it posts is
 * recorded as parsed JSON, and answers are fed in through onmessage, so the whole way from a
 * command through the connection and back is covered. The cases are the set of keys, the matching
 * of replies, timeouts and the delivery of events.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createCommandObject, refuseUnserved } from '../src/control/commandObject.ts';
import type { AppPort } from './appConnection.ts';
import { createAndroidCommandObject } from './commandObject.ts';

afterEach(() => void vi.useRealTimers());

function open() {
  const posted: unknown[] = [];
  const port: AppPort = { postMessage: (text) => void posted.push(JSON.parse(text)), onmessage: null };
  // Looks up onmessage at each call, since it is null until the connection has set it.
  const hear = (message: unknown) => port.onmessage?.({ data: JSON.stringify(message) });
  return { commands: createAndroidCommandObject(port), port, posted, hear };
}

test('has the desktop’s keys; forty are forwarded and the rest refuse at once', async () => {
  const { platform, ...members } = createAndroidCommandObject(null);
  expect([platform, Object.keys(members)]).toEqual([{ id: 'android' }, Object.keys(createCommandObject({}))]);
  // Event members are left out, as they throw when called without a callback.
  const operations = Object.entries(members).filter(([key]) => !/^on[A-Z]/.test(key));
  // With no port each forwarded call fails at once, so the code of its answer tells forwarded
  // operations from those that refuse by themselves.
  const answers = await Promise.all(operations.map(([, operation]) => Reflect.apply(operation, null, [])));
  const forwarded = answers.filter(({ code }) => code !== 'android-unsupported');
  // One fewer than the forty forwarded, because getLogHistory answers an empty list instead of a
  // refusal.
  expect(forwarded.filter(({ code }) => code === 'android-ui-bridge-unavailable')).toHaveLength(39);
  expect(await members.getLogHistory()).toEqual([]);
});

test('replies find their calls in any order, and only by number', async () => {
  const { commands, posted, port, hear } = open();
  const calls = [
    Reflect.apply(commands.setFarmSettings, null, [{ a: 1 }, {}, 'extra']),
    commands.getAppSettings(),
    commands.getHeroOverview(),
  ];
  // The third argument 'extra' is cut off, as setFarmSettings is forwarded with two. The greeting
  // carries no number, so calls begin at 1.
  expect(posted.slice(0, 2)).toEqual([
    { kind: 'hello' },
    { kind: 'call', id: 1, method: 'setFarmSettings', args: [{ a: 1 }, {}] },
  ]);
  // Neither broken JSON nor null may disturb the calls that wait, and the textual id '1' must not
  // settle call 1. Replies 3, 2 and 1 then come in reverse. The 'true' of reply 3 is no success,
  // and having no code it gets the default one.
  port.onmessage?.({ data: '{' });
  hear(null);
  hear({ kind: 'reply', id: '1', ok: true, value: 'not this' });
  hear({ kind: 'reply', id: 3, ok: 'true' });
  hear({ kind: 'reply', id: 2, ok: false, code: 'android-ui-not-ready' });
  hear({ kind: 'reply', id: 1, ok: true, value: null });
  expect(await Promise.all(calls)).toEqual([
    null,
    refuseUnserved('android-ui-not-ready'),
    refuseUnserved('android-unsupported'),
  ]);

  // A port that throws while posting must end in a refusal at once and not in a wait for the
  // timeout.
  port.postMessage = () => JSON.parse('');
  expect(await commands.getBotStatus()).toEqual(refuseUnserved('android-ui-bridge-unavailable'));
});

test.each([
  ['getBotStatus', 120_000],
  ['stopBot', 900_000],
] as const)('%s waits %i ms', async (method, ms) => {
  vi.useFakeTimers();
  const answer = open().commands[method]();
  const askedAt = Date.now();
  // Jumps to the next timer, however far off it is, so the clock afterwards shows how long the
  // call would have waited.
  vi.advanceTimersToNextTimer();
  expect([await answer, Date.now() - askedAt]).toEqual([refuseUnserved('android-ui-timeout'), ms]);
});

test('an event reaches all who listened when it came, whatever one of them does', () => {
  const { commands, hear } = open();
  const twice = vi.fn();
  const other = vi.fn();
  // This listener removes the second one during the first event and then throws. Payload 1 still
  // reaches both registrations of twice, payload 2 only the one that is left: 1, 1, 2.
  commands.onLog(() => {
    leave();
    throw new Error('its own fault');
  });
  const leave = commands.onLog(twice);
  commands.onLog(twice);
  commands.onActivity(other);
  // Ended as soon as it began.
  commands.onUpdateStatus(other)();
  for (const payload of [1, 2]) hear({ kind: 'event', channel: 'bot:log', payload });
  expect([twice.mock.calls.flat(), other.mock.calls]).toEqual([[1, 1, 2], []]);
  expect(() => Reflect.apply(commands.onUpdateStatus, null, [7])).toThrow(
    'onUpdateStatus requires a function callback.',
  );
});
