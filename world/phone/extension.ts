/*
 * Copies the built extension, puts a WebSocket in place of its native port, installs it in Firefox
 * and returns the app's end of that socket.
 */
import { once } from 'node:events';
import { cpSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { WebSocket } from 'ws';
import type { Firefox } from './firefox.ts';
import type { Network } from './network.ts';

type Places = { built: string; folder: string };

/** Installs the bridge as it was built. Only its port to the app, which a desktop lacks, is put in here. */
export async function installBridge(firefox: Firefox, network: Network, { built, folder }: Places): Promise<WebSocket> {
  const path = join(folder, 'extension');
  cpSync(built, path, { recursive: true });
  const relay = join(path, 'relay.js');
  // The function travels as source text, so it may use only its arguments and globals of the
  // extension. It stands before the relay's own code, which then finds connectNative replaced.
  writeFileSync(relay, `(${offerNativePort})(browser, ${JSON.stringify(network.appUrl)});\n${readFileSync(relay)}`);
  // Listening starts before the install, so a connection made while that call still runs isn't
  // missed.
  const [[socket]] = await Promise.all([
    once(network.app, 'connection'),
    firefox.call('webExtension.install', { extensionData: { type: 'path', path } }),
  ]);
  return socket;
}

/** Runs in the extension. */
function offerNativePort({ runtime }: { runtime: object }, appUrl: string): void {
  const socket = new window.WebSocket(appUrl);
  const port = {
    postMessage: (message: unknown) => socket.send(JSON.stringify(message)),
    onMessage: {
      addListener: (hear: (message: unknown) => void) =>
        socket.addEventListener('message', ({ data }) => hear(JSON.parse(data))),
    },
  };
  Object.defineProperty(runtime, 'connectNative', { value: () => port });
}
