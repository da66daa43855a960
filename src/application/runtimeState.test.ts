/*
 * Walks the lifecycle record through its transitions and checks who hears of them and what a new
 * start resets.
 */
import { expect, test } from 'vitest';
import { createRuntimeState } from './runtimeState.ts';

test('goes only where a state leads, and tells every change once', () => {
  const state = createRuntimeState({ now: () => 1_000 });
  const heard: string[] = [];
  // Registered first and throwing each time: the second listener must still hear the states, and
  // moveTo must not fail.
  state.onTransition(() => {
    throw new Error('a broken listener');
  });
  const stopListening = state.onTransition((next) => heard.push(next));

  expect(() => state.moveTo('running')).toThrow('The bot cannot go from stopped to running');
  state.moveTo('starting');
  state.moveTo('starting');
  state.moveTo('running');
  // Ends the subscription before 'error', which is why heard lacks that state. The repeated
  // 'starting' is missing too, being no transition.
  stopListening();
  state.moveTo('error');
  expect(heard).toEqual(['starting', 'running']);
  expect(state.getProcessStartedAt()).toBe(1_000);
});

test('villages are ready, and an error is told, until the next start', () => {
  const state = createRuntimeState();
  state.moveTo('starting');
  state.markVillagesReady();
  state.setLastErrorMessage('no bricks');
  state.moveTo('error');
  expect([state.isVillagesReady(), state.getLastErrorMessage()]).toEqual([true, 'no bricks']);
  state.moveTo('starting');
  expect([state.isVillagesReady(), state.getLastErrorMessage()]).toEqual([false, null]);
});
