/*
 * Checks the NPC settings against real files in temporary folders: what a stored file reads as,
 * which patches are refused, and what an update, a reset and the automatic switch leave behind.
 * Stores come from storeWith, so no test sees the file of another.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createConfig } from '../../../config/config.ts';
import { createNpcSettings, NPC_SETTINGS_DEFAULTS } from './npcSettings.ts';

/**
 * Writes an object as JSON and a string as it stands, which is how a broken file is made; without
 * an argument there is no file. The added file() reads the disk directly, so it shows what was
 * written and not what the store makes of it.
 */
function storeWith(stored?: object | string) {
  const folder = mkdtempSync(join(tmpdir(), 'npc-'));
  const path = join(folder, 'npc.json');
  onTestFinished(() => rmSync(folder, { recursive: true }));
  if (stored) writeFileSync(path, typeof stored === 'string' ? stored : JSON.stringify(stored));
  return { ...createNpcSettings(() => folder), file: (): unknown => JSON.parse(readFileSync(path, 'utf8')) };
}

// A file with only autoEnabled has no mode and reads as the timer. The bounds 30 and 10 contradict
// each other, so both fall back. A fill percent of 0 is below its range and falls back, while a
// spend limit of 0 is valid and stays. A limit of 12.5 and a file broken by a trailing comma both
// give 0, not the default of no limit.
test.each([
  { stored: undefined, differs: {} },
  { stored: { autoEnabled: true }, differs: { scheduleMode: 'timer' } },
  { stored: { scheduleMode: 'smart', checkIntervalMinMinutes: 30, checkIntervalMaxMinutes: 10 }, differs: {} },
  {
    stored: { scheduleMode: 'smart', cropFillPercentToExchange: 0, dailyMaxSpendGold: 0 },
    differs: { dailyMaxSpendGold: 0 },
  },
  { stored: { scheduleMode: 'smart', dailyMaxSpendGold: 12.5 }, differs: { dailyMaxSpendGold: 0 } },
  { stored: '{ "dailyMaxSpendGold": 10, }', differs: { dailyMaxSpendGold: 0 } },
])('$stored differs from the defaults by $differs', ({ stored, differs }) => {
  expect(storeWith(stored).effective()).toEqual({ ...NPC_SETTINGS_DEFAULTS, ...differs });
});

test('an unknown schedule is the timer, and is told once', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());
  const { effective: read } = storeWith({ scheduleMode: 'fast' });
  expect([read().scheduleMode, read().scheduleMode]).toEqual(['timer', 'timer']);
  expect(warn.mock.calls).toEqual([['⚠️ NPC SETTINGS | Unknown scheduleMode "fast"; using the timer schedule.']]);
});

// The empty array matters because Number([]) is 0, which would pass as a limit. A minimum of 40 is
// refused because it meets the default maximum of 40, and the bounds must differ.
test.each([
  [{ autoEnabled: true }, 'unknown-field'],
  [{ dailyMaxSpendGold: 12.5 }, 'invalid-dailyMaxSpendGold'],
  [{ dailyMaxSpendGold: 1_000_001 }, 'invalid-dailyMaxSpendGold'],
  [{ dailyMaxSpendGold: 'five' }, 'invalid-dailyMaxSpendGold'],
  [{ dailyMaxSpendGold: [] }, 'invalid-dailyMaxSpendGold'],
  [{ checkIntervalMinMinutes: '1e1' }, 'invalid-checkIntervalMinMinutes'],
  [{ checkIntervalMinMinutes: 40 }, 'invalid-checkIntervalRange'],
  [{ minimumCropToExchange: 0.5 }, 'invalid-minimumCropToExchange'],
  [{ ratioWeights: { lumber: 0, clay: 1, iron: 1, crop: 1 } }, 'invalid-ratioWeights'],
  [{ exactTargets: { lumber: 1, clay: 1, iron: 1 } }, 'invalid-exactTargets'],
])('%o is refused as %s', (patch, error) => {
  expect(storeWith().validatePatch(patch)).toMatchObject({ valid: false, error });
});

test('an update reaches file and configuration and leaves the switch alone; a reset keeps only that', () => {
  const store = storeWith({ autoEnabled: true, other: 1, dailyMaxSpendGold: 9 });
  const config = createConfig();
  const ratioWeights = { lumber: 2, clay: 3, iron: 1, crop: 0 };
  const patch = { dailyMaxSpendGold: ' ', checkIntervalMinMinutes: '2.5' };
  // The blank limit replaces 9 by null, the texts '2.5' and '2' become numbers, and the foreign
  // key wood is dropped.
  store.update({ ...patch, ratioWeights: { ...ratioWeights, lumber: '2', wood: 5 } }, config);

  const changed = { checkIntervalMinMinutes: 2.5, ratioWeights, scheduleMode: 'timer' };
  expect(store.file()).toEqual({ ...NPC_SETTINGS_DEFAULTS, ...changed, autoEnabled: true, other: 1 });
  // The stored switch is on, yet auto.enabled stays false: an update does not carry the switch
  // into the configuration.
  expect(config.npcExchange).toMatchObject({
    mode: 'live',
    auto: { enabled: false, checkIntervalMinutesRange: { min: 2.5, max: 40 }, scheduleMode: 'timer' },
    targetDistribution: { ratioWeights },
  });
  store.reset(config);
  expect(store.file()).toEqual({ scheduleMode: 'smart', autoEnabled: true });
});

// With autoEnabled alone in the file, the next read would find a filled record without a mode and
// choose the timer.
test('the first write of the switch does not turn a fresh install to the timer', () => {
  const store = storeWith();
  expect(store.getAutoNpcEnabledPreference()).toBe(false);
  store.setAutoNpcEnabledPreference(true);
  expect(store.file()).toEqual({ scheduleMode: 'smart', autoEnabled: true });
});

test('a limit that can not be read allows nothing, and the switch does not lift it', () => {
  const store = storeWith('{ "dailyMaxSpendGold": 10, }');
  store.setAutoNpcEnabledPreference(true);
  // Saving makes the file readable again, so the 0 has to be written; a missing limit would then
  // count as no limit.
  expect(store.file()).toMatchObject({ dailyMaxSpendGold: 0, autoEnabled: true });
});
