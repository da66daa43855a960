/*
 * Turns a finished decision into what is stored: the next decision state and the record of a dry
 * run. A mere away hint updates the last stop and leaves the last decision untouched, while any
 * other decision replaces it with a shortened ranking. The given state and decision are not
 * altered.
 */
import { type DecisionState, HERO_AWAY_HINT } from '../state/decisionState.ts';
import type { OasisDecision, RaidEstimate } from '../state/oasisDecision.ts';
import { type OasisRunRecord, type RaidPrediction, RUN_OUTCOME } from '../state/runRecords.ts';
import { EVALUATED_LIMIT } from './ranking.ts';

/**
 * The hint must be the sole reason; together with another one the result counts as a full
 * decision.
 */
export function isAwayHintAlone({ reasons }: OasisDecision): boolean {
  return reasons.length === 1 && reasons[0] === HERO_AWAY_HINT;
}

/** That he was seen away is a stop, no decision: the pause between two decisions does not start again. */
export function decisionStateAfter(state: DecisionState, decision: OasisDecision): DecisionState {
  if (isAwayHintAlone(decision)) return { ...state, lastStop: { code: HERO_AWAY_HINT, at: decision.decidedAt } };
  const { candidates, evaluated } = decision.ranking;
  // The list is cut to its first rows to bound what is stored, while the number of candidates
  // stays the full one.
  const ranking = { candidates, evaluated: evaluated.slice(0, EVALUATED_LIMIT) };
  return { ...state, lastDecision: { ...decision, ranking } };
}

/** A decision that chose no oasis leaves no record. */
export function toDryRunRecord(decision: OasisDecision): OasisRunRecord | null {
  const { verdict, decidedAt, target, hero, simulation, estimate } = decision;
  if (!target) return null;
  // The id joins the decision's time and the oasis, so recording the same decision twice gives the
  // same id. The bonus becomes a percentage with one decimal: 0.1234 gives 123.4, rounds to 123
  // and ends as 12.3. An unknown bonus stays null rather than zero. The report fields stay null,
  // as nothing was sent.
  return {
    id: `${RUN_OUTCOME.DRY_RUN}-${Date.parse(decidedAt)}-${target.mapId}`,
    outcome: RUN_OUTCOME.DRY_RUN,
    verdict,
    decidedAt,
    sentAt: null,
    mapId: target.mapId,
    x: target.x,
    y: target.y,
    distanceFields: target.distanceFields,
    reasons: decision.reasons,
    reasonDetails: decision.reasonDetails,
    preferenceReasons: decision.preferenceReasons,
    warnings: decision.warnings,
    liveBlockers: decision.liveBlockers,
    hero: {
      healthPercent: hero.healthPercent,
      fightingStrength: hero.fightingStrength,
      offBonusPercent: hero.offBonusFraction === null ? null : Math.round(hero.offBonusFraction * 1_000) / 10,
      mounted: hero.mounted,
      observedAt: hero.observedAt,
    },
    animalsBefore: target.animals,
    animalsAt: target.animalsAt,
    animalsFresh: target.fresh,
    farmListUnproven: decision.farmListUnproven === true,
    simulation: simulation && {
      approved: simulation.approved,
      code: simulation.code,
      cycleId: simulation.cycleId,
      game: simulation.game,
    },
    predicted: estimate && predictionOf(estimate),
    report: null,
    outboundSec: null,
    returnSec: null,
    deviation: null,
  };
}

function predictionOf(estimate: RaidEstimate): RaidPrediction {
  // Fields that an estimate may lack become null, and one that names no source is put down to the
  // model.
  return {
    lossPct: estimate.expectedHealthLossPoints,
    healthAfter: estimate.healthAfter,
    margin: estimate.margin,
    attackerWins: estimate.attackerWins,
    defenderLossFraction: estimate.defenderLossFraction ?? null,
    rewardTotal: estimate.rewardTotal,
    xp: estimate.expectedXp ?? null,
    assumed: estimate.assumed,
    source: estimate.source ?? 'model',
  };
}
