/*
 * Holds the game's simulated numbers against the owner's limits and decides whether an earlier
 * approval still covers the fight at hand. approvalCheck first matches oasis, expiry and animals,
 * and then has gameVerdict judge the stored numbers again under the current settings. gameEstimate
 * puts the same numbers into the form that decisions carry. Safety reasons withhold approval; a
 * low reward is kept apart as a preference.
 */
import { asFiniteNumber } from '../../../utils/readers.ts';
import type { TileObservation } from '../map/tileObservation.ts';
import type { OasisSettings } from '../settings/heroSettingsTypes.ts';
import type { RaidEstimate, ReasonDetail } from '../state/oasisDecision.ts';
import type { SimulatorApproval, SimulatorGameReading } from '../state/simulatorCycle.ts';
import { timeOf } from '../timing/isoTime.ts';
import { SIM_GATE_CODE } from './decisionCodes.ts';
import { animalsEqual } from './fightKey.ts';
import { detailOf, raisedCodes } from './figures.ts';

export type SimulatorVerdict = { reasons: string[]; details: ReasonDetail[]; preferenceReasons: string[] };

export type ApprovalCheck = SimulatorVerdict & { approved: boolean; game: SimulatorGameReading | null };

export type SafetyLimits = Pick<
  OasisSettings,
  | 'minHealthPercent'
  | 'minWinMargin'
  | 'maxPredictedLossPoints'
  | 'minHealthAfterPercent'
  | 'minExpectedRewardResources'
>;

/** The owner's limits on the game's own numbers. What can't be read fails, and no setting allows the hero's death. */
export function gameVerdict(game: SimulatorGameReading, limits: SafetyLimits): SimulatorVerdict {
  const { RESULT_UNKNOWN, STRENGTH_UNKNOWN, LOW_HEALTH, WIN_MARGIN, LOSS_CAP, HEALTH_AFTER } = SIM_GATE_CODE;
  // The game's own explanation is preferred when loss or health after can't be read.
  const healthUnknown = game.unknownCode ?? RESULT_UNKNOWN;
  // Filled by judge as a side effect, so it has to exist before the first call below.
  const details: ReasonDetail[] = [];

  // All limits are judged, not just up to the first failure, and a code raised twice is listed
  // once. A hero left at zero health counts as dead even if the reading says he survived.
  const reasons = raisedCodes(
    (game.survived === false || (game.healthAfter !== null && game.healthAfter <= 0)) && SIM_GATE_CODE.HERO_DIES,
    typeof game.survived !== 'boolean' && RESULT_UNKNOWN,
    judge(game.healthBefore, 'at-least', limits.minHealthPercent, LOW_HEALTH, RESULT_UNKNOWN),
    judge(game.margin, 'at-least', limits.minWinMargin, WIN_MARGIN, STRENGTH_UNKNOWN),
    judge(game.lossPoints, 'at-most', limits.maxPredictedLossPoints, LOSS_CAP, healthUnknown),
    judge(game.healthAfter, 'at-least', limits.minHealthAfterPercent, HEALTH_AFTER, healthUnknown),
  );
  // Null for the unknown case means that an unread reward raises no preference.
  const preferenceReasons = raisedCodes(
    judge(game.rewardTotal, 'at-least', limits.minExpectedRewardResources, SIM_GATE_CODE.LOW_REWARD, null),
  );
  return { reasons, details, preferenceReasons };

  function judge(raw: unknown, bound: 'at-least' | 'at-most', limit: number, code: string, unknown: string | null) {
    const value = asFiniteNumber(raw);
    if (value === null) return unknown;
    // The limit itself is allowed: a loss of 20 passes a limit of 20, and 21 adds a detail and
    // returns the code.
    if (bound === 'at-least' ? value >= limit : value <= limit) return null;
    details.push({ ...detailOf(code, value, limit), source: 'game' });
    return code;
  }
}

/** An approval covers only the very fight that was simulated, and the limits are those of now. */
export function approvalCheck(input: {
  simulation: SimulatorApproval | null;
  observation: Pick<TileObservation, 'mapId' | 'animals'>;
  settings: SafetyLimits;
  nowMs: number;
}): ApprovalCheck {
  const { simulation, observation, settings, nowMs } = input;
  // An approval without game numbers is treated like none, and so is one for another tile.
  if (!simulation?.game || simulation.mapId !== observation.mapId) return refusal(SIM_GATE_CODE.NOT_APPROVED);
  // An unreadable expiry falls back to now and therefore counts as expired.
  if (nowMs >= (timeOf(simulation.expiresAt) ?? nowMs)) return refusal(SIM_GATE_CODE.EXPIRED);
  if (!animalsEqual(simulation.animals, observation.animals)) return refusal(SIM_GATE_CODE.ANIMALS_CHANGED);
  const verdict = gameVerdict(simulation.game, settings);
  // Preferences are passed on but do not withhold the approval.
  return { approved: verdict.reasons.length === 0, ...verdict, game: simulation.game };
}

export function gameEstimate(game: SimulatorGameReading, model: RaidEstimate | null): RaidEstimate {
  // The model's estimate goes first, so what the game does not supply survives from it; with no
  // model the spread adds nothing. The attacker wins only above a margin of 1, and an unknown
  // margin leaves that open as null.
  return {
    ...model,
    attack: game.attack,
    defenceUsed: game.defence,
    margin: game.margin,
    attackerWins: game.margin === null ? null : game.margin > 1,
    expectedHealthLossPoints: game.lossPoints,
    healthAfter: game.healthAfter,
    rewardTotal: game.rewardTotal ?? model?.rewardTotal ?? null,
    assumed: false,
    source: 'game',
  };
}

function refusal(code: string): ApprovalCheck {
  return { approved: false, reasons: [code], details: [], preferenceReasons: [], game: null };
}
