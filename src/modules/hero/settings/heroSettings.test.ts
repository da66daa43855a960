/*
 * Exercises the hero settings against a real file in a temporary folder. The cases cover two
 * writers sharing that file, the arming of live mode, refused patches, the repair of stored
 * values, unusable files and the owner's pauses. A patch is refused with a list of errors, whereas
 * stored settings are repaired field by field; the two tables of cases pin down that difference.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { timingDefaults } from '../../../config/timing.ts';
import { createHeroSettings } from './heroSettings.ts';
import { HERO_DEFAULTS } from './heroSettingsTypes.ts';
import { toStoredPacing, withPacing } from './pacing.ts';
import { normalizeHeroSettings } from './storedSettings.ts';

/**
 * Replaced before each test. The settings object is built once but gets a function, so it can
 * follow to the current folder.
 */
let folder: string;
const settings = createHeroSettings(() => folder);
const fileText = () => readFileSync(join(folder, 'hero.json'), 'utf8');
const oases = (fields: object) => ({ features: { oases: fields } });

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'hero-settings-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

test('the switch and the settings share a file and leave each other alone', () => {
  // No file exists yet, and this must give the defaults without an error or a notice.
  expect(settings.loadHeroSettings()).toMatchObject({ settings: HERO_DEFAULTS, error: null, notice: null });
  settings.setHeroEnabledPreference(true);
  expect(JSON.parse(fileText())).toEqual({ enabled: true });

  settings.saveHeroSettings(oases({ minWinMargin: 0.3, scanVillageIds: ['007'] }));
  // Compares the order of the keys as well: the switch written earlier survives the save and comes
  // last.
  expect(Object.keys(JSON.parse(fileText()))).toEqual([
    'mode',
    'liveArmedServerKey',
    'features',
    'settingsRevision',
    'enabled',
  ]);
  expect(settings.getHeroEnabledPreference()).toBe(true);
  // The other direction: flipping the switch must leave the saved margin in place.
  settings.setHeroEnabledPreference(false);
  expect(settings.loadHeroSettings().settings.features.oases.minWinMargin).toBe(0.3);
});

test('only the mode switch arms the hero, and only for a named world', () => {
  // Live mode without a world is refused, and the error names the missing key, not the mode.
  expect(settings.saveHeroMode('live')).toMatchObject({ errors: [{ field: 'liveArmedServerKey' }] });
  expect(settings.saveHeroMode('armed')).toMatchObject({ errors: [{ field: 'mode' }] });
  settings.saveHeroMode('live', { serverKey: 'ts1.example.com' });
  // A patch cannot move the armed world: the new key is ignored and ts1 stays.
  expect(settings.saveHeroSettings({ liveArmedServerKey: 'ts2.example.com' })).toMatchObject({
    settings: { mode: 'live', liveArmedServerKey: 'ts1.example.com' },
  });
  // Asking for live mode through a patch has the opposite effect: it falls back to a dry run,
  // clears the armed world and says so in a notice.
  expect(settings.saveHeroSettings({ mode: 'live' })).toMatchObject({
    settings: { mode: 'dry-run', liveArmedServerKey: null },
    notice: 'hero-settings-live-mode-ignored',
  });
});

