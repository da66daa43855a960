/*
 * Plays a browser tab and its command line to see when the screencast that keeps a page drawn
 * starts and stops. Holding and releasing a real page lock marks the work, while fake time delays
 * the browser's answers so that work can end before they arrive.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { createPageLock } from '../../core/pageLock.ts';
import { keepUnseenPageDrawn } from './unseenPage.ts';

type Tab = Parameters<typeof keepUnseenPageDrawn>[0];

const tabIn = ({ send, ...context }: { pages: () => unknown[]; send: unknown; on?: unknown }) =>
  ({ context: { on: () => {}, ...context }, devTools: { send } }) as unknown as Tab;

const ANSWER_MS = 10;
const answer = () => new Promise((resolve) => setTimeout(resolve, ANSWER_MS));
/**
 * Fifty milliseconds cover the two answers that follow each other for a minimised window: its
 * state after 10 ms, the start of the screencast after 20 ms.
 */
const passAnswers = () => vi.advanceTimersByTimeAsync(5 * ANSWER_MS);

beforeAll(() => void vi.useFakeTimers());
afterAll(() => void vi.useRealTimers());

test.each([
  { where: 'alone in its window', tabs: 1, windowState: 'normal', drawn: [] },
  { where: 'behind another tab', tabs: 2, windowState: 'normal', drawn: ['startScreencast', 'work', 'stopScreencast'] },
  { where: 'minimised', tabs: 1, windowState: 'minimized', drawn: ['startScreencast', 'work', 'stopScreencast'] },
])('a page $where is drawn for whoever works on it', async ({ tabs, windowState, drawn }) => {
  const sent: string[] = [];
  const lock = createPageLock();
  const send = async (command: string) => {
    await answer();
    // Only page commands are noted, and only once their answer is due; the question about the
    // window stays out of the expected order.
    if (command.startsWith('Page.')) sent.push(command.slice('Page.'.length));
    return { bounds: { windowState } };
  };
  keepUnseenPageDrawn(tabIn({ pages: () => Array(tabs), send }), () => false, lock);

  await lock.withPageLock(async () => {
    await passAnswers();
    // Without a screencast the list stays empty, which lets the first case expect nothing at all;
    // otherwise this entry shows that drawing began before the work ended.
    if (sent.length > 0) sent.push('work');
  });
  await passAnswers();
  expect(sent).toEqual(drawn);
});

test('work that is over before the window has answered leaves no page drawn', async () => {
  const lock = createPageLock();
  const sent: string[] = [];
  const send = async (command: string) => {
    sent.push(command);
    await answer();
    return { bounds: { windowState: 'minimized' } };
  };
  keepUnseenPageDrawn(tabIn({ pages: () => Array(1), send }), () => false, lock);

  // The lock is free again before the 10 ms are over. When the window turns out to be minimised,
  // nobody works on the page any more, so no start may follow.
  await lock.withPageLock(() => {});
  await passAnswers();
  expect(sent).toEqual(['Browser.getWindowForTarget']);
});

test('a start, which holds no page, has it drawn from the moment when another tab covers it', async () => {
  const lock = createPageLock();
  const tabs = ['game'];
  const sent: string[] = [];
  const send = async (command: string) => {
    if (command.startsWith('Page.')) sent.push(command);
    return { bounds: { windowState: 'normal' } };
  };
  let isStarting = true;
  let coverGame = () => {};
  const on = (_: string, listener: () => void) => {
    coverGame = listener;
  };
  keepUnseenPageDrawn(tabIn({ pages: () => tabs, send, on }), () => isStarting, lock);
  await passAnswers();
  expect(sent).toEqual([]);

  tabs.push('front');
  coverGame();
  // Covering the game and taking the lock each begin a check, yet only one screencast may start.
  // The release doesn't stop it either, because the start is still under way.
  await lock.withPageLock(() => {});
  await passAnswers();
  expect(sent).toEqual(['Page.startScreencast']);
  // The end of a start sends nothing by itself; the next release of the lock stops the drawing.
  isStarting = false;
  await lock.withPageLock(() => {});
  expect(sent).toEqual(['Page.startScreencast', 'Page.stopScreencast']);
});
