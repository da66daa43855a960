/*
 * Works the building pages of the practice world by hand-like presses and typing: upgrading,
 * training, sending goods, offering them and exchanging them for gold. Each test gets a world of
 * its own and a page that is already signed in, then checks the page, and in places the world's
 * state behind it. Goods and merchants are counted exactly where the page shows them, while stock
 * gets a small tolerance because it can change between two readings.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Scenario } from '../world/scenario.ts';
import { createPracticeWorld, type PracticeWorld } from '../world/world.ts';
import { launchBrowser } from './browser.fixture.ts';
import { openSignedIn } from './signedIn.fixture.ts';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

async function enter(scenario: Scenario = {}): Promise<{ world: PracticeWorld; page: Page }> {
  // No attacks are under way unless the scenario brings its own list, which wins because it is
  // spread last.
  const world = createPracticeWorld({ scenario: { incoming: [], ...scenario } });
  return { world, page: await openSignedIn(browser, world) };
}

/**
 * Strips the invisible direction marks U+202D and U+202C, which would make equal-looking texts
 * differ and turn Number() into NaN.
 */
const text = async (page: Page, selector: string) =>
  (await page.locator(selector).innerText()).replace(/[\u202D\u202C]/g, '').trim();

/** Types as a hand does: press the field, take all that is in it, type over it. */
async function type(page: Page, selector: string, value: string | number): Promise<void> {
  await page.click(selector);
  // Selecting everything first makes the typing replace the old value; otherwise 6 typed after a
  // 40 could become 406. The key is Meta on macOS and Control elsewhere.
  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.type(String(value));
}

test('a field is raised and units are trained by the buttons of their pages', async () => {
  const { world, page } = await enter();
  await page.click('#resourceFieldContainer path.buildingSlot2');
  await page.click('.upgradeBuilding .section1 button.green');
  await page.waitForURL(`${world.worldUrl}/dorf1.php`);
  expect(await page.locator('.buildingList li').count()).toBe(2);

  await page.click('a.layoutButton.barracks');
  await page.click('[data-troopid="t1"] .cta a');
  const most = await page.inputValue('[name="t1"]');
  // The link carries the largest number that can be trained, and pressing it must put that same
  // number into the field.
  expect(most).toBe(await text(page, '[data-troopid="t1"] .cta a'));
  await type(page, '[name="t1"]', 6);
  await page.click('.startTraining');
  await page.waitForSelector('table.under_progress');
  expect(await text(page, '.under_progress .desc')).toBe('6 Phalanx');
  await page.context().close();
});

test('goods are sent to the typed place, and the open page shows them leave', async () => {
  const { world, page } = await enter();
  await page.click('a.layoutButton.market');
  await page.waitForSelector('.resourceSelection');
  await type(page, '[name="x"]', -10);
  // Tab leaves the field, which is when the page takes its value. With x alone there must be no
  // target yet.
  await page.keyboard.press('Tab');
  expect(await page.locator('.targetWrapper').count()).toBe(0);
  await type(page, '[name="y"]', 9);
  await page.keyboard.press('Tab');
  await page.waitForSelector('.targetWrapper');
  expect(await text(page, '.targetWrapper .player')).toBe('Ada');
  // A target is not enough: with no goods chosen the button stays shut.
  expect(await page.isDisabled('.send')).toBe(true);
  await type(page, '[name="lumber"]', 1200);
  await type(page, '[name="crop"]', 900);
  // 1,200 and 900 make 2,100. With 18,000 for 18 merchants, each carries 1,000, so three must go.
  expect(await text(page, '.summary')).toMatch(/2,100\/18,000\s+Merchants 3\/18/);

  // Read before the press, as sending takes the lumber out of this stock.
  const before = world.state().villages[0]?.stock[0] ?? 0;
  await page.click('.send');
  await page.waitForFunction(() => document.querySelectorAll('.delivery.transport').length === 2);
  expect(await text(page, '.available')).toBe('Merchants: 15/20');
  const shown = Number((await text(page, '#l1')).replace(',', ''));
  // Production may add a little lumber between the two readings, hence a margin instead of an
  // exact match.
  expect(Math.abs(before - 1200 - shown)).toBeLessThan(10);
  // The page's own script variable must agree with the number it shows, not just the text.
  expect(await page.evaluate('resources.storage.l1')).toBe(shown);
  await page.context().close();
});

test('an offer is made in its dialog: two resources, two amounts, one new row', async () => {
  const { page } = await enter();
  await page.click('a.layoutButton.market');
  await page.click('a.tabItem[href$="t=2"]');
  await page.click('#marketplaceOffer .headerWrapper .green');
  const give = '.resourcePicker >> nth=0';
  const want = '.resourcePicker >> nth=1';
  await page.click(`${give} >> .iron button`);
  expect(await page.isDisabled(`${want} >> input`)).toBe(true);
  await type(page, `${give} >> input`, 1500);
  // The press inside type() waits until the field is enabled, so the amount to give has to be
  // typed first.
  await type(page, `${want} >> input`, 1400);
  expect(await page.isEnabled('.create')).toBe(true);
  // Iron is already on the giving side, and a resource cannot be offered for itself; choosing crop
  // opens the button again.
  await page.click(`${want} >> .iron button`);
  expect(await page.isDisabled('.create')).toBe(true);
  await page.click(`${want} >> .crop button`);
  await page.click('.create');
  await page.waitForSelector('#createOfferForm', { state: 'detached' });
  expect(await page.locator('.offers tbody tr').count()).toBe(2);
  // 1,500 iron needs two merchants at 1,000 each, so 16 of the 18 free ones remain.
  expect(await text(page, '.available')).toBe('Merchants: 16/20');

  await page.click('.offers tbody tr:last-child .withdraw');
  await page.waitForFunction(() => document.querySelectorAll('.offers tbody tr').length === 1);
  await page.context().close();
});

test('the merchant exchanges goods for gold once the amounts agree', async () => {
  const { world, page } = await enter();
  await page.click('a.layoutButton.market');
  await page.click('a.tabItem[href$="t=0"]');
  await page.click('button[value="Exchange resources"]');
  await page.waitForSelector('#npc');
  for (const icon of ['.r1', '.r2', '.r3']) await page.click(`#npc ${icon}`);
  await page.click('#submitText button');
  expect(await text(page, '#remain')).toBe('0');

  const sum = Number((await text(page, '#sum')).replace(',', ''));
  // The first three amounts make 36,000 and the last takes the rest, so the four match the sum
  // whatever the stock is. With a sum of 50,000 the last would be 14,000.
  const wanted = [10_000, 12_000, 14_000, sum - 36_000];
  await type(page, '[name="desired0"]', wanted[0] ?? 0);
  // With only the first amount changed, the four no longer add up to the sum, and the exchange is
  // refused.
  expect(await page.isDisabled('#npc_market_button')).toBe(true);
  for (const i of [1, 2, 3]) await type(page, `[name="desired${i}"]`, wanted[i] ?? 0);
  expect(await page.inputValue('[name="desired3"]')).toBe(String(wanted[3]));
  await page.click('#npc_market_button');
  await page.waitForSelector('.dialogOverlay', { state: 'detached' });
  expect(await text(page, '.ajaxReplaceableGoldAmount')).toBe('1,247');
  const stock = world.state().villages[0]?.stock ?? [];
  // Stock may grow between the exchange and this reading, so each resource may differ by less than
  // 20.
  for (const [i, amount] of wanted.entries()) expect(Math.abs((stock[i] ?? 0) - amount)).toBeLessThan(20);
  await page.context().close();
});