// Most rows break one field. With 19 clicks per day the error falls on clicksPerSession, which the
// patch does not mention, so limits between fields are checked on the merged settings. When single
// fields are wrong too, as in the row with three values, that error is not reported.
test.each<[object, string[]]>([
  [{ enabled: true }, ['enabled unknown-field']],
  [{ features: [] }, ['features not-an-object']],
  [oases({ minWinMargin: 1.55 }), ['features.oases.minWinMargin invalid-value']],
  [oases({ scanVillageIds: ['1', '1'] }), ['features.oases.scanVillageIds invalid-value']],
  [oases({ decisionIntervalMinutes: [4, 60] }), ['features.oases.decisionIntervalMinutes invalid-value']],
  [oases({ discoveryIntervalMinutes: [60, 30] }), ['features.oases.discoveryIntervalMinutes invalid-value']],
  [oases({ clicksPerDay: 19 }), ['features.oases.clicksPerSession exceeds-clicks-per-day']],
  [
    oases({ clicksPerDay: 19, radiusFields: '7', speed: 1 }),
    ['features.oases.speed unknown-field', 'features.oases.radiusFields invalid-value'],
  ],
  [{ features: { adventures: { maxDurationMinutes: 601 } } }, ['features.adventures.maxDurationMinutes invalid-value']],
])('refuses the patch %j', (patch, expected) => {
  const saved = settings.saveHeroSettings(patch);
  // A patch that was accepted has no errors, so the left side becomes false and the row fails.
  expect('errors' in saved && saved.errors.map(({ field, code }) => `${field} ${code}`)).toEqual(expected);
});

// Each row gives the stored input, the expected oasis fields and the fields reported as reset. A
// session limit of 100 against 50 per day resets both. Twelve moves per day become 100 without a
// report when no revision is stored, whereas 30 under revision 2 stay.
test.each<[object, object, string[]]>([
  [oases({ minWinMargin: 1.55, radiusFields: 9, newer: 1 }), { minWinMargin: 1.5, radiusFields: 9 }, ['minWinMargin']],
  [
    oases({ clicksPerSession: 100, clicksPerDay: 50 }),
    { clicksPerSession: 20, clicksPerDay: 500 },
    ['clicksPerSession', 'clicksPerDay'],
  ],
  [oases({ movesPerDay: 12, movesPerSession: 20, clicksPerDay: 61 }), { movesPerDay: 100, clicksPerDay: 61 }, []],
  [{ ...oases({ movesPerDay: 30 }), settingsRevision: 2 }, { movesPerDay: 30 }, []],
  [{ mode: 'armed', liveArmedServerKey: 'ts1' }, {}, ['mode']],
])('a stored %j loses only what is wrong', (stored, expected, reset) => {
  const loaded = normalizeHeroSettings(stored);
  expect(loaded.settings).toMatchObject({ mode: 'dry-run', liveArmedServerKey: null, ...oases(expected) });
  // Only the last part of each path is compared, in the order of the report.
  expect(loaded.resetFields.map((path) => path.split('.').at(-1))).toEqual(reset);
});

// The first text does not parse; the second is valid JSON but an array, so it gets a different
// cause.
test.each([
  ['{"mode": "live"', 'hero-settings-unreadable'],
  ['[]', 'hero-settings-invalid'],
])('a file holding %s means a dry run and is never written over', (text, cause) => {
  writeFileSync(join(folder, 'hero.json'), text);
  expect(settings.loadHeroSettings()).toMatchObject({ settings: HERO_DEFAULTS, error: cause });
  expect(settings.saveHeroSettings({})).toEqual({ ok: false, error: 'hero-settings-stored-unusable', cause });
  // The switch has no result to carry an error, so it throws where the save above returns one.
  expect(() => settings.setHeroEnabledPreference(true)).toThrow('hero-settings-stored-unusable');
  expect(fileText()).toBe(text);
});

// Both pauses are given, but only the one that differs from the table should stick. The discovery
// pause of 30 to 60 therefore gives way when the table later says 1 to 2, while the decision pause
// of 5 to 720 holds.
test("the owner's pause replaces the configured one, unless it is the same", () => {
  const table = timingDefaults().hero;
  const pauses = toStoredPacing({ decisionIntervalMinutes: [5, 720], discoveryIntervalMinutes: [30, 60] }, table);
  settings.saveHeroSettings(oases(pauses));
  const stored = settings.loadHeroSettings().settings.features.oases;
  expect(withPacing({ ...table, discoveryIntervalMinutes: [1, 2] }, stored)).toMatchObject({
    decisionIntervalMinutes: [5, 720],
    discoveryIntervalMinutes: [1, 2],
  });
});
