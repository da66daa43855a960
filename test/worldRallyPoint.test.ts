/*
 * Drives the rally point of a practice world through a real browser, in two separate stories:
 * running farm lists, and sending the hero on a raid. One browser serves both tests, while each
 * test gets its own world and signed-in page from openTab and closes that page's context when it
 * ends. The checks compare two sides, what the page shows and what world.state() holds. Time in
 * the second story moves by world.advance, so the raid and the way home needn't be waited for.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { mapId } from '../world/model/map.ts';
import type { Scenario } from '../world/scenario.ts';
import { createPracticeWorld, type PracticeWorld } from '../world/world.ts';
import { launchBrowser } from './browser.fixture.ts';
import { openSignedIn } from './signedIn.fixture.ts';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/** Opens a tab of the rally point by pressing its way there. */
async function openTab(tab: string, scenario: Scenario = {}): Promise<{ world: PracticeWorld; page: Page }> {
  // The empty incoming list comes before the spread, so a scenario that names its own incoming
  // replaces it.
  const world = createPracticeWorld({ scenario: { incoming: [], ...scenario } });
  const page = await openSignedIn(browser, world);
  await page.click('#navigation .buildingView');
  await page.click('.buildingSlot[data-aid="39"] path');
  // The link is found by a part of its address, which is a loose match; the wait below compares
  // the whole tt value, so the test goes on only when the right tab is open.
  await page.click(`a.tabItem[href*="tt=${tab}"]`);
  await page.waitForURL((url) => url.searchParams.get('tt') === tab);
  return { world, page };
}

/**
 * Reads the first match and drops the invisible marks for text direction (U+202D and U+202C),
 * since with them in the text an exact comparison such as '25/1,120' would fail.
 */
const text = async (page: Page, selector: string) =>
  (await page.locator(selector).first().innerText()).replace(/[\u202D\u202C]/g, '');

test('farm lists: ticks, start and rest happen in place, and the menu switches a row off', async () => {
  const { world, page } = await openTab('99');
  const list = page.locator('.farmListWrapper').first();
  await list.locator('[name="selectAll"]').click();
  expect(await list.locator('[name="selectOne"]:checked').count()).toBe(2);
  // Of the list's three targets two get ticked, and together they take 25 of the 1,120 troops.
  // After the start nothing is selected and 1,120 - 25 = 1,095 are left, which the later check
  // expects.
  expect(await text(page, '.summedTroops .value')).toBe('25/1,120');

  await list.locator('.farmListHeader .startFarmList').click();
  // Counted right after the click, without waiting: while one list is being started, no start
  // button on the page may be enabled. The wait below then marks the end of the run.
  expect(await page.locator('.startFarmList:enabled, .startAllFarmLists:enabled').count()).toBe(0);
  await page.waitForSelector('.startFarmList:enabled');
  expect(await text(page, '.farmListStatus')).toBe('2/3');
  expect(await text(page, '.summedTroops .value')).toBe('0/1,095');
  expect(await page.locator('.farmListWrapper').last().locator('.startFarmList').isDisabled()).toBe(true);

  await list.locator('.openContextMenu > a').first().click();
  // A small scroll between opening the menu and using it: the menu has to stay open and its entry
  // has to work afterwards.
  await page.mouse.wheel(0, 50);
  await page.click('.contextMenu .deactivate');
  // Counting starts at 0, so this waits for a second disabled row. The third target was off from
  // the start, as only two were ticked, and the menu switches off the first, which gives false,
  // true, false.
  await list.locator('.slot.disabled').nth(1).waitFor();
  expect(world.state().farmLists[0]?.targets.map(({ active }) => active)).toEqual([false, true, false]);
  await list.locator('.openContextMenu > a').first().click();
  await page.keyboard.press('Escape');
  expect(await page.locator('.contextMenu').count()).toBe(0);

  // A locator is looked up anew at each use, so once the list is open this one no longer finds it.
  // The checks below therefore address the list by its position, the second of all.
  const collapsed = page.locator('.farmListWrapper.collapsed').first();
  await collapsed.locator('a.expandCollapse').click();
  await page.waitForFunction(
    () => document.querySelectorAll('.farmListWrapper')[1]?.querySelectorAll('.slot').length === 3,
  );
  // The list must still be open with its three rows after a reload, so the choice has to outlast
  // the page itself.
  await page.reload();
  expect(await page.locator('.farmListWrapper').nth(1).locator('.slot').count()).toBe(3);
  await page.context().close();
});

test('the hero raids an oasis as simulated, and an open overview shows his return', async () => {
  const { world, page } = await openTab('3');
  // With t1 and t3 at 0 the attacking side is empty, so the button stays disabled although
  // defenders are entered. Ticking the hero then makes him the attacker and allows the simulation.
  await page.fill('.troops.attack [data-t="t1"]', '0');
  await page.fill('.troops.attack [data-t="t3"]', '0');
  await page.check('[name="movement"][value="raid"]');
  await page.click('.tribeSelection.defender .bigTribe4');
  await page.fill('.troops.defence [data-t="t5"]', '10');
  await page.fill('.troops.defence [data-t="t7"]', '9');
  expect(await page.isDisabled('#simulate')).toBe(true);
  await page.check('input.hero');
  expect(await text(page, '.heroAttributes .calculated')).toBe('8100');
  await page.click('#simulate');
  await page.waitForSelector('.result.defence');
  // The simulator predicts a loss of 11 health. The real raid further down has to leave the hero
  // at the same 79.
  expect(await text(page, '.combatReportLine')).toBe("Hero's health lowered from 90 to 79");
  expect(await page.isDisabled('#simulate')).toBe(true);

  await page.goto(`${world.worldUrl}/build.php?gid=16&tt=2&eventType=4&targetMapId=${mapId({ x: -11, y: 10 })}`);
  await page.click('td:has(.uhero) a');
  await page.click('#ok');
  await page.click('#confirmSendTroops');
  await page.waitForSelector('.outRaid');
  expect(await text(page, '#unitRowAtTown td:last-child')).toBe('0');

  // The raid is the first movement in the world. world.advance takes a span and not a point in
  // time, hence the arrival minus the present.
  const [raid] = world.state().movements;
  world.advance((raid?.arrivesAt ?? 0) - world.state().now);
  expect(world.state().hero.health).toBe(79);
  // Read again after the fight, because the first movement is now the hero's way back.
  const [wayHome] = world.state().movements;
  // Stops 3,000 short of his arrival, so the reloaded page opens while he is still on the way. It
  // then has to show him at home by itself, as the test doesn't reload again.
  world.advance((wayHome?.arrivesAt ?? 0) - world.state().now - 3_000);
  await page.reload();
  await page.waitForFunction(() => document.querySelector('#unitRowAtTown td:last-child')?.textContent?.includes('1'));
  expect(await page.locator('.inReturn').count()).toBe(0);
  await page.context().close();
});
