import { tmpdir } from 'node:os';
import { browserEnvironment } from '../src/application/browser/openBrowser.ts';
import { spawnDetached } from '../src/modules/updater/engines/spawnDetached.ts';

/** Programs that take the address as one argument: no shell reads it, to which its "&" would mean something. */
const OPENERS: Partial<Record<NodeJS.Platform, readonly string[]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};

export function openInSystemBrowser(url: string): Promise<boolean> {
  const [command = 'xdg-open', ...args] = OPENERS[process.platform] ?? [];
  return spawnDetached({ command, args: [...args, url], cwd: tmpdir(), env: browserEnvironment() });
}
