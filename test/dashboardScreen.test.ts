/*
 * Drives the control page in a browser and reads what its dashboard shows, mostly after a click or
 * a changed answer. Each test gets its page from the shared `open`, which takes the screen and,
 * where needed, prepared answers by method name. Answers can also be replaced in the middle of a
 * test through `controlPagePreview.answers` inside the page. The page takes up a new answer in its
 * own time, so the tests wait for a text or state to appear before they measure or compare.
 */
import { expect, test } from 'vitest';
import type { StatusSnapshot } from '../src/control/status/statusSnapshot.ts';
import { MARKET_SETTINGS_DEFAULTS } from '../src/modules/market/settings/marketFields.ts';
import { useControlPage } from './controlPage.fixture.ts';

const open = useControlPage();

test('a switched-off module folds its card away, and Auto NPC comes on only when the owner says so', async () => {
  const page = await open('dashboard');
  const farm = page.locator('#dashFarmCard');
  // Held by its id, because the accessible name changes between "Auto NPC: ON" and "Auto NPC: OFF"
  // with the state.
  const npc = page.locator('#dashNpcAutoToggle');
  await farm.getByRole('switch', { name: 'FARM: ON' }).press('Enter');
  await farm.getByText('Automation disabled').waitFor();
  expect(await page.locator('#dashFarmStrategy').isVisible()).toBe(false);
  expect(await page.locator('#dashAutomationCount').textContent()).toBe('6 of 8 on');

  // Switching off asks nothing. Looking for the switch by its OFF name then waits until that has
  // taken effect, and the click on it brings up the question, which is cancelled first and
  // confirmed the second time.
  await npc.click();
  await page.getByRole('switch', { name: 'Auto NPC: OFF' }).click();
  await page.locator('#modalCancel').click();
  expect(await npc.getAttribute('aria-checked')).toBe('false');
  await npc.click();
  await page.locator('#modalConfirm').click();
  await page.getByRole('switch', { name: 'Auto NPC: ON' }).waitFor();

  // Another browser says so first, while the question stands open here.
  await npc.click();
  await page.getByRole('switch', { name: 'Auto NPC: OFF' }).click();
  await page.evaluate(() => vurizozEzi?.executeCommand('npcExchange.auto.toggle'));
  // The page must have learned of the other browser's change before the question is confirmed, or
  // the test would not reach the case it is about.
  await expect.poll(() => npc.getAttribute('aria-checked')).toBe('true');
  await page.locator('#modalConfirm').click();
  // The command is a toggle, so sending it again now would turn the module from on back to off.
  // Nothing on the page marks a command that was not sent, hence a fixed wait in which a wrong one
  // would show.
  await page.waitForTimeout(1_500);
  expect(await npc.getAttribute('aria-checked')).toBe('true');
});

// Either of the two modes being live is enough for a question, and its wording depends on which
// one it is. The second case keeps `mode` at `dry-run`, so there only the offers can be the cause.
test.each([
  { settings: { enabled: false, mode: 'live', offersMode: 'off' }, asked: 'Send real resources?' },
  { settings: { enabled: false, mode: 'dry-run', offersMode: 'live' }, asked: 'Offer real resources on the market?' },
])('the market never goes live unasked: $asked', async ({ settings, asked }) => {
  const stored = {
    success: true,
    settings: { ...MARKET_SETTINGS_DEFAULTS, ...settings },
    villages: { rows: [], unlistedVillageIds: [] },
  };
  // The refusal stands ready from the start, so any attempt to save leaves an error on the page.
  const refusal = { success: false, error: 'inspection-mode-active' };
  const page = await open('dashboard', {
    answers: { getMarketSettings: stored, setMarketSettings: refusal },
  });
  const error = page.locator('#commandError');
  const toggle = page.locator('#dashMarketToggle');
  await toggle.click();
  await page.getByRole('alertdialog', { name: asked }).waitFor();
  // The switch stays busy as long as the question is open.
  expect(await toggle.getAttribute('aria-busy')).toBe('true');
  await page.locator('#modalCancel').click();
  // The error is read once the switch is free again. An empty text then shows that the cancelled
  // click saved nothing, as saving would have been refused.
  await page.locator('#dashMarketToggle:not([aria-busy])').waitFor();
  expect(await error.textContent()).toBe('');

  await toggle.click();
  await page.locator('#modalConfirm').click();
  await error.filter({ hasText: 'Inspection mode is on' }).waitFor();
});

