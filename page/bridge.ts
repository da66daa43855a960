/** The extension's content script. It takes orders only over the extension's port: the page has no way to it. */
import type { Answer, Extension, Notice, PortToRelay } from './extension.ts';
import { createOperations } from './operations.ts';

declare const browser: Extension;

const perform = createOperations();
let port: PortToRelay | null = null;
let toldUrl = '';

connect();
listen('DOMContentLoaded', () => send({ type: 'event', name: 'domcontentloaded' }));
listen('load', () => send({ type: 'event', name: 'load', success: true }));
listen('hashchange', tellLocation);
listen('popstate', tellLocation);
// A document that is put by for the way back would keep its port, and answer nothing.
listen('pagehide', () => {
  port?.disconnect();
  port = null;
});
listen('pageshow', () => {
  if (port) return;
  connect();
  send({ type: 'event', name: 'load', success: true });
});

function connect(): void {
  port = browser.runtime.connect();
  toldUrl = '';
  tellLocation();
  port.onMessage.addListener(async ({ id, spec }) => {
    const answer = await perform(spec);
    tellLocation();
    send({ type: 'res', id, ...answer });
  });
}

function tellLocation(): void {
  if (toldUrl === location.href) return;
  toldUrl = location.href;
  send({ type: 'event', name: 'location', url: toldUrl });
}

function send(message: Answer | Notice): void {
  port?.postMessage(message);
}

function listen(type: string, listener: () => void): void {
  window.addEventListener(type, (event) => event.isTrusted && listener());
}
