/*
 * Tests the control server over real connections on the loopback interface, with mocks in place of
 * the bot. One server is started for the whole file and its port shared by the tests; those that
 * need other limits or a second server create their own. The cases cover pages, status, commands
 * and village settings, then refusals, inner failures, slow senders and the rules for starting.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { createControlServer } from './controlServer.ts';
import { type RawRequest, sendRaw, sendText } from './rawRequest.fixture.ts';

const STATUS = { generatedAt: 1, bot: { state: 'running' } };
const TOGGLE = '/api/commands/farm/toggle';
const VILLAGE = '/api/villages/12/settings';
const COMMAND = { 'X-Korvel-Control': '1', 'Content-Type': 'application/json; charset=utf-8' };

const server = createControlServer();
const getStatusSnapshot = vi.fn(() => STATUS);
const executeCommand = vi.fn();
const updateVillageSettingsCommand = vi.fn();
/**
 * The three things the server needs from the bot, spread into each start so that all servers here
 * talk to the same mocks.
 */
const served = { getStatusSnapshot, executeCommand, updateVillageSettingsCommand };
let port = 0;

beforeAll(async () => {
  // Port 0 lets the system choose a free port, so the tests do not collide with a server already
  // running.
  port = (await server.startControlServer({ ...served, port: 0 })).port ?? 0;
});

afterEach(() => {
  // Forgets the recorded calls, which the later checks that nothing was called depend on.
  vi.clearAllMocks();
});

afterAll(server.stopControlServer);

/**
 * The headers of a case are laid over the usual ones, so a case can spoil a single header and keep
 * the others valid.
 */
const post = (path: string, body = '', headers: RawRequest['headers'] = {}): RawRequest => ({
  method: 'POST',
  path,
  body,
  headers: { ...COMMAND, ...headers },
});

test('serves the status, and no body to HEAD', async () => {
  // "%73" is an encoded "s": the path is decoded before it is matched, and the query plays no
  // part.
  const got = await sendRaw(port, { path: '/api/%73tatus?now' });
  expect([got.status, JSON.parse(got.body)]).toEqual([200, STATUS]);
  expect(got.headers.get('content-security-policy')).toContain("default-src 'none'; script-src 'self'");
  expect(got.headers.get('cache-control')).toBe('no-store');
  // The host name is accepted in any case as long as the port is right. HEAD has to announce the
  // length that GET would send; the status is plain ASCII, so characters and bytes are equal in
  // number.
  const head = await sendRaw(port, { method: 'HEAD', path: '/api/status', headers: { Host: `LOCALHOST:${port}` } });
  expect([head.status, head.headers.get('content-length'), head.body]).toEqual([200, `${got.body.length}`, '']);
});

test('serves the control page', async () => {
  const { status, headers, body } = await sendRaw(port, {});
  expect([status, headers.get('content-type')]).toEqual([200, 'text/html; charset=utf-8']);
  expect(body).toContain('src="page.js"');
});

test('runs a command by its name alone and answers all it says', async () => {
  // The result of false means only that the toggle ended switched off; success decides the status,
  // so the answer is still 200.
  const result = { success: true, command: 'farm.toggle', result: false, snapshot: STATUS };
  executeCommand.mockResolvedValue(result);
  // No body, a blank one and an empty object all count as a command without arguments.
  for (const body of ['', ' ', '{}']) {
    const answer = await sendRaw(port, post(TOGGLE, body, { Origin: `http://127.0.0.1:${port}` }));
    expect([answer.status, JSON.parse(answer.body)]).toEqual([200, result]);
  }
  // Compares the full argument lists, so anything passed along besides the name would fail here.
  expect(executeCommand.mock.calls).toEqual([['farm.toggle'], ['farm.toggle'], ['farm.toggle']]);
});

test('changes the settings of a village', async () => {
  updateVillageSettingsCommand.mockResolvedValue({ success: true, village: { id: '12' } });
  const answer = await sendRaw(port, post(VILLAGE, '{"enabled":false}'));
  expect([answer.status, JSON.parse(answer.body)]).toEqual([200, { success: true, village: { id: '12' } }]);
  expect(updateVillageSettingsCommand).toHaveBeenCalledWith('12', { enabled: false });
});

