/*
 * Declares what goes into and comes out of a raid decision. The inputs are plain values where one
 * task can work with a single answer, and functions where the answer may change while it runs,
 * such as the time, the stop check and the gate's input.
 */
import type { Range } from '../../../config/timing.ts';
import type { VillageRecord } from '../../../config/village.ts';
import type { HeroCombat } from '../combat/heroCombat.ts';
import type { AutoDodgeWindowInput } from '../gate/autoDodgeWindow.ts';
import type { LiveGateInput } from '../gate/liveGate.ts';
import type { ReadHeroOptions, ReusableHeroRead } from '../heroPage/readHero.ts';
import type { HoverTileSource, StopCheck } from '../map/tileSource.ts';
import { FRESH_READ_CODE } from '../oases/discoveryCodes.ts';
import type { HeroMode, OasisSettings } from '../settings/heroSettingsTypes.ts';
import type { HeroStore } from '../state/heroStore.ts';
import type { OasisDecision } from '../state/oasisDecision.ts';
import type { PreSendRecord } from '../state/simulatorCycle.ts';
import type { HeroTimingTable } from '../timing/heroTiming.ts';

/** What the decision and the simulator's runs both stand on. */
export type RaidTaskInputs = {
  store: HeroStore;
  villages: readonly VillageRecord[];
  oasisSettings: OasisSettings;
  mode: HeroMode;
  /**
   * Called anew for each ranking, so a dodge that begins during a hover is seen by the second one.
   */
  autoDodge: () => AutoDodgeWindowInput | null;
  activateHomeVillage: (village: VillageRecord) => Promise<boolean>;
  /**
   * Gives a code when the task should break off; that code becomes the task's result.
   */
  shouldStop: StopCheck;
  now: () => number;
};

export type DecisionTaskInputs = RaidTaskInputs & {
  heroPage: ReadHeroOptions['heroPage'];
  readHeroWhenAway: boolean;
  /**
   * Null if there is no earlier read to use again.
   */
  reuseHero: ReusableHeroRead | null;
  hoverSource: HoverTileSource;
  animalsStaleHours: Range;
  combat: HeroCombat;
  /**
   * `gateInput` is called only when a decision is recorded, so the gate judges the conditions of
   * that moment.
   */
  live: { gateInput: () => LiveGateInput; sendStartBudgetMs: number; timings: HeroTimingTable };
};

export type DecisionTaskResult = {
  code: string;
  /** Null after a stop. */
  decision: OasisDecision | null;
  /** The hero page was read in this task. */
  pageProven?: boolean;
  /**
   * Set only by a stop; it names the step that broke off.
   */
  phase?: string;
  /**
   * Null if the plan couldn't be stored; absent if no simulator cycle was planned.
   */
  preSend?: PreSendRecord | null;
};

/**
 * Two codes are taken over from the fresh reads, so a write that fails during a hover is
 * recognised by the same value.
 */
export const DECISION_TASK_CODE = {
  DONE: 'HERO_DECISION_DONE',
  STATE_UNREADABLE: FRESH_READ_CODE.STATE_UNREADABLE,
  STATE_WRITE_FAILED: FRESH_READ_CODE.STATE_WRITE_FAILED,
} as const;
