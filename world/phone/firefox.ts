/*
 * Starts a headless Firefox with a fresh profile and speaks WebDriver BiDi with it over a
 * WebSocket. The address of that socket is read from what the browser prints, then a session is
 * opened, and only then does the caller get the object. Calls are matched to their answers by id,
 * events to their listener by name. When the socket closes, the calls still waiting are rejected.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { WebSocket } from 'ws';
import { eachLine, type Message } from './messages.ts';

/** A Firefox without a window, steered over WebDriver BiDi. */
export type Firefox = {
  call<Result = Message>(method: string, params: Message): Promise<Result>;
  /** Subscribes to an event, for one listener. */
  on<Params>(event: string, listener: (params: Params) => void): Promise<unknown>;
  quit(): Promise<void>;
};

export type Tab = { firefox: Firefox; context: string };
export type FirefoxOptions = { executable: string; folder: string; proxyPort: number };

const LISTENING = /WebDriver BiDi listening on (ws:\S+)/;

export async function launchFirefox({ executable, folder, proxyPort }: FirefoxOptions): Promise<Firefox> {
  const profile = join(folder, 'profile');
  // Throws when the profile already exists, so each launch needs a folder without one.
  mkdirSync(profile);
  writeFileSync(join(profile, 'user.js'), preferences(proxyPort));
  // Port 0 lets the browser choose a free port, which is why its address must be read from its
  // output.
  const args = ['--headless', '--no-remote', '--profile', profile, '--remote-debugging-port', '0'];
  const env = { ...process.env, HOME: folder, MOZ_CRASHREPORTER_DISABLE: '1' };
  const child = spawn(executable, args, { env, stdio: ['ignore', 'ignore', 'pipe'] });
  const kill = () => child.kill('SIGKILL');
  // Without this the browser could outlive a Node process that ends before quit is called.
  process.once('exit', kill);
  // Also settles on error, because a program that can't be started may give no exit event, and
  // quit would wait forever.
  const ended = new Promise((resolve) => child.on('exit', resolve).on('error', resolve));
  const quit = async () => {
    process.off('exit', kill);
    kill();
    await ended;
  };

  try {
    const address = await new Promise<string>((resolve, reject) => {
      const said: string[] = [];
      eachLine(child.stderr, (line) => {
        const [, found] = LISTENING.exec(line) ?? [];
        if (found) resolve(found);
        else said.push(line);
      });
      // Once the address is found this rejection has no effect; before that, it reports the lines
      // printed so far.
      void ended.then(() => reject(new Error(`Firefox did not start: ${said.join('\n')}`)));
    });
    const session = await connect(`${address}/session`);
    await session.call('session.new', { capabilities: { alwaysMatch: { acceptInsecureCerts: true } } });
    return { ...session, quit };
  } catch (error) {
    // The caller gets no object to quit when the launch fails, so the process is ended here first.
    await quit();
    throw error;
  }
}

async function connect(address: string): Promise<Omit<Firefox, 'quit'>> {
  const socket = new WebSocket(address);
  const calls = new Map<number, { resolve(result: unknown): void; reject(error: Error): void }>();
  // Holds one listener per event name; a second one for the same event replaces the first.
  const listeners = new Map<string, { hear(params: unknown): void }>();
  let lastId = 0;

  socket.on('message', (data) => {
    const { type, id, method, params, result, error, message } = JSON.parse(String(data));
    if (type === 'event') listeners.get(method)?.hear(params);
    else if (type === 'success') calls.get(id)?.resolve(result);
    else calls.get(id)?.reject(new Error(`${error}: ${message}`));
    calls.delete(id);
  });
  const failAll = () => {
    for (const { reject } of calls.values()) reject(new Error('Firefox is gone'));
  };
  // The handlers for close and error are attached before the wait, and once itself rejects when an
  // error comes before open.
  await once(socket.on('close', failAll).on('error', failAll), 'open');

  const call: Firefox['call'] = (method, params) =>
    new Promise((resolve, reject) => {
      // The entry is stored before sending so that the answer finds it. A failed send rejects the
      // call through its callback.
      calls.set(++lastId, { resolve, reject });
      socket.send(JSON.stringify({ id: lastId, method, params }), (error) => error && reject(error));
    });
  return {
    call,
    on(event, hear) {
      // Set before subscribing, so that an event arriving right after the subscription has its
      // listener.
      listeners.set(event, { hear });
      return call('session.subscribe', { events: [event] });
    },
  };
}

function preferences(proxyPort: number): string {
  const values = {
    // Nothing leaves the machine: all goes to the proxy, also when that refuses.
    'network.proxy.type': 1,
    'network.proxy.http': '127.0.0.1',
    'network.proxy.http_port': proxyPort,
    'network.proxy.ssl': '127.0.0.1',
    'network.proxy.ssl_port': proxyPort,
    'network.proxy.failover_direct': false,
    'network.proxy.allow_bypass': false,
    'network.trr.mode': 5,
    'network.dns.disablePrefetch': true,
    'dom.w3c_touch_events.enabled': 1,
    'general.smoothScroll': false,
    // A password that was typed must be in no file of the profile.
    'signon.rememberSignons': false,
    'browser.formfill.enable': false,
    'browser.sessionstore.privacy_level': 2,
    'browser.cache.disk.enable': false,
    // One process for the pages, as on a phone.
    'fission.autostart': false,
    'dom.ipc.processCount': 1,
    'dom.ipc.processPrelaunch.enabled': false,
  };
  // JSON.stringify puts quotes around strings and leaves numbers and booleans bare, as user.js
  // expects.
  return Object.entries(values)
    .map(([name, value]) => `user_pref("${name}", ${JSON.stringify(value)});\n`)
    .join('');
}