// Reasons listed in CONFLICT_REASONS give 409, an unknown village gives 404, and any other reason
// falls to 400.
test.each([
  { path: TOGGLE, reason: 'farm-sent-recently', status: 409 },
  { path: TOGGLE, reason: 'inspection-mode-active', status: 400 },
  { path: VILLAGE, reason: 'bot-not-ready', status: 409 },
  { path: VILLAGE, reason: 'unknown-village', status: 404 },
  { path: VILLAGE, reason: 'invalid-enabled', status: 400 },
])('answers $status when $path is refused for $reason', async ({ path, reason, status }) => {
  // Both mocks refuse alike, because the path of the row decides which of them is called.
  for (const command of [executeCommand, updateVillageSettingsCommand]) {
    command.mockResolvedValue({ success: false, reason, message: 'Because.' });
  }
  const answer = await sendRaw(port, post(path));
  // Only a refused village update passes the message on; a refused command tells its reason alone.
  const told = path === TOGGLE ? { error: 'command-rejected' } : { error: 'update-rejected', message: 'Because.' };
  expect([answer.status, JSON.parse(answer.body)]).toEqual([status, { ...told, reason }]);
});

test('a failure inside is logged and told by its code alone', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Both failures are set for one call only, so the following tests get the usual behaviour back.
  // One throws at once and the other rejects, so both ways of failing are covered.
  getStatusSnapshot.mockImplementationOnce(() => {
    throw new Error('inner matter');
  });
  executeCommand.mockRejectedValueOnce(new Error('inner matter'));
  const answers = [await sendRaw(port, { path: '/api/status' }), await sendRaw(port, post(TOGGLE))];
  expect(answers.map(({ status, body }) => [status, body])).toEqual([
    [500, '{"error":"status-unavailable"}'],
    [500, '{"error":"command-failed"}'],
  ]);
  // The message of the error belongs in the log alone; the answers above carry nothing but a code.
  expect(logged.mock.calls).toEqual([
    ['❌ CONTROL UI | status snapshot failed: inner matter'],
    ['❌ CONTROL UI | command "farm.toggle" threw: inner matter'],
  ]);
  logged.mockRestore();
});

/**
 * Rows with several faults fix the order of the checks. A wrong host wins over an oversized body,
 * an unknown path does too, a bad village id comes before the missing control header, and that
 * header comes before the content type. The host needs its port, and the origin must match the
 * server's own. An encoded slash in a village id makes the path unknown. Size is judged before
 * content: 1,025 blanks are too many, though a single blank is accepted as an empty body.
 */
const REFUSED: (RawRequest & { status: number; error: string })[] = [
  { headers: { Host: 'evil.example' }, status: 421, error: 'misdirected-request' },
  { headers: { Host: 'localhost' }, status: 421, error: 'misdirected-request' },
  { headers: { Host: null }, status: 421, error: 'misdirected-request' },
  { ...post(TOGGLE, 'x'.repeat(200_000), { Host: 'evil.example' }), status: 421, error: 'misdirected-request' },
  { headers: { Origin: 'null' }, path: '/api/status', status: 403, error: 'forbidden-origin' },
  { ...post(TOGGLE, '', { Origin: 'http://localhost:1' }), status: 403, error: 'forbidden-origin' },
  { path: '/api/%zz', status: 404, error: 'not-found' },
  { path: '/../../etc/passwd', status: 404, error: 'not-found' },
  { path: '/%2e%2e%2fcontrol-server%2fcontrolServer.js', status: 404, error: 'not-found' },
  { path: '/api/villages/1/2/settings', status: 404, error: 'not-found' },
  { path: '/api/villages/1%2F2/settings', status: 404, error: 'not-found' },
  { ...post('/api/commands/automation/stop-all', 'x'.repeat(200_000)), status: 404, error: 'not-found' },
  { path: TOGGLE, status: 405, error: 'method-not-allowed' },
  { path: VILLAGE, status: 405, error: 'method-not-allowed' },
  { method: 'OPTIONS', path: TOGGLE, status: 405, error: 'method-not-allowed' },
  { method: 'PUT', path: '/api/status', status: 405, error: 'method-not-allowed' },
  { ...post('/api/status'), status: 405, error: 'method-not-allowed' },
  { ...post('/api/villages/abc/settings', '', { 'X-Korvel-Control': null }), status: 400, error: 'invalid-village-id' },
  {
    ...post(TOGGLE, '', { 'X-Korvel-Control': null, 'Content-Type': 'text/plain' }),
    status: 403,
    error: 'missing-control-header',
  },
  { ...post(TOGGLE, '', { 'X-Korvel-Control': 'true' }), status: 403, error: 'missing-control-header' },
  { ...post(TOGGLE, '{}', { 'Content-Type': 'text/plain' }), status: 400, error: 'invalid-content-type' },
  { ...post(TOGGLE, ' '.repeat(1_025)), status: 413, error: 'body-too-large' },
  { ...post(VILLAGE, 'x'.repeat(200_000)), status: 413, error: 'body-too-large' },
  { ...post(TOGGLE, '{'), status: 400, error: 'malformed-json' },
  { ...post(TOGGLE, '\u0000\ufeff{}'), status: 400, error: 'malformed-json' },
  { ...post(TOGGLE, '[]'), status: 400, error: 'unexpected-body' },
  { ...post(TOGGLE, '{"confirmed":true}'), status: 400, error: 'unexpected-body' },
  { ...post(VILLAGE, 'null'), status: 400, error: 'unexpected-body' },
];

