import type { AdventureMemory } from '../adventures/adventurePlan.ts';
import { YIELD_CODES } from '../map/tileSource.ts';
import { DISCOVERY_CODE, HALTING_CODES } from '../oases/discoveryCodes.ts';
import type { HeroTaskKind, HeroTaskResult } from './runtimeTypes.ts';

/** What only this process knows; after a restart the files are enough. */
export type HeroMemory = AdventureMemory & {
  /** While the map can't be trusted, all of the hero's work rests. */
  haltedCode: string | null;
  leaveFailed: boolean;
  lastAttemptWasAwayHint: boolean;
  lastStepWasHero: boolean;
  lastDiscoveryObserved: number | null;
  lastAdventureAttemptMs: number | null;
  cycleBusy: boolean;
  heroTaskInFlight: boolean;
  lastTaskKind: HeroTaskKind | null;
  /** Yields in a row. */
  yieldStreaks: Map<HeroTaskKind, number>;
};

const INTERRUPTED_CODES: readonly string[] = [
  ...YIELD_CODES,
  DISCOVERY_CODE.SESSION_LOST,
  DISCOVERY_CODE.HALTED,
  DISCOVERY_CODE.TIMING_INVALID,
  DISCOVERY_CODE.STATE_UNREADABLE,
];

export function emptyHeroMemory(): HeroMemory {
  return {
    haltedCode: null,
    leaveFailed: false,
    lastAttemptWasAwayHint: false,
    lastStepWasHero: false,
    lastDiscoveryObserved: null,
    lastHeroReadAttemptMs: null,
    lastAdventureAttemptMs: null,
    lastAdventureTaskMs: null,
    lastAdventureTaskHeroAway: false,
    lastAdventureUnreadableMs: null,
    lastPressInMemory: null,
    cycleBusy: false,
    heroTaskInFlight: false,
    lastTaskKind: null,
    yieldStreaks: new Map(),
  };
}

/** Only what it says of the page and of the work on it stays true on another game world. */
export function forgetWorldIn(memory: HeroMemory): void {
  const { cycleBusy, heroTaskInFlight, leaveFailed } = memory;
  Object.assign(memory, emptyHeroMemory(), { cycleBusy, heroTaskInFlight, leaveFailed });
}

/** Null is a task that failed or never ran. */
export function isInterrupted(result: HeroTaskResult | null): boolean {
  return !result || INTERRUPTED_CODES.includes(result.code);
}

export function afterLockedTask(memory: HeroMemory, { halted, leaveFailed, pageProven }: HeroTaskResult): void {
  if (halted && HALTING_CODES.includes(halted)) memory.haltedCode = halted;
  if (leaveFailed) memory.leaveFailed = true;
  else if (pageProven) memory.leaveFailed = false;
}
