/*
 * Turns the evidence of one simulator run into a run record. A summary that failed or holds no
 * reading ends early as REFUSED, with its stage and detail. Otherwise the game's figures go
 * through gameVerdict, and the same fight is put through the local model for comparison. Both
 * paths start from bareRun, whose nulls stand wherever nothing better is known.
 */
import { toTwoDecimals } from '../../../utils/numbers.ts';
import { agreesWithModel } from '../combat/modelAgreement.ts';
import { EVENT_TYPE, type KnownRaid, simulateRaid } from '../combat/raidSimulation.ts';
import { simulatorDetailText } from '../simulator/detailText.ts';
import type { SimulatorEvidenceSummary, SummarizedReading } from '../simulator/evidenceSummary.ts';
import { UNKNOWN_REASON } from '../simulator/result/resultReading.ts';
import { HERO_SIMULATOR_REASON } from '../simulator/simulatorCodes.ts';
import type { AnimalCounts } from '../state/oasesState.ts';
import type {
  SimulatedHero,
  SimulationCandidate,
  SimulatorGameReading,
  SimulatorRunRecord,
} from '../state/simulatorCycle.ts';
import { SIM_GATE_CODE, SIM_RUN_VERDICT } from './decisionCodes.ts';
import { fightKey } from './fightKey.ts';
import { raisedCodes } from './figures.ts';
import { gameVerdict, type SafetyLimits } from './gameVerdict.ts';
import { simulatorModelHero } from './simulatedHero.ts';

export type RunSubject = { at: string; cycleId: string; candidate: SimulationCandidate };

const NO_RALLY_POINT = 'HERO_SIM_NO_RALLY_POINT';

/**
 * Explains a missing health figure by the reason it could not be read; a reason that is not listed
 * here becomes RESULT_UNKNOWN.
 */
const HEALTH_UNKNOWN_CAUSE: Readonly<Record<string, string>> = {
  [UNKNOWN_REASON.HEALTH_LINE_MISSING]: SIM_GATE_CODE.NO_DAMAGE,
  [UNKNOWN_REASON.HEALTH_LINE_UNRECOGNIZED]: SIM_GATE_CODE.LANGUAGE_NOT_ENGLISH,
};

const LONGEST_CODE = 64;

/** The verdict rests on the game's numbers alone; the model is only run beside them, to be compared. */
export function runOf(
  subject: RunSubject,
  summary: SimulatorEvidenceSummary,
  limits: SafetyLimits,
): SimulatorRunRecord {
  const { reading, simulatorHeroInputs: form } = summary;
  if (!summary.ok || !reading) {
    // PAGE_ERROR stands in when the summary names no reason; causeOf may add a second, more exact
    // code.
    const reasons = raisedCodes(summary.reasonCode ?? HERO_SIMULATOR_REASON.PAGE_ERROR, causeOf(summary));
    const evidence = { stage: summary.stage, detail: simulatorDetailText(summary) };
    return { ...bareRun(subject, reasons), verdict: SIM_RUN_VERDICT.REFUSED, ...evidence };
  }

  const { mapId, animals } = subject.candidate;
  const { hero, code } = simulatorModelHero(form, summary.simulatorHero);
  const game = gameOfReading(reading, summary.unknown?.heroHealthAfter ?? null);
  const { details, preferenceReasons, ...verdict } = gameVerdict(game, limits);
  // The code from the hero check joins the reasons, so a run whose form and page data disagree is
  // rejected even when the game's figures pass.
  const reasons = raisedCodes(code, ...verdict.reasons);
  // Nulls pass down the chain: no hero means no model, and no model means no agreement. A null
  // agree therefore says that nothing was compared, not that the two differed.
  const model = hero && modelOf(hero, animals);
  const agreement = model && agreesWithModel(model, reading);
  // The spread must stay first, since the fields after it replace the empty defaults. Preferences
  // count towards REJECT as well: PASS needs both lists empty.
  return {
    ...bareRun(subject, reasons),
    fightKey: fightKey(mapId, animals, form),
    inputs: hero,
    model: model && modelPartOf(model),
    game,
    agree: agreement?.agree ?? null,
    agreeReason: agreement?.reason ?? null,
    verdict: reasons.length + preferenceReasons.length === 0 ? SIM_RUN_VERDICT.PASS : SIM_RUN_VERDICT.REJECT,
    preferenceReasons,
    details,
  };
}

