/*
 * Tests the MARKET settings at two levels. The validators are called directly for refused changes
 * and older files. The other tests run the real store, settings section and commands on a
 * market.json in a temporary folder, with only the shared workspace and the change guard replaced
 * by stubs. Each of those tests starts with settingsWith, which writes the file and returns the
 * parts to act on and look at.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createConfig } from '../../../config/config.ts';
import { createMarketSettingsSection } from '../../../control/settings/marketSettingsSection.ts';
import { createSettingsCommands } from '../../../control/settings/settingsCommands.ts';
import type { SharedSettings } from '../../../control/settings/sharedSettings.ts';
import { validateMarketSettings, validateMarketSettingsPatch } from './marketChecks.ts';
import { MARKET_SETTINGS_DEFAULTS } from './marketFields.ts';
import { createMarketSettings } from './marketSettings.ts';

/**
 * A valid row right at the allowed ratio: 2,000 wanted for 1,000 given is exactly twice, so the
 * case with 2,001 fails by one.
 */
const ROW = { giveResource: 'lumber', giveAmount: 1_000, wantResource: 'clay', wantAmount: 2_000, positions: 2 };
/**
 * Wraps the rows as the own offers of village 1, the form in which both a change and a stored file
 * carry them.
 */
const rows = (...offerTemplates: unknown[]) => ({ villages: { 1: { offerTemplates } } });

/**
 * Builds a working set of settings around the stored object. Shared mode is off unless asked for,
 * and editing is always allowed.
 */
function settingsWith(stored: object, { isShared = false } = {}) {
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const folder = mkdtempSync(join(tmpdir(), 'market-'));
  // The folder is removed when the test ends, whether it passed or failed.
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'market.json'), JSON.stringify(stored));
  const config = createConfig({});
  const settings = createMarketSettings(() => folder);
  const published: unknown[] = [];
  const shared: SharedSettings = {
    isSharedModeActive: () => isShared,
    mayEdit: () => true,
    // Notes what would go to the workspace, then commits locally, so a shared update still reaches
    // the file and config.
    async publishSection({ nextValue, commitLocal }) {
      published.push(nextValue);
      return commitLocal();
    },
  };
  const section = createMarketSettingsSection({ settings, config, isVillagesReady: () => true });
  const commands = createSettingsCommands(section, { guard: { refuseChange: () => null }, shared });
  return { folder, config, settings, commands, published };
}

// Each case is a change followed by its errors as 'field code', in the order they are found. Keys
// that look like whole numbers come first in an object, which is why village 2 is reported before
// '12a'. The case with 21 equal rows expects one error, because the size is refused before rows
// are compared.
test.each<[object, ...string[]]>([
  [{ speed: 1, enabled: 1 }, 'speed unknown-market-setting'],
  [{ enabled: 1, mode: 'on' }, 'enabled invalid-enabled', 'mode invalid-mode'],
  [{ starvationAlertHours: 13 }, 'starvationTargetHours invalid-starvation-range'],
  [{ marginMinPercent: 40 }, 'marginMaxPercent invalid-margin-range'],
  [{ marginMinPercent: 140 }, 'marginMinPercent invalid-marginMinPercent'],
  [{ checkIntervalMinutes: [10, 5] }, 'checkIntervalMinutes invalid-check-interval-range'],
  [{ checkIntervalMinutes: [5, 10, 15] }, 'checkIntervalMinutes invalid-checkIntervalMinutes'],
  [{ offersCheckMinMinutes: 90 }, 'offersCheckMaxMinutes invalid-offers-check-range'],
  [{ villages: [] }, 'villages invalid-villages'],
  [{ villages: { '12a': {}, 2: 7 } }, 'villages.2 invalid-village-switches', 'villages.12a invalid-village-id'],
  [
    { villages: { 1: { give: 0, take: true } } },
    'villages.1.give invalid-give',
    'villages.1.take unknown-market-setting',
  ],
  [rows({ ...ROW, wantAmount: 2_001 }), 'villages.1.offerTemplates.0.wantAmount offer-ratio-above-two'],
  [rows({ ...ROW, wantResource: 'lumber' }), 'villages.1.offerTemplates.0.wantResource offer-same-resource'],
  [rows({ ...ROW, giveResource: 'wood' }), 'villages.1.offerTemplates.0.giveResource invalid-giveResource'],
  [rows(ROW, { ...ROW, positions: 1 }), 'villages.1.offerTemplates.1 duplicate-offer-template'],
  [rows(...Array(21).fill(ROW)), 'villages.1.offerTemplates invalid-offerTemplates'],
])('the change %j is refused', (patch, ...errors) => {
  // The values a change does not name come from the defaults, which is how a single minimum can
  // break a range.
  const verdict = validateMarketSettingsPatch(patch, MARKET_SETTINGS_DEFAULTS);
  // An accepted change yields true here, which never equals a list of errors, so the case fails.
  expect(verdict.valid || verdict.errors.map(({ field, error }) => `${field} ${error}`)).toEqual(errors);
});

