import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import type { Readable } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';

/** A screen that nobody sees, with a window manager, as the owner's desktop has one. */
export async function openRealScreen() {
  // Without -noreset it throws everybody out when its last client leaves: the window manager too, if it comes just then.
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1920x1080x24', '-nolisten', 'tcp', '-noreset'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const [number] = await once(server.stdio[3] as Readable, 'data');
  const display = `:${String(number).trim()}`;
  const env = { ...process.env, DISPLAY: display };
  const windowManager = spawn('openbox', [], { env, stdio: 'ignore' });
  const ask = (...args: string[]) =>
    execFileSync('xdotool', args, { env, encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] }).trim();
  // It names itself to the screen once it manages the windows.
  while (!isManaged()) await sleep(50);

  return {
    display,
    /** The title of the window that has the keyboard. */
    activeWindow: () => ask('getactivewindow', 'getwindowname'),
    press: (keys: string) => void ask('key', keys),
    /** Types into whatever has the keyboard, as a quick typist does. */
    async type(text: string): Promise<void> {
      await once(spawn('xdotool', ['type', '--delay', '60', text], { env, stdio: 'ignore' }), 'exit');
    },
    async [Symbol.asyncDispose]() {
      windowManager.kill();
      server.kill();
      await once(server, 'exit');
    },
  };

  function isManaged(): boolean {
    try {
      ask('get_desktop');
      return true;
    } catch {
      return false;
    }
  }
}
