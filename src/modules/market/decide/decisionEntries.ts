/*
 * Turns a decision into the journal entries that are worth writing. Plans become would-send
 * entries unless the mode is live, and some of the receivers' skips become skipped entries. Both
 * are held against the earlier journal, which must be in order from oldest to newest, because the
 * last entry found decides what is a repeat.
 */
import { asRecord, listOf } from '../../../utils/readers.ts';
import { RESOURCE_KEYS } from '../../../utils/resources.ts';
import { MARKET_JOURNAL_STATUS, type MarketJournalEntry, type NewJournalEntry } from '../journal/journalEntry.ts';
import type { MarketMode } from '../settings/marketFields.ts';
import {
  isReceiverSkip,
  MARKET_SKIP,
  type MarketDecision,
  type PlannedDelivery,
  type ReceiverSkip,
  type ReceiverSkipCode,
  withoutSendInputs,
} from './decisionTypes.ts';
import type { IncomingAttackProjection } from './incomingAttacks.ts';

export type JournalMoment = {
  nowMs: number;
  mode: MarketMode;
  attacks: Pick<IncomingAttackProjection, 'available' | 'unavailableReason'>;
  journal: readonly MarketJournalEntry[];
};

const DRY_RUN_REPEAT_WINDOW_MS = 30 * 60_000;
/**
 * Loads are compared in rounded thousands: 800 and 1_400 are both 1 and count as equal, 1_500 is 2
 * and counts as a change.
 */
const AMOUNT_BUCKET = 1_000;

/**
 * Codes left out, such as pacing or delivery-in-transit, are not written to the journal.
 */
const JOURNALED_SKIPS: readonly ReceiverSkipCode[] = [
  MARKET_SKIP.NO_DONOR,
  MARKET_SKIP.INCOMING_ATTACK,
  MARKET_SKIP.BUILD_COST_EXCEEDS_CAPACITY,
  MARKET_SKIP.RECEIVER_READ_FAILED,
  MARKET_SKIP.RECEIVER_COORDINATES_UNKNOWN,
  MARKET_SKIP.ATTACK_DATA_UNAVAILABLE,
];

/** Only what is news, so that a steady state does not grow the journal. A live send writes its own entry. */
export function journalEntriesFor({ plans, skips }: MarketDecision, moment: JournalMoment): NewJournalEntry[] {
  const { nowMs, mode, attacks, journal } = moment;
  // Copied first, because reverse works in place and the journal belongs to the caller.
  const newestFirst = [...journal].reverse();
  const stamp = { mode, createdAt: nowMs };
  const attackDataAvailable = attacks.available;

  const wouldSend = (mode === 'live' ? [] : plans.map(withoutSendInputs))
    .filter((plan) => !isRepeatedWouldSend(plan, newestFirst, nowMs))
    .map((plan) => ({ status: MARKET_JOURNAL_STATUS.WOULD_SEND, ...stamp, ...plan, attackDataAvailable }));
  const skipped = skips
    .filter(isReceiverSkip)
    .filter((skip) => JOURNALED_SKIPS.includes(skip.code) && !isRepeatedSkip(skip, newestFirst))
    .map((skip) => ({
      status: MARKET_JOURNAL_STATUS.SKIPPED,
      ...stamp,
      ...skip,
      attackDataAvailable,
      ...(skip.code === MARKET_SKIP.ATTACK_DATA_UNAVAILABLE && {
        attackDataUnavailableReason: attacks.unavailableReason,
      }),
    }));
  return [...wouldSend, ...skipped];
}

function isRepeatedWouldSend(plan: PlannedDelivery, newestFirst: MarketJournalEntry[], nowMs: number): boolean {
  // Only would-send entries are searched, so a skip written in between does not make the same plan
  // news again.
  const last = newestFirst.find(
    ({ status, receiverId }) => status === MARKET_JOURNAL_STATUS.WOULD_SEND && receiverId === plan.receiverId,
  );
  const { reason, donorId, resources, createdAt } = last ?? {};
  // Without an earlier entry the reason is undefined and differs from the plan's, so a first plan
  // is not a repeat.
  if (reason !== plan.reason || donorId !== plan.donorId || !resources) return false;
  const bucket = (amount: number) => Math.round(amount / AMOUNT_BUCKET);
  // An entry without a time counts as infinitely old.
  const isRecent = nowMs - (createdAt ?? -Infinity) < DRY_RUN_REPEAT_WINDOW_MS;
  return isRecent && RESOURCE_KEYS.every((key) => bucket(resources[key]) === bucket(plan.resources[key]));
}

function isRepeatedSkip(skip: ReceiverSkip, newestFirst: MarketJournalEntry[]): boolean {
  // Unlike for plans, the newest entry of whatever status counts: the same skip is news again once
  // something else has happened to the village.
  const last = newestFirst.find(({ receiverId }) => receiverId === skip.receiverId);
  return last?.status === MARKET_JOURNAL_STATUS.SKIPPED && skipJournalKey(last) === skipJournalKey(skip);
}

/**
 * Gives for example "no-donor||2:market-slot-failed". Amounts such as required are left out, so a
 * changed price alone is no news, while other failed donors, or the same ones in another order,
 * are.
 */
function skipJournalKey({ code, detail }: MarketJournalEntry): string {
  const failures = listOf(asRecord)(detail?.donorReadFailures) ?? [];
  const failed = failures.map(({ donorId, readFailureReason }) => `${donorId}:${readFailureReason}`);
  return [code, detail?.readFailureReason ?? '', failed.join(',')].join('|');
}
