import { expect, test } from 'vitest';
import { validateLongBreakSettingsPatch } from '../../../src/modules/longBreaks/longBreakChecks.ts';
import { LONG_BREAK_SETTINGS_DEFAULTS } from '../../../src/modules/longBreaks/longBreakDefaults.ts';
import { describeLongBreakFieldErrors, describeLongBreakModuleRow } from './model.ts';

test.each([
  { mode: 'follow', showOwnWindow: false, showEarlyReturn: true },
  { mode: 'own', showOwnWindow: true, showEarlyReturn: false },
  { mode: 'never', showOwnWindow: false, showEarlyReturn: false },
])('a module in mode $mode', ({ mode, ...shown }) => {
  expect(describeLongBreakModuleRow(mode, 45)).toMatchObject(shown);
});

test.each([
  { longest: 45, max: 44 },
  { longest: 0, max: null },
  { longest: 7.5, max: null },
  { longest: null, max: null },
])('a longest break of $longest minutes allows to return $max minutes early', ({ longest, max }) => {
  expect(describeLongBreakModuleRow('follow', longest).earlyReturnMax).toBe(max);
});

test('every field that the back end refuses gets its scope and its text', () => {
  const refusal = validateLongBreakSettingsPatch(
    { intervalMinHours: 6, intervalMaxHours: 3, modules: { farm: { earlyReturnMinutes: 45 } } },
    LONG_BREAK_SETTINGS_DEFAULTS,
  );
  expect(refusal.valid || describeLongBreakFieldErrors(refusal)).toEqual([
    { field: 'intervalMaxHours', scope: 'breaks.shared.title', key: 'breaks.errors.intervalOrder' },
    { field: 'modules.farm.earlyReturnMinutes', scope: 'breaks.module.farm', key: 'breaks.errors.earlyReturn' },
  ]);
  expect(
    describeLongBreakFieldErrors({ errors: [{ field: 'structure', error: 'something-new', module: null }] }),
  ).toEqual([{ field: 'structure', scope: 'breaks.shared.title', key: 'breaks.errors.generic' }]);
});
