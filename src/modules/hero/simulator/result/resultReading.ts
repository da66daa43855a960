/*
 * Holds the shared vocabulary for reading a simulated fight: the shape of the finished reading,
 * two families of reasons, and a small wrapper that pairs a value with the reason for its absence.
 * The two families work on different levels: one rejects the result as a whole, the other explains
 * a single null inside an accepted result.
 */
import type { ResourceType } from '../../combat/reward.ts';

/**
 * Both unions are derived from the constants further down, so a reason added there becomes part of
 * the type by itself.
 */
export type SimulatorResultReason = (typeof SIMULATOR_RESULT_REASON)[keyof typeof SIMULATOR_RESULT_REASON];
export type UnknownReason = (typeof UNKNOWN_REASON)[keyof typeof UNKNOWN_REASON];

/** By column ("t1" to "t11") for the attacker, by unit ("u31") for the defender. */
export type UnitAmounts = Record<string, number>;

/** Why a field of the reading is null, by its name, such as "heroHealthAfter" or "rewardPerResource.clay". */
export type UnknownFields = Record<string, UnknownReason>;

/** The game's numbers for one fight; null is what could not be read with certainty. */
export type SimulatorResultReading = {
  /**
   * The only movement the type admits, so a reading of another kind of attack can't be expressed.
   */
  movement: 'raid';
  heroHealthBefore: number | null;
  heroHealthAfter: number | null;
  heroHealthLoss: number | null;
  heroSurvived: boolean | null;
  attackerStrength: number | null;
  defenderStrength: number | null;
  attackerTribe: number | null;
  defenderTribe: number | null;
  /**
   * Each row may be null on its own, so one unreadable row need not take the others with it.
   */
  attackerUnits: Record<'initial' | 'lost' | 'wounded' | 'result', UnitAmounts | null>;
  defenderInitial: UnitAmounts | null;
  defenderKilled: UnitAmounts | null;
  defenderInitialTotal: number | null;
  defenderKilledTotal: number | null;
  /**
   * A share between 0 and 1, not a percentage; it is null for an empty defence as well as for
   * unreadable rows.
   */
  defenderLossFraction: number | null;
  rewardPerResource: Record<ResourceType, number | null>;
  rewardTotal: number | null;
  observedAt: string;
};

/**
 * Testing ok narrows the other fields. A success can still hold nulls, explained in unknown, while
 * a failure carries one reason and no partial result.
 */
export type SimulatorResultParse =
  | { ok: true; reason: null; result: SimulatorResultReading; unknown: UnknownFields }
  | { ok: false; reason: SimulatorResultReason; result: null; unknown: null };

/** A value of the result, or why there is none. */
export type Shown<T> = { value: T; reason: null } | { value: null; reason: UnknownReason };

/**
 * Reasons for refusing the whole result: with any of these, none of its numbers may be used.
 */
export const SIMULATOR_RESULT_REASON = {
  NO_EVIDENCE: 'simulator-result-no-evidence',
  PAGE_MARKERS_MISSING: 'simulator-result-page-markers-missing',
  RESULTS_MISSING: 'simulator-result-results-missing',
  FRESHNESS_UNPROVEN: 'simulator-result-freshness-unproven',
  STALE: 'simulator-result-stale',
  INPUTS_UNVERIFIABLE: 'simulator-result-inputs-unverifiable',
  INPUTS_MISMATCH: 'simulator-result-inputs-mismatch',
  MOVEMENT_UNREADABLE: 'simulator-result-movement-unreadable',
  EVENT_TYPE_UNREADABLE: 'simulator-result-event-type-unreadable',
  MOVEMENT_NOT_RAID: 'simulator-result-movement-not-raid',
  OBSERVED_AT_MISSING: 'simulator-result-observed-at-missing',
} as const;

/**
 * Reasons for one missing value; the rest of the result can still stand.
 */
export const UNKNOWN_REASON = {
  ROW_MISSING: 'simulator-result-unit-row-missing',
  CELL_UNREADABLE: 'simulator-result-unit-cell-unreadable',
  UNIT_ICONS_UNREADABLE: 'simulator-result-unit-icons-unreadable',
  LOSS_SIGN_UNEXPECTED: 'simulator-result-loss-sign-unexpected',
  DEFENDER_ROWS_INCONSISTENT: 'simulator-result-defender-rows-inconsistent',
  NO_DEFENDER_TROOPS: 'simulator-result-no-defender-troops',
  HERO_COLUMN_UNPROVEN: 'simulator-result-hero-column-unproven',
  HERO_NOT_IN_ATTACK: 'simulator-result-hero-not-in-attack',
  HEALTH_LINE_MISSING: 'simulator-result-health-line-missing',
  HEALTH_LINE_UNRECOGNIZED: 'simulator-result-health-line-unrecognized-language-dependent',
  HEALTH_LINE_IMPLAUSIBLE: 'simulator-result-health-line-implausible',
  HEALTH_SOURCES_DISAGREE: 'simulator-result-health-sources-disagree',
  SURVIVAL_CONTRADICTED: 'simulator-result-hero-survival-contradicted',
  STRENGTH_UNREADABLE: 'simulator-result-combat-strength-unreadable',
  REWARDS_ABSENT: 'simulator-result-rewards-absent',
  REWARD_UNREADABLE: 'simulator-result-reward-unreadable',
  TRIBE_UNREADABLE: 'simulator-result-tribe-unreadable',
} as const;

/**
 * Test the reason and not the value to see whether something is shown, because 0 and false are
 * proper values here.
 */
export const shown = <T>(value: T): Shown<T> => ({ value, reason: null });

/**
 * Typed with never, so the same object fits wherever a Shown of any type is wanted, be it a
 * number, a boolean or a row.
 */
export const notShown = (reason: UnknownReason): Shown<never> => ({ value: null, reason });

/**
 * Only null turns into the reason: a value of 0 comes back as shown, and the reason passed in is
 * then dropped.
 */
export function shownOr<T>(value: T | null, reason: UnknownReason): Shown<T> {
  return value === null ? notShown(reason) : shown(value);
}
