/*
 * Opens the control page in a real browser with canned answers in place of the program behind it,
 * and checks how its logs view behaves as a journal or log grows. The preview is built once and
 * the browser is shared, but each test gets its own context and page, so filters and scroll
 * positions do not leak between tests. The first content comes from the answers given on opening;
 * later entries are pushed in with emit, as live events would be. Events are numbered, and a
 * higher number is newer, so an expected row can be worked out from its number.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ActivityEvent, ActivitySnapshot } from '../src/core/activityFeed.ts';
import type { LogEntry } from '../src/logging/logStore.ts';
import type { ControlPagePreview } from '../ui/preview/install.ts';
import { buildPreview, openControlPage, type Preview } from '../ui/preview/openControlPage.mjs';
import { launchBrowser } from './browser.fixture.ts';

/**
 * A fixed base for the times: events lie one second apart from here, log lines one millisecond.
 */
const NOON = Date.parse('2026-12-26T12:00:00Z');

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

/**
 * The number decides everything: odd ones are farm events and even ones build events, and the id
 * is padded to six digits, so 180 becomes e000180.
 */
function event(number: number): ActivityEvent {
  return {
    id: `e${String(number).padStart(6, '0')}`,
    module: number % 2 ? 'farm' : 'build',
    kind: number % 2 ? 'listsSent' : 'upgradeQueued',
    severity: 'success',
    villageId: null,
    villageName: null,
    params: { count: number, building: 'warehouse', level: number },
    at: new Date(NOON + number * 1000).toISOString(),
  };
}

/**
 * Expects the newest event first, since the first one is also reported as the latest. An empty
 * list gives null.
 */
function snapshotOf(events: ActivityEvent[]): ActivitySnapshot {
  return { latestEvent: events[0] ?? null, events, alerts: [], journalGeneration: 1 };
}

/**
 * Ends on the logs view. The fixed window size keeps the scroll distances repeatable, and the time
 * zone keeps shown times independent of the machine. Closing the browser at the end closes these
 * contexts too.
 */
async function open(answers: ControlPagePreview['answers'] = {}): Promise<Page> {
  const context = await browser.newContext({ viewport: { width: 1280, height: 800 }, timezoneId: 'UTC' });
  const page = await openControlPage(context, preview, { answers });
  await page.click('.nav-item[data-view="logs"]');
  return page;
}

/**
 * Newest first, from count down to 1; number 0 is not made.
 */
const journalOf = (count: number) => ({
  events: Array.from({ length: count }, (_, index) => event(count - index)),
  journalGeneration: 1,
});

test('five thousand events open at once, and more rows come as the owner reads on', async () => {
  const page = await open({ getActivityJournal: journalOf(5000), getActivitySnapshot: snapshotOf([]) });
  const rows = page.locator('#eventsJournalList > li');
  await rows.first().waitFor();
  const atFirst = await rows.count();
  // The list must hold only part of the journal at first, well under the 5000 it was given. The
  // top row is event 5000, an even number and so a build event with a level in its text.
  expect(atFirst).toBeLessThan(500);
  expect(await rows.first().textContent()).toContain('level 5000 queued');
  await page.locator('#eventsJournalList').evaluate((list) => list.scrollTo(0, list.scrollHeight));
  // The further rows are drawn some time after the scroll, so the count is polled rather than read
  // once.
  await expect.poll(() => rows.count()).toBeGreaterThan(atFirst);
});

test('new events never move what the owner reads', async () => {
  const page = await open({ getActivityJournal: journalOf(200), getActivitySnapshot: snapshotOf([]) });
  const list = page.locator('#eventsJournalList');
  const button = page.locator('#eventsJournalNewButton');
  // Sends just the new events, not the whole journal, so the page has to merge them into the 200
  // it already shows.
  const emit = (numbers: number[]) =>
    page.evaluate((snapshot) => controlPagePreview.emit('onActivity', snapshot), snapshotOf(numbers.map(event)));
  // Event 180 is the 21st row of 200, near the part that a scroll of 300 brings into view.
  const read = list.locator('li[data-id="e000180"]');
  await list.evaluate((element) => element.scrollTo(0, 300));
  const before = await read.boundingBox();

  await emit([203, 202, 201]);
  expect(await button.textContent()).toBe('3 new');
  // The box is measured against the window, so three rows added above without a correction would
  // shift it.
  expect(await read.boundingBox()).toEqual(before);

  await button.click();
  expect(await button.isVisible()).toBe(false);
  expect(await list.locator('li').first().getAttribute('data-id')).toBe('e000203');
  // The button has brought the list to its newest row, and from there a further event appears
  // directly without being announced.
  await emit([204]);
  expect(await list.locator('li').first().getAttribute('data-id')).toBe('e000204');
  expect(await button.isVisible()).toBe(false);
});

