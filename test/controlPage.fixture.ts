/*
 * Sets up one browser and one preview for a whole file of tests, and a fresh context for each
 * page. The hooks are registered by calling the function, so call it outside the tests. What it
 * returns opens the screen by a click in the navigation, as a user would.
 */
import type { Browser, BrowserContext, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll } from 'vitest';
import type { ControlPagePreview } from '../ui/preview/install.ts';
import { buildPreview, openControlPage, type Preview } from '../ui/preview/openControlPage.mjs';
import type { ViewName } from '../ui/shell/views.ts';
import { launchBrowser } from './browser.fixture.ts';

type Scene = Partial<Pick<ControlPagePreview, 'state' | 'answers'>>;

/** For a file of tests over one screen: opens the control page there, each time anew, with a made-up back end. */
export function useControlPage(): (screen: ViewName, scene?: Scene) => Promise<Page> {
  let browser: Browser;
  let context: BrowserContext;
  let preview: Preview;

  beforeAll(async () => {
    [browser, preview] = await Promise.all([launchBrowser(), buildPreview()]);
  });
  afterEach(() => context.close());
  afterAll(async () => {
    await browser.close();
    preview.remove();
  });

  return async (screen, scene) => {
    // Call this once in each test, as afterEach closes just the context that was stored last.
    context = await browser.newContext({ viewport: { width: 1280, height: 800 } });
    const page = await openControlPage(context, preview, scene);
    await page.locator(`.nav-item[data-view="${screen}"]`).click();
    return page;
  };
}
