/*
 * Turns a one-way message port into calls with replies and subscriptions to events. A call is
 * posted under a number and waits in a map until a reply with that number, a timeout or a failed
 * post settles it. Events go to the listeners of their channel. Failures come back as replies with
 * a code.
 */
import { quietly } from '../src/utils/quietly.ts';
import { asFilledText, asRecord, type JsonRecord } from '../src/utils/readers.ts';
import { readOr } from '../src/utils/readOr.ts';

/** The web view's message port. Every message is the JSON text of one object. */
export type AppPort = { postMessage(text: string): void; onmessage: ((event: { data: string }) => void) | null };

/** The page's way to the back end, which the app relays. */
export type AppConnection = {
  /**
   * Resolves in every outcome that settle handles, so callers look at ok and need no catch for a
   * timeout or a dead port.
   */
  call(method: string, args: unknown[], timeoutMs: number): Promise<Reply>;
  /** Answers the function that ends the subscription. */
  subscribe(channel: string, listener: (payload: unknown) => void): () => void;
};

type Reply = { ok: true; value: unknown } | { ok: false; code: string };

export const UNSUPPORTED_CODE = 'android-unsupported';

export function connectToApp(port: AppPort | null): AppConnection {
  // Keyed by the number itself: a reply with the id '1' doesn't find call 1.
  const pending = new Map<unknown, (reply: Reply) => void>();
  const subscriptions = new Set<{ channel: string; listener(payload: unknown): void }>();
  let nextId = 1;

  // Text that isn't JSON, or isn't an object, becomes an empty record, which has no kind and is
  // ignored.
  if (port) port.onmessage = ({ data }) => receive(asRecord(readOr(() => JSON.parse(data), null)) ?? {});
  post({ kind: 'hello' });

  return {
    subscribe(channel, listener) {
      // A new object each time, so the same listener can be registered twice and each registration
      // ends by itself.
      const subscription = { channel, listener: quietly(listener) };
      subscriptions.add(subscription);
      return () => void subscriptions.delete(subscription);
    },
    call: (method, args, timeoutMs) =>
      new Promise((resolve) => {
        const id = nextId++;
        const timer = setTimeout(() => settle({ ok: false, code: 'android-ui-timeout' }), timeoutMs);
        const settle = (reply: Reply) => {
          // Once the entry is gone, a late or repeated reply finds nothing to settle.
          pending.delete(id);
          clearTimeout(timer);
          resolve(reply);
        };
        // Registered before posting, so that even an immediate reply finds its call.
        pending.set(id, settle);
        if (!post({ kind: 'call', id, method, args })) settle({ ok: false, code: 'android-ui-bridge-unavailable' });
      }),
  };

  function post(message: JsonRecord): boolean {
    try {
      port?.postMessage(JSON.stringify(message));
      return port !== null;
    } catch {
      return false;
    }
  }

  function receive({ kind, id, ok, value, code, channel, payload }: JsonRecord): void {
    if (kind === 'reply') {
      // Only a literal true is success; 'true' or a missing ok is a refusal, with the default code
      // if none came.
      pending.get(id)?.(ok === true ? { ok, value } : { ok: false, code: asFilledText(code) ?? UNSUPPORTED_CODE });
    } else if (kind === 'event') {
      // The list is fixed before the first listener runs, so one that unsubscribes another during
      // delivery doesn't rob it of this event.
      for (const { listener } of [...subscriptions].filter((one) => one.channel === channel)) listener(payload);
    }
  }
}