test('an older file gives its offer rows to the villages that offer and have none', () => {
  // Nine positions set this village's own row apart from the older shared one, so a mix-up would
  // show.
  const own = { offers: true, offerTemplates: [{ ...ROW, positions: 9 }] };
  // The extra field and the row's note are dropped, not refused, because a file is read leniently.
  // Village 3 says nothing and disappears from the result.
  const stored = { extra: 1, offerTemplates: [{ ...ROW, note: '' }], villages: { 1: { offers: true }, 2: own, 3: {} } };
  const on = { give: true, receive: true };
  const villages = { 1: { ...on, offers: true, offerTemplates: [ROW] }, 2: { ...on, ...own } };
  expect(validateMarketSettings(stored)).toEqual({ valid: true, value: { ...MARKET_SETTINGS_DEFAULTS, villages } });
});

test('a change names single villages, and an entry that says nothing any more is gone', async () => {
  const { commands, config } = settingsWith({
    villages: { 1: { give: false }, 2: { give: false }, 3: { give: false } },
  });
  // Village 1 falls back to the default switches and loses its entry, null removes village 2, and
  // village 3 keeps its old give next to the new receive.
  await commands.update({ villages: { 1: { give: true }, 2: null, 3: { receive: false } } });
  expect(config.market.villages).toEqual({ 3: { give: false, receive: false } });
  expect(commands.get().villages.unlistedVillageIds).toEqual(['3']);
});

test('a file with one wrong value gives the defaults, and is kept when it is saved over', async () => {
  // 80 is above the limit of 72 hours. That one value also costs the valid switch and row, as a
  // refused file is not used in part.
  const stored = { enabled: true, starvationAlertHours: 80, ...rows(ROW) };
  const { commands, settings, config, folder } = settingsWith(stored);
  expect(commands.get().settings).toEqual(MARKET_SETTINGS_DEFAULTS);
  expect(settings.forgetMarketVillage('1', config)).toMatchObject({ ok: false, reason: 'market-settings-invalid' });
  // Two saves, to show that the second does not replace the kept copy: it must still equal the
  // file from before the first.
  await commands.update({ enabled: true });
  await commands.update({ enabled: false });
  expect(readdirSync(folder)).toEqual(['market.json', 'market.json.damaged']);
  expect(JSON.parse(readFileSync(join(folder, 'market.json.damaged'), 'utf8'))).toEqual(stored);
});

test('a lost village is forgotten', () => {
  const { settings, config } = settingsWith(rows(ROW));
  // Village 2 is asked for first and is not in the file, so nothing is removed. Village 1 then
  // loses its entry.
  const removed = ['2', '1'].map((id) => settings.forgetMarketVillage(id, config).removed);
  expect([removed, settings.effective().villages]).toEqual([[false, true], {}]);
});

test('switch and modes never reach the workspace by themselves', async () => {
  const { commands, published } = settingsWith({}, { isShared: true });
  await commands.update({ enabled: true, mode: 'live', offersMode: 'live' });
  await commands.update({ donorReservePercent: 50 });
  // The list must hold exactly one item, so the first update, made only of device-local fields,
  // published nothing.
  expect(published).toMatchObject([{ donorReservePercent: 50 }]);
});
