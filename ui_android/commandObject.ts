/*
 * Builds the page's command object for Android from the shared lists of operations and events. A
 * served operation is forwarded over the app connection, and the others refuse without a message
 * being sent. Event members subscribe to the app's channel, if they have one. The shared lists
 * supply the keys, so what is added there appears here as well.
 */
import { COMMAND_EVENTS, COMMAND_OPERATIONS, refuseUnserved } from '../src/control/commandObject.ts';
import type { CommandObject } from '../src/control/commandObjectTypes.ts';
import { isServed, UI_EVENT_CHANNEL, type UiMethodName } from '../src/platform/android/ui/served.ts';
import { type AppPort, connectToApp, UNSUPPORTED_CODE } from './appConnection.ts';

export type AndroidCommandObject = CommandObject & { readonly platform: Readonly<{ id: 'android' }> };

const CALL_TIMEOUT_MS = 120_000;
const LIFECYCLE_TIMEOUT_MS = 900_000;
/** They answer only after a whole start, stop or cycle. */
const LIFECYCLE: readonly UiMethodName[] = [
  'startBot',
  'stopBot',
  'continueSessionEstablishment',
  'retrySessionEstablishment',
  'cancelSessionEstablishment',
  'executeCommand',
];
/**
 * Seen as a plain record, because it is looked up with any event's name, also one that has no
 * channel.
 */
const EVENTS: Readonly<Record<string, string>> = UI_EVENT_CHANNEL;

/** Has every key that the desktop's has. No operation fails: what can't be done answers a refusal. */
export function createAndroidCommandObject(port: AppPort | null): AndroidCommandObject {
  const app = connectToApp(port);

  const stub = async () => refuseUnserved(UNSUPPORTED_CODE);
  const forward =
    (method: UiMethodName) =>
    async (...args: unknown[]) => {
      const timeoutMs = LIFECYCLE.includes(method) ? LIFECYCLE_TIMEOUT_MS : CALL_TIMEOUT_MS;
      // Extra arguments are dropped: an operation listed with 2 sends at most the first two.
      const reply = await app.call(method, args.slice(0, COMMAND_OPERATIONS[method]), timeoutMs);
      if (reply.ok) return reply.value;
      // The log history stays a list even on failure, so its reader can go through it without a
      // check.
      return method === 'getLogHistory' ? [] : refuseUnserved(reply.code);
    };
  const subscription = (key: string) => (callback: unknown) => {
    // Thrown at registration, even for an event without a channel, where a wrong callback would
    // otherwise go unnoticed.
    if (typeof callback !== 'function') throw new TypeError(`${key} requires a function callback.`);
    const channel = EVENTS[key];
    return channel ? app.subscribe(channel, (payload) => callback(payload)) : () => {};
  };

  // Frozen, so no script of the page can swap a command; the platform entry is frozen separately
  // because freezing isn't deep.
  return Object.freeze(
    Object.fromEntries([
      ...Object.keys(COMMAND_OPERATIONS).map((key) => [key, isServed(key) ? forward(key) : stub]),
      ...COMMAND_EVENTS.map((key) => [key, subscription(key)]),
      ['platform', Object.freeze({ id: 'android' })],
    ]),
  );
}
