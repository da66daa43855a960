import type { IncomingMessage } from 'node:http';
import { readOr } from '../utils/readOr.ts';
import { Refusal } from './refusal.ts';

const LOOPBACK_PEERS: readonly (string | undefined)[] = ['127.0.0.1', '::1', '::ffff:127.0.0.1'];

/** Refuses another machine, what comes by a foreign name, and what a foreign page sends. */
export function refuseStranger(request: IncomingMessage): void {
  if (!LOOPBACK_PEERS.includes(request.socket.remoteAddress)) {
    throw new Refusal(403, 'forbidden-remote-address', 'Only loopback clients are accepted.');
  }
  if (!isAllowedLoopbackHost(request)) {
    throw new Refusal(421, 'misdirected-request', 'Misdirected request.', { Connection: 'close' });
  }
  const { host, origin } = request.headers;
  if (origin !== undefined && origin !== `http://${host?.toLowerCase()}`) {
    throw new Refusal(403, 'forbidden-origin', 'Other pages are not served.');
  }
}

/** A web page can give its own domain name the loopback address; the name then gives it away. */
function isAllowedLoopbackHost({ headers, socket }: IncomingMessage): boolean {
  return [`127.0.0.1:${socket.localPort}`, `localhost:${socket.localPort}`].includes(headers.host?.toLowerCase() ?? '');
}

/** The decoded path, without the query; null when it can't be told. */
export function resolvePathname(url: string | undefined): string | null {
  return readOr(() => decodeURIComponent(new URL(url ?? '', 'http://localhost').pathname), null);
}