/** A run without any numbers. */
export function bareRun({ at, cycleId, candidate }: RunSubject, reasons: string[]): SimulatorRunRecord {
  const { mapId, x, y, animals } = candidate;
  return {
    at,
    cycleId,
    mapId,
    x,
    y,
    animals,
    fightKey: null,
    inputs: null,
    model: null,
    game: null,
    agree: null,
    agreeReason: null,
    verdict: SIM_RUN_VERDICT.REJECT,
    reasons,
    preferenceReasons: [],
    details: [],
  };
}

function gameOfReading(reading: SummarizedReading, healthUnknownReason: string | null): SimulatorGameReading {
  const { attackerStrength: attack, defenderStrength: defence, heroHealthLoss, heroSurvived: survived } = reading;
  // A negative loss is taken as unknown; a loss of 0 is a real result and is kept.
  const lossPoints = heroHealthLoss !== null && heroHealthLoss >= 0 ? heroHealthLoss : null;
  // Worked out in any case, but used below only when the loss is unknown and the hero is not known
  // to have died. A survival that could not be read (null) still gets the code.
  const cause = HEALTH_UNKNOWN_CAUSE[healthUnknownReason ?? ''] ?? SIM_GATE_CODE.RESULT_UNKNOWN;
  // The margin is attack over defence, to two decimals: 1500 against 900 gives 1.67. It is null
  // when either is unknown or the defence is not above 0, which also avoids dividing by zero.
  return {
    attack,
    defence,
    margin: attack !== null && defence !== null && defence > 0 ? toTwoDecimals(attack / defence) : null,
    healthBefore: reading.heroHealthBefore,
    lossPoints,
    healthAfter: reading.heroHealthAfter,
    survived,
    kills: reading.defenderKilled,
    rewardTotal: reading.rewardTotal,
    unknownCode: lossPoints === null && survived !== false ? cause : null,
  };
}

function modelOf(hero: SimulatedHero, animals: AnimalCounts): KnownRaid | null {
  const { fightingStrength: heroStrength, offBonusPercent, mounted, damageReduction } = hero;
  // The form gives a percentage and the model wants a fraction: 12 becomes 0.12.
  const offBonus = offBonusPercent / 100;
  const raid = simulateRaid({ heroStrength, offBonus, mounted, damageReduction, animals, eventType: EVENT_TYPE.RAID });
  // A raid that comes back with a reason is dropped, so callers get either a model with its
  // numbers or null.
  return raid.reason === null ? raid : null;
}

function modelPartOf(model: KnownRaid): SimulatorRunRecord['model'] {
  // Only the record is rounded; agreesWithModel has compared the unrounded model by then.
  return {
    attack: Math.round(model.attack),
    defence: model.defenceUsed,
    lossPoints: model.expectedHealthLossPoints,
    kills: model.animalsKilled,
    margin: toTwoDecimals(model.margin),
  };
}

/** Why the simulator could not be reached; a missing rally point is something that the owner can mend. */
function causeOf({ reasonCode, navigation }: SimulatorEvidenceSummary): string | null {
  // A cause is added only when the simulator was not opened and the navigation failed with a code
  // of its own.
  if (reasonCode !== HERO_SIMULATOR_REASON.SIMULATOR_NOT_OPENED || navigation?.ok || !navigation?.code) return null;
  if (navigation.code === 'rally-point-slot-failed') return NO_RALLY_POINT;
  // Brings the navigation code into the shape of the other codes: 'tab-closed' becomes
  // 'TAB_CLOSED'. The cut at 64 characters bounds what goes into the record.
  return navigation.code.toUpperCase().replaceAll('-', '_').slice(0, LONGEST_CODE);
}
