import type { IncomingMessage } from 'node:http';
import { Refusal } from './refusal.ts';

/** Refuses what reaches the server through a foreign name, and what a foreign page sends. */
export function refuseStranger(request: IncomingMessage): void {
  if (!isAllowedLoopbackHost(request)) {
    throw new Refusal(421, 'misdirected-request', 'Misdirected request.', { Connection: 'close' });
  }
  const { host, origin } = request.headers;
  if (origin !== undefined && origin !== `http://${host?.toLowerCase()}`) {
    throw new Refusal(403, 'forbidden-origin', 'Other pages are not served.');
  }
}

/** A web page can give its own domain name the loopback address; the name then gives it away. */
export function isAllowedLoopbackHost({ headers, socket }: IncomingMessage): boolean {
  return [`127.0.0.1:${socket.localPort}`, `localhost:${socket.localPort}`].includes(headers.host?.toLowerCase() ?? '');
}

/** The decoded path, without the query; null when it can't be told. */
export function resolvePathname(url: string | undefined): string | null {
  try {
    return decodeURIComponent(new URL(url ?? '', 'http://localhost').pathname);
  } catch {
    return null;
  }
}
