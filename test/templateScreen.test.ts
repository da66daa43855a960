/*
 * Takes building templates through the editor screen, from review to finished village and from
 * export to import. The first test approves the starter template, queues it and lets the bot build
 * it in an emptied village until the levels match. The second edits a template, carries its file
 * to a fresh bot and then offers damaged files, which must leave the stored templates as they
 * were. Screen helpers find controls by their role or by a shared id prefix, and file dialogs are
 * answered by `offer`.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { buildingOf } from '../world/model/buildings.ts';
import type { Slot, Village } from '../world/model/types.ts';
import { OAKFORD, startBuilder } from './building.fixture.ts';
import { type Bot, DAY, loadBot, MINUTE } from './rig/rig.ts';

/** Its 224 orders take many minutes; without this, the game builds the levels in between by itself. */
const BUILDS_EVERY_LEVEL = process.env.WHOLE_STARTER === '1';
/**
 * The same limit serves as the test's timeout and as the patience of the wait for the building, so
 * both grow together for the full run.
 */
const LONGEST_MS = (BUILDS_EVERY_LEVEL ? 30 : 5) * MINUTE;

const STARTER_LEVELS: Record<string, number> = {
  woodcutter: 10,
  clayPit: 10,
  ironMine: 10,
  cropland: 10,
  mainBuilding: 10,
  warehouse: 12,
  granary: 10,
  cranny: 10,
  marketplace: 3,
};
/**
 * These four fields are one of each kind. They are left one level short, so the bot itself has to
 * order the last level of each kind.
 */
const LAST_FIELDS = [1, 2, 4, 5];

const press = (screen: Page, name: string) => screen.getByRole('button', { name, exact: true }).click();
const control = (screen: Page, name: string) => screen.locator(`#buildTemplateEditor${name}`);
const says = (screen: Page, line: string, text: string) => control(screen, line).getByText(text).waitFor();
const untilReview = (screen: Page, text: string) =>
  screen.locator('#buildProposalStateBanner', { hasText: text }).waitFor();
const keyOf = ({ gid }: Slot) => buildingOf(gid).key;

async function openEditor(bot: Bot): Promise<Page> {
  const screen = await bot.screen('build');
  await press(screen, 'Building templates');
  await control(screen, 'Overlay').waitFor();
  return screen;
}

async function libraryOf(bot: Bot) {
  const answer = await bot.commands.getBuildTemplates();
  return answer.success ? answer.templates : [];
}

/**
 * The file dialog is replaced by a function that returns this path, so the next import reads the
 * given text. A later call overwrites both.
 */
function offer(bot: Bot, text: string): void {
  const path = join(bot.files.scratch, 'offered.json');
  writeFileSync(path, text);
  bot.desktop.chooseFile = async () => path;
}

/** Leaves to the bot the first order, every founding, and the last level of each building and each kind of field. */
function buildTheMiddle({ slots, orders, ordersTaken }: Village): void {
  if (ordersTaken === 0) return;
  for (const slot of slots) {
    const isField = slot.id <= 18;
    // An empty building slot has to be founded by the bot, and a slot with an order under way must
    // not change beneath it.
    if ((!isField && slot.level === 0) || orders.some(({ slotId }) => slotId === slot.id)) continue;
    const leftToBot = isField && !LAST_FIELDS.includes(slot.id) ? 0 : 1;
    // A warehouse is lifted to 11, field 1 to 9 and field 3 straight to 10. `Math.max` keeps a
    // level that is already higher, also for a building outside the table, where the target would
    // be -1.
    slot.level = Math.max(slot.level, (STARTER_LEVELS[keyOf(slot)] ?? 0) - leftToBot);
  }
}

test('the starter, reviewed and approved in a new village, ends at exactly its levels', {
  timeout: LONGEST_MS,
}, async () => {
  const gone = Object.fromEntries([19, 20, 21, 22, 23, 24, 25, 28, 29, 30, 31, 39, 40].map((slot) => [slot, null]));
  const buildings = { ...gone, 26: ['mainBuilding', 1] } as const;
  const village = { fields: 0, buildings, stock: [750, 750, 750, 750], troops: { t1: 0, t3: 0 } } as const;
  await using bot = await startBuilder(
    { speed: 1_000, villages: { [OAKFORD]: village, 20002: null, 20003: null } },
    { pagePace: 100 },
  );
  const screen = await openEditor(bot);
  await press(screen, 'New village');
  await press(screen, 'Review and queue');
  // The review is refused as long as the village has not been read completely, which is why the
  // snapshot is reloaded before the proposal is asked for again.
  await untilReview(screen, 'Error: The last read of the village is not complete');

  await press(screen, 'Reload snapshot');
  await expect.poll(() => bot.build().snapshotsByVillageId[OAKFORD]?.complete).toBe(true);
  await screen.locator('#buildProposalPreviewButton').click();
  await untilReview(screen, 'Proposal ready for review');
  expect(await screen.locator('#buildProposalPlan .build-proposal-row-generated').count()).toBe(0);
  await press(screen, 'Approve');
  await untilReview(screen, 'Approved.');
  // Approval and queueing are separate steps: approving creates no task, and the 36 queued tasks
  // give no order until building is switched on.
  expect(bot.tasks()).toEqual([]);
  await press(screen, 'Queue Template');
  await screen.getByText('Queued 36 task(s).').waitFor();
  expect(bot.orders()).toEqual([]);

  await screen.getByRole('switch', { name: 'Build: OFF' }).click();
  await expect.poll(() => bot.build().enabled).toBe(true);
  // Its poll of the status would cost more than the building.
  await screen.close();
  const built = () => bot.village().slots.filter(({ gid }) => gid > 0);
  await bot.until(
    () => {
      // The middle levels are filled in again at each look, since a building can be lifted only
      // after the bot has founded it.
      if (!BUILDS_EVERY_LEVEL) buildTheMiddle(bot.village());
      return built().every((slot) => slot.level >= (STARTER_LEVELS[keyOf(slot)] ?? 0));
    },
    { withinMs: 2 * DAY, patienceMs: LONGEST_MS },
  );
  await bot.untilDone();

  // The wait above looks only at slots on which something stands, so a missing building would not
  // hold it up. The number closes that gap: 18 fields and 5 buildings.
  expect(built()).toHaveLength(23);
  // Both sides come from the same slots in the same order, so this compares levels exactly. One
  // level too many fails, and so does a building that the table does not name.
  expect(built().map((slot) => [keyOf(slot), slot.level])).toEqual(
    built()
      .map(keyOf)
      .map((key) => [key, STARTER_LEVELS[key]]),
  );
  expect(bot.village().orders).toEqual([]);
  expect(new Set(bot.tasks().map(({ lifecycle }) => lifecycle.status))).toEqual(new Set(['completed']));
  expect([...bot.changes('order refused'), ...bot.changes('gold spent')]).toEqual([]);
  // The full run has to give all the orders itself. The short run must at least contain the last
  // ones, written as slot and level, such as 26:10 for the main building.
  if (BUILDS_EVERY_LEVEL) expect(bot.orders()).toHaveLength(224);
  else expect(bot.orders()).toEqual(expect.arrayContaining(['26:10', ...LAST_FIELDS.map((slot) => `${slot}:10`)]));
});

