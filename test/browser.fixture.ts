import { type Browser, chromium } from 'playwright-core';
import { LEAN_BROWSER } from './leanBrowser.ts';

/** The browser that the set-up has found, without a window. */
export const launchBrowser = (): Promise<Browser> =>
  chromium.launch({ executablePath: process.env.TALOVEN_BROWSER ?? '/usr/bin/chromium', args: [LEAN_BROWSER] });
