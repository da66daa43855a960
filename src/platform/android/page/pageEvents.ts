/*
 * Passes native events on to listeners under the page's own names. `tell` drops events that the
 * table doesn't list, and hands listeners the main frame or, for a request event with an address,
 * an object that answers that address.
 */
import type { GamePage, PageEvent, PageEventSubject } from '../../../utils/gamePage.ts';
import { quietly } from '../../../utils/quietly.ts';
import { asText, type JsonRecord } from '../../../utils/readers.ts';
import { unsupported } from './pageErrors.ts';

export type PageEvents = Pick<GamePage, 'on' | 'off'> & { tell(event: JsonRecord): void };

type Listener = (subject: PageEventSubject) => void;

const PAGE_EVENT_OF: ReadonlyMap<unknown, PageEvent> = new Map([
  ['location', 'framenavigated'],
  ['domcontentloaded', 'domcontentloaded'],
  ['load', 'load'],
  ['request', 'request'],
  ['requestfailed', 'requestfailed'],
  ['close', 'close'],
] as const);

/** The native side's events under the names that a page gives them. */
export function createPageEvents(mainFrame: PageEventSubject): PageEvents {
  // Every supported name gets its set up front, so a missing set means an unsupported event.
  // Adding the same listener twice still calls it once.
  const listeners = new Map([...PAGE_EVENT_OF.values()].map((name) => [name, new Set<Listener>()]));

  return {
    on: (name, listener) => listenersOf(name).add(listener),
    off: (name, listener) => listenersOf(name).delete(listener),
    tell(event) {
      const name = PAGE_EVENT_OF.get(event.name);
      if (!name || (name === 'load' && event.success === false)) return;
      const url = name.startsWith('request') ? asText(event.url) : null;
      // The copy keeps this round fixed while listeners add or remove others.
      for (const listener of [...listenersOf(name)]) quietly(listener)(url ? { url: () => url } : mainFrame);
    },
  };

  function listenersOf(name: PageEvent): Set<Listener> {
    const found = listeners.get(name);
    if (!found) throw unsupported(`the event "${name}"`);
    return found;
  }
}