test("the hero's switch locks once the workspace's server has refused him", async () => {
  const page = await open('dashboard');
  await page.getByRole('switch', { name: 'Hero: ON' }).click();
  await page.getByRole('switch', { name: 'Hero: OFF' }).waitFor();
  // The refusal is put in place after the first click, so the hero can still be switched off
  // normally and only switching him on again meets it.
  await page.evaluate(() => {
    const reason = 'shared-operational-state-module-unsupported';
    controlPagePreview.answers.executeCommand = { success: false, reason };
  });
  await page.getByRole('switch', { name: 'Hero: OFF' }).click();
  await page.locator('#commandError:not(:empty)').waitFor();
  await page.locator('#dashHeroToggle:disabled').waitFor();
  // The prepared answer refuses whatever command is sent, yet just the hero's switch may lock.
  // Once the farm switch is seen enabled, the hero's is checked again to show that the lock has
  // stayed.
  await page.locator('#dashFarmToggle:enabled').waitFor();
  expect(await page.locator('#dashHeroToggle').isDisabled()).toBe(true);
});

test('who holds the game page shows on its card, which keeps its size', async () => {
  const page = await open('dashboard');
  const farm = page.locator('#dashFarmCard');
  const timer = page.locator('#dashFarmCountdown');
  await farm.getByText('Sending farm lists').waitFor();
  // Measured while the card shows work in progress and hides its countdown. The same box is
  // expected later, when the countdown has come into view.
  const atWork = await farm.boundingBox();
  expect(await timer.isVisible()).toBe(false);

  const execution = { available: true, holder: null, waiters: [], longBreak: null };
  await page.evaluate(async (free) => {
    // The current status is fetched before the override is set, so the new answer differs from it
    // in `execution` alone.
    const status = await globalThis.vurizozEzi?.getBotStatus();
    globalThis.controlPagePreview.answers.getBotStatus = { ...status, execution: free };
  }, execution);
  await page.locator('#dashExecution', { hasText: 'Just finished' }).waitFor();
  await timer.waitFor();
  expect(await farm.boundingBox()).toEqual(atWork);
  expect(await page.locator('#dashExecution').textContent()).toContain('Next at');
});

test('a phone shows the label of every value whole', async () => {
  const page = await open('dashboard');
  await page.setViewportSize({ width: 360, height: 800 });
  // A text wider than its box has a `scrollWidth` above its `clientWidth`: 120 pixels of text in a
  // box of 100 would be reported. Collecting the texts makes a failure name the labels that are
  // cut.
  const cut = await page
    .locator('.tl-dash-card dt:visible')
    .evaluateAll((labels) =>
      labels.filter((label) => label.scrollWidth > label.clientWidth).map(({ textContent }) => textContent),
    );
  expect(cut).toEqual([]);
});

