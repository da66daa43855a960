import { expect, test } from 'vitest';
import { describeCommandFailure, isInspectionModeRefusal, isStoragePersistenceRefusal } from './refusals.ts';

const FIVE_PAST_NINE = new Date(2026, 11, 26, 9, 5).getTime();

test.each([
  { outcome: null, text: 'Command failed: unknown-error' },
  { outcome: { reason: 'bot-not-ready' }, text: 'Start the bot on this device first.' },
  { outcome: { reason: 'odd-code' }, text: 'Command failed: odd-code' },
  { outcome: { reason: 'toString' }, text: 'Command failed: toString' },
  {
    outcome: { reason: 'dodge-reserved', retryAtMs: FIVE_PAST_NINE },
    text: 'Page reserved for AutoDodge — try again after 09:05',
  },
  { outcome: { reason: 'dodge-reserved' }, text: 'Page reserved for AutoDodge — try again later' },
])('$outcome reads "$text"', ({ outcome, text }) => {
  expect(describeCommandFailure(outcome)).toBe(text);
});

test.each([
  'inspection-mode-active',
  'storage-persistence-blocked-legacy',
  'no-active-page',
  'villages-not-ready',
  'command-in-progress',
  'command-failed',
  'gameplay-gate-unavailable',
  'already-running',
  'cancelled',
  'farm-worker-in-flight',
  'farm-sent-recently',
  'farm-not-allowed',
  'observer-mode',
  'no-enabled-village',
  'session-invalid',
  'confirmation-required',
])('the refusal "%s" is told in words, which say that a command failed', (reason) => {
  expect(describeCommandFailure({ reason })).toMatch(new RegExp(`^Command failed: (?!${reason})`));
});

test.each([
  { result: { reason: 'inspection-mode-active' }, inspection: true, storage: false },
  { result: { error: 'inspection-mode-active' }, inspection: true, storage: false },
  { result: { blockers: [null, { code: 'inspection-mode-active' }] }, inspection: true, storage: false },
  { result: { error: 'storage-persistence-blocked-legacy' }, inspection: false, storage: true },
  { result: { error: { code: 'storage-persistence-blocked-legacy' } }, inspection: false, storage: true },
  { result: { success: true }, inspection: false, storage: false },
  { result: null, inspection: false, storage: false },
])('knows the refusal in $result', ({ result, inspection, storage }) => {
  expect([isInspectionModeRefusal(result), isStoragePersistenceRefusal(result)]).toEqual([inspection, storage]);
});
