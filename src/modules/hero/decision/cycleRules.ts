/*
 * Judges the records of a simulator cycle and turns a finished run into what the cycle leaves
 * behind. A stored pre-send is checked before use, candidate by candidate; after a run, its
 * verdict and reasons tell whether the next candidate is worth trying. The run then becomes a
 * decision through cycleDecision and, once it has passed, a pending send through approvedSend,
 * which does not look at the verdict itself. The functions keep no state: they return new values
 * and leave storing them to the caller.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { asFilledText, asInteger, isRecord, within } from '../../../utils/readers.ts';
import { normalizeAnimals } from '../combat/animals.ts';
import { HERO_MODE, type HeroMode } from '../settings/heroSettingsTypes.ts';
import { HERO_SIMULATOR_REASON } from '../simulator/simulatorCodes.ts';
import { VERDICT } from '../state/decisionState.ts';
import type { OasisDecision } from '../state/oasisDecision.ts';
import type {
  PendingSendRecord,
  PreSendRecord,
  SimulationCandidate,
  SimulatorRunRecord,
} from '../state/simulatorCycle.ts';
import { timeOf } from '../timing/isoTime.ts';
import { bareDecision } from './decideOasisRaid.ts';
import {
  DECISION_CODE,
  DECISION_STAGE,
  SIM_APPROVAL_TTL_MS,
  SIM_GATE_CODE,
  SIM_RUN_VERDICT,
  SIM_RUNS_PER_CYCLE,
  SIMULATOR_RUNS_KEPT,
} from './decisionCodes.ts';
import { raisedCodes } from './figures.ts';
import { gameEstimate } from './gameVerdict.ts';
import { reasonsOf } from './targetChoice.ts';

/** They come of one oasis's animals: the next one may fare better. */
const CANDIDATE_REFUSALS: readonly string[] = [
  HERO_SIMULATOR_REASON.ANIMALS_INVALID,
  HERO_SIMULATOR_REASON.DEFENDER_TYPE_FAILED,
  HERO_SIMULATOR_REASON.DEFENDER_MISMATCH,
  HERO_SIMULATOR_REASON.RESULT_REFUSED,
];

/** They would meet every candidate alike. */
const PAGE_WIDE_REASONS: readonly string[] = [
  SIM_GATE_CODE.INPUTS_UNKNOWN,
  SIM_GATE_CODE.INPUTS_DIFFER,
  SIM_GATE_CODE.LANGUAGE_NOT_ENGLISH,
  SIM_GATE_CODE.STRENGTH_UNKNOWN,
  SIM_GATE_CODE.LOW_HEALTH,
];

/**
 * The upper bound is one below the allowance, so a record whose runs are all spent is refused: at
 * least one run must be left.
 */
const asRunsUsed = within(0, SIM_RUNS_PER_CYCLE - 1, asInteger);

/** The check of its file does not look inside it. */
export function isUsablePreSend(preSend: PreSendRecord | null | undefined, nowMs: number): boolean {
  if (!preSend) return false;
  const { homeVillageId, expiresAt, hero, candidates, runsUsed } = preSend;
  // An unreadable expiry falls back to now, and now is not later than now, so it counts as
  // expired, as does an expiry at this very moment. The length is tested apart because every() is
  // true for an empty list.
  return (
    asFilledText(homeVillageId) !== null &&
    (timeOf(expiresAt) ?? nowMs) > nowMs &&
    [hero?.heroState, hero?.heroDetails].every(isRecord) &&
    Array.isArray(candidates) &&
    candidates.length > 0 &&
    candidates.every(isCandidate) &&
    asRunsUsed(runsUsed) !== null
  );
}

export function isCandidate(candidate: SimulationCandidate | undefined): candidate is SimulationCandidate {
  if (!isRecord(candidate)) return false;
  const { mapId, x, y, animals } = candidate;
  // The three numbers must be whole and the animals must normalize to known counts; one bad
  // candidate makes the whole pre-send unusable.
  return [mapId, x, y].every(Number.isInteger) && normalizeAnimals(animals).counts !== null;
}

