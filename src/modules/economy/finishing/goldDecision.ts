/*
 * Decides from facts gathered elsewhere whether a village's orders are finished with gold now,
 * later or not at all. The facts pass a fixed row of checks, from the settings through account and
 * queue to the gold limits, and the first one that fails gives the reason. Only then does the
 * length of the queue choose between finishing and waiting. The time comes in as a fact too, so
 * the same rules can be asked again right before a press.
 */
import { toIso } from '../../../utils/isoTime.ts';
import type { GameBuildQueueSnapshot } from '../village/gameBuildQueue.ts';
import type { FinishWithGoldSettings } from './goldSettings.ts';

export type GoldDecision =
  | { decision: 'finish'; reason: 'queue-full' | 'no-second-entry' | 'second-entry-wait-over'; details: null }
  | { decision: 'wait'; reason: 'second-entry-wait'; details: { waitUntil: string } }
  | { decision: 'skip'; reason: GoldSkipReason; details: null };

export type GoldSkipReason =
  | 'settings-unknown'
  | 'disabled'
  | 'roman-not-supported'
  | 'plus-required'
  | 'tribe-unknown'
  | 'plus-unknown'
  | 'queue-unknown'
  | 'queue-empty'
  | 'queue-over-limit'
  | 'no-marked-entry'
  | 'gold-balance-unknown'
  | 'reserve'
  | 'spent-today-unknown'
  | 'daily-cap';

/** What is null could not be read, and nothing is spent on a guess. */
export type GoldFacts = GoldAccount & {
  settings: FinishWithGoldSettings | null;
  queue: GameBuildQueueSnapshot | null;
  /** When each marked entry was ordered, by its id in the game's queue. */
  markedEntries: ReadonlyMap<string, number>;
  /** Before the first is done. */
  canSecondOrderCome: boolean;
  spentToday: number | null;
  nowMs: number;
};

export type GoldAccount = { tribeId: number | null; plusActive: boolean | null; balance: number | null };

export type BuildGoldAvailability = 'available' | 'plus-required' | 'roman-not-supported' | 'unknown';

/** For all orders of a village together. */
export const GOLD_FINISH_PRICE = 2;

const ROMANS = 1;
/** With Plus; a longer queue is not the game that these rules know. */
const FULL_QUEUE = 2;

export function resolveBuildGoldAvailability({
  tribeId,
  plusActive,
}: Omit<GoldAccount, 'balance'>): BuildGoldAvailability {
  // Comes before the Plus check, so a Roman account gets this answer even when its Plus state is
  // unknown.
  if (tribeId === ROMANS) return 'roman-not-supported';
  if (plusActive === false) return 'plus-required';
  // A Plus state of null ends here as unknown, because only a plain false was refused above.
  return plusActive && tribeId !== null && tribeId > 0 ? 'available' : 'unknown';
}

export function decideGoldFinish(facts: GoldFacts): GoldDecision {
  const { settings, queue, markedEntries, balance, spentToday } = facts;
  if (!settings) return skip('settings-unknown');
  if (!settings.enabled) return skip('disabled');
  const availability = resolveBuildGoldAvailability(facts);
  if (availability === 'unknown') return skip(facts.tribeId === null ? 'tribe-unknown' : 'plus-unknown');
  if (availability !== 'available') return skip(availability);

  // An incomplete queue may hide orders, so its length can't be trusted for the rules below.
  if (!queue?.complete) return skip('queue-unknown');
  if (queue.entries.length === 0) return skip('queue-empty');
  if (queue.entries.length > FULL_QUEUE) return skip('queue-over-limit');
  // Entries without a mark drop out, which leaves the order time of the first marked one. If only
  // the second of two orders is marked, its time counts, and that one mark is enough for the whole
  // queue.
  const [orderedAtMs] = queue.entries.flatMap(({ queueEntryId }) => markedEntries.get(queueEntryId ?? '') ?? []);
  if (orderedAtMs === undefined) return skip('no-marked-entry');

  if (balance === null) return skip('gold-balance-unknown');
  // The reserve may be reached but not touched: with a reserve of 20, a balance of 22 leaves 20
  // and passes, 21 leaves 19 and is refused.
  if (balance - GOLD_FINISH_PRICE < settings.reserveGold) return skip('reserve');
  if (spentToday === null) return skip('spent-today-unknown');
  // The cap may be reached exactly: with a cap of 50, 48 spent passes and 49 is refused.
  if (spentToday + GOLD_FINISH_PRICE > settings.dailyCapGold) return skip('daily-cap');

  if (queue.entries.length === FULL_QUEUE) return { decision: 'finish', reason: 'queue-full', details: null };
  if (!facts.canSecondOrderCome) return { decision: 'finish', reason: 'no-second-entry', details: null };
  // Two orders cost no more than one.
  const waitUntilMs = orderedAtMs + settings.secondEntryWaitMinutes * 60_000;
  // With a wait of 30 minutes, an order from 12:00 still waits at 12:29 and is finished from 12:30
  // on.
  return facts.nowMs < waitUntilMs
    ? { decision: 'wait', reason: 'second-entry-wait', details: { waitUntil: toIso(waitUntilMs) } }
    : { decision: 'finish', reason: 'second-entry-wait-over', details: null };
}

function skip(reason: GoldSkipReason): GoldDecision {
  return { decision: 'skip', reason, details: null };
}
