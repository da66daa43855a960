import type { RelayAnswer } from '../../application/workspace/webAccess/relay/terms.ts';

/** `fingerprint` tells what was asked under a key. */
type Write = { fingerprint: string; outcome: Promise<RelayAnswer> };

const REMEMBERED_MS = 3_600_000;
const MOST_REMEMBERED = 500;

/** The writes of the last hour by their keys, so that one which is sent again is answered and not run. */
export function createWriteLedger() {
  const writes = new Map<string, Write & { at: number }>();

  return {
    find(key: string): Write | undefined {
      for (const [older, { at }] of writes) if (Date.now() - at > REMEMBERED_MS) writes.delete(older);
      return writes.get(key);
    },
    /** None is forgotten early to make room: it could then run twice. */
    isFull: () => writes.size >= MOST_REMEMBERED,
    note: (key: string, write: Write) => void writes.set(key, { ...write, at: Date.now() }),
    /** For one that was refused before anything was done. */
    forget: (key: string) => void writes.delete(key),
  };
}
