/*
 * Drives the whole control page in a real browser, against the made-up back end of the preview.
 * One browser and one built preview serve all tests, while each test gets its own context through
 * open, with a named state and, where needed, answers that replace single replies. Some tests
 * later reach into the page to swap such answers or to emit an event, and then wait until the page
 * shows the effect. Reads such as textContent, isVisible and count do not retry, so a wait for
 * some visible sign has to come before them.
 */
import type { Browser, Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { refuseUnserved } from '../src/control/commandObject.ts';
import type { ControlPagePreview } from '../ui/preview/install.ts';
import { buildPreview, openControlPage, type Preview } from '../ui/preview/openControlPage.mjs';
import { launchBrowser } from './browser.fixture.ts';

const POLL_MS = 1000;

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

/** The page with its time standing still, and whatever it complains of. */
async function open(
  state: ControlPagePreview['state'],
  answers: ControlPagePreview['answers'] = {},
): Promise<{ page: Page; complaints: string[] }> {
  const context = await browser.newContext({ viewport: { width: 1280, height: 800 } });
  // Fixes what the page reads as the current time but leaves its timers running, so polls still
  // come while texts that depend on the clock stay the same.
  await context.clock.setFixedTime(new Date('2026-12-26T13:42:00Z'));
  const complaints: string[] = [];
  // Both listeners hang on the context before a page exists, so complaints made while loading are
  // caught too. The array goes on filling after open has returned, so read it at the end of a
  // test.
  context.on('weberror', (error) => complaints.push(String(error.error())));
  context.on('console', (message) => message.type() === 'error' && complaints.push(message.text()));
  return { page: await openControlPage(context, preview, { state, answers }), complaints };
}

test.each(['calm', 'unknown', 'bad'] as const)('every screen opens without a complaint: %s', async (state) => {
  const { page, complaints } = await open(state);
  const items = page.locator('.nav-item');
  // all() takes whatever is there at that moment, so a missing item would just shorten the loop
  // below. The fixed count makes that fail, and has to be changed along with the number of
  // screens.
  expect(await items.count()).toBe(15);
  for (const item of await items.all()) {
    await item.click();
    const view = await item.getAttribute('data-view');
    expect(await item.getAttribute('aria-current')).toBe('page');
    // Comparing the whole list proves two things at once: the clicked screen is showing, and the
    // one before it has gone.
    expect(await page.locator('.view:visible').evaluateAll((views) => views.map((one) => one.dataset.view))).toEqual([
      view,
    ]);
  }
  // Gives complaints that come only with a later poll time to arrive.
  await page.waitForTimeout(POLL_MS);
  expect(complaints).toEqual([]);
});

test('a poll that brings nothing new touches nothing', async () => {
  const { page } = await open('thirty');
  // The first drawing has to be over before the observer starts, or it would be recorded as a
  // change.
  await page.locator('#shellVillageName', { hasText: 'Ravenstead' }).waitFor();
  const touched = await page.evaluate(async (pollMs) => {
    const records: string[] = [];
    const observer = new MutationObserver((changes) => {
      // Keeps the kind of change, the parent's id and the text, so that a failing comparison tells
      // which element was touched. Setting an attribute to the value it already has is recorded as
      // well.
      for (const { target, type } of changes) records.push(`${type} ${target.parentElement?.id} ${target.textContent}`);
    });
    observer.observe(document, { subtree: true, childList: true, attributes: true, characterData: true });
    // With a poll every 1000 ms, a wait of 2500 ms holds at least two of them, wherever in the
    // interval it begins. The number is handed in as an argument because this function runs in the
    // page and cannot see the constants of the test.
    await new Promise((resolve) => setTimeout(resolve, 2.5 * pollMs));
    return records;
  }, POLL_MS);
  expect(touched).toEqual([]);
});

test('the village is picked with the keyboard alone', async () => {
  const { page } = await open('calm');
  const name = page.locator('#shellVillageName');
  await name.filter({ hasText: 'Ravenstead' }).waitFor();
  await page.locator('#shellVillageTrigger').focus();
  // These keys go to whatever has the focus, so the trigger is focused first and has to pass them
  // on to its menu. They lead from Ravenstead to Osierbank, and the name is read right after Enter
  // without a retry.
  for (const key of ['ArrowDown', 'ArrowUp', 'ArrowUp', 'Enter']) await page.keyboard.press(key);
  expect(await name.textContent()).toBe('Osierbank');
  expect(await page.locator('#shellVillageTrigger').evaluate((trigger) => trigger === document.activeElement)).toBe(
    true,
  );
  expect(await page.locator('#shellVillageMenu').isVisible()).toBe(false);
  expect(await page.locator('#shellStatWoodValue').textContent()).not.toBe('N.A.');
});

test('a link to another screen takes the keyboard along', async () => {
  const { page } = await open('calm');
  await page.locator('[data-dash-open="farm"]').press('Enter');
  // The focus has to move to the title of the opened screen, so that the next Tab goes on from
  // there and lands on the first tab of that screen.
  expect(await page.locator('.view:visible h1').evaluate((title) => title === document.activeElement)).toBe(true);
  await page.keyboard.press('Tab');
  expect(await page.locator('#farmTabControl').evaluate((tab) => tab === document.activeElement)).toBe(true);
});

test('the bot is started and stopped, and the button keeps the keyboard', async () => {
  const { page } = await open('unknown');
  const button = page.locator('#primaryLifecycleButton');
  await button.focus();
  await page.keyboard.press('Enter');
  await button.filter({ hasText: 'Stop bot' }).waitFor();
  expect(await page.locator('#lifecycleBadge').textContent()).toBe('running');
  // The button is not focused again on purpose. Had it lost the focus when its label changed, this
  // Enter would not reach it and the wait below would time out.
  await page.keyboard.press('Enter');
  await button.filter({ hasText: 'Start bot' }).waitFor();
});

test('a double click is one press, whatever has come under the pointer by its second half', async () => {
  const { page } = await open('thirty');
  // Sends the two halves of a double click one by one and waits after each until the page has
  // answered, so the second half meets the changed page. isAnswered therefore runs twice and has
  // to hold after the second half too.
  const doubleClick = async (button: Locator, isAnswered: () => Promise<unknown>) => {
    await button.hover();
    for (const clickCount of [1, 2]) {
      await page.mouse.down({ clickCount });
      await page.mouse.up({ clickCount });
      await isAnswered();
    }
  };
  // Matches the button only while it bears this label, so waiting for it means waiting for the bot
  // to have stopped.
  const start = page.locator('#primaryLifecycleButton', { hasText: 'Start bot' });
  await doubleClick(page.locator('#primaryLifecycleButton', { hasText: 'Stop bot' }), () => start.waitFor());
  // Had the second half counted as a press of its own, the bot would be starting again and the
  // label would have changed by now.
  await page.waitForTimeout(POLL_MS);
  expect(await start.isVisible()).toBe(true);

  // A question may open with its answer under the pointer.
  await page.locator('.nav-item[data-view="queue"]').click();
  // Hovering puts the pointer on the confirming button before the second half comes. The question
  // must survive that half, or neither the second hover nor the click on cancel below would find
  // it.
  await doubleClick(page.locator('#queueClearButton'), () => page.locator('#modalConfirm').hover({ timeout: 5_000 }));
  await page.locator('#modalCancel').click();

  await page.locator('.nav-item[data-view="build"]').click();
  const panel = page.locator('#buildDirectPanelOverlay');
  await doubleClick(page.locator('.tl-slot-tile').first(), () => panel.waitFor({ timeout: 5_000 }));
  await page.keyboard.press('Escape');

  await page.locator('#buildPageOpenTemplates').click();
  await page.locator('#buildTemplateEditorList button').first().click();
  const steps = page.locator('#buildTemplateEditorStepsBody tr');
  await steps.first().waitFor();
  const count = await steps.count();
  // Removing a row moves the next one under the pointer. With 5 rows, nth(4) is gone once 4 are
  // left; a second removal would leave 3, which the wait would let pass but the count below would
  // not.
  await doubleClick(steps.nth(1).getByRole('button'), () => steps.nth(count - 1).waitFor({ state: 'detached' }));
  expect(await steps.count()).toBe(count - 1);
});

test('a start that the proxy refused leaves what is typed into its card', async () => {
  const { page } = await open('calm');
  await page.locator('.nav-item[data-view="system"]').click();
  // Typing before the stored settings have arrived would prove nothing, as their first arrival may
  // fill the field.
  await expect.poll(() => page.locator('#browserProxyHost').inputValue()).not.toBe('');
  await page.locator('#browserProxyHost').fill('other.example');
  // Takes the present answers as a base and alters only what a refused start changes. Both are
  // fetched before either is replaced, and no await stands between the two assignments, so a poll
  // cannot see one without the other.
  await page.evaluate(async () => {
    const status = await vurizozEzi?.getBotStatus();
    const settings = await vurizozEzi?.getBrowserProxySettings();
    const lastCheck = { ok: false, code: 'proxy-timeout', tunnelEstablished: false };
    controlPagePreview.answers.getBrowserProxySettings = { ...settings, lastCheck };
    controlPagePreview.answers.getBotStatus = { ...status, bot: { ...status?.bot, lastError: 'proxy-timeout' } };
  });
  // This text shows that the new answer has been drawn; only after that does the untouched field
  // mean anything.
  await page.locator('#browserProxyStatus', { hasText: 'no answer within 10 seconds' }).waitFor();
  expect(await page.locator('#browserProxyHost').inputValue()).toBe('other.example');
});

test('a list of which nobody knows is not called empty', async () => {
  const { page } = await open('calm');
  await page.evaluate(async () => {
    const status = await vurizozEzi?.getBotStatus();
    const market = await vurizozEzi?.getMarketStatus();
    // The list of villages is empty here, but the scan is marked as incomplete, so the screen has
    // to show N.A. and not the note that nothing is coming.
    const attackDetection = { ...status?.attackDetection, lastScanComplete: false };
    const attackGroups = { villages: [], scanMeta: { lastScanAt: null, complete: false } };
    controlPagePreview.answers.getBotStatus = { ...status, attackDetection, attackGroups };
    const unread = { journal: { ok: false, total: 0, entries: [] }, activeDeliveries: [] };
    const unseen = { starvationKnown: false, starvation: [] };
    controlPagePreview.answers.getMarketStatus = { ...market, status: { ...market?.status, ...unread, ...unseen } };
  });
  await page.locator('.nav-item[data-view="attackProtection"]').click();
  await page.locator('#attackProtectionIncomingCount', { hasText: 'N.A.' }).waitFor({ timeout: 5_000 });
  expect(await page.locator('#attackProtectionIncomingEmpty').isVisible()).toBe(false);
  await page.locator('.nav-item[data-view="market"]').click();
  for (const list of ['Deliveries', 'Starvation']) {
    await page.locator(`#market${list}Empty`, { hasText: 'N.A.' }).waitFor({ timeout: 5_000 });
  }
});

test('a language reaches fixed texts, drawn texts and the document', async () => {
  const { page } = await open('calm');
  await page.locator('#languageSelect').selectOption('de');
  // The reads below do not retry, so they also require that the other texts and the lang attribute
  // have changed by the time this item has.
  await page.locator('.nav-item[data-view="farm"]', { hasText: 'Farmen' }).waitFor();
  expect(await page.locator('#primaryLifecycleButton').textContent()).toBe('Bot stoppen');
  expect(await page.locator('#shellStatTribeValue').textContent()).toBe('Gallier');
  expect(await page.locator('html').getAttribute('lang')).toBe('de');
});

test('a page that was there before its bot takes over the stored language', async () => {
  const refusal = refuseUnserved('android-ui-not-ready');
  const { page } = await open('calm', { getBotStatus: refusal, getAppSettings: refusal });
  await page.evaluate(async () => {
    await vurizozEzi?.setLanguage('uk');
    // From here on the back end answers again. Nothing on the page is pressed or reloaded, so the
    // page has to ask again by itself to find the stored language.
    delete controlPagePreview.answers.getAppSettings;
    delete controlPagePreview.answers.getBotStatus;
  });
  await page.locator('html[lang="uk"]').waitFor({ timeout: 5_000 });
});

test('settings are saved, refused, and taken over from another device without losing what is typed', async () => {
  const conflict = { success: false, error: 'shared-settings-conflict', reason: 'shared-settings-conflict' };
  const { page } = await open('calm', { setFarmSettings: conflict });
  const count = page.locator('#farmSettingListCount');
  const save = page.locator('#farmSettingsSave');
  const error = page.locator('#farmSettingsError');
  const banner = page.locator('#farmSettingsSharedBanner');
  const changedElsewhere = () =>
    page.evaluate(() => controlPagePreview.emit('onWorkspaceStateChanged', { kind: 'settings-applied' }));
  await page.locator('.nav-item[data-view="farm"]').click();
  await expect.poll(() => count.inputValue()).toBe('6');
  expect(await save.isDisabled()).toBe(true);

  await count.fill('9');
  await changedElsewhere();
  await banner.waitFor();
  // A change announced from elsewhere shows the banner alone; the button for applying one's own
  // values is first used after a save has been refused for a conflict.
  expect(await page.locator('#farmSettingsSharedReapply').isVisible()).toBe(false);
  expect(await count.inputValue()).toBe('9');

  await save.click();
  await error.filter({ hasText: 'Settings changed on another device.' }).waitFor();
  expect(await count.inputValue()).toBe('9');

  await page.evaluate(() => {
    // Swapped before the click, because applying again sends the settings once more and this time
    // has to run into a refusal that marks the field itself.
    controlPagePreview.answers.setFarmSettings = { success: false, error: 'invalid-farmListCount', message: '' };
  });
  await page.locator('#farmSettingsSharedReapply').click();
  await page.locator('#farmSettingListCount[aria-invalid="true"]').waitFor();

  await page.evaluate(() => {
    delete controlPagePreview.answers.setFarmSettings;
  });
  await save.click();
  await banner.waitFor({ state: 'hidden' });
  // The typed 9 has outlived an outside change and two refusals; once it is stored, the error is
  // cleared and there is nothing left to save.
  expect([await count.inputValue(), await error.textContent(), await save.isDisabled()]).toEqual(['9', '', true]);
  expect(await page.locator('#farmSettingsSuccess').textContent()).not.toBe('');
});

test('who may only watch a shared account finds everything locked', async () => {
  const getWorkspaceSharedState = {
    settings: { active: true, mayEdit: false },
    operational: { controlActive: true, mayEdit: false },
  };
  const { page } = await open('calm', { getWorkspaceSharedState });
  await page.locator('.nav-item[data-view="farm"]').click();
  const latch = page.locator('#farmPageToggle');
  // The shared state may arrive after the first drawing, hence the poll; the checks below rely on
  // it having been applied.
  await expect.poll(() => latch.getAttribute('aria-readonly')).toBe('true');
  expect(await latch.isDisabled()).toBe(true);
  expect(await page.locator('#farmSettingListCount').isDisabled()).toBe(true);
  expect(await page.locator('#farmSettingsSharedBanner').textContent()).toContain('Read-only');
});

test('a refused command leaves its reason on the page, and the latch where it was', async () => {
  const { page } = await open('calm', { executeCommand: { success: false, reason: 'bot-not-ready' } });
  await page.locator('.nav-item[data-view="farm"]').click();
  const latch = page.locator('#farmPageToggle');
  await latch.click();
  // Once the reason is shown the refusal has arrived, so the latch must by then be on, as before
  // the click, and usable again.
  await page.locator('#commandError', { hasText: 'Start the bot on this device first.' }).waitFor();
  expect(await latch.getAttribute('aria-checked')).toBe('true');
  expect(await latch.isEnabled()).toBe(true);
});