test('refuses thousands of wrong requests, each with its code', async () => {
  for (let round = 0; round < 50; round += 1) {
    // The 28 requests of a round go out together, 1,400 over all rounds. Promise.all keeps their
    // order, so each answer is compared with its own row.
    const answers = await Promise.all(REFUSED.map((request) => sendRaw(port, request)));
    const told = answers.map(({ status, body }) => ({ status, error: JSON.parse(body).error }));
    expect(told).toEqual(REFUSED.map(({ status, error }) => ({ status, error })));
  }
  // No refused request may reach a command, whatever code it was answered with.
  expect(executeCommand).not.toHaveBeenCalled();
  expect(updateVillageSettingsCommand).not.toHaveBeenCalled();
});

test('lets nobody keep a connection by sending slowly, or by sending nonsense', async () => {
  const strict = createControlServer();
  // Short limits keep the test quick. Node looks for expired connections only once per checking
  // interval, so that has to be short as well for the other two to take effect in time.
  const limits = { headersTimeout: 100, requestTimeout: 200, connectionsCheckingInterval: 50 };
  const started = await strict.startControlServer({ ...served, ...limits, port: 0 });
  // Ends without the blank line that closes the headers, so sent alone it runs into the time limit
  // for headers.
  const head = `POST ${TOGGLE} HTTP/1.1\r\nHost: 127.0.0.1:${started.port}\r\nX-Korvel-Control: 1\r\n`;
  // Announces two bytes and sends one, so the server waits for the rest until the limit for the
  // whole request.
  const slowBody = `${head}Content-Type: application/json\r\nContent-Length: 2\r\n\r\n{`;
  const texts = [head, slowBody, 'nonsense\r\n\r\n'];
  const answers = await Promise.all(texts.map((text) => sendText(started.port ?? 0, text)));
  expect(answers.map(({ status }) => status)).toEqual([408, 408, 400]);
  expect(executeCommand).not.toHaveBeenCalled();
  await strict.stopControlServer();
  // After a stop the state holds no host or port, so nothing can take the old address for a live
  // one.
  expect(strict.getControlServerState()).toEqual({ running: false, host: null, port: null });
});

test('one server runs, and only on the loopback interface', async () => {
  const muted = [vi.spyOn(console, 'log'), vi.spyOn(console, 'error')].map((spy) => spy.mockImplementation(() => {}));
  // Starting a server that already runs opens no second one; it answers with the address in use.
  expect(await server.startControlServer(served)).toEqual({ running: true, host: '127.0.0.1', port });
  const another = createControlServer();
  // A separate server on the same port has to reject with the address and the system's code in its
  // message, not hang or pick another port.
  await expect(another.startControlServer({ ...served, port })).rejects.toThrow(
    `Control server failed to start on http://127.0.0.1:${port} (EADDRINUSE).`,
  );
  await expect(another.startControlServer({ ...served, host: '0.0.0.0' })).rejects.toThrow('127.0.0.1 only');
  for (const spy of muted) spy.mockRestore();
});
