/*
 * Collects the objections that hold for the hero whatever the target. The checks do not stop at
 * the first hit, so several codes can be raised at once. Figures are then built for low health and
 * the daily cap, and kept only where that code was raised. unreadInputs also serves the overview
 * evaluation, which needs the missing inputs without the other checks.
 */
import { mapIdOf } from '../../../utils/worldMap.ts';
import type { HeroCombatInputs } from '../combat/heroCombat.ts';
import { type AutoDodgeWindowInput, autoDodgeReason } from '../gate/autoDodgeWindow.ts';
import type { HeroMode } from '../settings/heroSettingsTypes.ts';
import { HERO_STATUS } from '../state/heroSnapshot.ts';
import type { Objections } from '../state/oasisDecision.ts';
import { DECISION_CODE as CODE } from './decisionCodes.ts';
import { detailOf, raisedCodes } from './figures.ts';
import type { EvaluationContext } from './oasisEvaluation.ts';
import { countSendsTodayForMode } from './sendCounts.ts';

/**
 * A status outside this list that is not HOME either is reported as unknown, not as an absence.
 */
const NOT_AT_HOME: readonly string[] = [HERO_STATUS.AWAY, HERO_STATUS.DEAD, HERO_STATUS.REVIVING];

/** All that keeps the hero at home, whichever oasis it would be. */
export function heroGate(
  { heroState, inputs, homeVillage, settings, runs, now }: EvaluationContext,
  { mode, autoDodge }: { mode: HeroMode; autoDodge: AutoDodgeWindowInput | null },
): Pick<Objections, 'reasons' | 'reasonDetails'> {
  const { status, homeMapId } = heroState;
  const health = inputs.healthPercent;
  const sendsToday = countSendsTodayForMode(runs, now, mode);
  const isHomeProven = homeVillage && homeMapId !== null && mapIdOf(homeVillage.x, homeVillage.y) === homeMapId;

  // Low health is a strict test: with a minimum of 50, health 50 passes and 49 does not. Unread
  // health is left to unreadInputs. The cap is inclusive: with a cap of 3, the third send of the
  // day already raises it.
  const reasons = raisedCodes(
    status !== HERO_STATUS.HOME && (NOT_AT_HOME.includes(status) ? CODE.HERO_NOT_HOME : CODE.HERO_STATUS_UNKNOWN),
    health !== null && health < settings.minHealthPercent && CODE.HERO_LOW_HEALTH,
    ...unreadInputs(inputs),
    !isHomeProven && CODE.HERO_HOME_UNRESOLVED,
    autoDodgeReason(autoDodge, settings, now),
    sendsToday >= settings.maxSendsPerDay && CODE.HERO_DAILY_CAP,
  );
  const reasonDetails = [
    detailOf(CODE.HERO_LOW_HEALTH, health, settings.minHealthPercent),
    detailOf(CODE.HERO_DAILY_CAP, sendsToday, settings.maxSendsPerDay),
  ].filter(({ code }) => reasons.includes(code));
  return { reasons, reasonDetails };
}

export function unreadInputs({ healthPercent, heroStrength, offBonus }: HeroCombatInputs): string[] {
  return raisedCodes(
    healthPercent === null && CODE.HERO_HEALTH_UNKNOWN,
    heroStrength === null && CODE.HERO_STRENGTH_UNKNOWN,
    offBonus === null && CODE.HERO_OFF_BONUS_UNKNOWN,
  );
}
