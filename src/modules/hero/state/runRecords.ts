/*
 * Describes the log of the hero's raids and adventures, which share one list, and answers
 * questions about it. withAppendedRun adds a record at the end and limits how many attempts that
 * never began are kept. The other functions look at sent raids and pass over adventures. The order
 * of the list matters, since room is made from its front.
 */
import { isSameLocalDay } from '../../../utils/localDay.ts';
import { asRecord } from '../../../utils/readers.ts';
import { timeOf } from '../timing/isoTime.ts';
import type { Danger } from './adventureState.ts';
import type { AnimalCounts } from './oasesState.ts';
import type { DecisionHero, DecisionSimulation, Objections } from './oasisDecision.ts';

export type RunOutcome = (typeof RUN_OUTCOME)[keyof typeof RUN_OUTCOME];
type AdventureRunOutcome = (typeof ADVENTURE_RUN_OUTCOME)[keyof typeof ADVENTURE_RUN_OUTCOME];

/**
 * The type promises records, but a stored list may hold other entries, such as null;
 * withAppendedRun copes with them and keeps them.
 */
export type RunsState = { version: 1; runs: RunRecord[] };

/**
 * The outcomes of the two kinds share no value, so the outcome alone tells a raid from an
 * adventure.
 */
export type RunRecord = OasisRun | AdventureRun;

/** What every record of a raid has, sent or not. */
export type OasisRun = {
  id: string;
  outcome: RunOutcome;
  verdict: string;
  decidedAt: string;
  sentAt: string | null;
  mapId: number;
  x: number;
  y: number;
  verified?: boolean | null;
  outboundSeconds?: number | null;
};

/** All that a decision leaves of itself. */
export type OasisRunRecord = OasisRun &
  Objections & {
    distanceFields: number | null;
    warnings: string[];
    liveBlockers: string[];
    hero: Pick<DecisionHero, 'healthPercent' | 'fightingStrength' | 'mounted' | 'observedAt'> & {
      offBonusPercent: number | null;
    };
    animalsBefore: AnimalCounts | null;
    animalsAt: string | null;
    animalsFresh: boolean;
    farmListUnproven: boolean;
    simulation: Omit<DecisionSimulation, 'simulatedAt'> | null;
    predicted: RaidPrediction | null;
    report: null;
    outboundSec: number | null;
    returnSec: null;
    deviation: null;
  };

export type RaidPrediction = {
  lossPct: number | null;
  healthAfter: number | null;
  margin: number | null;
  attackerWins: boolean | null;
  defenderLossFraction: number | null;
  rewardTotal: number | null;
  xp: number | null;
  assumed: boolean;
  source: 'game' | 'model';
};

export type AdventureRun = {
  id: string;
  kind: 'adventure';
  outcome: AdventureRunOutcome;
  at: string;
  number: number;
  place: string;
  danger: Danger;
  durationSeconds: number;
  arrivalAt: string | null;
  arrivalClock: string | null;
  blockers: string[];
  reasonCode: string | null;
};

export const RUN_OUTCOME = { DRY_RUN: 'dry-run', SENT: 'sent', ABORTED: 'aborted', REFUSED: 'refused' } as const;

export const ADVENTURE_RUN_OUTCOME = {
  DRY_RUN: 'adventure-dry-run',
  STARTED: 'adventure-started',
  NOT_STARTED: 'adventure-not-started',
  UNKNOWN: 'adventure-unknown',
} as const;

/**
 * One limit for raids and adventures together, and for aborted, refused and not started ones as
 * well as dry runs.
 */
const DRY_RUN_RECORDS_KEPT = 200;

/**
 * Sent raids and started adventures are not listed, nor are adventures with an unknown outcome,
 * which may have begun: these are kept without limit. The element type is unknown so that includes
 * takes whatever a stored record holds.
 */
const NEVER_LEFT: readonly unknown[] = [
  RUN_OUTCOME.DRY_RUN,
  RUN_OUTCOME.ABORTED,
  RUN_OUTCOME.REFUSED,
  ADVENTURE_RUN_OUTCOME.DRY_RUN,
  ADVENTURE_RUN_OUTCOME.NOT_STARTED,
];

/** Only the oldest records of journeys that never began make room. */
export function withAppendedRun(runs: readonly RunRecord[], record: RunRecord): RunRecord[] {
  const all = [...runs, record];
  const neverLeft = all.filter((run) => NEVER_LEFT.includes(asRecord(run)?.outcome));
  // Spares the last 200: with 200 or fewer the slice is empty and nothing goes, with 203 the first
  // three go. The new record stands last, so it is not dropped itself.
  const dropped = new Set(neverLeft.slice(0, -DRY_RUN_RECORDS_KEPT));
  return all.filter((run) => !dropped.has(run));
}

/**
 * Needs a real record, as a null entry would throw here: pass the list that readRuns gives, not
 * the one in the file.
 */
export function isSentRun(run: RunRecord): run is OasisRun {
  return run.outcome === RUN_OUTCOME.SENT;
}

/**
 * Goes by the local calendar day and not by the last 24 hours: a raid sent at 23:50 no longer
 * counts at 00:10. What matters is when it was sent, not when it was decided.
 */
export function countRealSendsToday(runs: readonly RunRecord[], nowMs: number): number {
  return runs.filter((run) => isSentRun(run) && isSameLocalDay(timeOf(run.sentAt), nowMs)).length;
}

/** Of two that were sent at the same time, the first. */
export function newestSentRun(runs: readonly RunRecord[]): { run: OasisRun; sentMs: number } | null {
  let newest: { run: OasisRun; sentMs: number } | null = null;
  for (const run of runs.filter(isSentRun)) {
    const sentMs = timeOf(run.sentAt);
    // A run whose time cannot be read is passed over. The strict comparison keeps the first of
    // equals: of 10:00, 12:00 and 12:00 the second run wins. The list need not be in order of
    // sending.
    if (sentMs !== null && (!newest || sentMs > newest.sentMs)) newest = { run, sentMs };
  }
  return newest;
}
