/*
 * Exercises the app settings against a real "app.json" in a fresh temporary folder. The file is
 * written or read directly beside the settings object, which shows what is stored, what is merely
 * remembered, and how unusable content or a failing write is answered.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { createAppSettings } from './appSettings.ts';

let folder: string;
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  folder = mkdtempSync(join(tmpdir(), 'app-settings-'));
});

const settings = () => createAppSettings(() => folder);
const store = (text: string) => writeFileSync(join(folder, 'app.json'), text);

// The language is trimmed and lowercased before it is compared, so ' DE ' counts as 'de'. The
// switch must be the boolean true: the text "true" reads as off.
test.each([
  { file: '{"language":" DE ","combineVillageVisits":true}', language: 'de', combineVillageVisits: true },
  { file: '{"language":"fr","combineVillageVisits":"true"}', language: 'en', combineVillageVisits: false },
  { file: '{"language":', language: 'en', combineVillageVisits: false },
  { file: '[]', language: 'en', combineVillageVisits: false },
])('$file reads as $language, $combineVillageVisits', ({ file, ...expected }) => {
  store(file);
  expect(settings().effective()).toEqual(expected);
});

test('a change writes its own key alone and reaches the remembered switch', () => {
  // The unknown key has to survive, because a change is merged into the whole stored record.
  store('{"other":1}');
  const app = settings();
  expect(app.isCombineVillageVisitsOn()).toBe(false);
  const changed = { success: true, settings: { language: 'en', combineVillageVisits: true } };
  expect(app.setCombineVillageVisits(true)).toEqual(changed);
  expect(app.isCombineVillageVisitsOn()).toBe(true);
  expect(readFileSync(join(folder, 'app.json'), 'utf8')).toBe('{\n  "other": 1,\n  "combineVillageVisits": true\n}');
  expect(app.setLanguage(' TR ')).toMatchObject({ settings: { language: 'tr' } });

  // The file changes behind the object's back. The remembered switch stays true until a reload
  // reads the file, which then also renews the remembered value.
  store('{}');
  expect(app.isCombineVillageVisitsOn()).toBe(true);
  expect(app.reloadCombineVillageVisits()).toBe(false);
  expect(app.isCombineVillageVisitsOn()).toBe(false);
});

test('refuses what is no language and no switch, and writes nothing', () => {
  expect(settings().setLanguage('fr')).toEqual({
    success: false,
    error: 'invalid-language',
    message: 'language must be one of: uk, en, pl, de, tr, es.',
  });
  expect(settings().setCombineVillageVisits('yes')).toMatchObject({ error: 'invalid-combine-village-visits' });
  expect(readdirSync(folder)).toEqual([]);
});

test('a failed write and a missing folder are answers, not errors', () => {
  // A folder that bears the file's name makes the write fail.
  mkdirSync(join(folder, 'app.json'));
  expect(settings().setLanguage('de')).toMatchObject({ success: false, error: 'persistence-failed' });
  // Without a folder, reading falls back to the defaults, while saving throws and becomes a
  // result.
  const homeless = createAppSettings(() => {
    throw new Error('no folder');
  });
  expect(homeless.effective()).toEqual({ language: 'en', combineVillageVisits: false });
  expect(homeless.setLanguage('de')).toMatchObject({ success: false, error: 'persistence-failed' });
});
