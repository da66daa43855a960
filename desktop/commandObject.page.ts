import type { Change } from './statusRelay.ts';

/** Makes one call of the back end; answers its answer as JSON, or nothing when there was none. */
type Call = (operation: string, args: unknown[]) => Promise<string | undefined>;

export type CommandObjectPlan = {
  /** The property of the global object that is to hold the command object. */
  name: string;
  /** The property that holds the way to the back end until then. */
  binding: string;
  /** The only origin whose page gets the object. */
  origin: string;
  /** Every operation, with how many arguments it passes. */
  operations: Readonly<Record<string, number>>;
  subscriptions: readonly string[];
  /** The call that waits for the next events and answers them in order. */
  nextEvents: string;
  /** The call that answers how the status differs from the one that the page has. */
  statusChange: string;
};

/** Gives the page its command object. Runs inside the page, before any script of its own. */
export function installCommandObject(plan: CommandObjectPlan): void {
  const call: Call = Reflect.get(globalThis, plan.binding);
  Reflect.deleteProperty(globalThis, plan.binding);
  if (location.origin !== plan.origin) return;

  const listeners = new Map(plan.subscriptions.map((key) => [key, new Set<{ callback: (event: unknown) => void }>()]));
  let isListening = false;

  const listen = async () => {
    for (;;) {
      const events: [string, unknown][] = JSON.parse((await call(plan.nextEvents, [performance.timeOrigin])) ?? '[]');
      for (const [key, event] of events) {
        for (const { callback } of listeners.get(key) ?? []) {
          try {
            callback(event);
          } catch (error) {
            reportError(error);
          }
        }
      }
    }
  };

  let known: { number?: number; status?: unknown } = {};
  let lastAnswer: Promise<unknown> = Promise.resolve();
  const changed = (before: unknown, change: Change): unknown => {
    if (Array.isArray(change)) return change[0];
    const record: Record<string, unknown> = Object(before);
    const members = Object.entries(change).map(([member, inner]) => [member, changed(record[member], inner)]);
    return { ...record, ...Object.fromEntries(members) };
  };
  // The bot ends with the window.
  const isPlaying = () => Object(Reflect.get(Object(known.status), 'bot')).state === 'running';
  addEventListener('beforeunload', (event) => isPlaying() && event.preventDefault());

  const askForStatus = async () => {
    const [number, change]: [number, Change] = JSON.parse(String(await call(plan.statusChange, [known.number])));
    known = { number, status: changed(known.status, change) };
    return known.status;
  };
  // One after the other: each answer builds on the last.
  const getBotStatus = () => (lastAnswer = lastAnswer.then(askForStatus, askForStatus));

  const operations = Object.entries(plan.operations).map(([key, arity]) => {
    const operation = async (...args: unknown[]) => {
      const answer = await call(key, args.slice(0, arity));
      return answer === undefined ? undefined : JSON.parse(answer);
    };
    return [key, key === 'getBotStatus' ? getBotStatus : operation];
  });
  const subscriptions = [...listeners].map(([key, subscribed]) => {
    const subscribe = (callback: unknown) => {
      if (typeof callback !== 'function') throw new TypeError(`${key} requires a function callback.`);
      const subscription = { callback: (event: unknown) => callback(event) };
      subscribed.add(subscription);
      // Ends when the window goes away, and the page with it.
      if (!isListening) listen().catch(() => {});
      isListening = true;
      return () => {
        subscribed.delete(subscription);
      };
    };
    return [key, subscribe];
  });

  const value = Object.freeze(Object.fromEntries([...operations, ...subscriptions]));
  Object.defineProperty(globalThis, plan.name, { value, enumerable: true });
}
