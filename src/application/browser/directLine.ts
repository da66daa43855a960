import type { CDPSession } from 'playwright-core';
import { call, member } from './libraryInsides.ts';

export type DevTools = Pick<CDPSession, 'send'>;

/**
 * The same line to the browser without all that the automation library does for a message, which takes as long as most
 * readings do. Once the page is gone the library answers after all: only it says so in words.
 */
export function directLine(devTools: CDPSession): DevTools {
  const session = call(member(devTools, '_connection'), 'toImpl', devTools);
  if (typeof member(session, '_send') !== 'function') return devTools;

  const send = async (...asked: Parameters<CDPSession['send']>): Promise<unknown> => {
    try {
      return await call(session, '_send', ...asked);
    } catch (error) {
      if (member(error, 'type') === 'error') throw error;
      return devTools.send(...asked);
    }
  };
  return { send: send as CDPSession['send'] };
}
