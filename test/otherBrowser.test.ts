/*
 * Checks that two browsers can change the same settings without undoing each other's work. The
 * page plays one browser, and the bot's commands, called directly, play the other. The first table
 * covers single fields that the page has to refresh; the second covers lists and tables, where a
 * save has to merge the page's edits into what was stored meanwhile. The rows supply ids and
 * commands, and the test body below each table fixes the order of edits and saves.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { CommandObject } from '../src/control/commandObjectTypes.ts';
import type { ViewName } from '../ui/shell/views.ts';
import { MILLBROOK, OAKFORD } from './building.fixture.ts';
import { loadBot, startBot } from './rig/rig.ts';

/**
 * name is a prefix for element ids: farmSettings leads to #farmSettingsSave and
 * #farmSettingsSuccess. typed and followed are whole ids.
 */
type Form = {
  view: ViewName;
  name: string;
  /** What the owner types here. */
  typed: string;
  /** What he changes from another browser. */
  followed: string;
  change(commands: CommandObject, value: number): Promise<unknown>;
  /**
   * Resolves to the stored pair in the order typed, followed, which the final comparison with [17,
   * 62] relies on.
   */
  read(commands: CommandObject): Promise<unknown>;
};

test.each<Form>([
  {
    view: 'farm',
    name: 'farmSettings',
    typed: 'farmSettingListCount',
    followed: 'farmSettingCooldown',
    change: ({ setFarmSettings }, recentlySentCooldownMinutes) => setFarmSettings({ recentlySentCooldownMinutes }),
    read: async ({ getFarmSettings }) => {
      const { farmListCount, recentlySentCooldownMinutes } = (await getFarmSettings()).settings;
      return [farmListCount, recentlySentCooldownMinutes];
    },
  },
  {
    view: 'npcExchange',
    name: 'npcSettings',
    typed: 'npcSettingCropFillPercent',
    followed: 'npcSettingDailyMaxSpend',
    change: ({ setNpcSettings }, dailyMaxSpendGold) => setNpcSettings({ dailyMaxSpendGold }),
    read: async ({ getNpcSettings }) => {
      const { cropFillPercentToExchange, dailyMaxSpendGold } = (await getNpcSettings()).settings;
      return [cropFillPercentToExchange, dailyMaxSpendGold];
    },
  },
  {
    view: 'build',
    name: 'buildGold',
    typed: 'buildGoldReserve',
    followed: 'buildGoldDailyCap',
    // Sends the stored settings back whole with the cap replaced, where the other rows pass a
    // single field. The reserve goes along as it was last stored.
    async change({ getBuildGoldSettings, setBuildGoldSettings }, dailyCapGold) {
      await setBuildGoldSettings({ ...(await getBuildGoldSettings()).settings, dailyCapGold });
    },
    read: async ({ getBuildGoldSettings }) => {
      const { settings } = await getBuildGoldSettings();
      return [settings?.reserveGold, settings?.dailyCapGold];
    },
  },
  {
    view: 'breaks',
    name: 'longBreakSettings',
    typed: 'longBreakDurationMin',
    followed: 'longBreakDurationMax',
    change: ({ setLongBreakSettings }, durationMaxMinutes) => setLongBreakSettings({ durationMaxMinutes }),
    read: async ({ getLongBreakSettings }) => {
      const { durationMinMinutes, durationMaxMinutes } = (await getLongBreakSettings()).settings;
      return [durationMinMinutes, durationMaxMinutes];
    },
  },
  {
    view: 'market',
    name: 'marketSettings',
    typed: 'marketSetting-marginMinPercent',
    followed: 'marketSetting-donorReservePercent',
    change: ({ setMarketSettings }, donorReservePercent) => setMarketSettings({ donorReservePercent }),
    read: async ({ getMarketSettings }) => {
      const { marginMinPercent, donorReservePercent } = (await getMarketSettings()).settings;
      return [marginMinPercent, donorReservePercent];
    },
  },
  {
    view: 'attackProtection',
    name: 'attackProtectionSettings',
    typed: 'attackProtectionSettingSendBeforeMin',
    followed: 'attackProtectionSettingSendBeforeMax',
    change: ({ setAttackProtectionSettings: set }, sendBeforeAttackSecondsMax) => set({ sendBeforeAttackSecondsMax }),
    read: async ({ getAttackProtectionSettings }) => {
      const { sendBeforeAttackSecondsMin, sendBeforeAttackSecondsMax } = (await getAttackProtectionSettings()).settings;
      return [sendBeforeAttackSecondsMin, sendBeforeAttackSecondsMax];
    },
  },
])('$view shows what another browser has saved, and its own save leaves that alone', async (form) => {
  await using bot = await loadBot();
  const screen = await bot.screen('dashboard');
  const followed = screen.locator(`#${form.followed}`);
  // Once this field has a value, the page has loaded its settings. The 61 stored next therefore
  // reaches a page that already holds older values and has to be picked up as an update.
  await expect.poll(() => screen.locator(`#${form.typed}`).inputValue()).not.toBe('');
  await form.change(bot.commands, 61);
  await bot.screen(form.view);
  await expect.poll(() => followed.inputValue()).toBe('61');

  // 62 is stored while the view is open and may still show 61. A save that sent the old form back
  // whole would overwrite it with 61. The expected end is 17 from the page, 62 in the store and 62
  // in the field.
  await form.change(bot.commands, 62);
  await screen.locator(`#${form.typed}`).fill('17');
  await screen.locator(`#${form.name}Save`).click();
  await screen.locator(`#${form.name}Success:not(:empty)`).waitFor();
  expect([await form.read(bot.commands), await followed.inputValue()]).toEqual([[17, 62], '62']);
});

