import { clamp } from '../utils/numbers.ts';
import { NPC_RUN_NOW_LABEL } from './tasks.ts';

/** How long each module is expected to keep the game page, learned from its last holds. */
export type HoldEstimates = {
  note(label: string, durationMs: number): void;
  expectedMs(label: string): number;
};

/** Before anything is learned. */
const HOLD_DEFAULTS_MS: Readonly<Record<string, number>> = {
  FARM: 180_000,
  BUILD: 120_000,
  MARKET: 120_000,
  MILITARY: 60_000,
  NPC_EXCHANGE: 45_000,
  FARM_SCOUT: 45_000,
  HERO: 90_000,
  LIVE_STATUS: 10_000,
  VILLAGE_STATISTICS: 45_000,
  VILLAGE_CAPITAL: 50_000,
};

const OTHER_HOLD_MS = 60_000;
const REMEMBERED_HOLDS = 5;
const SAFETY_FACTOR = 1.5;
const BOUNDS_MS = [5_000, 900_000] as const;

export function createHoldEstimates(defaults = HOLD_DEFAULTS_MS): HoldEstimates {
  const holds = new Map<string, number[]>();

  return {
    note(label, durationMs) {
      const kind = kindOf(label);
      holds.set(kind, [...(holds.get(kind) ?? []), durationMs].slice(-REMEMBERED_HOLDS));
    },
    expectedMs(label) {
      const kind = kindOf(label);
      const seen = holds.get(kind);
      const expected = seen ? SAFETY_FACTOR * Math.max(...seen) : (defaults[kind] ?? OTHER_HOLD_MS);
      return clamp(Math.round(expected), ...BOUNDS_MS);
    },
  };
}

/** The exchange that the owner starts by hand takes as long as the automatic one. */
function kindOf(label: string): string {
  return label === NPC_RUN_NOW_LABEL ? 'NPC_EXCHANGE' : label;
}
