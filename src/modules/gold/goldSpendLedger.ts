import { join } from 'node:path';
import { safeErrorMessage } from '../../utils/errors.ts';
import { localDayKey, nextLocalDayMs } from '../../utils/localDay.ts';
import { asDecimal, asText, recordOf, within } from '../../utils/readers.ts';
import { writeJsonFile } from '../storage/jsonFile.ts';
import { createStrictJsonStore } from '../storage/strictJsonStore.ts';

export type GoldSpendModule = (typeof GOLD_SPEND_MODULE)[keyof typeof GOLD_SPEND_MODULE];

/** The gold that one module has spent on this local day. Charge first, then press. */
export type GoldSpendLedger = {
  /** Null while the ledger can't be read: unknown is never 0. */
  getSpentToday(): number | null;
  chargeGoldSpend(amount: number, options?: ChargeOptions): GoldCharge | FailedCharge;
  /** For a press that provably never left. Answers whether it was written; if not, the gold stays counted. */
  giveBack(charge: GoldCharge): boolean;
};

type GoldCharge = { ok: true; dayKey: string; amount: number; spentToday: number };

export type FailedCharge = { ok: false; reason: 'ledger-unreadable' | 'ledger-write-failed'; message: string };

type ChargeOptions = {
  /** Where no limit rests on the old count, an unreadable ledger begins anew. */
  replacesUnreadable?: boolean;
};

type DayCount = { dayKey: string; spentGold: number };

export const GOLD_SPEND_MODULE = { NPC: 'npc', BUILD: 'build' } as const;

const NOTHING_SPENT: DayCount = { dayKey: '', spentGold: 0 };

const readDayCount = recordOf<DayCount>({ dayKey: asText, spentGold: within(0, Infinity, asDecimal) });

export function createGoldSpendLedger(module: GoldSpendModule, folder: () => string): GoldSpendLedger {
  const path = () => join(folder(), `${module}GoldSpend.json`);
  const store = createStrictJsonStore<DayCount>({
    label: `${module.toUpperCase()} GOLD LEDGER`,
    initial: () => NOTHING_SPENT,
    parse: readDayCount,
  });

  return {
    getSpentToday() {
      const stored = store.read(path());
      return stored.ok ? countForToday(stored.content).spentGold : null;
    },

    chargeGoldSpend(amount, { replacesUnreadable = false } = {}) {
      const stored = store.read(path());
      if (!stored.ok && !replacesUnreadable) return { ok: false, reason: 'ledger-unreadable', message: stored.message };
      const { dayKey, spentGold } = countForToday(stored.ok ? stored.content : NOTHING_SPENT);
      const spentToday = spentGold + amount;
      try {
        writeJsonFile(path(), { dayKey, spentGold: spentToday });
        return { ok: true, dayKey, amount, spentToday };
      } catch (error) {
        return { ok: false, reason: 'ledger-write-failed', message: safeErrorMessage(error) ?? 'not written' };
      }
    },

    giveBack: ({ dayKey, amount }) =>
      store.update(path(), (count) =>
        count.dayKey === dayKey ? { dayKey, spentGold: Math.max(0, count.spentGold - amount) } : count,
      ).ok,
  };
}

/** Tomorrow's count is today's as well: the clock went back over midnight, and that must lift no limit. */
function countForToday(stored: DayCount): DayCount {
  const today = getTodayKey();
  const tomorrow = localDayKey(nextLocalDayMs(Date.now()));
  return [today, tomorrow].includes(stored.dayKey) ? stored : { dayKey: today, spentGold: 0 };
}

export function getTodayKey(): string {
  return localDayKey(Date.now());
}
