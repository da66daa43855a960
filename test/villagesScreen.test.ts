/*
 * Works the villages view of the control page as a user would, by mouse and keyboard, and checks
 * the texts, the focus and what is redrawn. Each test opens its own page through open, which takes
 * the name of the view and, where a test needs it, a prepared state or an answer that replaces a
 * command's usual one. Results that come after an answer are polled or waited for, while sorting
 * and focus are read at once and so have to be in place when the key press or click returns.
 */
import { expect, test } from 'vitest';
import { useControlPage } from './controlPage.fixture.ts';

const open = useControlPage();

test('a village is picked and opened with the keyboard alone, and the list is where it was', async () => {
  const page = await open('villages');
  const second = page.locator('#villagesOverviewRows tr').nth(1);
  await second.focus();
  await page.keyboard.press('Space');
  await expect.poll(() => page.locator('#shellVillageName').textContent()).toBe('Clayford');
  // Picking a village marks its row with aria-current and must leave the focus on it, or the Tab
  // below would start from somewhere else.
  expect(await second.evaluate((row) => [row === document.activeElement, row.ariaCurrent])).toEqual([true, 'true']);

  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await page.locator('#villagesDetailName', { hasText: 'Clayford' }).waitFor();
  // Opening a village moves the focus to the back button, and going back returns it to the same
  // row. Otherwise a keyboard user would have to walk through the list again.
  expect(await page.locator('#villagesDetailBack').evaluate((back) => back === document.activeElement)).toBe(true);
  await page.keyboard.press('Enter');
  expect(await second.evaluate((row) => row === document.activeElement)).toBe(true);
});

test('columns sort, and another tab begins anew', async () => {
  const page = await open('villages');
  await page.locator('#villageOverviewTabResources').click();
  const wood = page.locator('#villagesResourcesHead').getByRole('button', { name: 'Wood' });
  const first = page.locator('#villagesResourcesRows .tl-cell-name').first();
  // Clayford comes first before any sorting. The first press on Wood brings up Osierbank and the
  // second Tallow Field, so three different names tell the three orders apart.
  expect(await first.textContent()).toBe('Clayford');
  await wood.click();
  expect(await first.textContent()).toBe('Osierbank');
  await wood.press('Enter');
  expect(await first.textContent()).toBe('Tallow Field');
  // The arrow key moves on to the next tab of the resources. Clayford on top again shows that the
  // sorting by wood was not carried over.
  await page.locator('#villagesResourceTabResources').press('ArrowRight');
  expect(await first.textContent()).toBe('Clayford');
  expect(await page.locator('#villagesResourcesHead th').count()).toBe(7);
});

test('the owner hears how a refresh and a capital check went', async () => {
  // The command answers with a refusal instead of failing, and the screen has to turn the code
  // into the sentence expected below.
  const refused = { success: false, reason: 'bot-not-ready' };
  const page = await open('villages', { answers: { refreshVillageOverview: refused } });
  await page.locator('#villageOverviewRefresh').click();
  await page
    .locator('#villageOverviewNotice', { hasText: 'Refresh failed: Start the bot on this device first.' })
    .waitFor();
  // The button has to be free again after a refusal, or the owner could not try once more.
  expect(await page.locator('#villageOverviewRefresh').isEnabled()).toBe(true);
  await page.locator('#villagesCapitalCheck').click();
  await page.locator('#villagesCapitalCheckNotice', { hasText: 'Capital confirmed: Ravenstead' }).waitFor();
});

test('a page that is not read says so, and without villages there is a way to read them', async () => {
  const page = await open('villages', { state: 'unknown' });
  // A stopped bot reads nothing.
  expect(await page.locator('#villagesStartHint').isVisible()).toBe(true);
  expect(await page.locator('#villagesEmptyRefresh').isVisible()).toBe(true);
  await page.locator('#villageOverviewTabTroops').click();
  expect(await page.getByRole('tabpanel', { name: 'Troops' }).isVisible()).toBe(true);
  expect(await page.locator('#villagesEmptyState').isVisible()).toBe(false);
});

test.each([
  ['the overview', []],
  ['a village', ['#villagesOverviewRows .tl-btn']],
  ['the resources', ['#villageOverviewTabResources']],
])('a poll that brings nothing new leaves %s alone but for its countdowns', async (_, clicks) => {
  const page = await open('villages', { state: 'thirty' });
  // The clicks come before the observer is set up, so that opening a view is not what gets
  // recorded.
  for (const selector of clicks) await page.locator(selector).first().click();
  const touched = await page.evaluate(async () => {
    const records: string[] = [];
    const observer = new MutationObserver((changes) => {
      for (const { target, type } of changes) {
        // A change of characterData has a text node as its target, which has no closest of its
        // own, so its parent element is asked instead.
        const element = target instanceof Element ? target : target.parentElement;
        // Changes inside a countdown are expected and left out. An element that is already
        // detached finds no countdown above it and is recorded.
        if (!element?.closest('.tl-live-countdown')) records.push(`${type} ${element?.outerHTML.slice(0, 200)}`);
      }
    });
    observer.observe(document.querySelector('.view.active') ?? document, {
      subtree: true,
      childList: true,
      attributes: true,
      characterData: true,
    });
    // The page is watched for two and a half seconds of real time. The test means something
    // because a poll falls into that span.
    await new Promise((resolve) => setTimeout(resolve, 2500));
    return records;
  });
  expect(touched).toEqual([]);
});
