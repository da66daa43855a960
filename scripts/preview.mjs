/**
 * Takes a picture of a screen of the control page, without a back end:
 * node scripts/preview.mjs SCREEN [--width 1280] [--height 800] [--dark] [--lang uk] [--state calm] [--whole] OUT.png
 */
import { parseArgs } from 'node:util';
import { chromium } from 'playwright-core';
import { findBrowser } from '../desktop/findBrowser.mjs';
import { buildPreview, openControlPage } from '../ui/preview/openControlPage.mjs';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    width: { type: 'string', default: '1280' },
    height: { type: 'string', default: '800' },
    dark: { type: 'boolean', default: false },
    lang: { type: 'string', default: 'en' },
    state: { type: 'string', default: 'calm' },
    whole: { type: 'boolean', default: false },
    click: { type: 'string', multiple: true, default: [] },
  },
});
/**
 * The picture is named after the screen unless told otherwise: without any arguments it is
 * dashboard.png.
 */
const [screen = 'dashboard', out = `${screen}.png`] = positionals;

const preview = await buildPreview();
/**
 * Where no browser is found, undefined leaves the choice to Playwright.
 */
const browser = await chromium.launch({ executablePath: findBrowser() ?? undefined });
try {
  const context = await browser.newContext({
    viewport: { width: Number(values.width), height: Number(values.height) },
    colorScheme: values.dark ? 'dark' : 'light',
  });
  const page = await openControlPage(context, preview, { state: values.state, language: values.lang });
  page.on('console', (message) => console.log(`page: ${message.text()}`));
  page.on('pageerror', (error) => console.log(`page: ${error}`));
  // Clicks from inside the page, where a name without a menu entry does nothing: the picture then
  // shows the screen that was already open.
  await page.evaluate((name) => document.querySelector(`.nav-item[data-view="${name}"]`)?.click(), screen);
  // Unlike the click above, this one waits for its element and throws when none comes. Selectors
  // are clicked in the order given, so a later one may need what an earlier one opened.
  for (const selector of values.click) await page.click(selector);
  // Gives the page 300 ms to settle after the last click.
  await page.waitForTimeout(300);
  await page.screenshot({ path: out, fullPage: values.whole });
} finally {
  // Runs after a failed click too, so neither the browser nor the preview's files stay behind.
  await browser.close();
  preview.remove();
}
