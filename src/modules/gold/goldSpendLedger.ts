import { join } from 'node:path';
import { safeErrorMessage } from '../../utils/errors.ts';
import { localDayKey } from '../../utils/localDay.ts';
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

const readDayCount = recordOf<DayCount>({ dayKey: asText, spentGold: within(0, Infinity, asDecimal) });

export function createGoldSpendLedger(module: GoldSpendModule, folder: () => string): GoldSpendLedger {
  const path = () => join(folder(), `${module}GoldSpend.json`);
  const store = createStrictJsonStore<DayCount>({
    label: `${module.toUpperCase()} GOLD LEDGER`,
    initial: () => ({ dayKey: '', spentGold: 0 }),
    parse: readDayCount,
  });
  const spentOn = (dayKey: string, count: DayCount) => (count.dayKey === dayKey ? count.spentGold : 0);

  return {
    getSpentToday() {
      const stored = store.read(path());
      return stored.ok ? spentOn(getTodayKey(), stored.content) : null;
    },

    chargeGoldSpend(amount, { replacesUnreadable = false } = {}) {
      const dayKey = getTodayKey();
      const stored = store.read(path());
      if (!stored.ok && !replacesUnreadable) return { ok: false, reason: 'ledger-unreadable', message: stored.message };
      const spentToday = (stored.ok ? spentOn(dayKey, stored.content) : 0) + amount;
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

export function getTodayKey(): string {
  return localDayKey(Date.now());
}
