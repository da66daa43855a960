/*
 * Builds command objects over mocks and small functions and checks what passes between page and
 * target. The tests cover the key list, the trimming and reshaping of arguments, the refusal for
 * unserved operations, untouched answers and failures, and subscriptions. Each test creates its
 * own object, so no state carries over between them.
 */
import { expect, test, vi } from 'vitest';
import { COMMAND_EVENTS, COMMAND_OPERATIONS, createCommandObject } from './commandObject.ts';

test('the object has all of its keys, whatever is served, and stays as it is', () => {
  const commands = createCommandObject({});
  // 131 operations plus 5 events; adding or removing a command means changing this number too.
  expect(Object.keys(commands)).toHaveLength(136);
  expect(Object.keys(commands)).toEqual([...Object.keys(COMMAND_OPERATIONS), ...COMMAND_EVENTS]);
  expect(Object.isFrozen(commands)).toBe(true);
});

test('a target gets what the page may pass, as the record that it takes', async () => {
  const revokeMember = vi.fn();
  const setMemberAccess = vi.fn();
  const selectGameWorld = vi.fn();
  const commands = createCommandObject({
    revokeDualMember: revokeMember,
    setWebAccessMember: setMemberAccess,
    selectGameWorld,
  });
  await commands.revokeDualMember('m1');
  await commands.setWebAccessMember('m1', true, ['farm']);
  // Reflect.apply gets past the type check to pass one argument too many. The operation has an
  // arity of 1, so the target sees 'w1' alone.
  await Reflect.apply(commands.selectGameWorld, undefined, ['w1', 'other workspace']);
  expect(revokeMember).toHaveBeenCalledExactlyOnceWith({ memberId: 'm1' });
  expect(setMemberAccess).toHaveBeenCalledExactlyOnceWith({ memberId: 'm1', enabled: true, grants: ['farm'] });
  expect(selectGameWorld).toHaveBeenCalledExactlyOnceWith('w1');
});

test('an operation that nobody serves is refused in every shape', async () => {
  const code = 'operation-not-served';
  const commands = createCommandObject({});
  expect(await commands.listBuildTemplates()).toEqual({ ok: false, success: false, code, reason: code, error: code });
});

test('a target that declines or fails reaches the page as it is', async () => {
  const declined = { ok: false, code: 'dual-cancelled' } as const;
  const commands = createCommandObject({
    leaveDualWorkspace: async () => declined,
    startBot: () => Promise.reject(new Error('Cannot start while the application is stopping.')),
  });
  // toBe compares identity, so a copied or rewrapped answer would fail here.
  expect(await commands.leaveDualWorkspace()).toBe(declined);
  await expect(commands.startBot()).rejects.toThrow('Cannot start while the application is stopping.');
});

test('a subscription needs a callback, and hands on the event alone', () => {
  const leave = () => {};
  const subscribe = vi.fn((_listener: (event: never) => void) => leave);
  const commands = createCommandObject({ onActivity: subscribe });
  expect(() => Reflect.apply(commands.onLog, undefined, ['no'])).toThrow('onLog requires a function callback.');
  // Nobody serves this event, yet the caller still gets a function it can call to unsubscribe.
  expect(commands.onUpdateStatus(() => {})).toBeTypeOf('function');

  const callback = vi.fn();
  expect(commands.onActivity(callback)).toBe(leave);
  const [listener] = subscribe.mock.calls[0] ?? [];
  // Calls the wrapper that the target received with two arguments, as an emitter might; the second
  // must not reach the callback.
  Reflect.apply(listener ?? leave, undefined, ['snapshot', { type: 'event' }]);
  expect(callback).toHaveBeenCalledExactlyOnceWith('snapshot');
});
