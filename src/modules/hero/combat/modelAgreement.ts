/*
 * Compares a simulated fight with what the game's simulator reported and says whether they agree,
 * disagree or cannot be told apart. One entry is built for each part of the reading that can be
 * compared. The list of checks is then walked twice, first for an entry that failed and then for
 * one that is absent, so its order picks the reason when several apply. A new check needs both a
 * row in that list and code that fills its entry.
 */
import { ANIMAL_TYPES, type AnimalCounts, normalizeAnimals } from './animals.ts';
import type { KnownRaid, RaidSimulation } from './raidSimulation.ts';
import { estimateReward, RESOURCE_TYPES, type ResourceType } from './reward.ts';

type AgreementReason = keyof typeof AGREEMENT_REASON;

/** What the game's own simulator says of a fight; null is what could not be read. */
export type ComparedReading = {
  attackerStrength: number | null;
  defenderStrength: number | null;
  defenderInitial: AnimalCounts | null;
  defenderKilled: AnimalCounts | null;
  heroSurvived: boolean | null;
  heroHealthLoss: number | null;
  defenderLossFraction: number | null;
  rewardPerResource: Record<ResourceType, number | null> | null;
};

export type AgreementResult = {
  /** Null when the reading lacks too much to tell. */
  agree: boolean | null;
  reason: AgreementReason;
  checks: Checks;
};

/**
 * A null ok means that the comparison was impossible; it counts neither as failed nor as missing.
 */
type Check = { model: unknown; game: unknown; ok: boolean | null; note?: string };
/**
 * Partial because an entry is left out when the reading lacks its value, and that absence is what
 * later gives the missing reason.
 */
type Checks = Partial<Record<(typeof CHECKS)[number]['name'], Check>>;

/** The model may overstate the hero's loss a little, and never understate it. */
const AGREEMENT_TOLERANCE = { healthLossOverPoints: 2, lossFraction: 0.01 } as const;

const AGREEMENT_REASON = {
  AGREES: 'AGREES',
  MODEL_UNKNOWN: 'MODEL_UNKNOWN',
  READING_MISSING: 'READING_MISSING',
  READING_STRENGTH_UNKNOWN: 'READING_STRENGTH_UNKNOWN',
  READING_KILLS_UNKNOWN: 'READING_KILLS_UNKNOWN',
  READING_LOSS_FRACTION_UNKNOWN: 'READING_LOSS_FRACTION_UNKNOWN',
  READING_SURVIVAL_UNKNOWN: 'READING_SURVIVAL_UNKNOWN',
  READING_HEALTH_UNKNOWN: 'READING_HEALTH_UNKNOWN',
  ATTACK_MISMATCH: 'ATTACK_MISMATCH',
  DEFENCE_MISMATCH: 'DEFENCE_MISMATCH',
  KILLS_MISMATCH: 'KILLS_MISMATCH',
  SURVIVAL_MISMATCH: 'SURVIVAL_MISMATCH',
  HEALTH_LOSS_OUT_OF_TOLERANCE: 'HEALTH_LOSS_OUT_OF_TOLERANCE',
  LOSS_FRACTION_OUT_OF_TOLERANCE: 'LOSS_FRACTION_OUT_OF_TOLERANCE',
  REWARD_MISMATCH: 'REWARD_MISMATCH',
} as const;

/** In the order in which they decide. */
const CHECKS = [
  { name: 'attack', failed: 'ATTACK_MISMATCH', missing: 'READING_STRENGTH_UNKNOWN' },
  { name: 'defence', failed: 'DEFENCE_MISMATCH', missing: 'READING_STRENGTH_UNKNOWN' },
  { name: 'kills', failed: 'KILLS_MISMATCH', missing: 'READING_KILLS_UNKNOWN' },
  { name: 'survival', failed: 'SURVIVAL_MISMATCH', missing: 'READING_SURVIVAL_UNKNOWN' },
  { name: 'healthLoss', failed: 'HEALTH_LOSS_OUT_OF_TOLERANCE', missing: 'READING_HEALTH_UNKNOWN' },
  { name: 'lossFraction', failed: 'LOSS_FRACTION_OUT_OF_TOLERANCE', missing: 'READING_LOSS_FRACTION_UNKNOWN' },
  { name: 'reward', failed: 'REWARD_MISMATCH', missing: null },
] as const;

