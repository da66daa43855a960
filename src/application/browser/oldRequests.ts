import type { Page, Request } from 'playwright-core';
import { call, member } from './libraryInsides.ts';

/** Whoever waited for an answer has read it by then. */
const KEPT_MS = 5 * 60_000;

/**
 * The automation library remembers the last ten thousand requests of a page that anybody listens to, some 100 MB. This
 * drops those that ended long ago, the way the library does at its own limit.
 */
export function forgetOldRequests(page: Page): void {
  const ended = new Map<Request, number>();
  page.on('requestfinished', note).on('requestfailed', note);

  function note(request: Request): void {
    const now = Date.now();
    ended.set(request, now);
    for (const [old, endedAt] of ended) {
      if (now - endedAt < KEPT_MS) return;
      ended.delete(old);
      forget(old);
    }
  }
}

function forget(request: Request): void {
  const connection = member(request, '_connection');
  const dispatchers = member(call(connection, 'toImpl', connection), '_dispatcherByGuid');
  call(call(dispatchers, 'get', member(request, '_guid')), '_dispose', 'gc');
}
