import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { humanPause, paced } from './pace.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

async function pause(drawnMs: number): Promise<number> {
  vi.spyOn(Math, 'random').mockReturnValue((drawnMs - 100) / 201);
  const startedAt = Date.now();
  const paused = humanPause(100, 300);
  await vi.runAllTimersAsync();
  await paused;
  return Date.now() - startedAt;
}

const work = (ms: number) => vi.setSystemTime(Date.now() + ms);

test.each([
  { workMs: 0, lastsMs: 200 },
  { workMs: 30, lastsMs: 170 },
  // A page that loads is looked at anew.
  { workMs: 150, lastsMs: 200 },
  // Somebody set the clock back.
  { workMs: -5_000, lastsMs: 200 },
])('a pause of 200 ms lasts $lastsMs ms after $workMs ms of work', async ({ workMs, lastsMs }) => {
  await pause(200);
  work(workMs);
  expect(await pause(200)).toBe(lastsMs);
});

test('no pause is shorter than its least: a later one makes up for the work', async () => {
  await pause(200);
  work(30);
  expect(await pause(120)).toBe(120);
  expect(await pause(200)).toBe(170);
});

test('a movement lasts as long as it must: the pause after it makes up for the work', async () => {
  await pause(200);
  work(30);
  expect(paced(250)).toBe(250);
  work(250);
  expect(await pause(200)).toBe(170);
});
