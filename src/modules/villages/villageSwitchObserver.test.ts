/*
 * Checks which reads follow a worker's village switch and what the observer answers. Both page
 * reads are mocks, so the tests steer their outcome and count their calls. The switch result is
 * judged first, then the worker's label, and only then is the page read.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { GamePage } from '../../utils/gamePage.ts';
import { createVillageSwitchObserver } from './villageSwitchObserver.ts';

const PAGE = {} as GamePage;
const SWITCHED = { success: true, clicked: true };

/**
 * One observer serves all tests because it keeps nothing between calls. After a reset the mocks
 * return undefined, which counts as a read that worked.
 */
const observePassiveVillagePage = vi.fn();
const observeLoadedPage = vi.fn();
const { observeAfterSwitch } = createVillageSwitchObserver({ observePassiveVillagePage, observeLoadedPage });
beforeEach(() => {
  observePassiveVillagePage.mockReset();
  observeLoadedPage.mockReset();
});

test.each([
  { workerName: '🔭 FARM SCOUT', switchResult: SWITCHED, answer: { observed: true, source: 'farm', passive: true } },
  {
    workerName: '⚔\uFE0F MILITARY',
    switchResult: SWITCHED,
    answer: { observed: true, source: 'military', passive: false },
  },
  { workerName: '🏗 BUILD', switchResult: SWITCHED, answer: { observed: false, reason: 'worker-not-observed' } },
  {
    workerName: '🌾 FARM',
    switchResult: { success: true, clicked: false },
    answer: { observed: false, reason: 'no-switch' },
  },
])('$workerName: $answer', async ({ workerName, switchResult, answer }) => {
  expect(await observeAfterSwitch(PAGE, { switchResult, workerName })).toEqual(answer);
  expect(observeLoadedPage).toHaveBeenCalledTimes(answer.observed ? 1 : 0);
  expect(observePassiveVillagePage).toHaveBeenCalledTimes(answer.passive ? 1 : 0);
});

test('a read that fails spoils neither the other read nor the switch', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The market worker has both reads, and this one comes first. The second must still run, but its
  // success does not turn the answer into an observed page.
  observePassiveVillagePage.mockRejectedValue(new Error('page closed'));
  const answer = await observeAfterSwitch(PAGE, { switchResult: SWITCHED, workerName: '🏪 MARKET' });
  expect(answer).toEqual({ observed: false, reason: 'observer-failed', source: 'market' });
  expect(observeLoadedPage).toHaveBeenCalledWith(PAGE, { source: 'market' });
  expect(warn).toHaveBeenCalledWith('🏪 MARKET | Data hub: page not read after the village switch (page closed).');
});
