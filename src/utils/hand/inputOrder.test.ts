import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import type { GamePage, Locator } from '../gamePage.ts';
import { letGo } from '../letGo.ts';
import { restHand, setHumanPace } from '../pace.ts';
import { installPageInputGate } from '../pageInputGate.ts';
import { wait } from '../wait.ts';
import { humanMouseClick } from './click.ts';
import { startDeadline } from './deadline.ts';
import { pointerOf } from './pointer.ts';
import { clearAndType } from './typing.ts';
import { turnWheel } from './wheel.ts';

beforeAll(() => setHumanPace(1_000));
afterAll(() => setHumanPace(1));
afterEach(() => installPageInputGate(null));

const LATE_MS = 20;

/** A browser that takes its time to answer, and refuses one input. */
function lateBrowser(refused?: string) {
  const seen: string[] = [];
  const take = (input: string) => async () => {
    seen.push(input);
    await wait(LATE_MS);
    if (input === refused) throw new Error('the page is gone');
    seen.push(`${input} done`);
  };
  const page = {
    viewportSize: () => null,
    mouse: {
      move: async () => {},
      down: take('down'),
      up: take('up'),
      wheel: (_: number, distance: number) => take(`wheel ${distance}`)(),
    },
    keyboard: { press: (key: string) => take(key)(), type: (text: string) => take(text)() },
  } as Partial<GamePage> as GamePage;
  return { page, seen };
}

const press = (page: GamePage) => pointerOf(page).press({ rest: () => wait(1) });
const type = (page: GamePage) => clearAndType(page, 'ab', { site: 'a test', backspace: false });
const turn = (page: GamePage, deadline = startDeadline()) =>
  turnWheel(page, { at: { x: 1, y: 1 }, direction: 1 }, [1, 2, 3], deadline);

test.each([
  { act: press, inputs: ['down', 'up'] },
  { act: type, inputs: [expect.stringMatching(/\+A$/), 'a', 'b'] },
  { act: turn, inputs: ['wheel 1', 'wheel 2', 'wheel 3'] },
])('sends $inputs one after the other, however late the browser answers', async ({ act, inputs }) => {
  const { page, seen } = lateBrowser();
  await act(page);
  const sent = seen.filter((entry) => !entry.endsWith(' done'));
  expect(sent).toEqual(inputs);
  expect(seen).toEqual(sent.flatMap((input) => [input, `${input} done`]));
});

test.each([
  { act: press, refused: 'down' },
  { act: type, refused: 'a' },
  { act: turn, refused: 'wheel 2' },
])('sends nothing more once the browser has refused $refused', async ({ act, refused }) => {
  const { page, seen } = lateBrowser(refused);
  await expect(act(page)).rejects.toThrow('the page is gone');
  await wait(3 * LATE_MS);
  expect(seen.at(-1)).toBe(refused);
});

test('turns no wheel when the look before it finds a cover', async () => {
  const { page, seen } = lateBrowser();
  let isBlocked = false;
  const checkPage = async () => {
    isBlocked = true;
  };
  installPageInputGate({ isBlocked: () => isBlocked, checkPage });
  await expect(turn(page)).rejects.toMatchObject({ code: 'page-covered' });
  expect(seen).toEqual([]);
});

test('turns no wheel after the time is over, though the look at the page ends only then', async () => {
  const { page, seen } = lateBrowser();
  installPageInputGate({ isBlocked: () => false, checkPage: () => wait(3 * LATE_MS) });
  await expect(turn(page, startDeadline(2 * LATE_MS))).rejects.toMatchObject({ code: 'HUMAN_MOUSE_DEADLINE_EXCEEDED' });
  await wait(4 * LATE_MS);
  expect(seen).toEqual([]);
});

test('a click gives up in time on a page that does not say whether it is covered', async () => {
  const target = { evaluateAll: async () => null } as Partial<Locator> as Locator;
  installPageInputGate({ isBlocked: () => false, checkPage: () => new Promise(() => {}) });
  const click = humanMouseClick(lateBrowser().page, target, { deadlineMs: LATE_MS });
  await expect(click).rejects.toMatchObject({ code: 'HUMAN_MOUSE_DEADLINE_EXCEEDED' });
});

test.each([
  { random: 0.999, eyes: 150, hand: 200, why: 'the eyes are free a moment before the hand' },
  { random: 0.1, eyes: 100, hand: 110, why: 'but never before the shortest rest is over' },
])('$why', async ({ random, eyes, hand }) => {
  vi.useFakeTimers();
  vi.spyOn(Math, 'random').mockReturnValue(random);
  setHumanPace(1);
  const { page, seen } = lateBrowser();
  const looked = vi.fn();
  letGo(
    restHand(100, 200)
      .then(looked)
      .then(() => press(page)),
  );
  const at = (ms: number) => vi.advanceTimersByTimeAsync(ms - performance.now());
  try {
    const startedAt = performance.now();
    await at(startedAt + eyes - 1);
    expect(looked).not.toHaveBeenCalled();
    await at(startedAt + hand - 1);
    expect([looked.mock.calls.length, seen]).toEqual([1, []]);
    await at(startedAt + hand);
    expect(seen).toEqual(['down']);
  } finally {
    setHumanPace(1_000);
    vi.useRealTimers();
    vi.restoreAllMocks();
  }
});
