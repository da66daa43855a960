import { expect, test } from 'vitest';
import { sanitizeDiagnostics } from './sanitizeDiagnostics.ts';
import { sanitizeDiagnosticsString } from './sanitizeText.ts';

const BOT_TOKEN = `123456789:AA${'x'.repeat(33)}`;
const OPTIONS = { homeDir: 'C:\\Users\\Jo Doe\\', secrets: ['Ravenmaster', 'p#ss "w/rd', 'red', ''] };

/** "█" stands for the marker. */
test.each([
  [`POST /bot${BOT_TOKEN}/sendMessage`, 'POST /bot█/sendMessage'],
  [`1234${BOT_TOKEN}`, `1234${BOT_TOKEN}`],
  ['via http://user:p@ss@host/a@b', 'via http://█@host/a@b'],
  ['to postgresql://a:b@db/x failed', 'to █ failed'],
  ['A=1\nexport B=2', '█'],
  ['A=1\\nB=2', '█'],
  ['A=1 B=2', 'A=1 B=2'],
  ['a -----BEGIN RSA PRIVATE KEY-----\nabc\n-----END RSA PRIVATE KEY----- b', 'a █ b'],
  ['a -----BEGIN PRIVATE KEY-----\nabc', 'a █'],
  ['sent Bearer  abc.def, then', 'sent Bearer █, then'],
  ['eyJhbGciOi.eyJzdWIi.c2lnbmF0 eyJhbGciOi', '█ eyJhbGciOi'],
  ['Authorization: Basic YTpi; x', 'Authorization: █; x'],
  ['authorization=Bearer abc', 'authorization=█'],
  ['Set-Cookie: a=1; b=2\nnext', 'Set-Cookie: █\nnext'],
  ['{"password":"a\\"b","n":1}', '{"password":"█","n":1}'],
  ['"{\\"password\\":\\"a\\",\\"n\\":1}"', '"{\\"password\\":\\"█\\",\\"n\\":1}"'],
  ['--api-key=abc def', '--api-key=█ def'],
  ['line\\nchat_id: a b, c', 'line\\nchat_id: █, c'],
  ['hasToken=false token: null', 'hasToken=false token: null'],
  ['state={session:{a:"}",b:[1]},n:1}', 'state={session:█,n:1}'],
  ['open "/data/Travian_Session/Default" failed', 'open "█" failed'],
  ['in c:\\users\\jo doe\\x and D:/Users/Al/y', 'in ~\\x and ~/y'],
  ['/home/jo/a file:///Users/al/b /Users/Shared/c /srv/home/d', '~/a file://~/b /Users/Shared/c /srv/home/d'],
  ['signing in as RAVENMASTER with p#ss "w/rd', 'signing in as █ with █'],
  ['?w=p%23ss+%22w%2Frd&x=p%23ss%20%22w%2Frd "p#ss \\"w/rd"', '?w=█&x=█ "█"'],
  ['Red ordered bred [REDACTED]', '█ ordered bred █'],
])('%j becomes %j', (text, sanitized) => {
  expect(sanitizeDiagnosticsString(text, OPTIONS)).toBe(sanitized.replaceAll('█', '[REDACTED]'));
});

test('a long text is cut, and no cut leaves the beginning of a known secret', () => {
  expect(sanitizeDiagnosticsString('a'.repeat(10_000))).toBe(`${'a'.repeat(4_000)}…[TRUNCATED]`);
  const text = `token=${'x'.repeat(48)} Ravenmaster`;
  expect(sanitizeDiagnosticsString(text, { ...OPTIONS, maxStringLength: 30 })).not.toContain('Raven');
});

const shared = { n: 1 };
const circle: Record<string, unknown> = {};
circle.self = circle;

test.each<[why: string, value: unknown, sanitized: unknown]>([
  [
    'sensitive members',
    { password: 'a', sessionId: 1, hasToken: false, jwt: null, secret: undefined },
    { password: '[REDACTED]', sessionId: '[REDACTED]', hasToken: false, __truncatedKeys: 1, jwt: null },
  ],
  ['harmless names', { authState: 'a', signatureVerified: 1 }, { authState: 'a', signatureVerified: 1 }],
  ['a secret in a name', { [`bot${BOT_TOKEN}`]: 1 }, { 'bot[REDACTED]': 1 }],
  ['a circle', { circle, a: shared, b: shared }, { circle: { self: '[CIRCULAR]' }, a: shared, b: shared }],
  ['the environment', [process.env], ['[REDACTED]']],
  ['a long list', [1, 2, 3, 4, 5, 6], [1, 2, 3, 4, '[TRUNCATED 2 MORE]']],
  ['depth', [[[['deep']]]], [[['[MAX_DEPTH]']]]],
  ['an error', new TypeError('pwd=a'), { name: 'TypeError', message: 'pwd=[REDACTED]' }],
  ['collections', new Map([[1, new Set([undefined, 2n])]]), { 1: [null, '2'] }],
  ['times', [new Date(0), new Date(Number.NaN), Number.NaN], ['1970-01-01T00:00:00.000Z', null, null]],
  ['what has no data form', [Buffer.from('a'), () => {}, /a/g], ['[BINARY]', '[UNSERIALIZABLE]', '/a/g']],
  [
    'what cannot be read',
    Object.defineProperty({ n: 1 }, 'bad', { enumerable: true, get: () => expect.unreachable() }),
    { n: 1, bad: '[UNREADABLE]' },
  ],
])('a tree with %s', (_why, value, sanitized) => {
  expect(sanitizeDiagnostics(value, { maxDepth: 3, maxArrayLength: 4, maxObjectKeys: 4 })).toStrictEqual(sanitized);
});
