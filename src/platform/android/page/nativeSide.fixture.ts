/*
 * Runs the page over a line transport whose far end is a lookup by command name. Every line
 * written is kept in `sent`, requests are answered within the write itself, and `tell` feeds in
 * events as the native side would.
 */
import type { JsonRecord } from '../../../utils/readers.ts';
import { createLineTransport } from '../transport/lineTransport.ts';
import { createGeckoPage } from './geckoPage.ts';

export const LOBBY = 'https://lobby.legends.travian.com/';

/** A page whose native side is a table of answers; any other request fails as on a blank page. */
export function createScriptedPage(answers: Record<string, (request: JsonRecord) => JsonRecord> = {}) {
  const sent: JsonRecord[] = [];
  const feed = (message: JsonRecord) => transport.receive(`${JSON.stringify(message)}\n`);
  const transport = createLineTransport({
    writeLine(line) {
      const message = JSON.parse(line);
      sent.push(message);
      if (message.type !== 'req') return;
      const answer = answers[message.cmd]?.(message) ?? { ok: false, code: 'bridge-unavailable' };
      // `type` and `id` come last so that a scripted answer can't replace them; the id ties it to
      // its request.
      feed({ ...answer, type: 'res', id: message.id });
    },
  });
  return {
    transport,
    sent,
    feed,
    page: createGeckoPage({ transport, allowedOrigins: () => [LOBBY], inputGate() {} }),
    tell: (name: string, fields: JsonRecord = {}) => feed({ ...fields, type: 'event', name }),
    requests: () => sent.flatMap(({ cmd }) => cmd ?? []),
  };
}
