import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { CredentialCipher } from '../storage/sealedText.ts';
import { createBrowserProxyService } from './browserProxyService.ts';
import type { ExitCheckResult } from './exitCheck.ts';
import type { ProxyAccess } from './proxySettings.ts';
import { createProxySettingsStore } from './proxySettingsStore.ts';

const FORM = {
  enabled: true,
  type: 'http',
  host: ' proxy.example ',
  port: '8080',
  username: 'ann',
  password: 's3cret',
};
const EXIT: ExitCheckResult = { ok: true, exit: { ip: '203.0.113.7', country: 'NL', city: null, org: null } };
const FAILED: ExitCheckResult = { ok: false, code: 'proxy-unreachable', tunnelEstablished: false };
const NO_LOOKUP: ExitCheckResult = { ok: false, code: 'proxy-bad-response', tunnelEstablished: true };

let folder: string;
let file: string;
let isSealing: boolean;
let asked: ProxyAccess[];
let answer: () => Promise<ExitCheckResult>;

const reverse = (bytes: Buffer) => Buffer.from(bytes).reverse();
const cipher: CredentialCipher = {
  isAvailable: () => ({ ok: isSealing, code: '' }),
  encrypt: (text) => reverse(Buffer.from(text)),
  decrypt: (sealed) => {
    if (sealed[0] === 0) throw new Error('Sealed elsewhere');
    return reverse(sealed).toString();
  },
};

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'taloven-proxy-'));
  file = join(folder, 'browser-proxy.json');
  isSealing = true;
  asked = [];
  answer = async () => EXIT;
});
afterEach(() => rmSync(folder, { recursive: true }));

const serviceWith = (sealing = cipher) =>
  createBrowserProxyService({
    settings: createProxySettingsStore(() => folder, sealing),
    checkExit: (access) => {
      asked.push(access);
      return answer();
    },
  });

test('keeps the password sealed and to itself', async () => {
  const service = serviceWith();
  expect(service.getSettings()).toEqual({
    success: true,
    settings: {
      enabled: false,
      type: 'http',
      host: '',
      port: null,
      username: '',
      hasPassword: false,
      unreadable: false,
      secureStorageAvailable: true,
    },
    lastCheck: null,
  });
  const saved = service.save(FORM);
  expect(saved).toMatchObject({
    success: true,
    code: 'proxy-settings-saved',
    lastCheck: null,
    settings: { enabled: true, host: 'proxy.example', port: 8080, username: 'ann', hasPassword: true },
  });
  expect(readFileSync(file, 'utf8') + JSON.stringify(saved)).not.toContain('s3cret');

  service.save({ ...FORM, password: '', port: 81 });
  await service.check();
  expect(asked).toEqual([{ type: 'http', host: 'proxy.example', port: 81, username: 'ann', password: 's3cret' }]);
  expect(service.save({ ...FORM, clearPassword: true }).settings.hasPassword).toBe(false);
});

test.each([
  [{ enabled: 'yes' }, 'proxy-enabled-invalid', 'enabled'],
  [{ type: 'ftp' }, 'proxy-type-invalid', 'type'],
  [{ host: 'http://proxy.example' }, 'proxy-host-invalid', 'host'],
  [{ host: '' }, 'proxy-host-invalid', 'host'],
  [{ port: 65_536 }, 'proxy-port-invalid', 'port'],
  [{ port: '80.5' }, 'proxy-port-invalid', 'port'],
  [{ port: '' }, 'proxy-port-invalid', 'port'],
  [{ username: 'a\nb' }, 'proxy-username-invalid', 'username'],
  [{ username: 'a:b' }, 'proxy-username-colon', 'username'],
  [{ password: 'x'.repeat(257) }, 'proxy-password-invalid', 'password'],
  [{ username: '' }, 'proxy-password-requires-username', 'username'],
  [{ type: 'socks5' }, 'proxy-socks5-auth-unsupported', 'type'],
])('refuses %j with %s and changes nothing', (change, error, field) => {
  const service = serviceWith();
  service.save({ ...FORM, host: 'old.example' });
  const refused = { success: false, error, field, settings: { host: 'old.example' } };
  expect(service.save({ ...FORM, ...change })).toMatchObject(refused);
  expect(service.getSettings().settings.host).toBe('old.example');
});

