import { appendFileSync } from 'node:fs';

/** What the page's own listeners saw. `trusted` is the browser's word for a real press, not a script's. */
export type HandReport = {
  event: string;
  trusted: boolean;
  /** `a.village.resourceView`, and where the control leads, if it says so. */
  element: string;
  leadsTo: string;
  x: number;
  y: number;
  page: string;
  /** What lay over the page at that moment. */
  under: 'cover' | 'dialog' | null;
  /** The dialog is the one that no bot knows. */
  isUnknownDialog?: true;
};
export type LedgerEntry = { at: number } & (
  | {
      kind: 'request';
      method: string;
      host: string;
      address: string;
      form: Readonly<Record<string, string>>;
      status: number;
      /** The one that the player is in. */
      village?: number;
    }
  | ({ kind: 'press' } & HandReport)
  | ({ kind: 'hand' } & HandReport)
  | { kind: 'change'; change: string; facts: Readonly<Record<string, unknown>> }
);
type Unstamped<T> = T extends LedgerEntry ? Omit<T, 'at'> : never;

export type Ledger = {
  write(at: number, entry: Unstamped<LedgerEntry>): void;
  entries(): readonly LedgerEntry[];
  /** Drops the lines that are kept; the file has them still. */
  forget(): void;
  /** Tells of each line as it is written, before any page hears of it. Answers the way to stop that. */
  onEntry(listener: (entry: LedgerEntry) => void): () => void;
  /** Only the lines of one kind. */
  of<K extends LedgerEntry['kind']>(kind: K): Extract<LedgerEntry, { kind: K }>[];
};

const REMEMBERED = 50_000;

/** Keeps the latest lines, and writes each one to a file where one is named. */
export function createLedger(file?: string): Ledger {
  const entries: LedgerEntry[] = [];
  const listeners = new Set<(entry: LedgerEntry) => void>();

  return {
    write(at, unstamped) {
      const entry = { at, ...unstamped };
      if (entries.push(entry) > REMEMBERED) entries.splice(0, REMEMBERED / 10);
      if (file) appendFileSync(file, `${JSON.stringify(entry)}\n`);
      for (const listener of listeners) listener(entry);
    },
    onEntry(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    entries: () => entries,
    forget: () => void entries.splice(0),
    of<K extends LedgerEntry['kind']>(kind: K) {
      return entries.filter((entry): entry is Extract<LedgerEntry, { kind: K }> => entry.kind === kind);
    },
  };
}
