/*
 * Counts events by UTC day in one file for the selected world, holding at most the day being
 * counted and the one counted before it. Both ways of counting end in add, which moves the day on,
 * applies the change to the totals and to the village if there is one, and saves. No timer runs: a
 * day is closed when the next count or read finds that it is past.
 */
import { jsonCopy } from '../../utils/jsonCopy.ts';
import type { JsonRecord } from '../../utils/readers.ts';
import {
  ACCOUNT_ONLY_COUNTERS,
  asUsageDay,
  type CounterBucket,
  type ScalarCounter,
  type UsageDay,
  utcDayKey,
} from './usageDay.ts';
import { asUnitKey, asVillageId, MAX_COUNT } from './values.ts';
import { createWorldStateFile, type TelemetryFolder } from './worldStateFile.ts';

/** Counts what the bot does in the selected world, day by day. A count answers whether it was taken. */
export type UsageCounterStore = {
  count(counter: ScalarCounter, options?: CountOptions): boolean;
  countUnits(villageId: CountedVillage, unitKey: string, amount: number): boolean;
  /** The last finished day, then the one being counted; null while no world is selected. */
  getUsage(): Usage | null;
};

export type Usage = { days: (UsageDay & { final: boolean })[] };
export type CountedVillage = string | number | null | undefined;
type CountOptions = { villageId?: CountedVillage; amount?: number };

type UsageState = { current: UsageDay | null; closed: UsageDay | null };

const USAGE_FILE_NAME = 'usage.json';
const USAGE_UNREADABLE_CODE = 'TELEMETRY_USAGE_UNREADABLE';

export function createUsageCounterStore({
  now = Date.now,
  ...folder
}: TelemetryFolder & { now?: () => number }): UsageCounterStore {
  const file = createWorldStateFile<UsageState>({
    ...folder,
    fileName: USAGE_FILE_NAME,
    version: 1,
    createEmpty: () => ({ current: null, closed: null }),
    readState,
    unreadableCode: USAGE_UNREADABLE_CODE,
  });

  return {
    count(counter, { villageId, amount = 1 } = {}) {
      // The callback may run twice, on the totals and on the village's bucket, so it must work
      // from the bucket it is given. Counters of the account pass null as their village.
      return add(ACCOUNT_ONLY_COUNTERS.includes(counter) ? null : villageId, amount, (bucket) => {
        bucket[counter] = capped(bucket[counter], amount);
      });
    },
    countUnits(villageId, unitKey, amount) {
      // Refused before the file is opened, so a bad key changes nothing.
      if (!asUnitKey(unitKey)) return false;
      return add(villageId, amount, (bucket) => {
        const ordered = bucket.militaryUnitsOrdered;
        bucket.militaryUnitsOrdered = { ...ordered, [unitKey]: capped(ordered?.[unitKey], amount) };
      });
    },
    getUsage() {
      const entry = file.open();
      if (!entry) return null;
      // A day closed here is closed only in the answer. The stored state moves on with the next
      // count.
      const { closed, current } = closePastDay(jsonCopy(entry.state), utcDayKey(now()));
      // Days that are null are skipped, and final is told by identity with the closed day.
      return { days: [closed, current].flatMap((day) => (day ? { ...day, final: day === closed } : [])) };
    },
  };

  function add(rawVillageId: CountedVillage, amount: number, addTo: (bucket: CounterBucket) => void): boolean {
    // An amount of 0 is refused like a negative or a fraction, so callers may pass 0 for nothing
    // to count.
    const entry = Number.isInteger(amount) && amount > 0 ? file.open() : null;
    if (!entry) return false;
    const day = utcDayKey(now());
    // Assigned onto the same state object, because the entry that holds it is what gets saved.
    const state: UsageState = Object.assign(entry.state, closePastDay(entry.state, day));
    state.current ??= { day, totals: {}, villages: {} };
    const { totals, villages } = state.current;
    addTo(totals);
    const villageId = asVillageId(rawVillageId);
    if (villageId) {
      villages[villageId] ??= {};
      addTo(villages[villageId]);
    }
    file.save(entry);
    return true;
  }
}

/** A day that lies ahead, because the clock went back, is counted on. */
function closePastDay(state: UsageState, today: string): UsageState {
  // Days compare as text because their form has a fixed width. Closing a day drops the one closed
  // before it.
  return state.current && state.current.day < today ? { current: null, closed: state.current } : state;
}

function capped(counted: number | undefined, amount: number): number {
  // Beyond MAX_COUNT, asCount would refuse the number on reading and the counter would be lost, so
  // it stays at the limit.
  return Math.min(MAX_COUNT, (counted ?? 0) + amount);
}

function readState(stored: JsonRecord): UsageState | null {
  const current = asUsageDay(stored.current);
  const closed = asUsageDay(stored.closed);
  // Null is a valid day that does not exist yet. A member that is absent or does not read refuses
  // the whole file instead of silently starting again from zero.
  return (current || stored.current === null) && (closed || stored.closed === null) ? { current, closed } : null;
}