test('takes a proxy without a host only while it is off, and IPv6 in brackets', async () => {
  const service = serviceWith();
  expect(service.save({ enabled: false, type: 'http', host: '', port: '' }).success).toBe(true);
  expect((await service.check()).check).toMatchObject({ ok: false, code: 'proxy-not-configured' });
  service.save({ enabled: true, type: 'socks5', host: '[::1]', port: 1080 });
  expect(await service.decideLaunch()).toEqual({ ok: true, proxy: { server: 'socks5://[::1]:1080' } });
});

test('needs secure storage that proves itself to keep a password', () => {
  const leaky = { ...cipher, encrypt: (text: string) => Buffer.from(`v1${text}`) };
  expect(serviceWith(leaky).save(FORM)).toMatchObject({ error: 'proxy-password-seal-failed' });
  isSealing = false;
  expect(serviceWith().save(FORM)).toMatchObject({ error: 'proxy-secure-storage-unavailable', field: 'password' });
  expect(serviceWith().save({ ...FORM, password: '' }).success).toBe(true);
});

test.each([
  { why: 'off', form: { ...FORM, enabled: false }, checks: 0, launch: { ok: true, proxy: null } },
  { why: 'working', checks: 1, launch: { ok: true } },
  { why: 'exit unknown', result: NO_LOOKUP, checks: 1, launch: { ok: true } },
  { why: 'down', result: FAILED, checks: 1, launch: { ok: false, code: 'proxy-unreachable' } },
])('decides how the browser starts: $why', async ({ form = FORM, result = EXIT, checks, launch }) => {
  const service = serviceWith();
  service.save(form);
  answer = async () => result;
  const proxy = { server: 'http://proxy.example:8080', username: 'ann', password: 's3cret' };
  expect(await service.decideLaunch()).toEqual(launch.ok ? { proxy, ...launch } : launch);
  expect(asked).toHaveLength(checks);
  expect(service.getSettings().lastCheck?.source).toBe(checks ? 'launch' : undefined);
});

test.each([
  { why: 'damaged', content: '{"enabled": tr', code: 'proxy-settings-unreadable' },
  { why: 'blank', content: '\n', code: 'proxy-settings-unreadable' },
  {
    why: 'sealed elsewhere',
    content: JSON.stringify({ ...FORM, sealedPassword: 'AAAA' }),
    code: 'proxy-password-unreadable',
  },
  { why: 'no keychain', seals: false, code: 'proxy-password-unavailable' },
])('never goes direct by mistake: $why', async ({ content, seals = true, code }) => {
  const service = serviceWith();
  service.save(FORM);
  if (content) writeFileSync(file, content);
  isSealing = seals;
  expect(await service.decideLaunch()).toEqual({ ok: false, code });
  expect(service.getSettings().lastCheck).toMatchObject({ ok: false, code, source: 'launch' });
  expect(asked).toEqual([]);
});

test('a save forgets the last check, also one still under way', async () => {
  const service = serviceWith();
  service.save(FORM);
  expect(await service.check()).toMatchObject({ success: true, lastCheck: { ip: '203.0.113.7', source: 'manual' } });
  const late = service.check();
  service.save({ ...FORM, host: 'new.example' });
  expect(await late).toMatchObject({ success: true, lastCheck: null });
});

test('an unexpected failure keeps the browser from starting, an abort ends the decision', async () => {
  const service = serviceWith();
  service.save(FORM);
  answer = () => Promise.reject(new Error('odd'));
  expect(await service.decideLaunch()).toEqual({ ok: false, code: 'proxy-launch-unresolved' });
  await expect(service.decideLaunch(AbortSignal.abort(new Error('stopped')))).rejects.toThrow('stopped');
});
