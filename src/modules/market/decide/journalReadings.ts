import { DAY_MS } from '../../../utils/durations.ts';
import { asInteger } from '../../../utils/readers.ts';
import { isDelivery, MARKET_JOURNAL_STATUS, type MarketJournalEntry } from '../journal/journalEntry.ts';

type Journal = readonly MarketJournalEntry[];
type Pair = { donorId: string; receiverId: string };

export const UNVERIFIED_PAIR_MIN_BLOCK_MS = 7_200_000;
export const REFUSED_PAIR_COOLDOWN_MS = 1_800_000;

const DELIVERY_ARRIVAL_MARGIN_MS = 600_000;
const ARRIVAL_ESTIMATE_SAFETY_FACTOR = 0.9;
/** Stands for a time that an entry does not name: what hangs on it never ends. */
const NEVER = Infinity;

/** Until then a delivery to the village counts as on its way, and no stock seen before then may be believed. */
export function deliveriesOpenUntil(journal: Journal, receiverId: string): number {
  const deliveries = journal.filter((entry) => isDelivery(entry) && entry.receiverId === receiverId);
  return latest(deliveries, ({ arrivalAtMs }) => (arrivalAtMs ?? NEVER) + DELIVERY_ARRIVAL_MARGIN_MS);
}

/** What has surely reached the village since then. */
export function listLandings(journal: Journal, receiverId: string, sinceMs: number, nowMs: number) {
  return journal.flatMap(({ status, receiverId: id, resources, arrivalAtMs }) => {
    const isOurs = status === MARKET_JOURNAL_STATUS.SENT && id === receiverId && resources && arrivalAtMs;
    return isOurs && arrivalAtMs > sinceMs && arrivalAtMs <= nowMs ? { resources, arrivalAtMs } : [];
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

function entriesOf(journal: Journal, { donorId, receiverId }: Pair, status: string): Journal {
  return journal.filter(
    (entry) => entry.status === status && entry.donorId === donorId && entry.receiverId === receiverId,
  );
}

/** Without entries, a time that is always past. */
function latest(entries: Journal, timeOf: (entry: MarketJournalEntry) => number): number {
  return Math.max(-Infinity, ...entries.map(timeOf));
}