/**
 * The get and set types below put their prefix before these names, so a name added here needs a
 * command of both kinds.
 */
type ListSettings =
  'AttackProtectionSettings' | 'FarmSettings' | 'LongBreakSettings' | 'MarketSettings' | 'NpcSettings';

/**
 * A row runs in the order loaded, edit, elsewhere, save; kept is what has to be stored afterwards.
 */
type List = {
  view: ViewName;
  name: string;
  get: `get${ListSettings}`;
  set: `set${ListSettings}`;
  loaded: object;
  edit(screen: Page): Promise<unknown>;
  /** What he saves from another browser meanwhile. */
  elsewhere: object;
  /**
   * Lists just the settings to compare, since toMatchObject ignores properties that are not named
   * here. Arrays have to match in full and in this order.
   */
  kept: object;
};

const OFFER = { giveResource: 'iron', giveAmount: 100, wantResource: 'crop', wantAmount: 100, positions: 1 };
/**
 * Has one offer more than the loaded list, so the result tells whether the longer list survived
 * the save.
 */
const TWO_OFFERS = [OFFER, { ...OFFER, giveResource: 'clay' }];

test.each<List>([
  {
    view: 'attackProtection',
    name: 'attackProtectionSettings',
    get: 'getAttackProtectionSettings',
    set: 'setAttackProtectionSettings',
    loaded: { targetsByVillageId: { 1: { x: 1, y: 1 }, 2: { x: 2, y: 2 } }, telegramChatIds: ['1', '2'] },
    // Traced for the chat IDs: 1 and 2 are loaded, the page drops 1 and adds 4, the other browser
    // drops 2 and adds 3, so 3 and 4 remain. The page leaves target 2 alone, so the other
    // browser's y of 9 stands.
    async edit(screen) {
      const input = (name: string) => screen.locator(`#attackProtection${name}Input`);
      await screen.getByRole('button', { name: 'Remove target 1' }).click();
      // Target 4 is left in its input fields without a further press, so the save itself has to
      // take it along. The chat ID below is confirmed with Enter.
      for (const name of ['TargetVillageId', 'TargetX', 'TargetY']) await input(name).fill('4');
      await screen.getByRole('button', { name: 'Remove chat ID 1' }).click();
      await input('TelegramChatId').fill('4');
      await input('TelegramChatId').press('Enter');
    },
    elsewhere: {
      targetsByVillageId: { 1: { x: 1, y: 1 }, 2: { x: 2, y: 9 }, 3: { x: 3, y: 3 } },
      telegramChatIds: ['1', '3'],
    },
    kept: {
      targetsByVillageId: { 2: { x: 2, y: 9 }, 3: { x: 3, y: 3 }, 4: { x: 4, y: 4 } },
      telegramChatIds: ['3', '4'],
    },
  },
  {
    view: 'farm',
    name: 'farmSettings',
    get: 'getFarmSettings',
    set: 'setFarmSettings',
    loaded: { yellowSwordFarmListNames: ['North', 'South'] },
    // North goes although the other browser still sends it, East comes from there and West from
    // the input, which leaves South, East, West.
    async edit(screen) {
      await screen.getByRole('button', { name: 'Remove North' }).click();
      // Who saves without adding it first means it too.
      await screen.locator('#farmSettingYellowSwordInput').fill('West');
    },
    elsewhere: { yellowSwordFarmListNames: ['North', 'South', 'East'] },
    kept: { yellowSwordFarmListNames: ['South', 'East', 'West'] },
  },
  {
    view: 'breaks',
    name: 'longBreakSettings',
    get: 'getLongBreakSettings',
    set: 'setLongBreakSettings',
    loaded: { modules: { build: { mode: 'never' } } },
    async edit(screen) {
      // Waits until the loaded mode shows, so the page really starts from never for build. The
      // edit then touches hero alone, and the save must leave build at follow instead of putting
      // never back.
      await expect.poll(() => screen.locator('#longBreakMode-build').inputValue()).toBe('never');
      await screen.locator('#longBreakMode-hero').selectOption('never');
    },
    elsewhere: { modules: { build: { mode: 'follow' }, farm: { mode: 'never' } } },
    kept: { modules: { build: { mode: 'follow' }, farm: { mode: 'never' }, hero: { mode: 'never' } } },
  },
  {
    view: 'npcExchange',
    name: 'npcSettings',
    get: 'getNpcSettings',
    set: 'setNpcSettings',
    loaded: { ratioWeights: { lumber: 1, clay: 1, iron: 1, crop: 0 } },
    // Both sides change the same object: clay becomes 2 here and crop becomes 3 elsewhere, and
    // neither weight may fall back to its loaded value.
    edit: (screen) => screen.locator('#npcRatioClay').fill('2'),
    elsewhere: { ratioWeights: { lumber: 1, clay: 1, iron: 1, crop: 3 } },
    kept: { ratioWeights: { lumber: 1, clay: 2, iron: 1, crop: 3 } },
  },
  {
    view: 'market',
    name: 'marketSettings',
    get: 'getMarketSettings',
    set: 'setMarketSettings',
    loaded: { villages: { [OAKFORD]: { offers: true, offerTemplates: [OFFER] } } },
    // OAKFORD changes on both sides, receive here and give with the offers elsewhere, so its entry
    // has to be merged field by field. MILLBROOK is in neither loaded nor elsewhere, so its entry
    // comes from this edit.
    async edit(screen) {
      await screen.locator(`#marketVillage-receive-${OAKFORD}`).uncheck();
      await screen.locator(`#marketVillage-receive-${MILLBROOK}`).uncheck();
    },
    elsewhere: { villages: { [OAKFORD]: { give: false, offerTemplates: TWO_OFFERS } } },
    kept: {
      villages: {
        [OAKFORD]: { give: false, receive: false, offerTemplates: TWO_OFFERS },
        [MILLBROOK]: { receive: false },
      },
    },
  },
])('$view: what another browser changes in a list or table outlives a save of other entries', async (form) => {
  await using bot = await startBot();
  const { [form.get]: get, [form.set]: set } = bot.commands;
  await set(form.loaded);
  const screen = await bot.screen(form.view);
  await form.edit(screen);
  // Has to stand between the edit and the save: the page's edits then rest on values that are
  // already out of date, which is the conflict under test.
  await set(form.elsewhere);
  await screen.locator(`#${form.name}Save`).click();
  await screen.locator(`#${form.name}Success:not(:empty)`).waitFor();
  const { settings } = await get();
  expect(settings).toMatchObject(form.kept);
});
