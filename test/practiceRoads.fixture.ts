import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, vi } from 'vitest';
import { setHumanPace } from '../src/utils/pace.ts';
import { launchBrowser } from './browser.fixture.ts';
import { type PracticeGame, type PracticeSetting, startPracticeGame } from './practiceGame.fixture.ts';

/**
 * For a file of whole roads: one browser, a quick hand and a silent log. Each game begins in a world of its own with the
 * bot signed in to it, and as there is one page lock and one guard of the page, they are played one after the other.
 */
export function usePracticeGames({ pace = 50 } = {}): (setting?: PracticeSetting) => Promise<PracticeGame> {
  let browser: Browser;

  beforeAll(async () => {
    browser = await launchBrowser();
    setHumanPace(pace);
    for (const method of ['log', 'warn', 'error', 'debug'] as const) vi.spyOn(console, method).mockReturnValue();
  });
  afterAll(async () => {
    vi.restoreAllMocks();
    setHumanPace(1);
    await browser.close();
  });

  return (setting) => startPracticeGame(browser, setting);
}
