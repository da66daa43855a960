import { type IncomingMessage, request } from 'node:http';
import type { Socket } from 'node:net';
import { CodedError } from '../../utils/errors.ts';
import type { ProxyAccess, ProxyType } from './proxySettings.ts';

type Target = { host: string; port: number };

/** Makes a connection to a proxy into one to the target; fails with "proxy-auth-failed" when the login is at fault. */
export type OpenTunnel = (proxy: Socket, target: Target, access: ProxyAccess) => Promise<void>;

const SOCKS = { version: 5, connect: 1, noLogin: 0, hostName: 3, succeeded: 0 } as const;
/** The length of the address in a SOCKS answer, by its type; a host name says its own. */
const SOCKS_ADDRESS_LENGTHS: Readonly<Record<number, number>> = { 1: 4, 4: 16 };

export const openTunnel: Readonly<Record<ProxyType, OpenTunnel>> = { http: throughHttp, socks5: throughSocks5 };

async function throughHttp(proxy: Socket, { host, port }: Target, { username, password }: ProxyAccess): Promise<void> {
  const path = `${host}:${port}`;
  const login = Buffer.from(`${username}:${password}`).toString('base64');
  const headers = { Host: path, ...(username && { 'Proxy-Authorization': `Basic ${login}` }) };
  const { statusCode = 0 } = await new Promise<IncomingMessage>((resolve, reject) => {
    request({ method: 'CONNECT', path, headers, createConnection: () => proxy })
      .once('connect', resolve)
      .once('error', reject)
      .end();
  });
  // Some proxies answer a wrong password as a web server would.
  if (statusCode === 407 || statusCode === 401) throw loginRefused();
  if (statusCode < 200 || statusCode > 299) throw new Error(`The proxy answered ${statusCode}`);
}

async function throughSocks5(proxy: Socket, { host, port }: Target): Promise<void> {
  proxy.write(Buffer.from([SOCKS.version, 1, SOCKS.noLogin]));
  const [greeting, method] = await read(proxy, 2);
  if (greeting !== SOCKS.version) throw new Error('No SOCKS5 proxy');
  if (method !== SOCKS.noLogin) throw loginRefused();

  const name = Buffer.from(host);
  const wanted = [SOCKS.version, SOCKS.connect, 0, SOCKS.hostName, name.length, ...name, port >> 8, port & 0xff];
  proxy.write(Buffer.from(wanted));
  const [version, reply, , addressType = 0] = await read(proxy, 4);
  if (version !== SOCKS.version || reply !== SOCKS.succeeded) throw new Error(`The proxy answered ${reply}`);
  const addressLength = SOCKS_ADDRESS_LENGTHS[addressType] ?? (await read(proxy, 1))[0] ?? 0;
  await read(proxy, addressLength + 2);
}

/** The next so many bytes; fails when the connection ends before them. */
function read(socket: Socket, length: number): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    const look = () => {
      const bytes: Buffer | null = socket.read(length);
      if (bytes?.length !== length) return;
      socket.off('readable', look).off('close', fail);
      resolve(bytes);
    };
    const fail = () => reject(new Error('The proxy hung up'));
    socket.on('readable', look).once('close', fail);
    look();
  });
}

function loginRefused(): CodedError {
  return new CodedError('proxy-auth-failed', 'The proxy refused the login');
}
