/*
 * Holds the status feed to two promises: refreshes that overlap settle on the newest answer, and a
 * drawer that throws takes no other down with it. Each test passes in its own getBotStatus, so the
 * test decides when and in what order the answers come.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import { SCENES } from '../preview/scenes.ts';
import { createStatusFeed } from './statusFeed.ts';

afterEach(() => vi.restoreAllMocks());

test('an answer that was overtaken is dropped, and one that fails changes nothing', async () => {
  const answers: ((status: StatusSnapshot | Error) => void)[] = [];
  const feed = createStatusFeed({
    getBotStatus: () =>
      new Promise((resolve, reject) => {
        answers.push((answer) => (answer instanceof Error ? reject(answer) : resolve(answer)));
      }),
  });
  const polls = [feed.refresh(), feed.refresh(), feed.refresh()];
  const older = SCENES.one({ now: 1 }).status;
  const newer = SCENES.one({ now: 2 }).status;

  // Poll 2 is answered first and counts as applied. Poll 1 then fails the check 1 < 2 and is
  // dropped, and the rejection of poll 3 turns into null, which leaves the status alone.
  answers[1]?.(newer);
  answers[0]?.(older);
  answers[2]?.(new Error('the back end is gone'));
  await Promise.all(polls);
  expect(feed.current()).toBe(newer);
});

test('a screen that fails keeps no other from being drawn, and is logged once', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const feed = createStatusFeed({ getBotStatus: async () => SCENES.one({ now: 1 }).status });
  const draw = vi.fn();
  feed.onDraw('broken', () => {
    throw new Error('no such element');
  });
  feed.onDraw('sound', draw);

  feed.redraw();
  feed.redraw();
  expect(draw).toHaveBeenCalledTimes(2);
  // The first drawer threw at both redraws, so a single entry shows that the repeated failure was
  // not logged again.
  expect(log).toHaveBeenCalledOnce();
});
