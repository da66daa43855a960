/*
 * Decides whether the hero should raid an oasis and which one. An away hint or an unread hero page
 * stops at once; otherwise the hero's own gate is asked, and only when it raises nothing are the
 * oases evaluated and ranked. Without a fresh tile read the model chooses the target; with one,
 * that observation and the simulator's approval are judged instead. Each path ends in finish,
 * which lays the findings over a bare no-go and derives the verdict from the reasons.
 */
import { toIso } from '../../../utils/isoTime.ts';
import type { Coordinates } from '../../../utils/worldMap.ts';
import type { HeroCombatInputs } from '../combat/heroCombat.ts';
import type { AutoDodgeWindowInput } from '../gate/autoDodgeWindow.ts';
import type { TileObservation } from '../map/tileObservation.ts';
import type { HomeScanProgress } from '../oases/scanProgress.ts';
import type { HeroMode } from '../settings/heroSettingsTypes.ts';
import { VERDICT } from '../state/decisionState.ts';
import type { HeroDetails } from '../state/heroDetails.ts';
import type { HeroStateSnapshot } from '../state/heroSnapshot.ts';
import type { OasesState } from '../state/oasesState.ts';
import type { DecisionHero, OasisDecision } from '../state/oasisDecision.ts';
import type { SimulatorApproval } from '../state/simulatorCycle.ts';
import { DECISION_CODE as CODE, DECISION_VERSION } from './decisionCodes.ts';
import { detailOf, raisedCodes } from './figures.ts';
import { heroGate } from './heroGate.ts';
import {
  type EvaluationContext,
  type EvaluationInput,
  evaluateOasis,
  evaluationContext,
  oasisEntries,
} from './oasisEvaluation.ts';
import { rankingOf } from './ranking.ts';
import { chooseByModel, type Findings, judgeFailedRead, judgeObservation } from './targetChoice.ts';

/**
 * The evaluation's own inputs plus what the gate, the fresh read and the closing warnings need.
 * Null stands for something not known, which mostly leads to a reason or a warning rather than to
 * an exception.
 */
export type DecisionInput = Pick<EvaluationInput, 'runs' | 'settings' | 'now' | 'combat' | 'simulatorRuns'> & {
  mode: HeroMode;
  /** Null when his page was not read. */
  heroState: HeroStateSnapshot | null;
  heroDetails: HeroDetails | null;
  homeVillage: (Coordinates & { id: string }) | null;
  oases: OasesState['oases'];
  autoDodge: AutoDodgeWindowInput | null;
  world: { mapIdProven: boolean } | null | undefined;
  homeScan: HomeScanProgress | null;
  awayHint?: boolean;
  /** The read of the target's tile just now; only a decision on one can open the live gate. */
  fresh?: { ok: true; observation: TileObservation } | { ok: false; code: string } | null | undefined;
  /**
   * Tells a failed read which oasis it was meant for, since such a read brings no observation.
   */
  freshTargetMapId?: number | null;
  simulation?: SimulatorApproval | null;
};

/** The model sieves and ranks; the owner's safety limits are judged on the game's own numbers alone. */
export function decideOasisRaid(input: DecisionInput): OasisDecision {
  const { heroState, homeVillage } = input;
  // This reason has to stand alone: decisionStateAfter recognises a mere stop by it and then
  // leaves the last decision in place.
  if (input.awayHint) return finish(input, { reasons: [CODE.HERO_AWAY_HINT] });
  if (!heroState) return finish(input, { reasons: [CODE.HERO_PAGE_UNPROVEN] });

  const context = evaluationContext({ ...input, heroState });
  const gate = heroGate(context, input);
  // A gate with reasons skips the evaluation, so such a decision keeps the empty ranking of the
  // bare one.
  const findings: Findings = gate.reasons.length > 0 ? gate : chooseTarget(input, context);
  // The richer hero block and the joined warnings come after the spread so that they replace what
  // the findings hold. The context's warnings go first.
  return finish(input, {
    ...findings,
    hero: heroBlock(heroState, context.inputs, homeVillage?.id),
    warnings: [...context.inputs.warnings, ...(findings.warnings ?? [])],
  });
}

