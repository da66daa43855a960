/*
 * Pins the wording that the system screen's pure models give for settings transfers and for the
 * browser proxy. Plain objects go in and texts come out, so no page element or request is
 * involved. The expected texts are English, and no case sets a language, so they rest on the one
 * that translate starts with. Each table row follows one branch of a model.
 */
import { expect, test } from 'vitest';
import type { ProxyCheck } from '../../../src/modules/proxy/browserProxyService.ts';
import type { LiveImpactChange } from '../../../src/modules/settingsTransfer/portable/portableSection.ts';
import { browserProxyFailureText, buildBrowserProxySaveInput, describeBrowserProxyStatus } from './proxy/proxyModel.ts';
import { buildSettingsTransferLiveImpactRows } from './transfer/liveImpact.ts';
import { describeSettingsTransferFailure, formatSettingsTransferViewMessage } from './transfer/messages.ts';

const LOGIN = { type: 'http', host: 'gate.example', port: 80, username: '', hasPassword: false } as const;
const ABOUT = { source: 'manual', checkedAt: '' } as const;
/**
 * The country is in lower case and the city is null on purpose: the first must come out as a name,
 * the second must leave no gap between the commas.
 */
const EXIT = { ip: '203.0.113.7', country: 'nl', city: null, org: 'AS1' };
const GOOD: ProxyCheck = { ...ABOUT, ...EXIT, ok: true, code: null, tunnelEstablished: true };
/**
 * With no tunnel, this failure blocks a proxy that is on; with a tunnel, the same code would only
 * be muted.
 */
const SLOW: ProxyCheck = { ...ABOUT, ok: false, code: 'proxy-timeout', tunnelEstablished: false };

// The patterns are anchored at the end because the closing sentence is the point: it shows whether
// the message promises that nothing was changed.
test.each([
  ['export', 'settings-transfer-cancelled', /^$/],
  ['export', 'settings-current-unreadable', /nothing was exported\. Try again\.$/],
  ['choose', 'settings-current-unreadable', /import was stopped\. Nothing was changed\.$/],
  ['choose', 'android-unsupported', /could not be checked\. Nothing was changed\.$/],
  ['apply', 'android-unsupported', /again to retry\.$/],
  ['apply', 'inspection-mode-active', /nspection.* Nothing was changed\.$/],
  ['apply', 'settings-import-write-failed', /backed up as unknown; import that file to restore them\.$/],
] as const)('%s refused with %s', (phase, error, text) => {
  // No details are passed, so a failed write counts as not rolled back and its backup file reads
  // as unknown.
  const message = describeSettingsTransferFailure({ success: false, error }, phase);
  expect(formatSettingsTransferViewMessage(message)).toMatch(text);
});

// The last column follows the new value alone: going from 500 to null warns, while going from null
// to 0 doesn't.
test.each<[LiveImpactChange['section'], string, unknown, unknown, string, boolean]>([
  ['npcExchange', 'dailyMaxSpendGold', 500, null, '500 gold → no limit', true],
  ['npcExchange', 'dailyMaxSpendGold', null, 0, 'no limit → 0 gold', false],
  ['farm', 'sendAllStartMode', 'per-list', 'start-all', 'Each list separately → Start all farm lists', true],
  ['attackProtection', 'telegramChatIds', [], ['1', '2'], 'none → 1, 2', true],
  ['attackProtection', 'telegramChatIds', ['1'], [], '1 → none', false],
  ['attackProtection', 'targetsByVillageId', { 1: {} }, { 1: {}, 2: {} }, 'for 1 village → for 2 villages', false],
])('a change of %s.%s from %j to %j', (section, field, from, to, text, isWarning) => {
  expect(buildSettingsTransferLiveImpactRows([{ section, field, from, to }])).toMatchObject([
    { text: expect.stringContaining(`: ${text}`), isWarning },
  ]);
});

test.each([
  { enabled: true, lastCheck: GOOD, tone: 'success', text: 'Proxy on: 203.0.113.7, Netherlands, AS1' },
  { enabled: false, lastCheck: GOOD, tone: 'muted', text: 'Proxy off. The saved proxy answers as: 203' },
  { enabled: false, lastCheck: SLOW, tone: 'muted', text: 'saved proxy failed: no answer within 10 seconds.' },
  { enabled: true, lastCheck: SLOW, tone: 'danger', text: 'will not start: no answer within 10 seconds.' },
  { enabled: false, unreadable: true, lastCheck: GOOD, tone: 'danger', text: 'unreadable; save them again.' },
])('the proxy reads "$text"', ({ enabled, unreadable = false, lastCheck, tone, text }) => {
  const status = describeBrowserProxyStatus({
    settings: { ...LOGIN, secureStorageAvailable: true, enabled, unreadable },
    lastCheck,
  });
  // The tone must match exactly, the text only in part.
  expect(status).toEqual({ tone, text: expect.stringContaining(text) });
});

test('a password that is cleared is not sent, and a failure without a text shows its code', () => {
  const form = { enabled: true, type: 'http', host: ' a ', port: ' 80 ', username: '', password: ' p ' };
  // The port loses its spaces, but the password keeps them.
  expect(buildBrowserProxySaveInput({ ...form, clearPassword: false })).toMatchObject({ port: '80', password: ' p ' });
  // Clearing wins over a password that is still typed in the form.
  expect(buildBrowserProxySaveInput({ ...form, clearPassword: true })).not.toHaveProperty('password');
  expect(browserProxyFailureText({ error: 'odd' })).toBe('error odd.');
  expect(browserProxyFailureText(null)).toBe('the request did not reach the app.');
});
