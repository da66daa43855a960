import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Server, type Socket } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createExitCheck } from './exitCheck.ts';
import { CERTIFICATE, createLookupServer } from './lookupServer.fixture.ts';
import type { ProxyAccess } from './proxySettings.ts';

type Behaviour = (client: Socket) => Promise<void>;

const EXIT = { ip: '203.0.113.7', country: 'NL', city: null, org: 'AS1 Example' };
const servers: Server[] = [];
const json = (content: object) => {
  const body = JSON.stringify(content);
  return `HTTP/1.1 200 OK\r\nContent-Length: ${body.length}\r\n\r\n${body}`;
};

async function listen(server: Server): Promise<number> {
  servers.push(server);
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return (server.address() as AddressInfo).port;
}

const proxy = (behaviour: Behaviour) =>
  listen(
    createServer((client) => {
      client.on('error', () => {});
      behaviour(client).catch(() => client.destroy());
    }),
  );

const lookups = { good: 0, odd: 0, halting: 0 };
let closedPort = 0;

beforeAll(async () => {
  lookups.good = await listen(createLookupServer(json({ ...EXIT, city: 7, more: true })));
  lookups.odd = await listen(createLookupServer(json({ ip: 'somewhere' })));
  lookups.halting = await listen(createLookupServer(json(EXIT).slice(0, -5)));
  closedPort = await listen(createServer());
  servers.pop()?.close();
});
afterAll(() => {
  for (const server of servers) server.close();
});

const hears = async (client: Socket): Promise<Buffer> => (await once(client, 'data'))[0];
const leadTo = (client: Socket, port: number) =>
  client.pipe(connect(port, '127.0.0.1').on('error', () => {})).pipe(client);

/** An HTTP proxy with a login of its own, whatever address it is asked for. */
const http =
  (lookup: keyof typeof lookups): Behaviour =>
  async (client) => {
    const asked = String(await hears(client));
    const login = Buffer.from('ann:s3cret:ü').toString('base64');
    const isKnown = asked.startsWith('CONNECT lookup.example:443 ') && asked.includes(`Basic ${login}\r\n`);
    client.write(isKnown ? 'HTTP/1.1 200 OK\r\n\r\n' : 'HTTP/1.1 407 Login\r\nContent-Length: 0\r\n\r\n');
    if (isKnown) leadTo(client, lookups[lookup]);
  };

const socks5: Behaviour = async (client) => {
  expect(await hears(client)).toEqual(Buffer.from([5, 1, 0]));
  client.write(Buffer.from([5, 0]));
  expect(await hears(client)).toEqual(Buffer.from('\x05\x01\x00\x03\x0elookup.example\x01\xbb', 'latin1'));
  client.write(Buffer.from([5, 0, 0]));
  setImmediate(() => {
    client.write(Buffer.from([1, 127, 0, 0, 1, 0, 80]));
    leadTo(client, lookups.good);
  });
};

/** Answers each thing it hears with the next of these; null hangs up. */
const says =
  (...answers: (string | number[] | null)[]): Behaviour =>
  async (client) => {
    for (const answer of answers) {
      await hears(client);
      if (answer === null) client.end();
      else client.write(typeof answer === 'string' ? answer : Buffer.from(answer));
    }
  };

const ACCESS = { type: 'http', host: '127.0.0.1', username: 'ann', password: 's3cret:ü' } as const;
const SOCKS = { ...ACCESS, type: 'socks5', username: '', password: '' } as const;
const TUNNEL = 'HTTP/1.1 200 OK\r\n\r\n';

async function check(behaviour: Behaviour | null, access: Omit<ProxyAccess, 'port'>, timeoutMs = 8_000) {
  const lookupUrl = () => 'https://lookup.example/json';
  const checkExit = createExitCheck({ lookupUrl, timeoutMs, trustedCertificate: CERTIFICATE });
  return checkExit({ ...access, port: behaviour ? await proxy(behaviour) : closedPort });
}

test.each([
  { behaviour: http('good'), access: ACCESS, why: 'HTTP with a login' },
  { behaviour: socks5, access: SOCKS, why: 'SOCKS5, answering in pieces' },
])('learns the exit address through $why', async ({ behaviour, access }) => {
  expect(await check(behaviour, access)).toEqual({ ok: true, exit: EXIT });
});

test.each([
  { why: 'nobody there', behaviour: null, code: 'proxy-unreachable' },
  { why: 'a wrong password', behaviour: http('good'), access: { ...ACCESS, password: 'x' }, code: 'proxy-auth-failed' },
  { why: 'a SOCKS login', behaviour: says([5, 255]), access: SOCKS, code: 'proxy-auth-failed' },
  { why: 'a refusal', behaviour: says('HTTP/1.1 403 No\r\n\r\n'), code: 'proxy-tunnel-refused' },
  { why: 'a SOCKS refusal', behaviour: says([5, 0], [5, 2, 0, 1]), access: SOCKS, code: 'proxy-tunnel-refused' },
  { why: 'garbage', behaviour: says('220 mail\r\n'), code: 'proxy-tunnel-refused' },
  { why: 'SOCKS garbage', behaviour: says('HTTP/1.1 400 Bad'), access: SOCKS, code: 'proxy-tunnel-refused' },
  { why: 'hanging up', behaviour: says(null), code: 'proxy-tunnel-refused' },
  { why: 'hanging up on SOCKS', behaviour: says([5, 0], null), access: SOCKS, code: 'proxy-tunnel-refused' },
  { why: 'silence', behaviour: says(), code: 'proxy-timeout', timeoutMs: 300 },
  { why: 'SOCKS silence', behaviour: says([5, 0]), access: SOCKS, code: 'proxy-timeout', timeoutMs: 300 },
])('finds a proxy unusable: $why', async ({ behaviour, access = ACCESS, code, timeoutMs }) => {
  expect(await check(behaviour, access, timeoutMs)).toEqual({ ok: false, code, tunnelEstablished: false });
});

test.each([
  { why: 'silence behind it', behaviour: says(TUNNEL), code: 'proxy-timeout', timeoutMs: 600 },
  { why: 'no TLS behind it', behaviour: says(TUNNEL, 'HTTP/1.1 400 Bad\r\n\r\n'), code: 'proxy-tls-failed' },
  { why: 'hanging up behind it', behaviour: says(TUNNEL, null), code: 'proxy-tls-failed' },
  { why: 'an odd answer', behaviour: http('odd'), code: 'proxy-bad-response' },
  { why: 'half an answer', behaviour: http('halting'), code: 'proxy-timeout', timeoutMs: 600 },
])('tells a working proxy from a failed look-up: $why', async ({ behaviour, code, timeoutMs }) => {
  expect(await check(behaviour, ACCESS, timeoutMs)).toEqual({ ok: false, code, tunnelEstablished: true });
});

test('trusts nobody who merely claims to be the look-up service', async () => {
  const publicOnly = createExitCheck({ lookupUrl: () => 'https://lookup.example/json' });
  const result = await publicOnly({ ...ACCESS, port: await proxy(http('good')) });
  expect(result).toEqual({ ok: false, code: 'proxy-tls-failed', tunnelEstablished: true });
});

test('ends at once when aborted', async () => {
  const abort = new AbortController();
  const checkExit = createExitCheck({ lookupUrl: () => 'https://lookup.example/json' });
  const result = checkExit({ ...ACCESS, port: await proxy(says()) }, abort.signal);
  abort.abort(new Error('not now'));
  await expect(result).rejects.toThrow('not now');
});