export function endsTheCycle({ verdict, reasons }: SimulatorRunRecord): boolean {
  // A refused run is judged by its first reason alone, and the cycle goes on only if that reason
  // belongs to the one oasis.
  if (verdict === SIM_RUN_VERDICT.REFUSED) return !CANDIDATE_REFUSALS.includes(reasons[0] ?? '');
  // For other verdicts a single page-wide reason among several is enough to end the cycle; a run
  // without reasons lets it go on.
  return reasons.some((reason) => PAGE_WIDE_REASONS.includes(reason));
}

export function withSimulatorRun(runs: readonly SimulatorRunRecord[] | undefined, run: SimulatorRunRecord) {
  // New runs go to the end, so the cut drops the oldest. The given list is not changed.
  return [...(runs ?? []), run].slice(-SIMULATOR_RUNS_KEPT);
}

/** The decision that planned the cycle, as the cycle's last run leaves it. */
export function cycleDecision(
  lastDecision: OasisDecision | null,
  { candidate, run, mode }: { candidate: SimulationCandidate; run: SimulatorRunRecord; mode: HeroMode },
): OasisDecision {
  const { cycleId, game, preferenceReasons } = run;
  const { mapId, x, y, animals, animalsAt } = candidate;
  // A cycle is named by the time of the decision that planned it. If another decision has been
  // stored since, its fields must not leak into this one.
  const planned = lastDecision?.decidedAt === cycleId ? lastDecision : null;
  // Distance, farm list and the model's estimate describe one oasis. When the cycle has moved on
  // to another candidate they are dropped and become null.
  const ofSameOasis = planned?.target?.mapId === mapId ? planned : null;
  const { distanceFields = null, farmListed = null } = ofSameOasis?.target ?? {};
  const blockers = planned?.liveBlockers ?? [DECISION_CODE.OASIS_NOT_FRESH];
  const approved = run.verdict === SIM_RUN_VERDICT.PASS;
  const reasons = reasonsOf(run);
  // Order matters: the bare decision fills every field, the planned one covers it, and the run's
  // own results come last. NOT_APPROVED is first taken out of the old blockers and raised again
  // only without a pass, or an approved run would stay blocked by it.
  return {
    ...bareDecision(cycleId, mode),
    ...planned,
    mode,
    stage: DECISION_STAGE.SIMULATED,
    verdict: approved ? VERDICT.WOULD_SEND : VERDICT.NO_GO,
    reasons,
    reasonDetails: run.details,
    preferenceReasons,
    liveBlockers: raisedCodes(
      ...blockers.filter((code) => code !== SIM_GATE_CODE.NOT_APPROVED),
      !approved && SIM_GATE_CODE.NOT_APPROVED,
    ),
    target: { mapId, x, y, distanceFields, animals, animalsAt, fresh: false, linkMapId: null, farmListed },
    estimate: game && gameEstimate(game, ofSameOasis?.estimate ?? null),
    simulation: { approved, code: reasons[0] ?? null, cycleId, simulatedAt: run.at, game },
    farmListUnproven: mode === HERO_MODE.DRY_RUN,
  };
}

/** It lives no longer than its cycle. */
export function approvedSend(
  { cycleId, homeVillageId, decidedAt, expiresAt, hero, runsUsed, resimulated }: PreSendRecord,
  { mapId, x, y, animals, model }: SimulationCandidate,
  { at, game, inputs }: SimulatorRunRecord,
): PendingSendRecord {
  // The approval ages from the moment of the run, not from the decision. Both times are parsed
  // without a fallback, so they must be readable by now.
  const approvalEndMs = Date.parse(at) + SIM_APPROVAL_TTL_MS;
  // The send takes the earlier of the two ends. With a pre-send good until 12:07 and an approval
  // until 12:10, the send expires at 12:07 while its simulation keeps 12:10.
  return {
    mapId,
    x,
    y,
    homeVillageId,
    decidedAt,
    hero,
    expiresAt: toIso(Math.min(Date.parse(expiresAt), approvalEndMs)),
    simulation: {
      cycleId,
      mapId,
      simulatedAt: at,
      expiresAt: toIso(approvalEndMs),
      animals,
      game,
      heroInputs: inputs,
      runsUsed,
      resimulated,
      model,
    },
  };
}
