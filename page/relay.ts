/** The extension's background script: joins the native side to whichever document is shown. */
import type { BridgeFailure } from '../src/platform/android/page/bridgeProtocol.ts';
import type { Extension, PortToDocument } from './extension.ts';

declare const browser: Extension;

const native = browser.runtime.connectNative('taloven');
/**
 * Orders passed to the shown document and not answered yet; if it goes, each of them still has to
 * get an answer.
 */
const unanswered = new Set<number>();
let shown: PortToDocument | null = null;

native.onMessage.addListener(({ id, spec }) => {
  try {
    if (!shown) throw new Error('no document');
    shown.postMessage({ id, spec });
    // Noted only once the order has been posted. If posting throws, the catch refuses it at once,
    // and leave can't refuse it a second time.
    unanswered.add(id);
  } catch {
    refuse(id, 'bridge-unavailable', 'the page bridge is not connected');
  }
});

browser.runtime.onConnect.addListener((port) => {
  // The old document's port may disconnect only after the new one has come.
  if (shown) leave();
  shown = port;
  native.postMessage({ type: 'event', name: 'bridge', connected: true });
  port.onDisconnect.addListener(() => port === shown && leave());
  port.onMessage.addListener((message) => {
    // A replaced document may still answer, but its orders were refused when it was replaced;
    // passing this on would answer them twice.
    if (port !== shown) return;
    if (message.type === 'res') unanswered.delete(message.id);
    native.postMessage(message);
  });
});

function leave(): void {
  shown = null;
  native.postMessage({ type: 'event', name: 'bridge', connected: false });
  // The native side hears of the lost bridge first, then gets a refusal for each open order.
  for (const id of unanswered) refuse(id, 'bridge-gone', 'the document went away, most likely in a navigation');
  unanswered.clear();
}

function refuse(id: number, code: BridgeFailure, error: string): void {
  native.postMessage({ type: 'res', id, ok: false, code, error });
}