/** A number that disagrees weighs more than one that is missing. */
export function agreesWithModel(model: RaidSimulation | null, reading: ComparedReading | null): AgreementResult {
  // A null model yields undefined here, which also differs from null, so this one test covers both
  // no model and a model without a result.
  if (model?.reason !== null) return { agree: null, reason: AGREEMENT_REASON.MODEL_UNKNOWN, checks: {} };
  if (!reading) return { agree: null, reason: AGREEMENT_REASON.READING_MISSING, checks: {} };

  const checks = checksOf(model, reading);
  // Compares with false itself, so that absent entries and those with a null ok pass on to the
  // next step.
  const failed = CHECKS.find(({ name }) => checks[name]?.ok === false)?.failed;
  if (failed) return { agree: false, reason: failed, checks };
  // The reward entry is set in every case, if only with a null ok, so unread rewards do not
  // prevent an agreement.
  const missing = CHECKS.find(({ name }) => !checks[name])?.missing;
  return { agree: missing ? null : true, reason: missing ?? AGREEMENT_REASON.AGREES, checks };
}

function checksOf(model: KnownRaid, reading: ComparedReading): Checks {
  const { attackerStrength, defenderStrength, heroSurvived, heroHealthLoss, defenderLossFraction } = reading;
  const killed = normalizeAnimals(reading.defenderKilled).counts;
  const checks: Checks = {};

  // The two strengths count as one reading: if either is null, both checks are left out and the
  // reason is READING_STRENGTH_UNKNOWN.
  if (attackerStrength !== null && defenderStrength !== null) {
    // The bonus can make the attack fractional, and exact equality with a whole number would then
    // fail: 1010 * 1.05 = 1060.5 is compared as 1061.
    checks.attack = check(Math.round(model.attack), attackerStrength);
    checks.defence = check(model.defenceUsed, defenderStrength);
  }
  if (killed) checks.kills = check(model.animalsKilled, killed, areSameKills);
  if (heroSurvived !== null) checks.survival = check(!model.heroDies, heroSurvived);
  if (heroHealthLoss !== null) checks.healthLoss = check(model.expectedHealthLossPoints, heroHealthLoss, isLossCovered);
  if (defenderLossFraction !== null) {
    checks.lossFraction = check(model.defenderLossFraction, defenderLossFraction, areCloseFractions);
  }
  checks.reward = rewardCheck(model, reading);
  return checks;
}

/**
 * Without a comparison of its own, a check demands exact equality.
 */
function check<T>(model: T, game: T, agree: (model: T, game: T) => boolean = Object.is): Check {
  return { model, game, ok: agree(model, game) };
}

/**
 * A kind that is not listed counts as 0, so { u35: 2 } equals { u35: 2, u31: 0 }.
 */
function areSameKills(model: AnimalCounts, game: AnimalCounts): boolean {
  return ANIMAL_TYPES.every((key) => (model[key] ?? 0) === (game[key] ?? 0));
}

/**
 * With a model loss of 23, the game may say 21, 22 or 23; 24 fails because the model understates
 * it, and 20 because the gap is 3.
 */
function isLossCovered(model: number, game: number): boolean {
  return model >= game && model - game <= AGREEMENT_TOLERANCE.healthLossOverPoints;
}

function areCloseFractions(model: number, game: number): boolean {
  return Math.abs(model - game) <= AGREEMENT_TOLERANCE.lossFraction;
}

/**
 * The kills behind the reward come from the model's own loss fraction, applied to the animals that
 * the game lists at the start. One unread resource is enough to leave the whole reward undecided.
 */
function rewardCheck(model: KnownRaid, { rewardPerResource: game, defenderInitial }: ComparedReading): Check {
  if (!game || RESOURCE_TYPES.some((type) => game[type] === null)) {
    return { model: null, game: null, ok: null, note: 'reading-rewards-absent' };
  }
  const { resources, reason } = estimateReward({
    animals: defenderInitial,
    killedFraction: model.defenderLossFraction,
  });
  if (reason !== null) return { model: null, game, ok: null, note: reason };
  // The model gives one amount for all four kinds, so each has to match it exactly.
  return { model: resources, game, ok: RESOURCE_TYPES.every((type) => game[type] === resources) };
}
