import type { CommandEvents, CommandObject } from '../src/control/commandObjectTypes.ts';

/** Keeps what happened, in order, until the page asks for it. */
export type EventRelay = {
  /**
   * The events since the last call as JSON, each with its subscription's key; waits until there is one. Another reader,
   * which is a page that was loaded again, begins anew.
   */
  next(reader: unknown): Promise<string>;
  stop(): void;
};

/** A page that doesn't ask for so long is frozen, and will read the histories when it wakes. */
const MOST_KEPT = 1_000;

export function createEventRelay(
  commands: Pick<CommandObject, keyof CommandEvents>,
  keys: readonly (keyof CommandEvents)[],
): EventRelay {
  let events: string[] = [];
  let answer: ((events: string) => void) | null = null;
  let leave: (() => void)[] = [];
  let current: unknown;

  return {
    next(reader) {
      if (reader !== current) {
        stop();
        current = reader;
        leave = keys.map((key) => commands[key]((event: unknown) => add(key, event)));
      }
      return new Promise((resolve) => {
        answer = resolve;
        deliver();
      });
    },
    stop,
  };

  function stop(): void {
    for (const end of leave) end();
    leave = [];
    answer = null;
    events = [];
  }

  function add(key: string, event: unknown): void {
    events.push(JSON.stringify([key, event]));
    if (events.length > MOST_KEPT) events.shift();
    deliver();
  }

  function deliver(): void {
    if (!answer || events.length === 0) return;
    answer(`[${events.join()}]`);
    answer = null;
    events = [];
  }
}
