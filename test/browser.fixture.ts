import { type Browser, chromium } from 'playwright-core';
import { LEAN_BROWSER, TEST_BROWSER } from './leanBrowser.ts';

/** A browser without a window. */
export const launchBrowser = (): Promise<Browser> =>
  chromium.launch({ executablePath: TEST_BROWSER, args: [LEAN_BROWSER] });
