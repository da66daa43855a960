/*
 * Runs defineSettings against real files in a temporary folder that is new for each test. One
 * small definition, two numbers bound by a range rule, serves them all. Tests plant raw text as
 * the settings file, call a method, then look at its answer, at the file and at the configuration
 * separately, because a call may succeed or fail in each of them.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { asDecimal, within } from '../../utils/readers.ts';
import { defineSettings, type FieldCheck, refuse } from './settings.ts';

type Pace = { from: number; to: number };

/**
 * Takes numbers given as text too, so a stored "7" is read as 7, while 99 and 0 lie outside the
 * range and are refused.
 */
const minutes: FieldCheck<number> = (raw, field) => {
  const value = within(1, 60, asDecimal)(raw);
  return value === null ? refuse(`invalid-${field}`, `${field} is off.`) : { valid: true, value };
};

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'settings-'));
});

/**
 * Each call builds a new instance that has applied nothing yet, so a test of what was applied
 * before must hold on to one instance.
 */
const paceSettings = () =>
  defineSettings<Pace, { pace?: Pace }>({
    folder: () => folder,
    fileName: 'pace.json',
    label: 'PACE SETTINGS',
    content: 'PACE settings',
    subject: 'PACE',
    defaults: { from: 5, to: 10 },
    fields: { from: minutes, to: minutes },
    conflict: ({ from, to }) => (from < to ? null : refuse('invalid-range', 'from must be below to.')),
    resetTogether: ['from', 'to'],
    keptOnReset: ['switchedOn'],
    project: (config, settings) => {
      config.pace = settings;
    },
  });
const stored = () => JSON.parse(readFileSync(join(folder, 'pace.json'), 'utf8'));
const store = (text: string) => writeFileSync(join(folder, 'pace.json'), text);

// In the second case 30 and 20 each pass their own check; only the range rule fails, so both
// fields return to 5 and 10.
test.each([
  { file: '{"from":"7","to":99}', expected: { from: 7, to: 10 }, why: 'a bad field falls back alone' },
  { file: '{"from":30,"to":20}', expected: { from: 5, to: 10 }, why: 'a broken pair falls back together' },
  { file: '[1]', expected: { from: 5, to: 10 }, why: 'a foreign file is ignored' },
  { file: '{"from":', expected: { from: 5, to: 10 }, why: 'a half-written file is ignored' },
])('$why', ({ file, expected }) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  store(file);
  expect(paceSettings().effective()).toEqual(expected);
});

// Checks run in a fixed order: the unknown `speed` is told before the bad `from` beside it. In the
// last case `from` 10 meets the stored `to` 9, so a patch is judged together with what the file
// holds.
test.each([
  { patch: null, error: 'invalid-patch' },
  { patch: { speed: 1, from: 0 }, error: 'unknown-field' },
  { patch: {}, error: 'empty-patch' },
  { patch: { from: 0 }, error: 'invalid-from' },
  { patch: { from: 10 }, error: 'invalid-range' },
])('refuses $patch as $error and writes nothing', ({ patch, error }) => {
  store('{"to":9}');
  expect(paceSettings().update(patch)).toMatchObject({ success: false, error });
  expect(stored()).toEqual({ to: 9 });
});

test('an update reaches file and configuration, a reset keeps only what is no setting', () => {
  const config = {};
  store('{"switchedOn":true,"other":1}');
  // The answer and the file hold the normalised number 12.5, not the text. The default `from` is
  // written out as well, since an update saves the full settings over the file's other keys.
  expect(paceSettings().update({ to: '12.5' }, config)).toEqual({ success: true, settings: { from: 5, to: 12.5 } });
  expect(stored()).toEqual({ switchedOn: true, other: 1, from: 5, to: 12.5 });
  expect(config).toEqual({ pace: { from: 5, to: 12.5 } });

  expect(paceSettings().reset(config)).toEqual({ success: true, settings: { from: 5, to: 10 } });
  // Defaults are not spelled out after a reset, and `other` goes because only `switchedOn` is
  // listed as kept.
  expect(stored()).toEqual({ switchedOn: true });
  expect(config).toEqual({ pace: { from: 5, to: 10 } });
});

test('a broken file is told once, however often it is read, and again when it breaks anew', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // An earlier test's spy may still be in place with its calls counted, which would spoil the
  // totals below.
  warn.mockClear();
  const settings = paceSettings();
  const readTwice = (text: string) => {
    store(text);
    settings.effective();
    settings.effective();
    return warn.mock.calls.length;
  };
  // The totals add up from left to right: one warning for the first broken file, none for the good
  // one, and a second when it breaks again.
  expect([readTwice('[]'), readTwice('{}'), readTwice('[]')]).toEqual([1, 1, 2]);
});

test('an unreadable file is kept beside the one that replaces it', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  store('{"from":');
  paceSettings().update({ from: 6 });
  expect(stored()).toEqual({ from: 6, to: 10 });
  expect(readFileSync(join(folder, 'pace.json.damaged'), 'utf8')).toBe('{"from":');
});

test('a folder that cannot be written is a failed save, and the configuration stays', () => {
  store('{}');
  // The folder is now the path of a plain file, so nothing can be created beneath it. The save
  // throws before the configuration is touched.
  folder = join(folder, 'pace.json');
  const config = {};
  expect(paceSettings().update({ from: 6 }, config)).toMatchObject({ success: false, error: 'persistence-failed' });
  expect(config).toEqual({});
});

test('what another program has stored is taken over, what holds only here is left', () => {
  store('{"from":7}');
  const { applyTo, followStored } = paceSettings();
  const config: { pace?: Pace } = {};
  applyTo(config);
  // Set past the store: followStored compares the file with what it last applied, not with the
  // configuration, so an unchanged file leaves this very object in place.
  const switchedHere = { from: 1, to: 2 };
  config.pace = switchedHere;
  followStored(config);
  expect(config.pace).toBe(switchedHere);
  store('{"from":8}');
  followStored(config);
  expect(config.pace).toEqual({ from: 8, to: 10 });
});
