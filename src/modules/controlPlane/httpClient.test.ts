/*
 * Drives the client through a fake fetch that records each request and answers as the test wishes,
 * so nothing goes over the network. The tables cover what is sent, what is refused before sending,
 * how answers are read, and how long a method waits.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  COLLABORATION_CLIENT_METHODS,
  type ControlPlaneHttpClient,
  createControlPlaneHttpClient,
} from './httpClient.ts';

type Ask = (client: ControlPlaneHttpClient) => ReturnType<ControlPlaneHttpClient['getController']>;

const auth = { deviceCredential: 'c'.repeat(16) };
const host = 'ts1.travian.com';

afterEach(() => vi.useRealTimers());

function connect(answer: (init: RequestInit) => Response | Promise<Response> = () => Response.json({})) {
  const sent: { line: string; init: RequestInit }[] = [];
  const fetchImpl: typeof fetch = async (url, init = {}) => {
    // Verb, path and body make one line to compare; a GET has no body, and trim removes the space
    // that is left behind.
    sent.push({
      line: [init.method, String(url).replace('https://a.test/api/v1', ''), init.body].join(' ').trim(),
      init,
    });
    return answer(init);
  };
  return { sent, client: createControlPlaneHttpClient({ baseUrl: 'https://a.test', fetchImpl }) };
}

test('every method has a route of its own, and takes only its own fields', async () => {
  const { client, sent } = connect();
  const ids = { memberId: 'm', sessionId: 's', leaseId: 'l', targetDeviceId: 'd', host, expectedRevision: 1 };
  const rights = { canBecomeExecutor: true, canEditSettings: true, allowAllDualsToEditSettings: true };
  const web = {
    username: 'u',
    password: 'p',
    viewEnabled: true,
    controlEnabled: true,
    enabled: true,
    grants: [],
    code: '1',
  };
  // Every method gets the same heap of fields, so one that doesn't belong to it would show in its
  // line. The false confirm is there to be ignored: force-transfer must send true on its own.
  const input = { ...auth, ...ids, ...rights, ...web, controlMode: 'SHARED', payload: {}, confirm: false } as const;
  for (const method of COLLABORATION_CLIENT_METHODS) await client[method](input);

  const lines = sent.map(({ line }) => line);
  // Verb and path alone must differ for all 43 methods; adding a method raises this number.
  expect(new Set(lines.map((line) => line.split(' ', 2).join())).size).toBe(43);
  expect(lines.join()).not.toMatch(/cccc|"confirm":false/);
  expect(lines).toEqual(
    expect.arrayContaining([
      'POST /workspace/controller/force-transfer {"expectedRevision":1,"confirm":true,"targetDeviceId":"d"}',
      'PATCH /workspace/control-mode {"controlMode":"SHARED","designatedControllerMemberId":null}',
      'POST /workspace/web-access/approvals/s/deny {}',
      'PUT /workspace/web-access/members/m {"enabled":true,"grants":[]}',
      'DELETE /workspace/web-access/totp {}',
      'POST /workspace/web-relay/poll {}',
      `GET /worlds/${host}/inactive`,
    ]),
  );
});

// A null line means that nothing may be sent. An audit limit of 201 or a cursor of -1 is merely
// left out, while a bad id, host or credential stops the request. In the last row 524,288 letters
// of two bytes each make 1,048,576 bytes, even before the JSON around them.
test.each<[string | null, Ask]>([
  ['GET /workspace/audit?limit=50&cursor=0', (client) => client.getAuditLog({ ...auth, limit: 50, cursor: 0 })],
  ['GET /workspace/audit', (client) => client.getAuditLog({ ...auth, limit: 201, cursor: -1 })],
  [
    'PATCH /workspace/operational-state {"expectedRevision":2,"action":"stop-all"}',
    (client) => client.updateOperationalState({ ...auth, expectedRevision: 2, changes: {}, action: 'stop-all' }),
  ],
  [null, (client) => client.getController({ deviceCredential: 'c'.repeat(15) })],
  [null, (client) => client.revokeMember({ ...auth, memberId: '../settings' })],
  [null, (client) => client.registerWorldInterest({ ...auth, host: 'lobby.travian.com' })],
  [null, (client) => client.deliverWebRelay({ ...auth, results: ['é'.repeat(524_288)] })],
])('sends %s (%#)', async (line, ask) => {
  const { client, sent } = connect();
  expect((await ask(client)).outcome).toBe(line ? 'response' : 'request-invalid');
  expect(sent.map((one) => one.line)).toEqual(line ? [line] : []);
});

// A 500 still counts as a response; an array doesn't. Spaces pad the JSON without changing its
// meaning, so the last two rows differ only in length: 262,144 passes and 262,145 is too long.
test.each([
  [500, '{"ok":false}', 'response'],
  [200, '[]', 'unreadable-response'],
  [200, '{}'.padEnd(262_144), 'response'],
  [200, '{}'.padEnd(262_145), 'unreadable-response'],
])('reads an answer with status %i (%#)', async (status, text, outcome) => {
  const { client } = connect(() => new Response(text, { status }));
  expect(await client.getController(auth)).toMatchObject({ outcome, httpStatus: status });
});

// A tag without quotes is left out of the result. The last two rows are refused for their
// content-length header, though the body has only two characters.
test.each<[ResponseInit, object]>([
  [{ status: 304 }, { outcome: 'not-modified', httpStatus: 304, body: null }],
  [{ headers: { etag: 'W/"2"' } }, { outcome: 'response', httpStatus: 200, body: {}, entityTag: 'W/"2"' }],
  [{ headers: { etag: '2' } }, { outcome: 'response', httpStatus: 200, body: {} }],
  [{ headers: { 'content-length': '3145728' } }, { outcome: 'unreadable-response', httpStatus: 200, body: null }],
  [{ headers: { 'content-length': '2x' } }, { outcome: 'unreadable-response', httpStatus: 200, body: null }],
])('asks for a world only if it has changed: %j', async (init, result) => {
  const { client, sent } = connect(() => new Response(init.status ? null : '{}', init));
  expect(await client.getWorldInactivePlayers({ ...auth, host, entityTag: '"1"' })).toEqual(result);
  expect(sent[0]?.init.headers).toMatchObject({ 'if-none-match': '"1"', 'accept-encoding': 'gzip' });
});

// A caller may shorten the client's 15,000 ms but not lengthen it; the relay poll keeps its own
// 28,000 whatever it is asked.
test.each([
  ['getController', 10_000, 10_000],
  ['getController', 20_000, 15_000],
  ['pollWebRelay', 10_000, 28_000],
] as const)('%s, asked to wait %i ms, waits %i', async (method, requestTimeoutMs, waitedMs) => {
  vi.useFakeTimers({ now: 0 });
  const { client } = connect(({ signal }) => new Promise((_, reject) => signal?.addEventListener('abort', reject)));
  // Not awaited yet, because the promise settles only once the timers have run. The clock starts
  // at 0, so Date.now() is then the time waited.
  const result = client[method]({ ...auth, requestTimeoutMs });
  await vi.runAllTimersAsync();
  expect([(await result).outcome, Date.now()]).toEqual(['timeout', waitedMs]);
});
