/*
 * Runs the control page and the game browser on a real display to check which window is in front
 * and where key presses land. The tests cover typing during the bot's work, the moments when the
 * game may come forward, and hiding the game after its owner has looked at it. They read the
 * active window by its title: TALOVEN stands for the bot's own page, Practice 1 for the game.
 * Where the screen's requirements are not met, they are skipped.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { missingForScreen } from '../world/missingForScreen.mjs';
import { openRealScreen } from './realScreen.ts';
import { loadBot, MINUTE } from './rig/rig.ts';
import { OAKFORD, setUp } from './training.fixture.ts';

const missing = missingForScreen();
/**
 * Serves both as the condition for skipIf and as the end of the test titles. Two missing things a
 * and b would read "(left out: no a, no b)".
 */
const leftOut = missing.length > 0 ? ` (left out: no ${missing.join(', no ')})` : '';

test.skipIf(leftOut)(`what the owner types while the bot farms and trains stays his${leftOut}`, async () => {
  // Opened before the bot because await using disposes in reverse order: the bot shuts down while
  // its display still exists.
  await using real = await openRealScreen();
  let keysInGame = 0;
  await using bot = await loadBot({
    display: real.display,
    scenario: {
      farmland: { lists: 1, rows: 3 },
      incoming: [],
      villages: { [OAKFORD]: { fields: 10, buildings: { 22: ['barracks', 1] }, troops: { t1: 900 }, orders: [] } },
    },
    async onBrowserOpen(context) {
      // The binding and the init script have to be in place before the game page loads. The
      // listener captures, so it counts an x even if the page stops the event later.
      await context.exposeBinding('tellKey', () => keysInGame++);
      await context.addInitScript(`addEventListener('keydown', ({ key }) => key === 'x' && tellKey(), true)`);
    },
  });
  const control = await bot.screen();
  await control.getByRole('button', { name: 'Start bot', exact: true }).click();
  await control.getByRole('button', { name: 'Stop bot', exact: true }).waitFor();
  await expect.poll(real.activeWindow).toBe('TALOVEN');
  await bot.screen('military');
  await setUp(control, { rows: { barracks: {} } });
  await bot.atRest();

  await bot.screen('system');
  const field = control.locator('#browserProxyHost');
  await field.click();
  let typed = '';
  let isAtWork = true;
  // Types at least 200 characters, ten rounds of 20, and goes on for as long as the bot works.
  // typed grows after a round has been sent, so at the end it equals what the field should hold.
  const typing = async () => {
    while (isAtWork || typed.length < 200) {
      await real.type('x'.repeat(20));
      typed += 'x'.repeat(20);
    }
  };
  // Not awaited here, so the typing overlaps the farm run and the training below.
  const allTyped = typing();
  try {
    await bot.run('farm.run-now');
    await bot.run('military.toggle');
    await bot.until(() => bot.changes('training ordered').length > 0);
  } finally {
    // Stops the loop even when a step above throws. Waiting for the last round keeps keys from
    // arriving after the field is read or the display is closed.
    isAtWork = false;
    await allTyped;
  }

  // Shows that farming really took place; without it, undisturbed typing would prove nothing.
  expect(bot.changes('troops set out')).not.toEqual([]);
  expect({ inControlPage: await field.inputValue(), keysInGame }).toEqual({ inControlPage: typed, keysInGame: 0 });
});

test.skipIf(leftOut)(`the game comes to the front only while its owner has to act there${leftOut}`, async () => {
  await using real = await openRealScreen();
  await using bot = await loadBot({
    display: real.display,
    scenario: { farmland: { lists: 1, rows: 3 }, incoming: [] },
    isNewcomer: true,
  });
  const control = await bot.screen();
  const press = (name: string) => control.getByRole('button', { name, exact: true }).click();
  const inFront = expect.poll(real.activeWindow);
  await press('Start bot');
  await press('Select: Practice 1');
  await control.getByRole('button', { name: 'Stop bot', exact: true }).waitFor();
  await inFront.toBe('TALOVEN');
  // The game is the first tab and the bot's own page the second; the later uses of pages()[1] rely
  // on this order.
  const [game, front] = bot.tab.context().pages();
  expect(await front?.locator('h1').innerText()).toBe('Your bot plays in the next tab');
  await bot.commands.setLanguage('de');
  await expect.poll(() => front?.locator('h1').innerText()).toBe('Dein Bot spielt im Tab nebenan');

  bot.world.switches.set({ frame: { cover: 'up' } });
  await bot.until(() => bot.status().pageCover.phase === 'covered');
  await inFront.toMatch(/^Practice 1 - /);
  bot.world.switches.set({ frame: { cover: 'down' } });
  await bot.until(() => bot.status().pageCover.phase === 'clear');
  await inFront.toMatch(/^TALOVEN - /);

  // With the bot's own page closed, the game is what remains in front. The farm run that follows
  // must not open another tab.
  await bot.tab.context().pages()[1]?.close();
  await inFront.toMatch(/^Practice 1 - /);
  await bot.run('farm.run-now');
  expect(bot.tab.context().pages()).toEqual([game]);
  await game?.close();
  await expect.poll(() => bot.status().bot).toMatchObject({ state: 'error', reason: 'browser-closed' });
});

test.skipIf(leftOut)(`a press on the control page hides the game that its owner has looked at${leftOut}`, async () => {
  await using real = await openRealScreen();
  await using bot = await loadBot({
    display: real.display,
    env: { GTK_THEME: 'Adwaita:dark' },
    scenario: { farmland: { lists: 1, rows: 3 }, incoming: [] },
  });
  const control = await bot.screen();
  const inFront = expect.poll(real.activeWindow);
  await control.getByRole('button', { name: 'Start bot', exact: true }).click();
  await control.getByRole('button', { name: 'Stop bot', exact: true }).waitFor();
  await inFront.toBe('TALOVEN');
  const [game, front] = bot.tab.context().pages();
  // The dark theme set through GTK_THEME is expected in the control page and the bot's own page,
  // while the game must still report a light one.
  const isDark = (page?: Page) => page?.evaluate(`matchMedia('(prefers-color-scheme: dark)').matches`);
  expect(await Promise.all([control, front, game].map(isDark))).toEqual([true, true, false]);

  // Two ways to reach the game: ctrl+Tab leaves the bot's page open, ctrl+w closes it. In both
  // cases that page has to be in front again once the farm run is under way.
  for (const look of ['ctrl+Tab', 'ctrl+w']) {
    await bot.tab.context().pages()[1]?.bringToFront();
    real.press(look);
    await inFront.toMatch(/^Practice 1 - /);
    // Kept as a promise so that the control page can be used while the run is going on; it is
    // awaited further down.
    const farmed = bot.run('farm.run-now');
    await bot.screen('farm');
    await inFront.toBe('TALOVEN');
    await bot.until(farmed);
    // On a busy machine the game may only now be covered, which shows its window once more.
    await inFront.toBe('TALOVEN');
    // It refuses to run again at once.
    await bot.pass(2 * MINUTE);
  }

  // Closing the control window has to bring up this question first, as the bot is still running.
  real.press('alt+F4');
  await control.getByRole('alertdialog', { name: 'Close the window and stop the bot?' }).waitFor();
});
