/*
 * Estimates the outcome of one hero fighting a group of animals. The input is checked step by
 * step, and the first fault ends it with a reason in place of numbers. Otherwise the ratio of the
 * weaker to the stronger side is raised to an exponent that depends on the number of fighters, and
 * the type of event turns it into losses for both. Health lost, kills and experience all follow
 * from those losses.
 */
import { clamp } from '../../../utils/numbers.ts';
import {
  type AnimalCounts,
  type AnimalsReason,
  killedAnimals,
  normalizeAnimals,
  type OasisDefence,
  oasisDefence,
  totalAnimals,
  totalUpkeep,
} from './animals.ts';

export type EventType = (typeof EVENT_TYPE)[keyof typeof EVENT_TYPE];

export type RaidInput = {
  heroStrength: number | null;
  /** A fraction: 0.05 for 5 %. */
  offBonus?: number | null;
  mounted: boolean | null;
  animals: AnimalCounts | null;
  /** By its name, or by the game's code. */
  eventType: string | number;
  /** In health points. */
  damageReduction?: number | null;
};

/**
 * A null reason marks the complete result; testing for it lets the compiler treat the numbers as
 * present.
 */
export type KnownRaid = RaidNumbers & { defence: OasisDefence; assumed: true; reason: null };

/**
 * The defence may still be known here, because it depends on the animals alone.
 */
type UnknownRaid = Record<keyof RaidNumbers, null> & {
  defence: OasisDefence | Record<keyof OasisDefence, null>;
  assumed: true;
  reason: RaidReason;
};

/** An estimate of the hero's fight, alone, against the animals of an oasis. */
export type RaidSimulation = KnownRaid | UnknownRaid;

type RaidReason =
  | AnimalsReason
  | 'hero-strength-invalid'
  | 'off-bonus-invalid'
  | 'mounted-unknown'
  | 'damage-reduction-invalid'
  | 'event-type-invalid';

type RaidNumbers = {
  attackerWins: boolean;
  attackerLossFraction: number;
  defenderLossFraction: number;
  expectedHealthLossPoints: number;
  attack: number;
  /** Against cavalry when he rides, else against infantry. */
  defenceUsed: number;
  margin: number;
  massExponent: number;
  heroDies: boolean;
  animalsKilled: AnimalCounts;
  expectedXp: number;
  eventType: EventType;
};

export const EVENT_TYPE = { RAID: 'raid', NORMAL: 'normal' } as const;
const MASS_EXPONENT_MIN = 1.2578;
const MASS_EXPONENT_MAX = 1.5;

/**
 * Keys are strings because the lookup converts its input first, so 4 and '4' both find the raid.
 */
const EVENT_TYPES = new Map<string, EventType>([
  [EVENT_TYPE.RAID, EVENT_TYPE.RAID],
  ['4', EVENT_TYPE.RAID],
  [EVENT_TYPE.NORMAL, EVENT_TYPE.NORMAL],
  ['3', EVENT_TYPE.NORMAL],
]);

/** The more take part in a fight, the less a small advantage saves. */
export function massExponent(totalUnits: number): number {
  // Up to about 1000 units the upper bound applies. From there the exponent falls, and since the
  // ratio is at most 1, a smaller exponent means a larger loss for the winner.
  return clamp(2 * (1.8592 - totalUnits ** 0.015), MASS_EXPONENT_MIN, MASS_EXPONENT_MAX);
}

export function simulateRaid(input: RaidInput): RaidSimulation {
  // The defaults replace undefined but not null: a bonus left out is 0, while one that is null is
  // refused below.
  const { heroStrength, offBonus = 0, mounted, damageReduction = 0 } = input;
  const { counts, reason } = normalizeAnimals(input.animals);
  if (!counts) return unknownSimulation(reason, { infantry: null, cavalry: null });
  // Reckoned before the other checks, so that a refusal for an unknown horse can still report both
  // defences.
  const defence = oasisDefence(counts);
  const eventType = EVENT_TYPES.get(String(input.eventType));

  if (!isAmount(heroStrength) || heroStrength === 0) return unknownSimulation('hero-strength-invalid', defence);
  if (!isAmount(offBonus)) return unknownSimulation('off-bonus-invalid', defence);
  if (mounted === null) return unknownSimulation('mounted-unknown', defence);
  if (!isAmount(damageReduction)) return unknownSimulation('damage-reduction-invalid', defence);
  if (!eventType) return unknownSimulation('event-type-invalid', defence);

  const attack = heroStrength * (1 + offBonus);
  const defenceUsed = mounted ? defence.cavalry : defence.infantry;
  // The 1 stands for the hero himself.
  const exponent = massExponent(1 + totalAnimals(counts));
  // Equal strength is a defeat for the hero.
  const attackerWins = attack > defenceUsed;
  // The weaker side is divided by the stronger, which keeps the balance at 1 or below whoever
  // wins.
  const { winner, loser } = lossFractions(
    (attackerWins ? defenceUsed / attack : attack / defenceUsed) ** exponent,
    eventType,
  );
  const [attackerLossFraction, defenderLossFraction] = attackerWins ? [winner, loser] : [loser, winner];
  const animalsKilled = killedAnimals(counts, defenderLossFraction);

  return {
    attackerWins,
    attackerLossFraction,
    defenderLossFraction,
    expectedHealthLossPoints: healthLossPoints(attackerLossFraction, damageReduction),
    defence,
    attack,
    defenceUsed,
    margin: attack / defenceUsed,
    massExponent: exponent,
    heroDies: attackerLossFraction >= 1,
    animalsKilled,
    expectedXp: totalUpkeep(animalsKilled),
    eventType,
    assumed: true,
    reason: null,
  };
}

/**
 * Refuses NaN, infinity and negative numbers as well as null; 0 passes, which is why strength
 * needs a test of its own.
 */
function isAmount(value: number | null): value is number {
  return value !== null && Number.isFinite(value) && value >= 0;
}

/** A raid ends before a side is wiped out; an attack does not. */
function lossFractions(balance: number, eventType: EventType): { winner: number; loser: number } {
  if (eventType === EVENT_TYPE.NORMAL) return { winner: balance, loser: 1 };
  // The two shares add up to 1: a balance of 0.30 gives 0.23 for the winner and 0.77 for the
  // loser.
  return { winner: balance / (1 + balance), loser: 1 / (1 + balance) };
}

function healthLossPoints(lossFraction: number, damageReduction: number): number {
  // Total loss is settled first, so damage reduction cannot lower it. Otherwise the points are
  // rounded before the reduction, and 14 - 30 ends at 0. A fraction of 0.996 also rounds to 100
  // points, although heroDies stays false.
  return lossFraction >= 1 ? 100 : Math.max(0, Math.round(100 * lossFraction) - damageReduction);
}

function unknownSimulation(reason: RaidReason, defence: UnknownRaid['defence']): UnknownRaid {
  return {
    attackerWins: null,
    attackerLossFraction: null,
    defenderLossFraction: null,
    expectedHealthLossPoints: null,
    defence,
    attack: null,
    defenceUsed: null,
    margin: null,
    massExponent: null,
    heroDies: null,
    animalsKilled: null,
    expectedXp: null,
    eventType: null,
    assumed: true,
    reason,
  };
}
