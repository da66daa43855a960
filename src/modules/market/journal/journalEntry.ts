/*
 * Defines what a journal entry looks like and turns stored records into it. A single table of
 * readers drives both the type and the parsing, so a field added there is typed and checked at
 * once. Reading never rejects an entry: a bad value becomes null, and whoever uses the field has
 * to deal with that.
 */
import {
  asFiniteNumber,
  asInteger,
  asRecord,
  asText,
  type JsonRecord,
  oneOf,
  type Reader,
  recordOf,
} from '../../../utils/readers.ts';
import { asResourceSet } from '../resourceSet.ts';
import { MARKET_OFFER_RESOURCES, MARKET_SETTINGS_MODES } from '../settings/marketFields.ts';

export type MarketJournalStatus = (typeof MARKET_JOURNAL_STATUS)[keyof typeof MARKET_JOURNAL_STATUS];

/** The fields that anybody relies on are what they should be, or null; all others are kept as they are. */
export type MarketJournalEntry = JsonRecord & {
  /**
   * Every field is optional, so users must expect undefined for a field that was never stored as
   * well as null for one that was unreadable.
   */
  [Field in keyof typeof ENTRY_FIELDS]?: ReturnType<(typeof ENTRY_FIELDS)[Field]>;
};

export type NewJournalEntry = MarketJournalEntry & { status: MarketJournalStatus };

export const MARKET_JOURNAL_STATUS = {
  WOULD_SEND: 'would-send',
  SKIPPED: 'skipped',
  SENT: 'sent',
  UNVERIFIED: 'unverified',
  REFUSED: 'refused',
  WOULD_OFFER: 'would-offer',
  OFFER_SKIPPED: 'offer-skipped',
  OFFERED: 'offered',
  OFFER_UNVERIFIED: 'offer-unverified',
} as const;

/**
 * An id stored as the number 123 becomes '123', so that comparing it with a village's string id by
 * `===` still works.
 */
const asId: Reader<string> = (raw) => asText(raw) ?? asInteger(raw)?.toString() ?? null;

/** Times are epoch milliseconds, but for `arrivalAt`. */
const ENTRY_FIELDS = {
  id: asText,
  status: oneOf(Object.values(MARKET_JOURNAL_STATUS)),
  mode: oneOf(MARKET_SETTINGS_MODES),
  createdAt: asFiniteNumber,
  code: asText,
  detail: asRecord,
  verification: asText,
  verifiedBy: asText,

  donorId: asId,
  donorName: asText,
  receiverId: asId,
  receiverName: asText,
  receiverCoordinates: recordOf({ x: asInteger, y: asInteger }),
  reason: asText,
  taskId: asId,
  resources: asResourceSet,
  merchants: asInteger,
  merchantCapacity: asInteger,
  donorObserved: asRecord,
  distance: asFiniteNumber,
  durationSec: asFiniteNumber,
  arrivalAtMs: asFiniteNumber,
  arrivalAt: asText,
  pairBlockedUntil: asFiniteNumber,
  donorNextAllowedAt: asFiniteNumber,
  wakeAtMs: asFiniteNumber,
  wakeCode: asText,

  villageId: asId,
  villageName: asText,
  rowKey: asText,
  giveResource: oneOf(MARKET_OFFER_RESOURCES),
  giveAmount: asInteger,
  wantResource: oneOf(MARKET_OFFER_RESOURCES),
  wantAmount: asInteger,
  positions: asInteger,
  count: asInteger,
  openCount: asInteger,
  expectedCount: asInteger,
  settledAt: asFiniteNumber,
};

export function readJournalEntry(stored: JsonRecord): MarketJournalEntry {
  // Only fields present in the record are read; otherwise every entry would gain a null for each
  // field it never had.
  const known = Object.entries(ENTRY_FIELDS)
    .filter(([field]) => field in stored)
    .map(([field, read]) => [field, read(stored[field])]);
  // The checked values are spread last so that they replace the raw ones.
  return { ...stored, ...Object.fromEntries(known) };
}

/** Merchants that have left, or may have. */
export function isDelivery({ status }: MarketJournalEntry): boolean {
  // Plans that were only noted, skips and refusals do not count, so they never hold up a further
  // delivery as being under way.
  return status === MARKET_JOURNAL_STATUS.SENT || status === MARKET_JOURNAL_STATUS.UNVERIFIED;
}
