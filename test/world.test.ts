/*
 * Plays the practice world in a real browser and compares what the page shows with what the world
 * itself recorded. One browser serves the whole file, but enter() builds a separate world and
 * browser context for the test that calls it, so gold, orders and ledger start afresh. The tests
 * work from two sides: through the page as a player, and behind it through the world's switches
 * and clock. Many expectations are about a page that stays open while the world changes under it.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Scenario } from '../world/scenario.ts';
import { createPracticeWorld, type PracticeWorld } from '../world/world.ts';
import { launchBrowser } from './browser.fixture.ts';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

async function enter(scenario: Scenario = {}): Promise<{ world: PracticeWorld; page: Page }> {
  const world = createPracticeWorld({ scenario });
  // The fixed size keeps screen points such as 300, 300 inside the page.
  const context = await browser.newContext({ viewport: { width: 1280, height: 720 } });
  // Attaching comes before the first navigation, so that the lobby address is already answered by
  // the world.
  await world.attach(context);
  const page = await context.newPage();
  await page.goto(world.lobbyUrl);
  await page.click('button.playNow');
  await page.waitForURL(`${world.worldUrl}/dorf1.php`);
  return { world, page };
}

/** Presses a point as a hand does, and waits for the page it leads to. */
async function pressAndLand(page: Page, selector: string, address: string): Promise<void> {
  await page.click(selector);
  // Path and query are compared as one string, so "/dorf2.php" does not pass for
  // "/dorf2.php?newdid=20002".
  await page.waitForURL((url) => url.pathname + url.search === address);
}

test('leads from the lobby through both village views, and knows every press', async () => {
  const { world, page } = await enter();
  expect(await page.locator('#resourceFieldContainer > a').count()).toBe(18);

  await pressAndLand(page, '#navigation .buildingView', '/dorf2.php');
  expect(await page.locator('.buildingSlot').count()).toBe(23);
  await pressAndLand(page, '.listEntry[data-did="20002"] a', '/dorf2.php?newdid=20002');
  expect(await page.locator('.listEntry.active .name').textContent()).toBe('Millbrook');
  // A click() called from page script yields an event with isTrusted false, unlike the browser's
  // own input. The page must still follow it; only the ledger tells the two apart.
  await page.evaluate(() => document.querySelector<HTMLElement>('#navigation .resourceView')?.click());
  await page.waitForURL(`${world.worldUrl}/dorf1.php`);

  // The first row comes from enter(), which presses the lobby button before the test gets its
  // page.
  expect(world.ledger.of('press').map(({ element, trusted }) => [element, trusted])).toEqual([
    ['button.playNow', true],
    ['a.village.buildingView', true],
    ['a', true],
    ['a.village.resourceView', false],
  ]);
  await page.context().close();
});

test('finishes constructions for gold and shows the same view anew', async () => {
  const { world, page } = await enter();
  await page.click('button.finishNow');
  await page.click('#finishNowDialog .use');
  // A missing list alone could also mean a page that is still loading; the navigation proves that
  // the new view is there.
  await page.waitForFunction(() => !document.querySelector('.buildingList') && document.querySelector('#navigation'));
  expect(world.state().player.gold).toBe(1248);
  expect(world.state().villages[0]?.orders).toEqual([]);
  await page.context().close();
});

test('takes a cover that still waits and its dialog off an open page', async () => {
  const { world, page } = await enter({ switches: { frame: { dialog: 'stuckNews' } } });
  world.switches.set({ frame: { cover: 'onNextMove' } });
  world.switches.set({ frame: { cover: 'down', dialog: 'none' } });
  await page.locator('.dialogOverlay').waitFor({ state: 'detached' });
  // The cover was set to appear on the next move and then taken down before one happened. Moving
  // now shows that nothing is left waiting.
  await page.mouse.move(300, 300, { steps: 3 });
  expect(await page.locator('#verificationCover').count()).toBe(0);
});

test('moves the countdowns of an open page on by what was skipped since it was written', async () => {
  const { world, page } = await enter({ villages: { 20001: { orders: [{ slot: 2, seconds: 7_200 }] } } });
  const minutesLeft = async () => Number(await page.locator('.buildingList .timer').first().getAttribute('value')) / 60;
  world.skip(30 * 60_000);
  await page.reload();
  // The reload has written the first 30 minutes into the page. These 20 come after it and can
  // reach the open page only through showTime().
  world.skip(20 * 60_000);
  await world.showTime();
  // 7,200 seconds are 120 minutes, less 30 and 20 leaves 70. A precision of -0.5 allows a gap of
  // about 1.6 minutes, room for the real time the test takes.
  expect(await minutesLeft()).toBeCloseTo(70, -0.5);
});

test('covers an open page without a load, and lets only the person lift it', async () => {
  const { world, page } = await enter();
  world.switches.set({ frame: { cover: 'up' } });
  await page.waitForSelector('#verificationCover');
  await page.reload();
  // This press is recorded but lifts nothing; the same press works below, once the switch names
  // the person.
  await page.click('#verificationCover .verify');
  expect(world.ledger.of('press').at(-1)).toMatchObject({ element: 'button.verify', under: 'cover' });
  expect(await page.locator('#verificationCover').count()).toBe(1);

  world.switches.set({ frame: { coverButton: 'person' } });
  await page.click('#verificationCover .verify');
  await page.waitForSelector('#verificationCover', { state: 'detached' });
  await page.context().close();
});

test('lets no request leave the machine', async () => {
  const { page } = await enter();
  // The code matters: a machine that is merely offline would reject as well, but with another
  // network error.
  await expect(page.goto('https://example.org/')).rejects.toThrow('ERR_FAILED');
  await page.context().close();
});
