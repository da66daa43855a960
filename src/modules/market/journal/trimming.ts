/*
 * Cuts a full journal down to 500 entries by dropping the oldest ones that no longer matter, and
 * keeps the order of the rest.
 */
import type { JsonRecord } from '../../../utils/readers.ts';
import { isDelivery, MARKET_JOURNAL_STATUS, type MarketJournalEntry, readJournalEntry } from './journalEntry.ts';

const MARKET_JOURNAL_ENTRIES_KEPT = 500;
const MARKET_JOURNAL_DELIVERY_KEEP_MARGIN_MS = 3_600_000;
const MARKET_JOURNAL_UNSETTLED_OFFER_KEEP_MS = 7 * 24 * 3_600_000;

/** Drops the oldest entries, but none that still keeps a send or an offer from being made twice. */
export function trimJournal(entries: JsonRecord[], nowMs: number): JsonRecord[] {
  const surplus = entries.length - MARKET_JOURNAL_ENTRIES_KEPT;
  if (surplus <= 0) return entries;
  // With 503 entries the first three unprotected ones go; if fewer are unprotected, more than 500
  // stay.
  const dropped = new Set(entries.filter((entry) => !isProtected(readJournalEntry(entry), nowMs)).slice(0, surplus));
  return entries.filter((entry) => !dropped.has(entry));
}

function isProtected(entry: MarketJournalEntry, nowMs: number): boolean {
  const { status, createdAt = null, settledAt = null, arrivalAtMs = null, pairBlockedUntil } = entry;
  if (status === MARKET_JOURNAL_STATUS.OFFER_UNVERIFIED) {
    return settledAt === null && createdAt !== null && nowMs - createdAt < MARKET_JOURNAL_UNSETTLED_OFFER_KEEP_MS;
  }
  if (!isDelivery(entry)) return false;
  // A delivery with no known arrival can't be called finished, so it is kept without a time limit.
  if (arrivalAtMs === null) return true;
  return Math.max(arrivalAtMs + MARKET_JOURNAL_DELIVERY_KEEP_MARGIN_MS, pairBlockedUntil ?? -Infinity) > nowMs;
}
