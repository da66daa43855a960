import { expect, test, vi } from 'vitest';
import { ActionQueue } from './actionQueue.ts';
import type { ModuleHealthRecorder } from './moduleHealth.ts';
import { createPageLock, type PageLock } from './pageLock.ts';
import { createQueueProcessor } from './queueProcessor.ts';
import { createTask, type Task } from './tasks.ts';

/**
 * Carries nothing but its type, so createTask fills in NORMAL priority and empty payload and
 * metadata; the tests rely on these defaults for the label and the context.
 */
const farm = createTask({ type: 'FARM' });

test('runs one task under the page lock, named as the task says', async () => {
  // The handler returns the lock's holder as it stands while the handler runs, so the result shows
  // what the processor passed to the lock.
  const { queue, processor, recordError } = setUp((_task, pageLock) => pageLock.getPageLockSnapshot().holder);
  const task = createTask({
    type: 'FARM',
    priority: 'HIGH',
    payload: { villageId: '17' },
    metadata: { lockLabel: 'FARM by hand' },
  });
  queue.enqueue(task);
  queue.enqueue(farm);

  await expect(processor.processNext()).resolves.toMatchObject({
    status: 'ok',
    task,
    result: { label: 'FARM by hand', priority: 'HIGH', context: { villageId: '17' } },
  });
  // Without a lockLabel the label falls back to the task type, and without a villageId the context
  // is null rather than an empty object.
  await expect(processor.processNext()).resolves.toMatchObject({ result: { label: 'FARM', context: null } });
  await expect(processor.processNext()).resolves.toEqual({ status: 'idle', task: null });
  expect(recordError).not.toHaveBeenCalled();
});

test('answers a failure of the handler, and reports it once the page is free', async () => {
  const error = Object.assign(new Error('no lists'), { code: 'FARM_LISTS_MISSING' });
  const { queue, lock, processor, recordError } = setUp(() => {
    throw error;
  });
  // Notes, at the moment of the report, whether nobody holds the page. The check for a returned
  // true below therefore proves the order: the hold ends first, then the failure is recorded.
  recordError.mockImplementation(() => lock.getPageLockSnapshot().holder === null);
  queue.enqueue(farm);
  await expect(processor.processNext()).resolves.toEqual({ status: 'error', task: farm, error });
  expect(recordError).toHaveBeenCalledExactlyOnceWith('farm', 'FARM_LISTS_MISSING');
  expect(recordError).toHaveReturnedWith(true);
});

test('reports a result that reads as a failure', async () => {
  const { queue, processor, recordError } = setUp(() => ({ ok: false, code: 17, reason: 'farm-failed: NO_TROOPS' }));
  queue.enqueue(farm);
  // The handler returned normally, so the outcome stays ok although the health record gets a
  // failure. Its code comes from the prefix of the reason, not from the number 17 or from
  // NO_TROOPS.
  await expect(processor.processNext()).resolves.toMatchObject({ status: 'ok' });
  expect(recordError).toHaveBeenCalledExactlyOnceWith('farm', 'FARM_FAILED');
});

test('counts a task whose wait for the page ended as cancelled, not as failed', async () => {
  const handler = vi.fn();
  const { queue, lock, processor, recordError } = setUp(handler);
  queue.enqueue(farm);
  queue.enqueue(farm);
  let leave = () => {};
  // Occupies the page until leave is called, so that the first processNext has to wait for it.
  const holding = lock.withPageLock(
    () =>
      new Promise<void>((resolve) => {
        leave = resolve;
      }),
  );
  const dropped = processor.processNext();
  // Ends the wait while the first hold is still unfinished. The processor sees a rejection before
  // its handler began, which is what makes the outcome cancelled.
  lock.resetPageLockGeneration();
  await expect(dropped).resolves.toMatchObject({ status: 'error', cancelled: true });
  // With a signal that is already aborted, the abort reason itself comes back as the error.
  await expect(processor.processNext({ signal: AbortSignal.abort('stopped') })).resolves.toEqual({
    status: 'error',
    task: farm,
    error: 'stopped',
    cancelled: true,
  });
  expect(handler).not.toHaveBeenCalled();
  expect(recordError).not.toHaveBeenCalled();
  // Lets the holder finish, so the test leaves no pending promise behind.
  leave();
  await holding;
});

test('answers a task that nobody handles as failed', async () => {
  const { queue, processor, recordError } = setUp(() => {});
  queue.enqueue(createTask({ type: 'BUILD' }));
  const outcome = await processor.processNext();
  expect(outcome).toMatchObject({
    status: 'error',
    error: { message: 'createQueueProcessor: no handler registered for task type "BUILD"' },
  });
  // The handler never started here either, yet this is no cancellation: a missing handler is
  // reported as a failure. toMatchObject ignores extra fields, hence the separate check.
  expect(outcome).not.toHaveProperty('cancelled');
  expect(recordError).toHaveBeenCalledExactlyOnceWith('farm', 'UNCLASSIFIED');
});

/**
 * Builds a fresh queue and lock per call, so no hold or task leaks from one test into the next.
 * Only FARM gets a handler.
 */
function setUp<R>(handler: (task: Task, pageLock: PageLock) => R) {
  const queue = new ActionQueue();
  const lock = createPageLock();
  const recordError = vi.fn<ModuleHealthRecorder['recordError']>(() => true);
  const processor = createQueueProcessor({
    queue,
    handlers: { FARM: (task) => handler(task, lock) },
    withPageLock: lock.withPageLock,
    healthRecorder: { recordError, recordOk: () => true, beginCycle: () => true, endCycle: () => true },
    telemetryModuleKey: 'farm',
  });
  return { queue, lock, processor, recordError };
}
