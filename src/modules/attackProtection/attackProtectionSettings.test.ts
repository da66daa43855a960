/*
 * Runs the settings against a JSON file in a fresh temporary folder and a configuration built from
 * a tiny environment. The tables pin the message for a refused patch, the values that out-of-range
 * stored content is read as, and the way a patch from elsewhere is adapted before it is judged.
 * The last two tests follow a change into both places it has to reach, the file and the live
 * configuration.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createConfig } from '../../config/config.ts';
import { createAttackProtectionSettings } from './attackProtectionSettings.ts';

const leads = (min: unknown, max: unknown) => ({ sendBeforeAttackSecondsMin: min, sendBeforeAttackSecondsMax: max });
const scans = (min: unknown, max: unknown) => ({ baseScanIntervalMinSeconds: min, baseScanIntervalMaxSeconds: max });

/**
 * The file is written before the settings are created and hydrated, so each case begins like a
 * program start with that content on disk. stored() reads the file again at each call and so shows
 * what was saved, not what is in memory.
 */
function open(content: object = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'attack-protection-'));
  const file = join(folder, 'attackProtection.json');
  writeFileSync(file, JSON.stringify(content));
  const settings = createAttackProtectionSettings(() => folder);
  const config = createConfig({ TELEGRAM_CHAT_IDS: '7' });
  settings.hydrateAttackProtectionConfig(config);
  return { settings, config, stored: () => JSON.parse(readFileSync(file, 'utf8')) };
}

// The file holds an empty object here, so a patch is judged together with the defaults: a lone
// minimum of 500 clashes with the default maximum of 420. A lead of 10 is refused, because the
// owner's own patch is not raised to 15 as stored or incoming values are.
test.each([
  [{ telegramEnabled: 'yes' }, 'telegramEnabled must be a boolean.'],
  [scans('+240', 420), 'baseScanIntervalMinSeconds must be a finite number.'],
  [scans('240.5', 420), 'baseScanIntervalMinSeconds must be an integer.'],
  [leads(10, 60), 'sendBeforeAttackSecondsMin must be between 15 and 3600.'],
  [
    { baseScanIntervalMinSeconds: 500 },
    'baseScanIntervalMinSeconds must be strictly less than baseScanIntervalMaxSeconds.',
  ],
  [leads(60, 60), 'sendBeforeAttackSecondsMin must be strictly less than sendBeforeAttackSecondsMax.'],
  [{ autoDodgeMode: 'Live' }, 'autoDodgeMode must be one of: prepare-only, confirm-dry-run, live.'],
  [{ targetsByVillageId: [] }, 'targetsByVillageId must be an object keyed by village ID.'],
  [{ targetsByVillageId: { ' ': { x: 1, y: 1 } } }, 'Village IDs cannot be empty.'],
  [{ targetsByVillageId: { 5: { x: 1, y: '' } } }, 'Destination coordinates for village 5 must be whole x/y numbers.'],
  [{ targetsByVillageId: { 5: { x: 1, y: -1000 } } }, 'Destination coordinates for village 5 must be within +/-999.'],
  [{ telegramChatIds: Array(11).fill('1') }, 'telegramChatIds must contain at most 10 entries.'],
  [{ telegramChatIds: [null] }, 'Chat IDs cannot be empty.'],
  [{ telegramChatIds: ['12a'] }, '"12a" is not a valid Telegram chat ID.'],
  [{ apiUrl: 'https://elsewhere.test' }, 'Unknown Attack Protection setting field(s): apiUrl.'],
])('%j is refused', (patch, message) => {
  expect(open().settings.update(patch)).toMatchObject({ success: false, message });
});

// A stored 10 is raised to 15, but 0 is no lead at all and gives way to the default 30. 10 and 12
// both become 15, which is no range, so both leads fall back while the scan interval beside them
// stays.
test.each([
  [leads(10, 240), leads(15, 240)],
  [leads(0, 100), leads(30, 100)],
  [
    { ...leads(10, 12), ...scans(200, 300) },
    { ...leads(30, 240), ...scans(200, 300) },
  ],
  [
    { ...leads(20, 40), ...scans(600, 300) },
    { ...leads(20, 40), ...scans(180, 420) },
  ],
])('stored %j reads as %j', (stored, effective) => {
  expect(open(stored).settings.effective()).toMatchObject(effective);
});

// 5 to 10 was a proper range until the raise made it 15 to 15, so it becomes the default pair. 10
// to 5 was inverted from the start and stays refused.
test.each([
  [leads(10, 20), { value: leads(15, 20) }],
  [leads(5, 10), { value: leads(30, 240) }],
  [leads(10, 5), { error: 'invalid-send-before-attack-range' }],
  [leads(0, 20), { error: 'invalid-sendBeforeAttackSecondsMin' }],
])('%j from another installation gives %j', (patch, verdict) => {
  expect(open().settings.validateIncomingAttackProtectionSettingsPatch(patch)).toMatchObject(verdict);
});

test('the dodge is off until it is switched on; a reset keeps that, and brings the default chats back', () => {
  const { settings, config, stored } = open();
  expect(config.autoDodge.enabled).toBe(false);
  settings.setAutoDodgeEnabledPreference(true);
  settings.update(
    { telegramChatIds: [-100, '-100', ' 55 '], targetsByVillageId: { ' 123 ': { x: '-5', y: '7' } } },
    config,
  );
  expect([config.telegram.chatIds, config.autoDodge.targetsByVillageId]).toEqual([
    ['-100', '55'],
    { 123: { x: -5, y: 7 } },
  ]);
  expect(open(stored()).config.autoDodge.enabled).toBe(true);
  // The reset drops everything from the file but the switch, and the chats return to the
  // environment's 7, although the configuration held others by then.
  settings.reset(config);
  expect([stored(), config.telegram.chatIds]).toEqual([{ autoDodgeEnabled: true }, ['7']]);
});

test('a lost village takes only its own target with it, and none from a file that cannot be read', () => {
  const { settings, config, stored } = open({ other: 1, targetsByVillageId: { 1: { x: 1, y: 1 }, 2: { x: 2, y: 2 } } });
  // Village 3 has no target, which is no failure but removes nothing.
  expect(['3', '1'].map((id) => settings.forgetAttackProtectionVillage(id, config).removed)).toEqual([false, true]);
  expect(stored()).toEqual({ other: 1, targetsByVillageId: { 2: { x: 2, y: 2 } } });
  expect(Object.keys(config.autoDodge.targetsByVillageId)).toEqual(['2']);
  expect(open({ targetsByVillageId: [] }).settings.forgetAttackProtectionVillage('1', config)).toMatchObject({
    ok: false,
  });
});
