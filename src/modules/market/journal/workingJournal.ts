import { warn } from '../marketLog.ts';
import type { MarketJournalEntry, NewJournalEntry } from './journalEntry.ts';
import type { JournalAnswer, MarketJournalStore } from './journalStore.ts';

/** The journal as one cycle sees it. Both writes go to the file as well, and log their own failure. */
export type WorkingJournal = {
  readonly entries: readonly MarketJournalEntry[];
  /** Holds the entries only when the file has taken them. */
  record(entries: readonly NewJournalEntry[]): JournalAnswer;
  /** Holds the patch in any case: it tells what has happened. */
  update(entryId: string, patch: MarketJournalEntry): JournalAnswer;
};

export function createWorkingJournal(store: MarketJournalStore, stored: readonly MarketJournalEntry[]): WorkingJournal {
  const entries = [...stored];

  return {
    entries,
    record(added) {
      const answer = store.record(added);
      if (answer.ok) entries.push(...added);
      else warn(`Journal write failed (${answer.error}).`);
      return answer;
    },
    update(entryId, patch) {
      const answer = store.update(entryId, patch);
      if (!answer.ok) warn(`Journal update failed for ${entryId} (${answer.error}).`);
      const index = entries.findIndex(({ id }) => id === entryId);
      if (index >= 0) entries[index] = { ...entries[index], ...patch };
      return answer;
    },
  };
}
