/*
 * Answers whether the hero may set out, as a list of blocking codes; he may go exactly when the
 * list is empty. The checks come in groups for the armed state, the decision and the time left,
 * and each exported evaluator joins the groups its stage needs. Raids add the daily cap to the
 * armed state, adventures leave it out. A failed check does not end the evaluation, so the caller
 * gets the reasons together and in a fixed order.
 */
import { HERO_MODE, type HeroMode } from '../settings/heroSettingsTypes.ts';
import { VERDICT } from '../state/decisionState.ts';
import { countRealSendsToday, type RunRecord } from '../state/runRecords.ts';
import type { HeroTiming, HeroTimingTable } from '../timing/heroTiming.ts';
import { adventureLockBudgetMs, sendLockBudgetMs } from './lockBudget.ts';

/** How the hero is armed at this moment. */
export type LiveGateInput = {
  mode: HeroMode;
  /** Of the selected game world, and of the one that live mode was armed for. */
  serverKey: string | null;
  armedServerKey: string | null;
  inspection: boolean;
  maxSendsPerDay: number;
  /** A task could not leave its page, and none has proven a page since. */
  leaveFailed: boolean;
};

/** Every reason why the hero may not set out now, each once. */
export type LiveGateVerdict = { allowed: boolean; blockers: string[] };

export type GatedDecision = {
  verdict: string;
  target: { fresh: boolean } | null;
  world: { mapIdProven: boolean } | null;
  simulation: { approved: boolean } | null;
  liveBlockers: readonly string[];
};

/**
 * The runs and the current time are needed just to count today's sends against the cap, which is
 * why adventures do without them.
 */
type RaidGateInput = LiveGateInput & { runs: readonly RunRecord[]; now: number };
type SendStartInput = RaidGateInput & { remainingMs: number; timings: HeroTimingTable | null };

export const LIVE_GATE_CODE = {
  NO_GO: 'HERO_LIVE_NO_GO',
  NOT_FRESH: 'OASIS_NOT_FRESH',
  MAPID_UNPROVEN: 'MAPID_UNPROVEN',
  SIM_NOT_APPROVED: 'HERO_SIM_NOT_APPROVED',
  DECISION_BLOCKED: 'HERO_LIVE_DECISION_BLOCKED',
  MODE_DRY_RUN: 'HERO_LIVE_MODE_OFF',
  OTHER_SERVER: 'HERO_LIVE_OTHER_SERVER',
  INSPECTION: 'HERO_LIVE_INSPECTION',
  DAILY_CAP: 'HERO_DAILY_CAP',
  LEAVE_FAILED: 'HERO_LEAVE_FAILED',
  TIMING_INVALID: 'HERO_LIVE_TIMING_INVALID',
  BUDGET_SHORT: 'LIVE_BUDGET_SHORT',
} as const;

/**
 * Allows 1 to 64 characters, capitals and underscores, with a letter first. Digits and lower case
 * fail, so free text cannot pass for a code.
 */
export const CODE_PATTERN = /^[A-Z][A-Z_]{0,63}$/;

export function evaluateStaticLiveGate(input: RaidGateInput): LiveGateVerdict {
  return verdictOf(raidBlockers(input));
}

export function evaluateSendStart(input: SendStartInput): LiveGateVerdict {
  return verdictOf(raidBlockers(input), sendBudgetBlockers(input));
}

export function evaluateLiveGate(input: SendStartInput & { decision: GatedDecision | null }): LiveGateVerdict {
  return verdictOf(raidBlockers(input), decisionBlockers(input.decision), sendBudgetBlockers(input));
}

/** An adventure is no raid: the daily cap neither counts nor blocks it. */
export function evaluateStaticAdventureGate(input: LiveGateInput): LiveGateVerdict {
  return verdictOf(staticBlockers(input, { isCapped: false }));
}

export function evaluateAdventureStart(
  input: LiveGateInput & { remainingMs: number; timing: HeroTiming | null },
): LiveGateVerdict {
  // Missing timing stays null here and becomes TIMING_INVALID in budgetBlockers, not a budget of
  // zero that any time left would meet.
  const budgetMs = input.timing && adventureLockBudgetMs(input.timing);
  return verdictOf(staticBlockers(input, { isCapped: false }), budgetBlockers(input.remainingMs, budgetMs));
}

function budgetBlockers(remainingMs: number, budgetMs: number | null): string[] {
  if (budgetMs === null) return [LIVE_GATE_CODE.TIMING_INVALID];
  // Time left equal to the budget is enough. NaN and infinite values count as short.
  return Number.isFinite(remainingMs) && remainingMs >= budgetMs ? [] : [LIVE_GATE_CODE.BUDGET_SHORT];
}

function sendBudgetBlockers({ remainingMs, timings }: SendStartInput): string[] {
  return budgetBlockers(remainingMs, sendLockBudgetMs(timings));
}

function raidBlockers(input: RaidGateInput): string[] {
  // With a cap of 1, no send today gives 0 < 1 and the raid may go; after one send, 1 < 1 fails
  // and the cap blocks.
  const hasSendsLeft = countRealSendsToday(input.runs, input.now) < input.maxSendsPerDay;
  return staticBlockers(input, { isCapped: !hasSendsLeft });
}

function staticBlockers(input: LiveGateInput, { isCapped }: { isCapped: boolean }): string[] {
  const { mode, serverKey, armedServerKey, inspection, leaveFailed } = input;
  const isLive = mode === HERO_MODE.LIVE;
  // The server is compared only in live mode, so a dry run reports just that the mode is off. Two
  // null keys are equal but still block, because a server must be selected.
  return raised([
    !isLive && LIVE_GATE_CODE.MODE_DRY_RUN,
    isLive && (!serverKey || serverKey !== armedServerKey) && LIVE_GATE_CODE.OTHER_SERVER,
    inspection && LIVE_GATE_CODE.INSPECTION,
    isCapped && LIVE_GATE_CODE.DAILY_CAP,
    leaveFailed && LIVE_GATE_CODE.LEAVE_FAILED,
  ]);
}

function decisionBlockers(decision: GatedDecision | null): string[] {
  // A null decision fails the four fixed checks at once and adds no blockers of its own.
  return raised([
    decision?.verdict !== VERDICT.WOULD_SEND && LIVE_GATE_CODE.NO_GO,
    !decision?.target?.fresh && LIVE_GATE_CODE.NOT_FRESH,
    !decision?.world?.mapIdProven && LIVE_GATE_CODE.MAPID_UNPROVEN,
    !decision?.simulation?.approved && LIVE_GATE_CODE.SIM_NOT_APPROVED,
    ...(decision?.liveBlockers ?? []).map((code) => (CODE_PATTERN.test(code) ? code : LIVE_GATE_CODE.DECISION_BLOCKED)),
  ]);
}

function raised(codes: (string | false)[]): string[] {
  return codes.filter((code) => code !== false);
}

function verdictOf(...groups: string[][]): LiveGateVerdict {
  // A Set keeps the first place of each code, so a code raised by two checks appears once, where
  // it first came up.
  const blockers = [...new Set(groups.flat())];
  return { allowed: blockers.length === 0, blockers };
}
