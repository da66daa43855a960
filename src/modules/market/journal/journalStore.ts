/*
 * Keeps the market journal of each game world in a JSON file of its own and answers with ok or an
 * error code. Reads hand out converted entries, while changes work on the raw records, so that
 * fields the program does not know survive a rewrite. Both go through the strict store, which gets
 * the file's path anew on each call.
 */
import { join } from 'node:path';
import { resolveServerKey } from '../../../game/serverKey.ts';
import { asRecord, isRecord, type JsonRecord, listOf } from '../../../utils/readers.ts';
import { createStrictJsonStore } from '../../storage/strictJsonStore.ts';
import { type MarketJournalEntry, type NewJournalEntry, readJournalEntry } from './journalEntry.ts';
import { trimJournal } from './trimming.ts';

/** The selected world's record of sends and offers, oldest first. One that can't be read is never replaced. */
export type MarketJournalStore = {
  read(): JournalAnswer<{ entries: MarketJournalEntry[] }>;
  record(entries: readonly NewJournalEntry[]): JournalAnswer;
  update(entryId: string, patch: MarketJournalEntry): JournalAnswer;
};

export type JournalAnswer<Success = unknown> = ({ ok: true } & Success) | { ok: false; error: MarketJournalError };

export type MarketJournalError = (typeof MARKET_JOURNAL_ERROR)[keyof typeof MARKET_JOURNAL_ERROR];

export type MarketJournalStoreDeps = {
  folder: () => string;
  getSelectedGameWorldUrl: () => string | null;
  now?: () => number;
};

type MarketJournal = JsonRecord & { entries: JsonRecord[] };

export const MARKET_JOURNAL_ERROR = {
  UNREADABLE: 'market-journal-unreadable',
  WRITE_FAILED: 'market-journal-write-failed',
  WORLD_NOT_SELECTED: 'market-journal-world-not-selected',
  ENTRY_NOT_FOUND: 'market-journal-entry-not-found',
} as const;

const MARKET_JOURNAL_VERSION = 1;
const MARKET_JOURNAL_FILE = 'journal.json';
/**
 * Translates the strict store's failure names into the codes that callers of the journal see.
 */
const FAILURES = { unreadable: MARKET_JOURNAL_ERROR.UNREADABLE, unwritable: MARKET_JOURNAL_ERROR.WRITE_FAILED };

export function createMarketJournalStore({
  folder,
  getSelectedGameWorldUrl,
  now = Date.now,
}: MarketJournalStoreDeps): MarketJournalStore {
  const store = createStrictJsonStore<MarketJournal>({
    label: 'MARKET',
    initial: () => ({ version: MARKET_JOURNAL_VERSION, entries: [] }),
    parse: asJournal,
  });

  return {
    read,
    // Nothing to add succeeds without touching the file, even when no world is selected. Otherwise
    // trimming sees the old and new entries together, so the journal is cut in the same write.
    record: (added) => (added.length === 0 ? { ok: true } : change((old) => trimJournal([...old, ...added], now()))),
    update(entryId, patch) {
      const stored = read();
      if (!stored.ok) return stored;
      // The index holds for the raw list too, since reading converts entries one for one. With
      // duplicate ids only the first is changed.
      const index = stored.entries.findIndex(({ id }) => id === entryId);
      if (index < 0) return { ok: false, error: MARKET_JOURNAL_ERROR.ENTRY_NOT_FOUND };
      // The id comes last, so a patch cannot rename the entry.
      return change((old) => old.map((entry, at) => (at === index ? { ...entry, ...patch, id: entryId } : entry)));
    },
  };

  function read(): ReturnType<MarketJournalStore['read']> {
    const path = resolvePath();
    if (!path) return { ok: false, error: MARKET_JOURNAL_ERROR.WORLD_NOT_SELECTED };
    const stored = store.read(path);
    if (!stored.ok) return { ok: false, error: FAILURES[stored.failure] };
    return { ok: true, entries: stored.content.entries.map(readJournalEntry) };
  }

  function change(changed: (entries: JsonRecord[]) => JsonRecord[]): JournalAnswer {
    const path = resolvePath();
    if (!path) return { ok: false, error: MARKET_JOURNAL_ERROR.WORLD_NOT_SELECTED };
    const saved = store.update(path, (journal) => ({ ...journal, entries: changed(journal.entries) }));
    return saved.ok ? { ok: true } : { ok: false, error: FAILURES[saved.failure] };
  }

  function resolvePath(): string | null {
    // Asked on each call, so a switch of world moves the next call to another file.
    const worldUrl = getSelectedGameWorldUrl();
    return worldUrl ? join(folder(), resolveServerKey(worldUrl), MARKET_JOURNAL_FILE) : null;
  }
}

function asJournal(raw: unknown): MarketJournal | null {
  if (!isRecord(raw) || raw.version !== MARKET_JOURNAL_VERSION) return null;
  // One entry that is no record spoils the whole list: null here makes the journal unreadable
  // instead of dropping that entry.
  const entries = listOf(asRecord)(raw.entries);
  return entries && { ...raw, entries };
}
