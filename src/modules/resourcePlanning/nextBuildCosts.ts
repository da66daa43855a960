import { asFiniteNumber, isRecord } from '../../utils/readers.ts';

/** In the game's own names: wood, clay, iron, crop. */
type SlotCost = { r1: number; r2: number; r3: number; r4: number };

type NextBuildCost = { cost: SlotCost; recordedAtMs: number };

/** What each village of the selected world will pay for its next build; forgotten with the process. */
export type NextBuildCosts = {
  /** The cost by the game's names or by the resources'. False when it is refused or no world is selected. */
  recordNextBuildCost(villageId: string, cost: unknown, options?: { now?: number }): boolean;
  getNextBuildCost(villageId: string, options?: { maxAgeMs?: number | null; nowMs?: number }): NextBuildCost | null;
  clearNextBuildCost(villageId: string): void;
  clearAllNextBuildCosts(): void;
};

const RESOURCE_NAMES = { r1: 'wood', r2: 'clay', r3: 'iron', r4: 'crop' } as const;

export function createNextBuildCosts({
  getSelectedGameWorldUrl,
}: {
  getSelectedGameWorldUrl: () => string | null;
}): NextBuildCosts {
  const costs = new Map<string, NextBuildCost>();

  return {
    recordNextBuildCost(villageId, rawCost, { now = Date.now() } = {}) {
      const key = keyOf(villageId);
      const cost = normalizeCost(rawCost);
      if (!key || !cost) return false;
      costs.set(key, { cost, recordedAtMs: now });
      return true;
    },
    getNextBuildCost(villageId, { maxAgeMs = null, nowMs = Date.now() } = {}) {
      const known = costs.get(keyOf(villageId) ?? '');
      if (!known || (maxAgeMs !== null && nowMs - known.recordedAtMs > maxAgeMs)) return null;
      return { ...known, cost: { ...known.cost } };
    },
    clearNextBuildCost(villageId) {
      costs.delete(keyOf(villageId) ?? '');
    },
    clearAllNextBuildCosts() {
      costs.clear();
    },
  };

  function keyOf(villageId: string): string | null {
    const worldUrl = getSelectedGameWorldUrl();
    return worldUrl && `${worldUrl}|${villageId}`;
  }
}

function normalizeCost(raw: unknown): SlotCost | null {
  if (!isRecord(raw)) return null;
  const amountOf = (slot: keyof SlotCost) => {
    const amount = asFiniteNumber(raw[slot] ?? raw[RESOURCE_NAMES[slot]]);
    return amount !== null && amount >= 0 ? amount : null;
  };
  const r1 = amountOf('r1');
  const r2 = amountOf('r2');
  const r3 = amountOf('r3');
  const r4 = amountOf('r4');
  return r1 === null || r2 === null || r3 === null || r4 === null ? null : { r1, r2, r3, r4 };
}
