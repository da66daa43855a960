/*
 * Checks the farm settings store against a real farm.json in a fresh temporary folder, so that no
 * test sees what another has written. The cases follow a patch from the field checks to the file,
 * and on into the configuration object when one is passed. They also pin down what stays after a
 * reset, and what is read back when the file holds values that can't be used.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { createConfig } from '../../config/config.ts';
import { createFarmSettings, FARM_SETTINGS_DEFAULTS } from './farmSettings.ts';

let folder: string;
let farm: ReturnType<typeof createFarmSettings>;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'farm-settings-'));
  farm = createFarmSettings(() => folder);
});
/**
 * Reads the raw file, so the tests see what was really saved, without the defaults that
 * effective() fills in.
 */
const stored = () => JSON.parse(readFileSync(join(folder, 'farm.json'), 'utf8'));
const store = (content: object) => writeFileSync(join(folder, 'farm.json'), JSON.stringify(content));

const NAMES = 'yellowSwordFarmListNames';

// A row holds the patch, the error code and the message. The interval '6' passes its own field
// check as a number, and is refused only because 6 is not below the default maximum of 5. The 51
// entries are numbers, yet the answer is about the length, which is checked before any entry.
test.each([
  [{ farmingStrategy: 'loot' }, 'invalid-farming-strategy', 'farmingStrategy must be one of: roi, bounty, hybrid.'],
  [{ sendAllEnabled: 1 }, 'invalid-sendAllEnabled', 'sendAllEnabled must be a boolean.'],
  [
    { sendAllStartMode: 'Per-List' },
    'invalid-send-all-start-mode',
    'sendAllStartMode must be one of: per-list, start-all.',
  ],
  [{ intervalMinMinutes: true }, 'invalid-intervalMinMinutes', 'intervalMinMinutes must be a finite number.'],
  [{ farmListCount: 7.5 }, 'invalid-farmListCount', 'farmListCount must be an integer.'],
  [{ farmListCount: 101 }, 'invalid-farmListCount', 'farmListCount must be at least 0 and at most 100.'],
  [
    { intervalMinMinutes: '6' },
    'invalid-interval-range',
    'intervalMinMinutes must be strictly less than intervalMaxMinutes.',
  ],
  [{ farmEnabled: true }, 'unknown-field', 'Unknown FARM setting field(s): farmEnabled.'],
  [{ [NAMES]: 'A' }, 'invalid-yellow-sword-list', `${NAMES} must be an array.`],
  [{ [NAMES]: Array(51).fill(1) }, 'invalid-yellow-sword-list', `${NAMES} must contain at most 50 entries.`],
  [{ [NAMES]: [' '] }, 'invalid-yellow-sword-list-entry', 'Farm List names cannot be empty.'],
  [
    { [NAMES]: [' Oasis A ', 'oasis a '] },
    'duplicate-yellow-sword-list-entry',
    'Duplicate Farm List name (case-insensitive): "oasis a".',
  ],
])('refuses %j', (patch, error, message) => {
  expect(farm.update(patch)).toEqual({ success: false, error, message });
});

test('keeps whether the farm is on through updates and a reset, and lays the settings over the configuration', () => {
  const config = createConfig({});
  farm.setFarmEnabledPreference(true);
  const patch = { farmingStrategy: ' ROI ', intervalMinMinutes: 6, intervalMaxMinutes: '8.5', [NAMES]: [' Oases '] };
  expect(farm.update(patch, config).success).toBe(true);
  // An update writes the full set of settings, not just the patch. ' ROI ' is saved as 'roi',
  // which is the default too, so the spread already covers it.
  expect(stored()).toEqual({
    ...FARM_SETTINGS_DEFAULTS,
    farmEnabled: true,
    intervalMinMinutes: 6,
    intervalMaxMinutes: 8.5,
    [NAMES]: ['Oases'],
  });
  expect(config.timing.farmInterval).toEqual([6, 8.5]);
  expect(config.farmSafety.oasisFarmListNames).toEqual(['Oases']);

  farm.reset(config);
  // The reset drops the settings from the file instead of writing the defaults into it; the
  // configuration still gets the default interval.
  expect(stored()).toEqual({ farmEnabled: true });
  expect(config.timing.farmInterval).toEqual([4, 5]);
});

test('a stored interval that is none falls back whole', () => {
  // Each bound is valid alone, but 10 < 10 fails, so both take their defaults while the list count
  // of 3 stays. The text 'true' is not the boolean, so the farm counts as off.
  store({ intervalMinMinutes: 10, intervalMaxMinutes: 10, farmListCount: 3, farmEnabled: 'true' });
  expect(farm.effective()).toEqual({ ...FARM_SETTINGS_DEFAULTS, farmListCount: 3 });
  expect(farm.getFarmEnabledPreference()).toBe(false);
});

test('a strategy that is none changes nothing', () => {
  const config = createConfig({});
  expect(farm.setFarmingStrategy('Hybrid ', config)).toBe('hybrid');
  // The answer comes from the configuration, which the call before set to 'hybrid'; without one it
  // would be the default strategy.
  expect(farm.setFarmingStrategy('loot', config)).toBe('hybrid');
  expect(stored()).toEqual({ farmingStrategy: 'hybrid' });
});
