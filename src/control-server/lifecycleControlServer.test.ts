import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { createLifecycleControlServer } from './lifecycleControlServer.ts';
import { type RawRequest, sendRaw } from './rawRequest.fixture.ts';

const TOKEN = '0f'.repeat(32);
const START = '/api/v1/lifecycle/start';
const STATUS = '/api/v1/status';
const AUTHORIZED = { Authorization: `Bearer ${TOKEN}` };

const server = createLifecycleControlServer();
const execute = vi.fn();
let port = 0;
let now = 0;

beforeAll(async () => {
  const started = await server.startLifecycleControlServer({
    port: 0,
    token: TOKEN,
    service: { execute },
    now: () => now,
  });
  port = started.port ?? 0;
});

afterEach(() => {
  vi.clearAllMocks();
  now += 60_000;
});

afterAll(server.stopLifecycleControlServer);

const post = (path: string, body = '', headers: RawRequest['headers'] = {}): RawRequest => ({
  method: 'POST',
  path,
  body,
  headers: { ...AUTHORIZED, 'Content-Type': 'application/json', ...headers },
});

test('each path does its one thing', async () => {
  execute.mockImplementation(async (action: string) => ({ ok: true, action, changed: true, status: {} }));
  const requests = [
    { path: STATUS, headers: AUTHORIZED },
    post(START, '{"mode":"inspection"}'),
    post('/api/v1/lifecycle/stop', '', { 'Content-Type': null }),
    post('/api/v1/inspection/enable', 'null'),
    post('/api/v1/inspection/disable', ' '),
  ];
  for (const request of requests) expect((await sendRaw(port, request)).status).toBe(200);
  expect(execute.mock.calls).toEqual([
    ['status.read', undefined],
    ['lifecycle.start', { mode: 'inspection' }],
    ['lifecycle.stop', undefined],
    ['inspection.enable', null],
    ['inspection.disable', undefined],
  ]);
});

test('hands on why the bot refuses, and never what failed inside', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  const error = { code: 'already-running', message: 'The bot is already running.' };
  execute.mockResolvedValueOnce({ ok: false, action: 'lifecycle.start', error });
  execute.mockRejectedValueOnce(new Error(TOKEN));
  const answers = [await sendRaw(port, post(START)), await sendRaw(port, post(START))];
  expect(answers.map(({ status, body }) => [status, JSON.parse(body)])).toEqual([
    [409, { ok: false, error }],
    [500, { ok: false, error: { code: 'action-failed', message: 'The action failed unexpectedly.' } }],
  ]);
  expect(logged.mock.calls).toEqual([['❌ REMOTE CONTROL | action "lifecycle.start" threw unexpectedly.']]);
  logged.mockRestore();
});

test('limits changes, not reads, and says when to come back', async () => {
  execute.mockResolvedValue({ ok: true, action: 'lifecycle.stop', changed: false, status: {} });
  for (let change = 0; change < 20; change += 1) await sendRaw(port, post(START, '{'));
  now += 500;
  const refused = await sendRaw(port, post(START));
  expect([refused.status, refused.headers.get('retry-after')]).toEqual([429, '60']);
  expect((await sendRaw(port, { path: STATUS, headers: AUTHORIZED })).status).toBe(200);
  now += 59_500;
  expect((await sendRaw(port, post(START))).status).toBe(200);
});

const REFUSED: (RawRequest & { status: number; code: string })[] = [
  { path: STATUS, headers: { ...AUTHORIZED, Host: `evil.example:${port}` }, status: 421, code: 'misdirected-request' },
  { path: STATUS, headers: { ...AUTHORIZED, Origin: 'https://evil.example' }, status: 403, code: 'forbidden-origin' },
  { path: '/api/v1/bot', status: 404, code: 'not-found' },
  { path: START, status: 405, code: 'method-not-allowed' },
  { path: STATUS, method: 'HEAD', status: 405, code: '' },
  { path: STATUS, method: 'DELETE', status: 405, code: 'method-not-allowed' },
  { path: START, method: 'OPTIONS', status: 405, code: 'method-not-allowed' },
  { path: STATUS, status: 401, code: 'unauthorized' },
  { path: STATUS, headers: { Authorization: `bearer ${TOKEN}` }, status: 401, code: 'unauthorized' },
  { path: STATUS, headers: { Authorization: `Bearer  ${TOKEN}` }, status: 401, code: 'unauthorized' },
  { path: STATUS, headers: { Authorization: `Bearer ${TOKEN.slice(1)}` }, status: 401, code: 'unauthorized' },
  {
    ...post(START, 'x'.repeat(200_000), { Authorization: `Bearer ${'0'.repeat(64)}` }),
    status: 401,
    code: 'unauthorized',
  },
];

test('refuses thousands of strangers, each with its code', async () => {
  for (let round = 0; round < 100; round += 1) {
    const answers = await Promise.all(REFUSED.map((request) => sendRaw(port, request)));
    const told = answers.map(({ status, body }) => ({ status, code: body && JSON.parse(body).error.code }));
    expect(told).toEqual(REFUSED.map(({ status, code }) => ({ status, code })));
  }
  expect(execute).not.toHaveBeenCalled();
});

test.each([
  { body: 'x'.repeat(1_025), type: 'application/json', status: 413, code: 'body-too-large' },
  { body: '{}', type: 'text/plain', status: 415, code: 'invalid-content-type' },
  { body: '{', type: 'application/json', status: 400, code: 'malformed-json' },
])('refuses a body with $code', async ({ body, type, status, code }) => {
  const answer = await sendRaw(port, post(START, body, { 'Content-Type': type }));
  expect([answer.status, JSON.parse(answer.body).error.code]).toEqual([status, code]);
  expect(execute).not.toHaveBeenCalled();
});

test('takes no weak token', async () => {
  const weak = createLifecycleControlServer().startLifecycleControlServer({ token: 'secret', service: { execute } });
  await expect(weak).rejects.toThrow('requires a strong 64-character hex bearer token');
});
