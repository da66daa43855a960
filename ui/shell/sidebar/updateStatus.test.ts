/*
 * Runs raw answers of the update service through reading and describing, and checks what the row
 * would offer. Further tables cover answers that show no row, the limits on version and
 * percentage, and the hints drawn from error codes. The modules run without a page, as they only
 * turn data into data.
 */
import { expect, test } from 'vitest';
import { getUpdateStatusDescriptor, readUpdateStatus, updateStatusFailureHintKey } from './updateStatus.ts';

const ALL = { canCheck: true, canDownload: true, canInstall: true };

// An action that isn't permitted can still be offered but disabled, as for 'idle' without
// `actions`. For 'available' it differs: without the right to download there is no button, unless
// installing is unsupported, in which case a check is offered.
test.each([
  { answer: { phase: 'idle', actions: ALL }, text: 'idle', action: 'check', isEnabled: true },
  { answer: { phase: 'idle' }, text: 'idle', action: 'check', isEnabled: false },
  { answer: { phase: 'checking', actions: ALL }, text: 'checking' },
  { answer: { phase: 'available', actions: ALL }, text: 'available', action: 'download', isEnabled: true },
  {
    answer: { phase: 'available', installSupported: false, actions: { canCheck: true } },
    text: 'available',
    action: 'check',
    isEnabled: true,
    hint: 'update.hint.manualInstall',
  },
  { answer: { phase: 'available', actions: { canCheck: true } }, text: 'available' },
  { answer: { phase: 'ready', actions: ALL }, text: 'ready', action: 'install', isEnabled: true },
  {
    answer: { phase: 'ready', actions: ALL, installBlockedByAutomation: true },
    text: 'ready',
    action: 'install',
    isEnabled: false,
    hint: 'update.hint.stopBotFirst',
  },
  {
    answer: { phase: 'failed', actions: ALL, lastErrorCode: 'download-network-failed' },
    text: 'failed',
    action: 'check',
    isEnabled: true,
    hint: 'update.hint.downloadFailed',
  },
])('$answer offers $action', ({ answer, text, action, isEnabled, hint }) => {
  const row = getUpdateStatusDescriptor(readUpdateStatus(answer));
  expect(row?.text).toBe(`update.status.${text}`);
  // Cases without an action expect undefined here, which means no button at all and not a disabled
  // one.
  expect(row?.action).toEqual(action && { name: action, isEnabled });
  // Descriptors leave the hint out or set it to null; both count as no hint.
  expect(row?.hint ?? undefined).toBe(hint);
});

// 'toString' is a name that every plain object inherits, so it shows that phases are looked up
// among own keys only.
test.each([null, [], { phase: 7 }, { phase: 'odd' }, { phase: 'toString' }, { success: false, code: 'x' }])(
  '%o shows no row',
  (answer) => {
    expect(getUpdateStatusDescriptor(readUpdateStatus(answer))).toBeNull();
  },
);

// The second version fails on its semicolon and space, the third for being empty. 150 is out of
// range and 4.5 isn't whole, so both become 0.
test.each([
  { version: '2.4.0-beta.1+b7', percent: 42, shown: { version: '2.4.0-beta.1+b7', percent: 42 } },
  { version: '2.4; rm', percent: 150, shown: { version: null, percent: 0 } },
  { version: '', percent: 4.5, shown: { version: null, percent: 0 } },
])('takes version "$version" and $percent % as $shown', ({ version, percent, shown }) => {
  const status = readUpdateStatus({ phase: 'downloading', availableVersion: version, progressPercent: percent });
  expect(status).toMatchObject(shown);
});

// Words match only as whole parts between hyphens: 'installer-crashed' contains the letters of
// 'install' but not that part, so it gets no hint.
test.each([
  { code: 'manifest-signature-invalid', hint: 'update.hint.verificationFailed' },
  { code: 'artifact-integrity-mismatch', hint: 'update.hint.integrityFailed' },
  { code: 'installer-crashed', hint: null },
  { code: 'timeout', hint: null },
])('the code $code hints at $hint', ({ code, hint }) => {
  expect(updateStatusFailureHintKey(code)).toBe(hint);
});
