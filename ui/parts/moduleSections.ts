/*
 * Holds types alone, for the sections of the status that the page reads. ModuleStatus adds each
 * section to the snapshot as optional and nullable; since it is an intersection, a name that the
 * snapshot declares too has to satisfy both types. A section that is absent, null or present is
 * thus three cases for whoever reads it.
 */
import type { NextWake } from '../../src/control/status/nextWake.ts';
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';

/** The status with what the page reads of modules that may have no section in it, or one that can't be read. */
export type ModuleStatus = StatusSnapshot & { [Name in keyof ModuleSections]?: ModuleSections[Name] | null };

export type ModuleSections = {
  build: BuildSection;
  military: { enabled: boolean; nextWake: NextWake | null };
  hero: HeroSection;
  market: MarketSection;
  npcExchange: { automatic: AutoNpc; manual?: { running: boolean } | null };
};

export type BuildSection = {
  enabled: boolean;
  nextWake: NextWake | null;
  botTaskQueue: BotTaskQueue;
  /** When and why each village is visited next. */
  capacityDiagnostics?: readonly { villageId: string; nextVisitAt: string | null; nextVisitReason: string | null }[];
};

/** By the village's id. */
export type BotTaskQueue = {
  initialized: boolean;
  /**
   * An id without an entry gives undefined at run time, so a look-up has to allow for that.
   */
  tasksByVillageId: Readonly<Record<string, readonly BotBuildTask[]>>;
  countsByVillageId: Readonly<Record<string, { activeCount: number; heldCount: number }>>;
  /** Villages whose tasks can't be read. */
  errorsByVillageId: Readonly<Record<string, { code: string }>>;
};

export type BotBuildTask = {
  id: string;
  action: { type: string; buildingKey?: string | null; group?: string | null; targetLevel: number };
  lifecycle: { status: string; reason: { code: string; details?: BotTaskReasonDetails } | null };
};

/**
 * Of the two times here, readyAt is a text and arrivalAtMs a number, so they can't be compared
 * before one is converted.
 */
export type BotTaskReasonDetails = { etaState?: string; readyAt?: string | null; arrivalAtMs?: number | null };

/** Times as ISO texts. */
export type HeroSection = {
  enabled: boolean;
  summaryAvailable: boolean;
  /**
   * Null and 'unknown' are separate values; a check for one lets the other through.
   */
  status: 'home' | 'away' | 'dead' | 'reviving' | 'unknown' | null;
  statusObservedAt: string | null;
  healthPercent: number | null;
  healthObservedAt: string | null;
  away: { targetX: number | null; targetY: number | null; arrivalAt: string | null } | null;
  lastSend: { x: number; y: number; sentAt: string } | null;
  nextDecisionAt: string | null;
  pauseReason: string | null;
  resumeAt?: string | null;
  minHealthPercent?: number | null;
  lastDecision?: HeroDecision | null;
};

export type HeroDecision = {
  verdict: 'would-send' | 'no-go';
  reasons: readonly string[];
  reasonDetails: readonly { code: string; value: number; limit: number; source?: string }[];
};

/**
 * Times in this section are numbers, where the hero's section holds ISO texts.
 */
export type MarketSection = {
  enabled: boolean;
  mode: 'live' | 'dry-run';
  state: 'off' | 'not-allowed' | 'long-break' | 'running' | 'idle';
  breakUntilMs: number | null;
  plannedSends: readonly { receiverVillageId: string; reason: string; notBeforeMs: number }[];
  nextWake: { at: number; reason: 'check' | 'send' | 'long-break'; villageId: string | null } | null;
};

export type AutoNpc = {
  autoEnabled: boolean;
  nextCheckAt: number | null;
  scheduleMode: 'smart' | 'timer';
  nextCheckReason: string | null;
  spentToday: number | null;
  /**
   * Null is no zero: describeNpcSpending draws a null limit as ∞, while a limit of 0 is formatted
   * as an amount.
   */
  dailyMaxSpendGold: number | null;
  dailyLimitReached: boolean;
};
