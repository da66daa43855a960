import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createPageLock, isPageLockRunReset, type PageLockOptions } from './pageLock.ts';
import { priorityRank, type TaskPriority } from './tasks.ts';

const PRIORITIES: TaskPriority[] = ['CRITICAL', 'HIGH', 'NORMAL', 'BACKGROUND'];

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
});

afterEach(() => {
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

test('serves a thousand mixed waiters in order, each once, through aborts and a reset', async () => {
  const lock = createPageLock();
  const random = seededRandom(7);
  const entry = holdPage(lock);
  const waiters = Array.from({ length: 1_000 }, (_, id) => ({
    id,
    priority: PRIORITIES[Math.floor(random() * 4)] ?? 'NORMAL',
    controller: new AbortController(),
    abortedAfter: random() < 0.3 ? Math.floor(random() * 600) : Number.POSITIVE_INFINITY,
  }));
  const servedIds: number[] = [];
  let holders = 0;

  const endings = waiters.map(({ id, priority, controller }) =>
    lock
      .withPageLock(
        async () => {
          holders += 1;
          expect(holders).toBe(1);
          servedIds.push(id);
          await Promise.resolve();
          for (const waiter of waiters) if (waiter.abortedAfter === servedIds.length) waiter.controller.abort('left');
          if (servedIds.length === 600) lock.resetPageLockGeneration();
          holders -= 1;
          if (id % 10 === 0) throw new Error('failed at work');
          return 'done';
        },
        { priority, signal: controller.signal },
      )
      .catch((error: unknown) =>
        isPageLockRunReset(error) ? 'reset' : error instanceof Error ? error.message : error,
      ),
  );
  for (const waiter of waiters) if (waiter.abortedAfter === 0) waiter.controller.abort('left');
  entry.leave();
  const endedAs = await Promise.all(endings);

  const inOrder = waiters.toSorted((a, b) => priorityRank(a.priority) - priorityRank(b.priority) || a.id - b.id);
  const expected: number[] = [];
  for (const { id, abortedAfter } of inOrder) {
    if (expected.length < 600 && abortedAfter > expected.length) expected.push(id);
  }
  expect(servedIds).toEqual(expected);
  expect(new Set(endedAs)).toEqual(new Set(['done', 'failed at work', 'left', 'reset']));
  waiters.forEach(({ id, abortedAfter }) => {
    const worked = id % 10 === 0 ? 'failed at work' : 'done';
    const ending = servedIds.includes(id) ? worked : abortedAfter <= 600 ? 'left' : 'reset';
    expect(endedAs[id], `waiter ${id}`).toBe(ending);
  });

  expect(lock.getPageLockSnapshot()).toEqual({ holder: null, waiters: [] });
  await expect(lock.withPageLock(() => 'the next run')).resolves.toBe('the next run');
});

test('rejects at once when the signal has already fired, and leaves the page free', async () => {
  const lock = createPageLock();
  const operation = vi.fn();
  await expect(lock.withPageLock(operation, { signal: AbortSignal.abort('stopped') })).rejects.toBe('stopped');
  expect(operation).not.toHaveBeenCalled();
  expect(lock.getPageLockSnapshot().holder).toBeNull();
});

test('shows the holder and the waiters as they will be served', async () => {
  const lock = createPageLock();
  const context = { villageId: '17' };
  const farm = holdPage(lock, { label: 'FARM', context });
  const status = holdPage(lock, { label: 'LIVE_STATUS', priority: 'BACKGROUND' });
  const dodge = holdPage(lock, { label: 'AUTO_DODGE', priority: 'CRITICAL' });

  const snapshot = lock.getPageLockSnapshot();
  context.villageId = 'changed later';
  expect(snapshot).toEqual({
    holder: { label: 'FARM', priority: 'NORMAL', context: { villageId: '17' }, startedAt: 1_000_000 },
    waiters: [
      { label: 'AUTO_DODGE', priority: 'CRITICAL', context: null },
      { label: 'LIVE_STATUS', priority: 'BACKGROUND', context: null },
    ],
  });
  expect(['CRITICAL', 'HIGH', 'NORMAL', 'BACKGROUND'].map(lock.hasWaiterAbove)).toEqual([false, true, true, true]);

  for (const hold of [farm, status, dodge]) hold.leave();
  await lock.whenIdle();
});

describe('admission', () => {
  test('refuses a waiter when its turn comes and serves the next', async () => {
    const lock = createPageLock();
    const token = Symbol('probe');
    const farm = holdPage(lock);
    const refused = vi.fn();
    const build = lock.withPageLock(refused, { label: 'BUILD', priority: 'CRITICAL' });
    const probe = lock.withPageLock(() => 'probed', { admissionToken: token });
    lock.setPageLockAdmissionCheck(({ admissionToken }) => (admissionToken === token ? null : 'page-covered'));
    farm.leave();

    await expect(build).rejects.toMatchObject({
      code: 'page-covered',
      message: 'Page lock wait refused before it ran (page-covered)',
    });
    await expect(probe).resolves.toBe('probed');
    expect(refused).not.toHaveBeenCalled();
  });

  test('lets nobody in while the check fails', async () => {
    const lock = createPageLock();
    lock.setPageLockAdmissionCheck(() => {
      throw new Error('broken');
    });
    await expect(lock.withPageLock(() => 'in')).rejects.toMatchObject({ code: 'page-lock-admission-refused' });
    lock.setPageLockAdmissionCheck(null);
    await expect(lock.withPageLock(() => 'in')).resolves.toBe('in');
  });
});

test('prepares every hold, and fails only the one whose preparation failed', async () => {
  const lock = createPageLock();
  const prepare = vi.fn(async ({ label }: { label: string | null }) => {
    if (label === 'FARM') throw new Error('the page did not resume');
  });
  const farm = vi.fn();
  lock.setPageLockHoldPreparer(prepare);
  const holds = [lock.withPageLock(farm, { label: 'FARM' }), lock.withPageLock(() => 'built', { label: 'BUILD' })];

  await expect(holds[0]).rejects.toThrow('the page did not resume');
  await expect(holds[1]).resolves.toBe('built');
  expect(farm).not.toHaveBeenCalled();
  expect(prepare.mock.calls).toEqual([
    [{ label: 'FARM', priority: 'NORMAL' }],
    [{ label: 'BUILD', priority: 'NORMAL' }],
  ]);
});

test('an abort while the page is prepared still keeps the operation from running', async () => {
  const lock = createPageLock();
  const controller = new AbortController();
  const operation = vi.fn();
  lock.setPageLockHoldPreparer(() => controller.abort('stopped'));
  await expect(lock.withPageLock(operation, { signal: controller.signal })).rejects.toBe('stopped');
  expect(operation).not.toHaveBeenCalled();
});

test('tells when nobody wants the page any more', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const lock = createPageLock();
  const listener = vi.fn(() => {
    throw new Error('listener broke');
  });
  lock.setPageLockIdleListener(listener);
  const first = holdPage(lock);
  const second = holdPage(lock);
  const idle = lock.whenIdle().then(() => expect(second.hasEnded()).toBe(true));

  first.leave();
  await first.ended;
  expect(listener).not.toHaveBeenCalled();
  second.leave();
  await idle;
  expect(listener).toHaveBeenCalledOnce();
  expect(warn).toHaveBeenCalledExactlyOnceWith('⚠️ PAGE LOCK | idle listener failed: listener broke');
  warn.mockRestore();
});

test('reports how long holds took, unless they say nothing about their kind', async () => {
  const onHoldEnded = vi.fn();
  const lock = createPageLock({ onHoldEnded });
  const hold = (label: string, work: () => void = () => {}) =>
    lock.withPageLock(
      () => {
        vi.setSystemTime(Date.now() + 20_000);
        work();
      },
      { label },
    );

  await hold('FARM');
  await hold('BUILD', lock.markLoginHold);
  const sleepForAnHour = () => void vi.setSystemTime(Date.now() + 3_600_000);
  await hold('MILITARY', sleepForAnHour);
  await expect(
    hold('HERO', () => {
      throw new Error('failed at work');
    }),
  ).rejects.toThrow();
  lock.setPageLockHoldPreparer(() => {
    throw new Error('not ready');
  });
  await expect(hold('MARKET')).rejects.toThrow();
  expect(onHoldEnded.mock.calls).toEqual([
    ['FARM', 20_000],
    ['HERO', 20_000],
  ]);
});

test('warns of a long hold once and lets it go on', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const lock = createPageLock();
  const farm = holdPage(lock, { label: 'FARM' });
  await vi.advanceTimersByTimeAsync(179_999);
  expect(warn).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(600_000);
  expect(warn).toHaveBeenCalledOnce();
  expect(lock.getPageLockSnapshot().holder?.label).toBe('FARM');
  farm.leave();
  await farm.ended;
  warn.mockRestore();
});

/** Takes the page and keeps it until told to leave. */
function holdPage(lock: ReturnType<typeof createPageLock>, options?: PageLockOptions) {
  let leave = () => {};
  let hasEnded = false;
  const left = new Promise<void>((resolve) => {
    leave = resolve;
  });
  const ended = lock.withPageLock(async () => {
    await left;
    hasEnded = true;
  }, options);
  return { ended, leave: () => leave(), hasEnded: () => hasEnded };
}

function seededRandom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}