test('neither a long break nor the end of a run moves the page', async () => {
  const page = await open('dashboard');
  const strategy = page.locator('#dashFarmStrategy');
  const runNow = page.locator('#dashFarmRunNow');
  const showFarm = (farm: Partial<StatusSnapshot['farm']>) =>
    page.evaluate(async (changes) => {
      const { answers } = globalThis.controlPagePreview;
      // The earlier override goes first, so that the status is read afresh and nothing of the
      // previous call carries over. That is why `showFarm({})` ends both the run and the break set
      // before it.
      delete answers.getBotStatus;
      const status = await globalThis.vurizozEzi?.getBotStatus();
      const execution = { available: false, holder: null, waiters: [], longBreak: null };
      answers.getBotStatus = status && { ...status, execution, farm: { ...status.farm, ...changes } };
    }, farm);
  const before = await strategy.boundingBox();
  // The button gets the focus before the run starts, so that the end of the run can be checked for
  // handing it back.
  await runNow.focus();
  await showFarm({
    manualCycle: { inFlight: true, lastRunAt: null, lastResult: null },
    pause: { reason: 'long-break', resumeAt: Date.now() + 3_600_000 },
  });
  await page.locator('#dashFarmCountdown', { hasText: 'after the break' }).waitFor();
  expect(await strategy.boundingBox()).toEqual(before);

  // The scroll position is set during the run, so a jump caused by its end would show as a value
  // other than 400.
  await page.evaluate(() => window.scrollTo(0, 400));
  await showFarm({});
  await expect.poll(() => runNow.evaluate((button) => button === document.activeElement)).toBe(true);
  expect(await page.evaluate(() => window.scrollY)).toBe(400);
});

test('what comes next can be narrowed to the problems', async () => {
  const page = await open('dashboard');
  const verdicts = page.locator('#dashLookAheadList .tl-badge');
  await page.getByRole('button', { name: /^Problems/ }).click();
  expect(await verdicts.allTextContents()).toEqual(['waits', 'waits', 'waits', 'waits']);
  // A name given as a string matches any part of a button's name, whatever its case, so "All"
  // needs `exact` to keep out buttons such as "Stop all".
  await page.getByRole('button', { name: 'All', exact: true }).click();
  expect(await verdicts.allTextContents()).toContain('goes ahead');
});

test('an exchange over the daily gold limit runs only when the owner says so', async () => {
  // The same refusal answers both attempts. The first has to lead to a question with the error
  // line left empty, the second, after the owner's consent, to an error and not to the question
  // again.
  const refusal = { success: false, reason: 'confirmation-required', decision: { reason: 'daily-limit-reached' } };
  const page = await open('dashboard', { answers: { executeCommand: refusal } });
  await page.getByRole('button', { name: 'NPC now' }).click();
  await page.getByText("Today's gold limit for NPC is used up.").waitFor();
  expect(await page.locator('#commandError').textContent()).toBe('');
  await page.locator('#modalConfirm').click();
  await page.locator('#commandError', { hasText: 'needs your confirmation' }).waitFor();
});

test("the top bar's last action grows old on every screen", async () => {
  const page = await open('farm');
  await page.evaluate(() => {
    // The later time is worked out before `Date.now` is replaced, then stays fixed. The text has
    // to change without any new action, just because the page works out the age again.
    const later = Date.now() + 5 * 3_600_000;
    Date.now = () => later;
  });
  await page.locator('#topLastAction', { hasText: '5 h ago' }).waitFor({ timeout: 5_000 });
});

test('the owner of a stopped bot reads what to do, and starts it from the card of a narrow window', async () => {
  const page = await open('dashboard', { state: 'unknown' });
  const card = page.locator('#dashRuntimePanel');
  const start = card.getByRole('button', { name: 'Start bot' });
  await card.getByText('Press "Start bot". When you are asked for the game world, select "Practice 1".').waitFor();
  // In the wide window the card's own start button is hidden, and it appears once the window is
  // narrow.
  expect(await start.isVisible()).toBe(false);

  await page.setViewportSize({ width: 390, height: 800 });
  // The upper edge must lie within the first 600 of 800 pixels, so the button is in reach without
  // scrolling. A button without a box gives `undefined`, which fails the comparison too.
  expect((await start.boundingBox())?.y).toBeLessThan(600);
  await start.click();
  await start.waitFor({ state: 'hidden' });
  expect(await page.locator('#lifecycleBadge').textContent()).toBe('running');
});
