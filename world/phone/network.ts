/*
 * Gives the phone's browser one local port that stands for all it may reach. Plain requests get
 * the probe page's files, CONNECT requests for the game's hosts become tunnels, and web sockets on
 * a random path reach the app. Tunnels end in an HTTPS server that never listens itself: it works
 * on the sockets the proxy hands over, and answers from the practice world. The online flag is
 * read anew at each game request, so tunnels that are already open obey it too.
 */
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, readFileSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import type { Socket } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { setTimeout as pause } from 'node:timers/promises';
import { WebSocketServer } from 'ws';
import type { BrowserSide } from '../browser.ts';
import { SESSION_COOKIE } from '../pages/gate/gate.ts';
import { createCertificate } from './certificate.ts';
import { isGone } from './messages.ts';

/** All that the phone's browser can reach: the practice world through a proxy, the probe page, and the app. */
export type Network = {
  port: number;
  probeUrl: string;
  /** Where the extension finds the app, and the app's end of that. */
  appUrl: string;
  app: WebSocketServer;
  /** While it is off, every request to the game breaks. */
  setOnline(isOnline: boolean): void;
  close(): void;
};

/**
 * Takes the bare name and its ending, as `probe.css` and `css`. The anchors refuse any other path,
 * and a query string as well.
 */
const PROBE_FILE = /^\/taloven-probe\/(probe\.(html|css|js))$/;
const TYPES: Readonly<Record<string, string>> = { html: 'text/html', css: 'text/css', js: 'text/javascript' };
/**
 * The start or `; ` before the name keeps a cookie whose longer name ends alike from matching.
 */
const SESSION = new RegExp(`(?:^|; )${SESSION_COOKIE}=([^;]*)`);

export async function openNetwork(world: BrowserSide, probeFolder: string): Promise<Network> {
  const sockets = new Set<Socket>();
  const appPath = `/${randomUUID()}`;
  let isOnline = true;

  const game = createSecureServer(createCertificate(world.domain), (request, response) => {
    // A destroyed response breaks the connection, so the browser sees a network failure and no
    // HTTP status. A failing answer ends the same way.
    if (isOnline) answer(world, request, response).catch(() => response.destroy());
    else response.destroy();
  });
  const proxy = createServer((request, response) => serveProbe(probeFolder, request, response));
  // Sockets are kept from their first moment because tunnels and web sockets outlive their
  // request. Without an error listener, a connection reset by the browser would throw.
  proxy.on('connection', (socket) => sockets.add(socket.on('error', isGone).on('close', () => sockets.delete(socket))));
  proxy.on('connect', ({ url }, socket) => {
    if (!url?.endsWith(`.${world.domain}:443`)) return void socket.end('HTTP/1.1 403 Forbidden\r\n\r\n');
    socket.write('HTTP/1.1 200 Connection established\r\n\r\n');
    // The browser starts TLS on this socket once it has read the 200, so that line must go out
    // first and unencrypted.
    game.emit('connection', socket);
  });
  // Port 0 lets the system choose a free one, which is known only after listening has begun.
  await once(proxy.listen(0, '127.0.0.1'), 'listening');
  const address = proxy.address();
  const port = typeof address === 'object' && address ? address.port : 0;

  return {
    port,
    probeUrl: `http://127.0.0.1:${port}/taloven-probe/probe.html`,
    appUrl: `ws://127.0.0.1:${port}${appPath}`,
    app: new WebSocketServer({ server: proxy, path: appPath }),
    setOnline(is) {
      isOnline = is;
    },
    close() {
      proxy.close();
      // Closing the server only stops new connections; the open ones have to be ended by hand.
      for (const socket of sockets) socket.destroy();
    },
  };
}

async function answer(world: BrowserSide, request: IncomingMessage, response: ServerResponse): Promise<void> {
  const { method = 'GET', url, headers } = request;
  // The body is read to its end before the world is asked, so the world answers at the moment the
  // request is complete.
  const answer = world.answer({
    method,
    url: `https://${headers.host}${url}`,
    session: SESSION.exec(headers.cookie ?? '')?.[1],
    body: await text(request),
    isDocument: headers['sec-fetch-dest'] === 'document',
  });
  const skipped = { 'server-timing': `skipped;dur=${world.skippedMs()}` };
  // A delay of 600 ms at a pace of 3 waits 200 ms. The world has already answered by then; only
  // the sending is held back.
  if (answer.delayMs) await pause(answer.delayMs / world.pagePace);
  response.writeHead(answer.status, { ...answer.headers, ...skipped }).end(answer.body);
}

function serveProbe(folder: string, { url = '' }: IncomingMessage, response: ServerResponse): void {
  // No match leaves the name undefined, which leads to the 403 before any file is looked for.
  const [, name, ending = ''] = PROBE_FILE.exec(url) ?? [];
  if (!name || !existsSync(join(folder, name))) response.writeHead(403).end('Nothing of the game');
  else response.writeHead(200, { 'content-type': TYPES[ending] }).end(readFileSync(join(folder, name)));
}
