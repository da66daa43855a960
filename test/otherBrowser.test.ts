import { expect, test } from 'vitest';
import type { CommandObject } from '../src/control/commandObjectTypes.ts';
import type { ViewName } from '../ui/shell/views.ts';
import { loadBot } from './rig/rig.ts';

type Form = {
  view: ViewName;
  name: string;
  /** What the owner types here. */
  typed: string;
  /** What he changes from another browser. */
  followed: string;
  change(commands: CommandObject, value: number): Promise<unknown>;
  read(commands: CommandObject): Promise<unknown>;
};

test.each<Form>([
  {
    ...{ view: 'farm', name: 'farmSettings', typed: 'farmSettingListCount', followed: 'farmSettingCooldown' },
    change: ({ setFarmSettings }, recentlySentCooldownMinutes) => setFarmSettings({ recentlySentCooldownMinutes }),
    read: async ({ getFarmSettings }) => {
      const { farmListCount, recentlySentCooldownMinutes } = (await getFarmSettings()).settings;
      return [farmListCount, recentlySentCooldownMinutes];
    },
  },
  {
    ...{ view: 'npcExchange', name: 'npcSettings' },
    ...{ typed: 'npcSettingCropFillPercent', followed: 'npcSettingDailyMaxSpend' },
    change: ({ setNpcSettings }, dailyMaxSpendGold) => setNpcSettings({ dailyMaxSpendGold }),
    read: async ({ getNpcSettings }) => {
      const { cropFillPercentToExchange, dailyMaxSpendGold } = (await getNpcSettings()).settings;
      return [cropFillPercentToExchange, dailyMaxSpendGold];
    },
  },
  {
    ...{ view: 'build', name: 'buildGold', typed: 'buildGoldReserve', followed: 'buildGoldDailyCap' },
    async change({ getBuildGoldSettings, setBuildGoldSettings }, dailyCapGold) {
      await setBuildGoldSettings({ ...(await getBuildGoldSettings()).settings, dailyCapGold });
    },
    read: async ({ getBuildGoldSettings }) => {
      const { settings } = await getBuildGoldSettings();
      return [settings?.reserveGold, settings?.dailyCapGold];
    },
  },
  {
    ...{ view: 'breaks', name: 'longBreakSettings' },
    ...{ typed: 'longBreakDurationMin', followed: 'longBreakDurationMax' },
    change: ({ setLongBreakSettings }, durationMaxMinutes) => setLongBreakSettings({ durationMaxMinutes }),
    read: async ({ getLongBreakSettings }) => {
      const { durationMinMinutes, durationMaxMinutes } = (await getLongBreakSettings()).settings;
      return [durationMinMinutes, durationMaxMinutes];
    },
  },
  {
    ...{ view: 'market', name: 'marketSettings' },
    ...{ typed: 'marketSetting-marginMinPercent', followed: 'marketSetting-donorReservePercent' },
    change: ({ setMarketSettings }, donorReservePercent) => setMarketSettings({ donorReservePercent }),
    read: async ({ getMarketSettings }) => {
      const { marginMinPercent, donorReservePercent } = (await getMarketSettings()).settings;
      return [marginMinPercent, donorReservePercent];
    },
  },
  {
    ...{ view: 'attackProtection', name: 'attackProtectionSettings' },
    ...{ typed: 'attackProtectionSettingSendBeforeMin', followed: 'attackProtectionSettingSendBeforeMax' },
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
  await expect.poll(() => screen.locator(`#${form.typed}`).inputValue()).not.toBe('');
  await form.change(bot.commands, 61);
  await bot.screen(form.view);
  await expect.poll(() => followed.inputValue()).toBe('61');

  await form.change(bot.commands, 62);
  await screen.locator(`#${form.typed}`).fill('17');
  await screen.locator(`#${form.name}Save`).click();
  await screen.locator(`#${form.name}Success:not(:empty)`).waitFor();
  expect([await form.read(bot.commands), await followed.inputValue()]).toEqual([[17, 62], '62']);
});
