/*
 * Sets which counters a usage day has and reads such a day from raw data. Totals and villages pass
 * through the same bucket reader with different lists, so a counter of the account is not read
 * from a village. The store reads its file this way, and the report builder reads the days once
 * more before sending them.
 */
import { toIso } from '../../utils/isoTime.ts';
import { knownMembers, unlessEmpty } from '../../utils/knownMembers.ts';
import { asRecord, isRecord, type Reader } from '../../utils/readers.ts';
import { asCount, asVillageId, readMembers, readUnitCounts, type UnitCounts } from './values.ts';

export type ScalarCounter = (typeof USAGE_SCALAR_COUNTERS)[number];

/** What was never counted is absent. */
export type CounterBucket = { [Counter in ScalarCounter]?: number } & { militaryUnitsOrdered?: UnitCounts };

/** What the bot did on one UTC day, in the whole account and by village. */
export type UsageDay = { day: string; totals: CounterBucket; villages: Record<string, CounterBucket> };

/**
 * The ScalarCounter type comes from this list, and its order is the order in which counters are
 * read into a bucket.
 */
const USAGE_SCALAR_COUNTERS = [
  'militaryOrders',
  'militaryOrderFailures',
  'militaryBuildingsPaused',
  'farmCycles',
  'farmListsStarted',
  'autoDodgeScheduled',
  'autoDodgeExecuted',
  'autoDodgeFailed',
  'attacksDetected',
  'npcExchanges',
  'npcGoldSpent',
] as const;

export const ACCOUNT_ONLY_COUNTERS: readonly ScalarCounter[] = [
  'farmCycles',
  'farmListsStarted',
  'npcExchanges',
  'npcGoldSpent',
];

/**
 * A counter added to the full list is also kept by village, unless it is named among those of the
 * account.
 */
const USAGE_VILLAGE_COUNTERS = USAGE_SCALAR_COUNTERS.filter((counter) => !ACCOUNT_ONLY_COUNTERS.includes(counter));
const DAY = /^\d{4}-\d{2}-\d{2}$/;

/** A day with its counters in their order, and without the villages that have none. */
export const asUsageDay: Reader<UsageDay> = (raw) => {
  const { day, totals, villages } = asRecord(raw) ?? {};
  // A wrong day or container refuses the whole day, while a single counter that does not read is
  // just left out.
  if (typeof day !== 'string' || !DAY.test(day) || !isRecord(totals) || !isRecord(villages)) return null;
  return {
    day,
    totals: readBucket(totals, USAGE_SCALAR_COUNTERS),
    villages: readMembers(villages, asVillageId, (bucket) => unlessEmpty(readBucket(bucket, USAGE_VILLAGE_COUNTERS))),
  };
};

export function utcDayKey(nowMs: number): string {
  // The first ten characters of the ISO text are the date: "2026-05-01T12:00:00.000Z" gives
  // "2026-05-01".
  return toIso(nowMs).slice(0, 10);
}

function readBucket(raw: unknown, counters: readonly ScalarCounter[]): CounterBucket {
  const stored = asRecord(raw) ?? {};
  return knownMembers({
    ...Object.fromEntries(counters.map((counter) => [counter, asCount(stored[counter])])),
    militaryUnitsOrdered: unlessEmpty(readUnitCounts(stored.militaryUnitsOrdered)),
  });
}
