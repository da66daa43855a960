/*
 * Backs the journal store with a plain array that tests can inspect. The `faults` switches are
 * read on each call, so a test can turn a failure on midway.
 */
import type { MarketJournalEntry } from './journalEntry.ts';
import { MARKET_JOURNAL_ERROR, type MarketJournalStore } from './journalStore.ts';

/** A journal in memory, whose reads and writes can be made to fail. */
export function memoryJournal(entries: MarketJournalEntry[] = []) {
  const faults = { read: false, record: false, update: false };
  const refusal = { ok: false, error: MARKET_JOURNAL_ERROR.WRITE_FAILED } as const;
  const store: MarketJournalStore = {
    read: () =>
      faults.read
        ? { ok: false, error: MARKET_JOURNAL_ERROR.UNREADABLE }
        : { ok: true, entries: structuredClone(entries) },
    // Entries are copied on the way in, as on reading, so later changes to the caller's objects do
    // not reach the journal.
    record(added) {
      if (faults.record) return refusal;
      entries.push(...structuredClone(added));
      return { ok: true };
    },
    update(entryId, patch) {
      if (faults.update) return refusal;
      // An unknown id changes nothing, yet still reports success.
      Object.assign(entries.find(({ id }) => id === entryId) ?? {}, patch);
      return { ok: true };
    },
  };
  return { store, entries, faults };
}
