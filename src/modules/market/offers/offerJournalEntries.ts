/*
 * Turns one village's offer read into the journal entries it deserves. The village's own reason
 * comes first, then for each decision row a changed reason and, outside live mode, its plan. Two
 * memories decide what is news: the shared `lastReasons` map, which is updated on the way, and the
 * journal, which is only searched. Nothing is stored here, so the caller has to pass the same map
 * each time and keep the returned entries itself.
 */
import { MARKET_JOURNAL_STATUS, type MarketJournalEntry, type NewJournalEntry } from '../journal/journalEntry.ts';
import type { OffersMode } from '../settings/marketFields.ts';
import type { LastOfferRead, OfferDecisionRow } from './offersTypes.ts';

export type OfferJournalling = {
  journal: readonly MarketJournalEntry[];
  /** The last reason of every village and row, kept from cycle to cycle; it is updated here. */
  lastReasons: Map<string, string | null>;
  requestedMode: OffersMode;
};

const OFFER_DRY_RUN_REPEAT_WINDOW_MS = 30 * 60_000;
const VILLAGE_ROW_KEY = '*';

/** What is worth keeping of a read: a reason when it has changed, and a dry run's plan unless it was just told. */
export function offerJournalEntries(
  { villageId, villageName, readAt, reason: villageReason, rows }: LastOfferRead,
  { journal, lastReasons, requestedMode }: OfferJournalling,
): NewJournalEntry[] {
  const { OFFER_SKIPPED, WOULD_OFFER } = MARKET_JOURNAL_STATUS;
  const mode = requestedMode === 'live' ? 'live' : 'dry-run';
  const common = { mode, requestedMode, createdAt: readAt, villageId, villageName } as const;
  const entriesOf = (rowKey: string) =>
    journal.filter((entry) => entry.villageId === villageId && entry.rowKey === rowKey);

  return [
    ...noteReason(VILLAGE_ROW_KEY, villageReason, {}),
    ...rows.flatMap((row) => [...noteReason(row.rowKey, row.reason, rowFields(row)), ...notePlan(row)]),
  ];

  function noteReason(rowKey: string, code: string | null, fields: MarketJournalEntry): NewJournalEntry[] {
    const key = `${villageId}|${rowKey}`;
    const stored = entriesOf(rowKey).at(-1);
    // An empty map falls back on the row's latest journal entry, so a reason already journalled is
    // not written again. Once the map has the key it wins, even with null: a reason that clears
    // and returns is noted anew.
    const previous = lastReasons.has(key) ? lastReasons.get(key) : stored?.status === OFFER_SKIPPED && stored.code;
    lastReasons.set(key, code);
    return code && code !== previous ? [{ ...common, ...fields, status: OFFER_SKIPPED, rowKey, code }] : [];
  }

  function notePlan(row: OfferDecisionRow): NewJournalEntry[] {
    const { rowKey, planned: count, openCount, merchantsPerOffer } = row;
    if (mode === 'live' || count === 0) return [];
    const last = entriesOf(rowKey).findLast(({ status }) => status === WOULD_OFFER);
    // Without an earlier plan the difference is Infinity, so the plan is told. An unchanged plan
    // from 12:00 is held back at 12:29 and told again at 12:30.
    const isRecent = readAt - (last?.createdAt ?? -Infinity) < OFFER_DRY_RUN_REPEAT_WINDOW_MS;
    if (isRecent && last?.count === count && last.openCount === openCount) return [];
    return [{ ...common, ...rowFields(row), status: WOULD_OFFER, count, merchantsPerOffer }];
  }
}

function rowFields({ rowKey, rowIndex, template, openCount }: OfferDecisionRow): MarketJournalEntry {
  return { rowKey, rowIndex, ...template, openCount };
}