/** A no-go that knows nothing yet. */
export function bareDecision(decidedAt: string, mode: HeroMode): OasisDecision {
  // Every field gets a value here, so findings may be partial. The arrays and objects are new on
  // each call and not shared between decisions.
  return {
    version: DECISION_VERSION,
    decidedAt,
    mode,
    verdict: VERDICT.NO_GO,
    reasons: [],
    reasonDetails: [],
    preferenceReasons: [],
    warnings: [],
    liveBlockers: [],
    warningDetails: [],
    hero: heroBlock(null),
    target: null,
    estimate: null,
    ranking: { candidates: 0, evaluated: [] },
    world: { mapIdProven: false },
    simulation: null,
  };
}

function chooseTarget(input: DecisionInput, context: EvaluationContext): Findings {
  const { oases, fresh, freshTargetMapId = null, simulation = null } = input;
  // The ranking is worked out even when a fresh read decides, so that each of the three outcomes
  // below can report it.
  const { candidates, ranking } = rankingOf(oasisEntries(oases).map((entry) => evaluateOasis(entry, context)));
  if (!fresh) return { ranking, ...chooseByModel(candidates) };
  if (!fresh.ok) return { ranking, ...judgeFailedRead(candidates, fresh.code, freshTargetMapId) };
  // The fresh observation is judged in place of the ranked candidates; a good model score does not
  // help it.
  return { ranking, ...judgeObservation(fresh.observation, context, { oases, simulation }) };
}

function finish({ now, mode, heroState, world, homeScan }: DecisionInput, findings: Findings): OasisDecision {
  const { reasons = [], warnings = [], liveBlockers = [] } = findings;
  const mapIdProven = world?.mapIdProven === true;
  // Without any scan progress, scanned is false and planned is null: the warning is raised but has
  // no figures to show.
  const { scanned = false, done = null, planned = null } = homeScan ?? {};
  // The fields after the findings cannot be overridden by them. The verdict rests on reasons
  // alone, so a would-send may still carry live blockers. An unfinished scan with 4 of 9 done
  // gives a detail with value 4 and limit 9.
  return {
    ...bareDecision(toIso(now), mode),
    hero: heroBlock(heroState),
    ...findings,
    verdict: reasons.length === 0 ? VERDICT.WOULD_SEND : VERDICT.NO_GO,
    warnings: raisedCodes(
      !mapIdProven && CODE.MAPID_UNPROVEN,
      !scanned && CODE.DISCOVERY_NOT_HOME_CENTRED,
      ...warnings,
    ),
    liveBlockers: raisedCodes(!mapIdProven && CODE.MAPID_UNPROVEN, ...liveBlockers),
    warningDetails: scanned || planned === null ? [] : [detailOf(CODE.DISCOVERY_NOT_HOME_CENTRED, done, planned)],
    world: { mapIdProven },
  };
}

function heroBlock(state: HeroStateSnapshot | null, inputs?: HeroCombatInputs, homeVillageId?: string): DecisionHero {
  // A damage reduction that is not known is written as null, even if the inputs hold a number for
  // it, so a reader can tell it from a real zero.
  return {
    status: state?.status ?? null,
    healthPercent: state?.healthPercent ?? null,
    fightingStrength: inputs?.heroStrength ?? null,
    offBonusFraction: inputs?.offBonus ?? null,
    mounted: inputs?.mounted ?? null,
    damageReduction: inputs?.damageReductionKnown ? inputs.damageReduction : null,
    homeVillageId: homeVillageId ?? null,
    homeMapId: state?.homeMapId ?? null,
    observedAt: state?.observedAt ?? null,
  };
}
