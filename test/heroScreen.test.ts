/*
 * Two browser tests drive the hero tab of the control page. The first changes the prepared answers
 * behind an open preview page and waits for the page to pick them up unprompted. The second loads
 * a bot and alternates between typing in the forms and calling the bot's commands directly, then
 * reads the stored overview back to see which values won. Its stages build on each other, so
 * settings stored early are expected again further down.
 */
import { expect, test } from 'vitest';
import { useControlPage } from './controlPage.fixture.ts';
import { loadBot } from './rig/rig.ts';

const open = useControlPage();

test('the overview is read again as soon as the status shows that he acted', async () => {
  const page = await open('hero');
  const worker = page.locator('#heroScheduleWorker');
  // Once the text is no longer N.A., a first overview has been shown, so the later change can only
  // come from a second reading.
  await expect.poll(() => worker.innerText()).not.toBe('N.A.');
  await page.evaluate(async () => {
    const { answers } = globalThis.controlPagePreview;
    const [overview, status] = await Promise.all([vurizozEzi?.getHeroOverview(), vurizozEzi?.getBotStatus()]);
    if (!status || !overview || !('schedule' in overview)) throw new Error('The preview has no overview.');
    // Both answers are copies of the current ones with a few fields replaced, and the only
    // difference in the status is a newer statusObservedAt.
    answers.getHeroOverview = { ...overview, schedule: { ...overview.schedule, busy: true, pauseReason: null } };
    answers.getBotStatus = { ...status, hero: { ...status.hero, statusObservedAt: new Date().toISOString() } };
  });
  await expect.poll(() => worker.innerText(), { timeout: 5_000 }).toBe('running now');
});

test('the hero’s forms keep what is typed, refuse what is out of bounds, and store the rest', async () => {
  await using bot = await loadBot();
  // A stored 9 differs from the default of 7, so the click on the defaults further down has a
  // visible effect.
  await bot.commands.saveHeroSettings({ radiusFields: 9 });
  const screen = await bot.screen('hero');
  const control = (name: string) => screen.locator(`#hero${name}`);
  const shown = (name: string) => expect.poll(() => control(name).innerText());
  const stored = () => bot.commands.getHeroOverview();
  await expect.poll(() => control('SettingRadiusFields').inputValue()).toBe('9');

  await control('SettingsRulesDefaults').click();
  // 1.55 lies between the steps 1.5 and 1.6, so the save has to be refused.
  await control('SettingMinWinMargin').fill('1.55');
  await control('SettingDecisionIntervalMin').fill('80');
  // Another form's save brings a new overview.
  await control('OasesEnabled').uncheck();
  await shown('OasesOffNote').toContain('Oases are off');
  await control('SettingsSave').click();
  await shown('SettingsFeedback').toBe(
    'Win margin: from 0.3 to 5 in steps of 0.1. Decision pause: whole minutes from 5 to 720, and from must not exceed to.',
  );
  // The refused save leaves the 9 in the store although the form already shows the defaults, while
  // the oases switch was stored by its own form.
  expect(await stored()).toMatchObject({ oasesEnabled: false, decisionSettings: { radiusFields: 9 } });

  await control('SettingMinWinMargin').clear();
  // The comma counts as a decimal mark: 2,3 is found in the store as 2.3.
  await control('SettingMinWinMargin').pressSequentially('2,3');
  await control('SettingDecisionIntervalMax').fill('90');
  // From another browser.
  await bot.commands.saveHeroSettings({ maxSendsPerDay: 0, discoveryIntervalMinutes: [40, 50] });
  const locks = await control('DecisionSettingsCard').evaluateHandle((card) => {
    // An input changes its disabled attribute when it is locked and again when it is released; a
    // set counts it once. The observer starts before the click, so even a short lock is noted, and
    // the set stays in the page and goes on filling after this call returns.
    const locked = new Set<Node>();
    const note = (changes: MutationRecord[]) => {
      for (const { target } of changes) if (target instanceof HTMLInputElement) locked.add(target);
    };
    new MutationObserver(note).observe(card, { subtree: true, attributeFilter: ['disabled'] });
    return locked;
  });
  await control('SettingsSave').click();
  await shown('SettingsFeedback').toBe('Saved.');
  // What is typed during a save would be lost with its answer.
  expect(await locks.evaluate(({ size }) => size)).toBe(await control('DecisionSettingsCard').locator('input').count());
  await control('AdventuresEnabled').check();
  await control('AdventuresOrder').selectOption('shortest');
  // Saved while the form holds unsaved edits: the 90 must survive the form's own save.
  await bot.commands.saveHeroSettings({ adventures: { maxDurationMinutes: 90 } });
  await control('AdventuresSave').click();
  await shown('AdventuresSettingsFeedback').toBe('Adventure settings saved.');
  expect(await stored()).toMatchObject({
    decisionSettings: { radiusFields: 7, minWinMargin: 2.3, maxSendsPerDay: 0 },
    pacing: { values: { decisionIntervalMinutes: [80, 90], discoveryIntervalMinutes: [40, 50] } },
    adventures: { settings: { enabled: true, maxDurationMinutes: 90, order: 'shortest' } },
  });

  const { inspectionMode } = bot.backEnd.foundation;
  inspectionMode.activate({ reason: 'operator-request' });
  // A plain click, because Playwright's check() throws when the box does not end up checked, and
  // here the switch is refused.
  await control('OasesEnabled').click();
  await shown('OasesSwitchFeedback').toContain('Inspection mode is on');
  inspectionMode.deactivate();

  bot.refuseWrites(/hero\.json/);
  await control('OasesEnabled').click();
  await shown('OasesSwitchFeedback').toBe('The oases switch was not saved.');
  // The stored value is still the false from the earlier uncheck, so the box must fall back to it
  // after the failed write.
  expect(await control('OasesEnabled').isChecked()).toBe(false);
});
