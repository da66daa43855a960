import { MARKET_JOURNAL_STATUS, type MarketJournalEntry } from '../journal/journalEntry.ts';
import { MARKET_OFFER_REASON, type MarketOfferReason } from './offerDecision.ts';
import { MARKET_OFFER_CODE } from './tab/offerAttempt.ts';

type Journal = readonly MarketJournalEntry[];

/** An unverified offer's pause can end no sooner than then, and only by a read of the tab. */
export type RowPause = { reason: MarketOfferReason; endsAtMs: number | null };

const OFFER_UNVERIFIED_MIN_PAUSE_MS = 10 * 60_000;
const OFFER_REFUSAL_COOLDOWN_MS = 30 * 60_000;
const OFFER_COOLDOWN_CODES: readonly unknown[] = [
  MARKET_OFFER_CODE.FORM_MISMATCH,
  MARKET_OFFER_CODE.DIALOG_NOT_OPENED,
  MARKET_OFFER_CODE.OPEN_BUTTON_MISSING,
  MARKET_OFFER_CODE.DIALOG_ALREADY_OPEN,
];

/** By row key. The journal is in the order of time, so a row's latest entry has the last word. */
export function pausedOfferRows(journal: Journal, villageId: string, nowMs: number): Map<string, RowPause> {
  const pauses = new Map<string, RowPause>();
  for (const { rowKey, createdAt } of journal.filter((entry) => entry.villageId === villageId && coolsDown(entry))) {
    const endsAtMs = (createdAt ?? -Infinity) + OFFER_REFUSAL_COOLDOWN_MS;
    if (rowKey && nowMs < endsAtMs) pauses.set(rowKey, { reason: MARKET_OFFER_REASON.REFUSAL_COOLDOWN, endsAtMs });
  }
  for (const entry of unsettledOffers(journal, villageId)) {
    const pause = { reason: MARKET_OFFER_REASON.UNVERIFIED_PAUSE, endsAtMs: settleableAt(entry) };
    if (entry.rowKey) pauses.set(entry.rowKey, pause);
  }
  return pauses;
}

export function unsettledOffers(journal: Journal, villageId: string): Journal {
  return journal.filter(
    (entry) =>
      entry.status === MARKET_JOURNAL_STATUS.OFFER_UNVERIFIED &&
      entry.villageId === villageId &&
      typeof entry.settledAt !== 'number',
  );
}

/** By then the game's list surely shows what became of the press. */
export function settleableAt({ createdAt }: MarketJournalEntry): number | null {
  return typeof createdAt === 'number' ? createdAt + OFFER_UNVERIFIED_MIN_PAUSE_MS : null;
}

function coolsDown({ status, mode, code }: MarketJournalEntry): boolean {
  return status === MARKET_JOURNAL_STATUS.OFFER_SKIPPED && mode === 'live' && OFFER_COOLDOWN_CODES.includes(code);
}
