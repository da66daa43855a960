import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import type { LongBreakSettings } from '../../config/longBreak.ts';
import { LONG_BREAK_SETTINGS_DEFAULTS as DEFAULTS } from './longBreakDefaults.ts';
import { createLongBreakSettings, type LongBreakSettingsStore } from './longBreakSettings.ts';
import { toSharedLongBreakSettings } from './sharedLongBreaks.ts';

let folder: string;
let settings: LongBreakSettingsStore;
let config: { humanBehavior: { longBreak?: LongBreakSettings } };
const dropSharedWindow = vi.fn();

beforeEach(() => {
  vi.clearAllMocks();
  folder = mkdtempSync(join(tmpdir(), 'long-breaks-'));
  config = { humanBehavior: {} };
  settings = createLongBreakSettings({ folder: () => folder, longBreaks: { dropSharedWindow } });
});

const stored = () => JSON.parse(readFileSync(join(folder, 'longBreak.json'), 'utf8'));
const store = (content: unknown) => writeFileSync(join(folder, 'longBreak.json'), JSON.stringify(content));

test.each([
  { patch: { enabled: 1 }, errors: ['enabled invalid-enabled'] },
  {
    patch: { intervalMaxHours: 13, durationMinMinutes: 5.5 },
    errors: ['intervalMaxHours invalid-intervalMaxHours', 'durationMinMinutes invalid-durationMinMinutes'],
  },
  { patch: { intervalMinHours: 7 }, errors: ['intervalMaxHours invalid-interval-range'] },
  { patch: { durationMinMinutes: 46 }, errors: ['durationMaxMinutes invalid-duration-range'] },
  { patch: { modules: { farm: { mode: 'off' } } }, errors: ['modules.farm.mode invalid-mode'] },
  {
    patch: { modules: { farm: { earlyReturnMinutes: 45 }, hero: { mode: 'own', intervalMinHours: null } } },
    errors: [
      'modules.farm.earlyReturnMinutes invalid-earlyReturnMinutes',
      'modules.hero.intervalMinHours invalid-intervalMinHours',
    ],
  },
  { patch: { modules: { npc: {} } }, errors: ['structure invalid-long-break-structure'] },
  { patch: { modules: null }, errors: ['structure invalid-long-break-structure'] },
  { patch: 'off', errors: ['structure invalid-long-break-structure'] },
])('refuses $patch and names every field', ({ patch, errors }) => {
  const result = settings.update(patch, config);
  if (result.success) throw new Error('was taken');
  expect(result.errors.map(({ field, error }) => `${field} ${error}`)).toEqual(errors);
  expect(result.errors.map(({ module }) => module)).toEqual(errors.map((e) => e.match(/^modules\.(\w+)/)?.[1] ?? null));
  expect(errors[0]).toContain(result.error);
  expect(config.humanBehavior.longBreak).toBeUndefined();
  expect(settings.store.inspect().state).toBe('missing');
});

test('a change reaches file and configuration; switching off ends the break that runs', () => {
  const patch = { enabled: false, modules: { build: { mode: 'never', intervalMinHours: null } } };
  const { build } = DEFAULTS.modules;
  const expected = {
    ...DEFAULTS,
    enabled: false,
    modules: { ...DEFAULTS.modules, build: { ...build, mode: 'never' } },
  };
  expect(settings.update(patch, config)).toEqual({ success: true, settings: expected });
  expect(stored()).toEqual(expected);
  expect(config.humanBehavior.longBreak).toEqual(expected);
  expect(dropSharedWindow).toHaveBeenCalledTimes(1);

  settings.reset(config);
  expect(config.humanBehavior.longBreak).toEqual(DEFAULTS);
  expect(dropSharedWindow).toHaveBeenCalledTimes(1);
});

test('settings from before the market took breaks still hold, and travel that way', () => {
  const { market, ...others } = DEFAULTS.modules;
  const older = { ...DEFAULTS, enabled: false, modules: others };
  store(older);
  expect(settings.effective()).toEqual({ ...older, modules: DEFAULTS.modules });
  expect(toSharedLongBreakSettings(settings.effective())).toEqual(older);
  expect(settings.isDefault({ ...older, enabled: true })).toBe(true);

  const changed = { ...DEFAULTS, modules: { ...others, market: { ...market, earlyReturnMinutes: 1 } } };
  expect(toSharedLongBreakSettings(changed)).toEqual(changed);
});

test('an invalid file reads as the defaults, with one line that says so', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  store({ ...DEFAULTS, enabled: 'yes' });
  expect([settings.effective(), settings.effective()]).toEqual([DEFAULTS, DEFAULTS]);
  expect(warn.mock.calls).toEqual([
    ['⚠️ LONG BREAK SETTINGS | Saved settings are invalid (invalid-enabled); using the defaults.'],
  ]);
});

test('the notice about shared settings stays until the owner saves his own', () => {
  settings.noteIncoming({ fellBackToDefaults: true });
  settings.write(DEFAULTS, config);
  settings.update({ enabled: null }, config);
  expect(settings.incomingNotice()).toMatchObject({ kind: 'shared-long-break-invalid-defaults-used' });
  settings.update({}, config);
  expect(settings.incomingNotice()).toBeNull();
});

test('a save that fails changes nothing', () => {
  store({});
  folder = join(folder, 'longBreak.json');
  expect(settings.update({}, config)).toMatchObject({ success: false, error: 'persistence-failed', errors: [] });
  expect(config.humanBehavior.longBreak).toBeUndefined();
});
