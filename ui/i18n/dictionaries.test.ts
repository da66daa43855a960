/*
 * Checks the dictionaries against the English one, the HTML markup and the building catalog, and
 * then how a language is chosen and values are filled in. The offending keys are collected in a
 * list that must be empty, so one failure shows them all. The chosen language is shared state,
 * which is why it is set back after each test.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { getBuildingCatalog } from '../../src/game/catalog/buildingCatalog.ts';
import { DICTIONARIES } from './dictionaries.ts';
import { findText, getLanguage, LANGUAGES, setLanguage, translate } from './translate.ts';

const UI = join(import.meta.dirname, '..');
const PLACEHOLDER = /{{\w+}}/g;
/** Written the same in every language. */
const NAMES = [
  'FARM',
  'BUILD',
  'MILITARY',
  'MARKET',
  'NPC',
  'AutoDodge',
  'Attack Detection',
  'DUAL',
  'Telegram',
  'N.A.',
];

// Without this, a case that ends in "uk" would leave the later tests, which expect English
// sentences, in the wrong language.
afterEach(() => {
  setLanguage('en');
});

test.each(LANGUAGES)('every text in "%s" has the placeholders and names of the English one', (language) => {
  // Reduces a text to a comparable string. Placeholders are sorted and counted once, since word
  // order and repetition vary between languages: countExceedsFields uses {{count}} twice and gives
  // "{{count}},{{fieldCount}}". The lookahead keeps BUILDING from counting as BUILD.
  const marksOf = (text: string) => {
    return [...new Set(text.match(PLACEHOLDER))]
      .sort()
      .concat(NAMES.filter((name) => new RegExp(`${name}(?![A-Z])`).test(text)))
      .join();
  };
  const texts = new Map(Object.entries(DICTIONARIES[language]));
  const different = Object.entries(DICTIONARIES.en).filter(([key, english]) => {
    return marksOf(texts.get(key) ?? '') !== marksOf(english);
  });
  expect(different.map(([key]) => `${key}: ${texts.get(key)}`)).toEqual([]);
});

test('every text that the markup names is there', () => {
  const files = readdirSync(UI, { recursive: true, encoding: 'utf8' }).filter((path) => path.endsWith('.html'));
  // Matches data-i18n and its suffixed forms, such as data-i18n-title, and keeps the key between
  // the quotes.
  const named = files.flatMap((path) =>
    [...readFileSync(join(UI, path), 'utf8').matchAll(/\bdata-i18n(?:-\w+)?="([^"]*)"/g)].map(([, key]) => key ?? ''),
  );
  // The build puts a name in place of PREFIX, and looks for the text itself.
  const whole = named.filter((key) => !key.endsWith('.PREFIX'));
  expect(whole.filter((key) => !Object.hasOwn(DICTIONARIES.en, key))).toEqual([]);
});

test('every building of the game has a name', () => {
  const keys = getBuildingCatalog().map(({ key }) => `build.planner.building.${key}`);
  expect(keys.filter((key) => !findText(key))).toEqual([]);
});

// Codes are matched exactly, so "UK" falls back to English just like an unknown, empty or missing
// one.
test.each([
  { code: 'uk', expected: 'uk' },
  { code: 'UK', expected: 'en' },
  { code: 'fr', expected: 'en' },
  { code: '', expected: 'en' },
  { code: undefined, expected: 'en' },
])('the code $code brings $expected into force', ({ code, expected }) => {
  expect(setLanguage(code)).toBe(expected);
  expect(getLanguage()).toBe(expected);
});

test('fills every place of a name as it is, and leaves a name without a value', () => {
  // "$&" has a special meaning in a JavaScript replacement string, and the value also contains its
  // own placeholder; neither may be expanded.
  expect(translate('common.commandFailed', { reason: '$& {{reason}}' })).toBe('Command failed: $& {{reason}}');
  expect(translate('pageCover.banner.since', { time: '13:42' })).toBe('Since 13:42 ({{duration}})');
  expect(findText('common.nobodyWroteThis')).toBeNull();
});
