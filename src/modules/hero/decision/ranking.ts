/*
 * Sorts evaluated oases into those that may be chosen and the rest. The candidates stay full
 * evaluations for the choice of a target, while the rows are reduced copies. Candidates lead the
 * rows, so their count also tells where the others begin.
 */
import type { OasisDecision, RankingRow } from '../state/oasisDecision.ts';
import type { OasisEvaluation } from './oasisEvaluation.ts';

/** Rows that are stored with a decision. */
export const EVALUATED_LIMIT = 10;

export function isRanked({ reasons, preferenceReasons, score }: RankingRow | OasisEvaluation): boolean {
  // The score is tested too, because an oasis without animals can be free of objections and still
  // have none.
  return reasons.length === 0 && preferenceReasons.length === 0 && score !== null;
}

/** The candidates, best first; the rows go on with the others, nearest first. */
export function rankingOf(evaluations: readonly OasisEvaluation[]): {
  candidates: OasisEvaluation[];
  ranking: OasisDecision['ranking'];
} {
  const candidates = evaluations.filter(isRanked).sort(byRank);
  const others = evaluations.filter((evaluation) => !isRanked(evaluation)).sort(byDistance);
  const evaluated = [...candidates, ...others].map(rowOf);
  return { candidates, ranking: { candidates: candidates.length, evaluated } };
}

function byRank(one: OasisEvaluation, other: OasisEvaluation): number {
  const lossOf = ({ sim }: OasisEvaluation) => sim?.expectedHealthLossPoints ?? 0;
  // Each later test runs only when the one before gives 0: higher rank score, then smaller health
  // loss, then distance.
  return (other.rankScore ?? 0) - (one.rankScore ?? 0) || lossOf(one) - lossOf(other) || byDistance(one, other);
}

function byDistance(one: OasisEvaluation, other: OasisEvaluation): number {
  // The map id settles equal distances, so the order does not hang on how the records were listed.
  return (one.distanceFields ?? 0) - (other.distanceFields ?? 0) || one.entry.mapId - other.entry.mapId;
}

function rowOf(evaluation: OasisEvaluation): RankingRow {
  const { entry, reasons, preferenceReasons, reasonDetails, score, sim, rewardTotal } = evaluation;
  const expectedHealthLossPoints = sim?.expectedHealthLossPoints ?? null;
  return {
    mapId: entry.mapId,
    reasons,
    preferenceReasons,
    reasonDetails,
    score,
    expectedHealthLossPoints,
    rewardTotal,
  };
}
