import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { isGone, type Message } from './messages.ts';

/** Built folders: the control page, and `shim.js` with the stylesheets that it names. */
export type WebViewFiles = { uiFolder: string; shimFolder: string };

/** The app's side of the web view's message port. */
export type WebViewRelay = {
  send(command: Message): void;
  onMessage(listener: (message: Message) => void): () => void;
};

const ORIGIN = 'https://app.taloven.invalid';
const BINDING = 'postToApp';
const FILE = /^\/(ui_android\/)?([\w-]+\.\w+)$/;

let views = 0;

/** Shows the control page in a Chromium page, which is what a phone's web view is. */
export async function showInWebView(page: Page, files: WebViewFiles, relay: WebViewRelay): Promise<void> {
  const view = ++views;
  const calls = new Map<unknown, number>();
  let requests = 0;

  const post = (message: Message) => page.evaluate(deliver, JSON.stringify(message)).catch(isGone);
  const stopRelaying = relay.onMessage(({ type, kind, requestId, ok, value, code, channel, payload }) => {
    if (type !== 'ui') return;
    if (kind === 'event') post({ kind, channel, payload });
    if (calls.has(requestId)) post({ kind, id: calls.get(requestId), ok, value, code });
    calls.delete(requestId);
  });
  page.on('close', stopRelaying);

  await page.exposeBinding(BINDING, (_source, text: string) => {
    const { kind, id, method, args } = JSON.parse(text);
    // A page that was loaded anew counts its calls from one again.
    if (kind === 'hello') calls.clear();
    if (kind !== 'call') return;
    const requestId = `view${view}-${++requests}`;
    calls.set(requestId, id);
    relay.send({ type: 'command', name: 'ui-call', requestId, method, args });
  });
  const shim = readFileSync(join(files.shimFolder, 'shim.js'), 'utf8');
  await page.addInitScript(`(${offerPort})('${BINDING}');\n${shim}`);
  await page.route('**/*', (route) => {
    const { origin, pathname } = new URL(route.request().url());
    const [, isShims, name] = FILE.exec(pathname) ?? [];
    const path = name && join(isShims ? files.shimFolder : files.uiFolder, name);
    return (origin === ORIGIN && path && existsSync(path) ? route.fulfill({ path }) : route.abort()).catch(isGone);
  });
  await page.goto(`${ORIGIN}/index.html`);
}

/** Runs in the page, before the shim. */
function offerPort(binding: string): void {
  const { port1, port2 } = new MessageChannel();
  port2.onmessage = ({ data }) => Reflect.get(window, binding)(data);
  Reflect.set(window, Symbol.for("the app's port"), port2);
  Reflect.set(window, 'talovenUiBridge', port1);
}

function deliver(text: string): void {
  Reflect.get(window, Symbol.for("the app's port")).postMessage(text);
}
