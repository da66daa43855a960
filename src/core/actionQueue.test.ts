/*
 * Checks the order in which the queue hands out tasks and that a malformed one leaves it
 * unchanged.
 */
import { expect, test } from 'vitest';
import { ActionQueue } from './actionQueue.ts';
import { createTask, type Task } from './tasks.ts';

test('hands out tasks by priority, among equals the oldest first, and takes no others', () => {
  const queue = new ActionQueue();
  const named = (name: string, priority: Task['priority']) => createTask({ type: 'HERO', priority, payload: { name } });
  for (const task of [named('a', 'NORMAL'), named('b', 'BACKGROUND'), named('c', 'NORMAL'), named('d', 'CRITICAL')]) {
    queue.enqueue(task);
  }
  expect(queue.peek()?.payload.name).toBe('d');
  // The fifth call finds the queue empty: null turns into undefined through the optional chaining.
  expect([1, 2, 3, 4, 5].map(() => queue.dequeue()?.payload.name)).toEqual(['d', 'a', 'c', 'b', undefined]);

  // Every object inherits toString, so only an own-key check of the known types refuses this one.
  const unknown = JSON.parse('{"type":"toString","priority":"NORMAL","payload":{},"metadata":{}}');
  expect(() => queue.enqueue(unknown)).toThrow('ActionQueue.enqueue: invalid task (expects a createTask() shape');
  expect(queue.isEmpty()).toBe(true);
});
