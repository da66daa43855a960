/*
 * Runs a local HTTP server that answers from a folder and can spoil its answers on demand. The
 * caller may change the returned faults between requests, as each request reads them anew: the
 * manifest fault for paths ending in .json, the artifact fault for other files.
 */
import { once } from 'node:events';
import { existsSync, readFileSync } from 'node:fs';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';

export type FeedFault = keyof typeof FAULTS;

export type UpdateFeed = Awaited<ReturnType<typeof startUpdateFeed>>;

const refuse = (status: number) => (response: ServerResponse) => response.writeHead(status).end();

const FAULTS = {
  none: (response, bytes) => response.end(bytes),
  missing: refuse(404),
  broken: refuse(500),
  redirect: (response) => response.writeHead(302, { location: '/elsewhere' }).end(),
  // Sends at most one byte and never ends the answer, so the client is left waiting.
  stall: (response, bytes) => response.write(bytes.subarray(0, 1)),
  oversize: (response, bytes) => response.write(bytes, () => response.end(Buffer.alloc(70_000, ' '))),
  short: (response, bytes) => response.end(bytes.subarray(1)),
  long: (response, bytes) => response.end(Buffer.concat([bytes, Buffer.from('!')])),
  // Flips the lowest bit of the last byte and keeps the length: 0x41 becomes 0x40.
  altered: (response, bytes) =>
    response.end(bytes.map((byte, index) => (index === bytes.length - 1 ? byte ^ 1 : byte))),
} satisfies Record<string, (response: ServerResponse, bytes: Buffer) => unknown>;

/** Serves a folder as an update feed on this machine; manifests and artifacts can each go wrong in their own way. */
export async function startUpdateFeed(folder: string) {
  const faults: { manifest: FeedFault; artifact: FeedFault } = { manifest: 'none', artifact: 'none' };
  const asked: string[] = [];
  const server = createServer(({ url = '' }, response) => {
    const { pathname } = new URL(url, 'http://feed');
    const path = join(folder, pathname);
    asked.push(pathname);
    // A file that isn't there gives 404, whatever fault is set.
    if (!existsSync(path)) FAULTS.missing(response);
    else FAULTS[path.endsWith('.json') ? faults.manifest : faults.artifact](response, readFileSync(path));
  });
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await once(server.listen(0, '127.0.0.1'), 'listening');

  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    faults,
    /** Every path that was asked for. */
    asked,
    // A stalled answer never ends by itself, so its connection has to be cut for the server to
    // finish closing.
    close() {
      server.close().closeAllConnections();
    },
  };
}
