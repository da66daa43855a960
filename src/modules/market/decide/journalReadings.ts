import { DAY_MS } from '../../../utils/durations.ts';
import { asInteger } from '../../../utils/readers.ts';
import { isDelivery, MARKET_JOURNAL_STATUS, type MarketJournalEntry } from '../journal/journalEntry.ts';

type Journal = readonly MarketJournalEntry[];
type Pair = { donorId: string; receiverId: string };

export const UNVERIFIED_PAIR_MIN_BLOCK_MS = 7_200_000;
export const REFUSED_PAIR_COOLDOWN_MS = 1_800_000;
/** About what passes between an arrival and the next departure. */
export const BETWEEN_DELIVERIES_MS = 1_800_000;

const DELIVERY_ARRIVAL_MARGIN_MS = 600_000;
const ARRIVAL_ESTIMATE_SAFETY_FACTOR = 0.9;
/** Stands for a time that an entry does not name: what hangs on it never ends. */
const NEVER = Infinity;

/** Those that count as on their way, or may be. */
export function listOpenDeliveries(journal: Journal, receiverId: string, nowMs: number): Journal {
  return deliveriesTo(journal, receiverId).filter((entry) => openUntil(entry) > nowMs);
}

/** No stock seen before then may be believed: what has landed since would be asked for twice. */
export function lastLandingSettledAt(journal: Journal, receiverId: string, nowMs: number): number {
  const landed = deliveriesTo(journal, receiverId).filter(({ arrivalAtMs }) => (arrivalAtMs ?? NEVER) <= nowMs);
  return Math.min(latest(landed, openUntil), nowMs);
}

/** When another load could be there, if it left after the first of these and took as long. */
export function nextArrivalAfter(deliveries: Journal): number {
  const arrivals = deliveries.map(
    (entry) => openUntil(entry) + BETWEEN_DELIVERIES_MS + (entry.durationSec ?? 0) * 1_000,
  );
  return Math.min(...arrivals);
}

/** What surely reaches the village between these times. */
export function listLandings(journal: Journal, receiverId: string, sinceMs: number, untilMs: number) {
  return journal.flatMap(({ status, receiverId: id, resources, arrivalAtMs }) => {
    const isOurs = status === MARKET_JOURNAL_STATUS.SENT && id === receiverId && resources && arrivalAtMs;
    return isOurs && arrivalAtMs > sinceMs && arrivalAtMs <= untilMs ? { resources, arrivalAtMs } : [];
  });
}

export function unverifiedPairBlockedUntil(journal: Journal, pair: Pair): number {
  return latest(
    entriesOf(journal, pair, MARKET_JOURNAL_STATUS.UNVERIFIED),
    ({ pairBlockedUntil, createdAt }) => pairBlockedUntil ?? (createdAt ?? NEVER) + UNVERIFIED_PAIR_MIN_BLOCK_MS,
  );
}

export function refusedPairPausedUntil(journal: Journal, pair: Pair): number {
  const refusals = entriesOf(journal, pair, MARKET_JOURNAL_STATUS.REFUSED);
  return latest(refusals, ({ createdAt }) => (createdAt ?? NEVER) + REFUSED_PAIR_COOLDOWN_MS);
}

export function donorNextAllowedAt(journal: Journal, donorId: string): number {
  const sends = journal.filter((entry) => entry.donorId === donorId);
  return latest(sends, (entry) => entry.donorNextAllowedAt ?? -Infinity);
}

/** What all merchants of a village carry together, as a plan of the last day knew it: marketplaces grow. */
export function mostCarriedAtOnce(journal: Journal, donorId: string, nowMs: number): number {
  const isKnown = (entry: MarketJournalEntry) =>
    entry.donorId === donorId && (entry.createdAt ?? nowMs) > nowMs - DAY_MS;
  const { donorObserved, merchantCapacity } = journal.findLast(isKnown) ?? {};
  return (asInteger(donorObserved?.merchantsTotal) ?? 0) * (merchantCapacity ?? 0) || Infinity;
}

/** Rather too early than too late: the send asks again with the time that the game shows. */
export function estimateArrivalMs(nowMs: number, distance: number, journal: Journal): number {
  const paces = journal.map((entry) => (entry.durationSec ?? 0) / (entry.distance ?? 0));
  const secondsPerField = Math.min(...paces.filter((pace) => pace > 0));
  if (!Number.isFinite(secondsPerField)) return nowMs;
  return Math.floor(nowMs + distance * secondsPerField * ARRIVAL_ESTIMATE_SAFETY_FACTOR * 1_000);
}

function deliveriesTo(journal: Journal, receiverId: string): Journal {
  return journal.filter((entry) => isDelivery(entry) && entry.receiverId === receiverId);
}

function openUntil({ arrivalAtMs }: MarketJournalEntry): number {
  return (arrivalAtMs ?? NEVER) + DELIVERY_ARRIVAL_MARGIN_MS;
}

function entriesOf(journal: Journal, { donorId, receiverId }: Pair, status: string): Journal {
  return journal.filter(
    (entry) => entry.status === status && entry.donorId === donorId && entry.receiverId === receiverId,
  );
}

/** Without entries, a time that is always past. */
function latest(entries: Journal, timeOf: (entry: MarketJournalEntry) => number): number {
  return Math.max(-Infinity, ...entries.map(timeOf));
}
