/*
 * Runs the control page in a real browser against canned answers and checks that the choice of a
 * world blocks the main area until the session state moves on. The browser and the built preview
 * are shared through module variables, made once before the test and released after it.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { SessionSetupState } from '../src/modules/session/sessionSetup.ts';
import { buildPreview, openControlPage, type Preview } from '../ui/preview/openControlPage.mjs';
import { launchBrowser } from './browser.fixture.ts';

/**
 * The second world covers the gaps: a null avatar is shown as a dash, and a role of one blank
 * drops the role part, which gives 'Com 7 | Avatar: -'.
 */
const ASKING: SessionSetupState = {
  state: 'world-selection-required',
  worlds: [
    { wuid: 'w1', name: 'Com 4', avatarName: 'Rook', role: 'Dual', gameWorldUrl: null },
    { wuid: 'w2', name: 'Com 7', avatarName: null, role: ' ', gameWorldUrl: null },
  ],
  diagnosis: null,
  worldContext: null,
  selectedWorld: { wuid: null, name: null, avatarName: null, gameWorldUrl: null, workspaceId: null },
};

let browser: Browser;
let preview: Preview;

beforeAll(async () => {
  browser = await launchBrowser();
  preview = await buildPreview();
});
afterAll(async () => {
  await browser.close();
  preview.remove();
});

test('the owner chooses the game world, and nothing else until then', async () => {
  const answers = { getSessionSetupState: ASKING };
  const page = await openControlPage(await browser.newContext(), preview, { answers });
  const overlay = page.locator('#sessionSetupOverlay');
  const worlds = overlay.locator('#sessionSetupWorldList li > span');
  await overlay.waitFor();
  expect(await worlds.allTextContents()).toEqual(['Com 4 | Avatar: Rook | Role: Dual', 'Com 7 | Avatar: -']);
  expect(await page.locator('.tl-main').evaluate((main) => (main as HTMLElement).inert)).toBe(true);

  // The made-up back end refuses every world.
  const choose = overlay.getByRole('button', { name: 'Select: Com 7' });
  await choose.click();
  // The refusal has to leave the button enabled and focused, so that a keyboard user can try again
  // at once.
  await overlay.getByText('Could not select this world. Please try again.').waitFor();
  expect(await choose.isEnabled()).toBe(true);
  expect(await choose.evaluate((button) => button === document.activeElement)).toBe(true);

  // No event is emitted here, so the overlay hides only if the page asks for the state again by
  // itself.
  await page.evaluate((idle) => Object.assign(controlPagePreview.answers, { getSessionSetupState: idle }), {
    ...ASKING,
    state: 'idle',
  });
  await overlay.waitFor({ state: 'hidden' });
  expect(await page.locator('.tl-main').evaluate((main) => (main as HTMLElement).inert)).toBe(false);
});
