/*
 * Works out what the choice or the check of one target adds to a decision. chooseByModel names a
 * provisional target from the ranked candidates. Once the tile has been read, judgeObservation
 * evaluates the oasis again with the new animals and adds the simulator's approval;
 * judgeFailedRead covers a read that failed. A target named without a matching read carries
 * OASIS_NOT_FRESH as a live blocker.
 */
import { isRecord } from '../../../utils/readers.ts';
import { TILE_KIND, type TileObservation } from '../map/tileObservation.ts';
import type { OasesState, OasisRecord } from '../state/oasesState.ts';
import type { DecisionTarget, OasisDecision, RaidEstimate } from '../state/oasisDecision.ts';
import type { SimulatorApproval } from '../state/simulatorCycle.ts';
import { DECISION_CODE as CODE } from './decisionCodes.ts';
import { raisedCodes } from './figures.ts';
import { approvalCheck, gameEstimate } from './gameVerdict.ts';
import { distanceFrom, type EvaluationContext, evaluateOasis, type OasisEvaluation } from './oasisEvaluation.ts';

/** What one step adds to a decision. */
export type Findings = Partial<
  Pick<
    OasisDecision,
    | 'reasons'
    | 'reasonDetails'
    | 'preferenceReasons'
    | 'warnings'
    | 'liveBlockers'
    | 'hero'
    | 'target'
    | 'estimate'
    | 'ranking'
    | 'simulation'
  >
>;

/** The best candidate by the model alone: nobody is sent on that. */
export function chooseByModel([best]: readonly OasisEvaluation[]): Findings {
  // Only the head of the list is looked at, so it must arrive best first, as rankingOf returns its
  // candidates.
  if (!best) return { reasons: [CODE.OASIS_NONE_ELIGIBLE] };
  const { warnings } = best;
  return { target: targetOf(best), estimate: estimateOf(best), warnings, liveBlockers: [CODE.OASIS_NOT_FRESH] };
}

export function judgeFailedRead(candidates: readonly OasisEvaluation[], code: string, mapId: number | null): Findings {
  // When the map id is null or not among the candidates, the best candidate is shown as the one
  // that was meant.
  const meant = candidates.find(({ entry }) => entry.mapId === mapId) ?? candidates[0];
  // A spent freshness budget keeps its own code; other failures are reported as
  // OASIS_FRESHNESS_FAILED.
  return {
    reasons: [code === CODE.OASIS_FRESHNESS_BUDGET ? code : CODE.OASIS_FRESHNESS_FAILED],
    target: meant ? targetOf(meant) : null,
    liveBlockers: [CODE.OASIS_NOT_FRESH],
  };
}

export function judgeObservation(
  observation: TileObservation,
  context: EvaluationContext,
  { oases, simulation }: { oases: OasesState['oases']; simulation: SimulatorApproval | null },
): Findings {
  const { mapId, kind, animals, linkMapId } = observation;
  const entry = oases[mapId];
  // Laid over a target once the read is known to belong to it; targetOf by itself marks a target
  // as not fresh.
  const asRead = { fresh: true, linkMapId };
  const withoutAnimals = (known: OasisRecord) =>
    targetOf({
      entry: { ...known, animals: null, animalsAt: null },
      distanceFields: distanceFrom(context.homeVillage, known),
    });

  // A tile without a link id is taken at its word, but a link to another tile (100 read, 101
  // linked) means that the read does not prove this oasis. The target then loses its stored
  // animals, so old counts do not appear beside a failed read.
  if (!entry || (linkMapId ?? mapId) !== mapId) {
    const target = entry ? withoutAnimals(entry) : null;
    return { reasons: [CODE.OASIS_FRESHNESS_FAILED], target, liveBlockers: [CODE.OASIS_NOT_FRESH] };
  }
  if (kind !== TILE_KIND.UNOCCUPIED_OASIS || !isRecord(animals)) {
    // The tile was read but cannot be fought as it is: either it is no longer an unoccupied oasis,
    // or it is one whose animals could not be read.
    const reason = kind === TILE_KIND.UNOCCUPIED_OASIS ? CODE.OASIS_ANIMALS_UNKNOWN : CODE.OASIS_NOT_UNOCCUPIED;
    return { reasons: [reason], target: { ...withoutAnimals(entry), ...asRead } };
  }

  const { settings, now: nowMs } = context;
  // A false from the new read wins over the stored value; only a missing answer falls back to it.
  const farmListed = observation.farmListed ?? entry.farmListed ?? null;
  // The stored approval speaks for this fight, not an earlier rejection.
  const evaluation = evaluateOasis(
    { ...entry, animals, animalsAt: observation.observedAt, farmListed },
    { ...context, simulatorRuns: [] },
  );
  const approval = approvalCheck({ simulation, observation, settings, nowMs });
  const preferenceReasons = raisedCodes(...evaluation.preferenceReasons, ...approval.preferenceReasons);
  // Both sources of preferences are merged first, so the shared skip code appears only when
  // neither the model nor the approval has a hard reason.
  const reasons = reasonsOf({ reasons: [...evaluation.reasons, ...approval.reasons], preferenceReasons });
  // The skip rules ignore an unknown farm listing, so it is caught here, and only if the owner
  // wants listed oases left out. The code is added after reasonsOf and can thus stand beside
  // OASIS_PREFERENCE_SKIP.
  const isListUnknown = settings.excludeFarmListOases && farmListed === null;

  // When the approval holds a game reading, the estimate is built from it together with the
  // model's; otherwise the model's estimate stands alone.
  return {
    reasons: raisedCodes(...reasons, isListUnknown && CODE.OASIS_FARM_LIST_UNKNOWN),
    preferenceReasons,
    reasonDetails: [...evaluation.reasonDetails, ...approval.details],
    warnings: evaluation.warnings,
    target: { ...targetOf(evaluation), ...asRead },
    estimate: approval.game ? gameEstimate(approval.game, estimateOf(evaluation)) : estimateOf(evaluation),
    simulation: {
      approved: approval.approved,
      code: approval.reasons[0] ?? null,
      cycleId: simulation?.cycleId ?? null,
      simulatedAt: simulation?.simulatedAt ?? null,
      game: approval.game,
    },
  };
}

/** When only the owner's rules object, one code stands for them all. */
export function reasonsOf({ reasons, preferenceReasons }: Pick<OasisDecision, 'reasons' | 'preferenceReasons'>) {
  // With no reasons and two preferences the result is the one skip code; with a hard reason
  // present, the reasons are returned as they are.
  return reasons.length === 0 && preferenceReasons.length > 0 ? [CODE.OASIS_PREFERENCE_SKIP] : reasons;
}

function targetOf({ entry, distanceFields }: Pick<OasisEvaluation, 'entry' | 'distanceFields'>): DecisionTarget {
  const { mapId, x, y, animals, animalsAt, farmListed } = entry;
  return { mapId, x, y, distanceFields, animals, animalsAt, fresh: false, linkMapId: null, farmListed };
}

function estimateOf({ sim, healthAfter, rewardTotal }: OasisEvaluation): RaidEstimate | null {
  if (!sim) return null;
  // These three fields are taken out and the rest is passed on, so a field added to the model's
  // estimate would also reach the decision.
  const { defence: _defence, heroDies: _dies, reason: _reason, ...numbers } = sim;
  return { ...numbers, healthAfter, rewardTotal };
}
