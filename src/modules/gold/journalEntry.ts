/*
 * Defines what a journal entry looks like and turns unknown data into one. The fields that sums
 * and lookups need must all be sound or the whole entry is refused. The village name, the purchase
 * and the detail only inform, so a bad value there becomes null and the entry stays.
 */
import {
  asFilledText,
  asFiniteNumber,
  asInteger,
  asText,
  isRecord,
  listOf,
  oneOf,
  recordOf,
  within,
} from '../../utils/readers.ts';
import { GOLD_SPEND_MODULE, type GoldSpendModule } from './goldSpendLedger.ts';

export type GoldSpendJournalEntry = GoldSpendResult & {
  id: string;
  at: string;
  /**
   * Stored beside the time, so the day's sum compares keys and does not work out the day again.
   */
  dayKey: string;
  module: GoldSpendModule;
  serverKey: string;
  villageId: string;
  villageName: string | null;
  what: GoldPurchase | null;
};

/** How a spend has ended; `gold` is what stays counted. */
export type GoldSpendResult = { gold: number; outcome: GoldSpendOutcome; reason: string; detail?: string | null };

type GoldSpendOutcome = (typeof GOLD_SPEND_OUTCOMES)[number];

export type GoldPurchase =
  | { kind: 'build-orders'; orders: readonly FinishedOrder[] }
  | { kind: 'npc-exchange'; resources: Record<'lumber' | 'clay' | 'iron' | 'crop', number>; total: number | null };

export type FinishedOrder = { buildingName: string; targetLevel: number };

/**
 * Serves both as the source of the type and as the list checked at run time; taking a word out
 * makes stored entries that use it unreadable.
 */
const GOLD_SPEND_OUTCOMES = ['finished', 'exchanged', 'use-click-failed', 'outcome-not-proven', 'not-spent'] as const;

const readRequired = recordOf<Omit<GoldSpendJournalEntry, 'villageName' | 'what' | 'detail'>>({
  id: asFilledText,
  at: asFilledText,
  dayKey: asFilledText,
  module: oneOf(Object.values(GOLD_SPEND_MODULE)),
  serverKey: asFilledText,
  villageId: asFilledText,
  gold: within(0, Infinity, asInteger),
  outcome: oneOf(GOLD_SPEND_OUTCOMES),
  reason: asFilledText,
});
const readOrders = listOf(recordOf<FinishedOrder>({ buildingName: asText, targetLevel: asInteger }));
const amount = asFiniteNumber;
const readResources = recordOf({ lumber: amount, clay: amount, iron: amount, crop: amount });

export function readJournalEntry(raw: unknown): GoldSpendJournalEntry | null {
  const required = readRequired(raw);
  // The required fields are known to be sound by now; this check lets the optional ones be read
  // from the raw record.
  if (!required || !isRecord(raw)) return null;
  const villageName = asFilledText(raw.villageName);
  return { ...required, villageName, what: readPurchase(raw.what), detail: asText(raw.detail) };
}

function readPurchase(raw: unknown): GoldPurchase | null {
  if (!isRecord(raw)) return null;
  const orders = raw.kind === 'build-orders' && readOrders(raw.orders);
  // An empty list is truthy and is kept as a purchase without orders; only a list that was refused
  // falls through.
  if (orders) return { kind: 'build-orders', orders };
  const resources = raw.kind === 'npc-exchange' && readResources(raw.resources);
  // The total may be missing, but without its four resources an exchange is dropped as a whole.
  return resources ? { kind: 'npc-exchange', resources, total: asFiniteNumber(raw.total) } : null;
}