test('the top bar opens the journal at the newest of its module, for this time only', async () => {
  // The newest event in the journal is 200, a build event, while the top bar's last action is the
  // farm event 199. The filter must follow the top bar's event, not the journal's first row.
  const lastFarmEvent = event(199);
  const page = await open({ getActivityJournal: journalOf(200), getActivitySnapshot: snapshotOf([lastFarmEvent]) });
  const list = page.locator('#eventsJournalList');
  const filter = page.locator('#eventsJournalModuleFilter');
  const modules = () => list.locator('li').evaluateAll((rows) => [...new Set(rows.map((row) => row.dataset.module))]);
  await filter.selectOption('build');
  expect(await modules()).toEqual(['build']);

  // The top bar has to work from another view and also from the other tab of the logs view.
  // Scrolling down first gives the final check for position 0 a meaning, as an untouched list
  // would be there anyway.
  for (const elsewhere of ['.nav-item[data-view="dashboard"]', '#logsTabTechnical']) {
    await list.evaluate((element) => element.scrollTo(0, 900));
    await page.click(elsewhere);
    await page.click('#topLastAction');
    expect(await filter.inputValue()).toBe('farm');
    expect(await modules()).toEqual(['farm']);
    expect(await list.evaluate((element) => element.scrollTop)).toBe(0);
  }

  await page.click('.nav-item[data-view="dashboard"]');
  await page.click('.nav-item[data-view="logs"]');
  // Returning by the menu brings back the owner's own choice, so the farm filter was not stored
  // over it.
  expect(await filter.inputValue()).toBe('build');
});

test('a row opens with the keyboard and stays open while the journal grows', async () => {
  const page = await open({ getActivityJournal: journalOf(3), getActivitySnapshot: snapshotOf([]) });
  const row = page.locator('li[data-id="e000003"]');
  await row.locator('button').focus();
  await page.keyboard.press('Enter');
  expect(await row.locator('dl').textContent()).toContain('FARM (farm)');
  // Event 4 goes in above the open row. The row must stay open and keep the focus, which a list
  // drawn anew would lose.
  await page.evaluate((snapshot) => controlPagePreview.emit('onActivity', snapshot), snapshotOf([event(4)]));
  expect(await row.locator('button').getAttribute('aria-expanded')).toBe('true');
  expect(await row.locator('button').evaluate((button) => button === document.activeElement)).toBe(true);
});

test('the technical log keeps the newest lines and follows only an owner who is at the end', async () => {
  const line = (number: number): LogEntry => ({ timestamp: NOON + number, level: 'info', message: `line ${number}` });
  const history = Array.from({ length: 400 }, (_, index) => line(index));
  const page = await open({ getLogHistory: history });
  const pane = page.locator('#logContainer');
  // Sends all lines in one call, then waits for the last of them. Being attached is enough,
  // because the line may lie outside the visible part of the pane.
  const emit = async (from: number, count: number) => {
    const lines = Array.from({ length: count }, (_, index) => line(from + index));
    await page.evaluate((entries) => {
      for (const entry of entries) controlPagePreview.emit('onLog', entry);
    }, lines);
    await pane
      .getByText(`line ${from + count - 1}`, { exact: false })
      .last()
      .waitFor({ state: 'attached' });
  };
  // The distance in pixels from the visible bottom to the end of the content; scroll positions can
  // be fractions, so the end counts as less than 1 rather than exactly 0.
  const toEnd = () =>
    pane.evaluate(({ scrollHeight, scrollTop, clientHeight }) => scrollHeight - scrollTop - clientHeight);

  await page.click('#logsTabTechnical');
  await emit(400, 2000);
  // The 400 lines of history and 2000 new ones make 2400, numbered 0 to 2399. Keeping the newest
  // 500 leaves 1900 as the first.
  expect(await pane.locator('.log-line').count()).toBe(500);
  expect(await pane.locator('.log-line').first().textContent()).toContain('line 1900');
  expect(await toEnd()).toBeLessThan(1);

  await pane.evaluate((element) => element.scrollBy(0, -400));
  await emit(2400, 3);
  // After scrolling up by 400, three more lines must not pull the pane down. Had it followed them,
  // the distance would be close to 0.
  expect(await toEnd()).toBeGreaterThan(300);
});