test('a template is edited, exported and is the same in a fresh folder, which no bad file changes', async () => {
  await using first = await loadBot();
  const screen = await openEditor(first);
  // Rows are found by position at the moment of use, so after a step has moved, `row(1)` is a
  // different step than before.
  const row = (number: number) => screen.locator('.tl-step').nth(number - 1);
  await press(screen, 'Create');
  // The markup in the name has to come through as plain text, in the messages and in the list at
  // the end.
  await control(screen, 'Name').fill('<b>Walls</b> & crop');
  await control(screen, 'Tribe').selectOption('Gaul');
  await press(screen, 'Add Building');
  await row(1).getByLabel('Building').selectOption('Cranny');
  await row(1).getByLabel('Slot', { exact: true }).selectOption('Fixed');
  await row(1).getByLabel('Slot number').selectOption('27');
  await row(1).getByLabel('Finish this step with gold').check();
  // The Tab key leaves the field, which settles the value: 07 is tidied to 7, and 0 is refused, so
  // the 7 from the first round comes back.
  for (const typed of ['07', '0']) {
    await row(1).getByLabel('Target Level').fill(typed);
    await screen.keyboard.press('Tab');
    expect(await row(1).getByLabel('Target Level').inputValue()).toBe('7');
  }
  await press(screen, 'Add Resources');
  await row(2).getByLabel('Resources').selectOption('Crop');
  await press(screen, 'Top');
  await row(1).getByLabel('Resources').waitFor();
  // Export stays closed while there are unsaved changes. Going to another template then asks
  // first, and the cancel keeps the draft for the save.
  expect(await control(screen, 'Export').isDisabled()).toBe(true);
  await press(screen, 'New village');
  await screen.locator('#modalCancel').click();
  await control(screen, 'Save').click();
  await says(screen, 'SaveSuccess', 'Template saved.');
  await press(screen, 'Export');
  await says(screen, 'LibraryStatus', 'Template exported: taloven-build-template-');

  const edited = (await libraryOf(first)).at(-1);
  expect(edited).toMatchObject({
    name: '<b>Walls</b> & crop',
    tribeApplicability: 'gaul',
    schemaVersion: 2,
    finishWithGold: false,
    steps: [
      { group: 'crop', targetLevel: 1, finishWithGold: false },
      { buildingKey: 'cranny', slotPreference: { mode: 'fixed', slotId: 27 }, targetLevel: 7, finishWithGold: true },
    ],
  });

  await using fresh = await loadBot();
  const other = await openEditor(fresh);
  const text = first.savedTexts[0]?.text ?? '';
  offer(fresh, text);
  await press(other, 'Import');
  await says(other, 'LibraryStatus', 'Template imported: <b>Walls</b> & crop');
  // Everything but the id has to match, since an imported template may carry an id of its own.
  expect((await libraryOf(fresh)).at(-1)).toEqual({ ...edited, id: expect.any(String) });

  const stored = () => ['templates.json', 'templates-v3.json'].map((name) => fresh.files.read(`state/build/${name}`));
  const before = stored();
  // Each row breaks one thing. The added blanks leave the JSON valid, so that file can fail only
  // by its size, and `replace` changes the first match alone, which puts `__proto__` at the top
  // level.
  for (const [hostile, reason] of [
    [text + ' '.repeat(1_048_576), 'the file is too large'],
    [text.slice(0, -9), 'the file is not valid JSON'],
    [text.replace('"cranny"', '"../../config"'), 'does not pass template validation'],
    [text.replace('{', '{"__proto__":{"isAdmin":true},'), 'the template file structure is invalid'],
    ['{"format":"other"}', 'this is not a TALOVEN BUILD template file'],
  ] as const) {
    offer(fresh, hostile);
    await press(other, 'Import');
    // The five reasons differ, so a message left over from the round before cannot satisfy this
    // wait.
    await says(other, 'LibraryError', reason);
  }
  // Both files are compared as a whole, so even a partly stored import would be noticed.
  expect(stored()).toEqual(before);
  expect(await control(other, 'List').getByRole('button').allTextContents()).toEqual(['New village', edited?.name]);
});
