/*
 * Takes one scout order from a village through the send form and the Confirm page, and answers
 * whether it was accepted or refused. Control runs as a chain in which a step answers null to go
 * on or a code that ends it: session, unit, village and form are made ready, then the form is
 * filled and sent, the mission chosen and the order confirmed. What the page holds is compared
 * with the order along the way. The scouts counted at home before the form is filled are kept for
 * the check after Confirm.
 */
import type { VillageRecord } from '../../../config/village.ts';
import { isFormChanged } from '../../../game/forms.ts';
import { createLogger } from '../../../logging/logger.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import { type ExpectedDeparture, provePostConfirm } from '../../rallyPoint/departure.ts';
import { SCOUT_SEND_CODE as CODE, type ScoutCode } from './scoutCodes.ts';
import type { ScoutPageAdapter } from './scoutPageAdapter.ts';
import { type ExpectedScouts, proveConfirmPage, proveFilledForm, proveSendForm, scoutsAtHome } from './scoutProofs.ts';
import { ACCEPTED, refused, type ScoutOrder, type ScoutOutcome } from './scoutQueue.ts';
import type { ScoutUnit } from './scoutUnits.ts';

/** All on the one game page, which the caller holds. */
export type ScoutSendDeps = {
  /** Null while the send may go on. */
  checkStop(): ScoutCode | null;
  /**
   * Asked once, just before Send is clicked; from then on only `checkStop` can hold the order
   * back.
   */
  shouldYield(): boolean;
  ensureSession(): Promise<boolean>;
  resolveScoutUnit(): ScoutUnit | null;
  resolveSourceVillage(id: string): VillageRecord | null;
  activateVillage(village: VillageRecord): Promise<boolean>;
  openSendTroops(villageId: string): Promise<boolean>;
  adapter: ScoutPageAdapter;
};

type Send = ScoutSendDeps & { scouts: ScoutOrder & ExpectedScouts; log(line: string): void };

export const scoutLog = createLogger('FARM SCOUT', '🔭');

/** Proves each page before it is touched, and presses Confirm once at most. What fails before Confirm is thrown. */
export async function executeScoutSend(order: ScoutOrder, deps: ScoutSendDeps): Promise<ScoutOutcome> {
  const { targetName, targetVid, targetX, targetY, mission, count } = order;
  const label = `${targetName || targetVid} (${targetX}|${targetY}) ${mission} ×${count}`;
  const log = (line: string) => scoutLog.info(`${label} | ${line}`);

  // A stop code here ends the order before the session or the village is touched. Only a changed
  // form becomes a code in the catch; other errors reject the whole call.
  const failure = deps.checkStop() ?? (await sendFromVillage().catch(giveWayToTyping));
  if (failure) return refused(failure);
  log('sent.');
  return ACCEPTED;

  /** The send goes back to the queue, and is tried again soon. */
  function giveWayToTyping(error: unknown): ScoutCode {
    // `confirm` rethrows this kind of error, so typing on either page ends up here.
    if (!isFormChanged(error)) throw error;
    log('somebody has typed into the form; it was not sent.');
    return CODE.YIELDED;
  }

  async function sendFromVillage(): Promise<ScoutCode | null> {
    if (!(await deps.ensureSession())) return CODE.SESSION_UNAVAILABLE;
    const unit = deps.resolveScoutUnit();
    if (!unit) return CODE.TRIBE_UNKNOWN;
    const village = deps.resolveSourceVillage(order.sourceVillageId);
    if (!village) return CODE.SOURCE_VILLAGE_UNKNOWN;
    log(`from ${village.name || village.id}`);
    if (!(await deps.activateVillage(village))) return CODE.VILLAGE_SWITCH_FAILED;
    if (!(await deps.openSendTroops(village.id))) return CODE.RALLY_POINT_FAILED;
    if (!(await deps.adapter.waitForSendForm())) return CODE.SEND_FORM_MISSING;

    const send = { ...deps, scouts: { ...order, ...unit }, log };
    const form = await deps.adapter.readSendForm();
    // Taken from the untouched form, because `confirm` needs the count from before the scouts
    // leave. With unit t4 and 12 at home this gives { t4: 12 }; a null count is entered as 0.
    const before = { villageId: village.id, atHome: { [unit.unitKey]: scoutsAtHome(form, unit) ?? 0 } };
    // Each step runs only if the one before it answered null, so a code from `proveSendForm` means
    // that no field is filled. Null at the end means sent.
    return (
      proveSendForm(form, send.scouts) ??
      (await fillAndSend(send)) ??
      (await chooseMission(send)) ??
      (await confirm(send, before))
    );
  }
}

async function fillAndSend({ adapter, scouts, checkStop, shouldYield, log }: Send): Promise<ScoutCode | null> {
  // The first entry that fails keeps the later ones from being tried.
  const isFilled =
    (await adapter.enterCoordinates({ x: scouts.targetX, y: scouts.targetY })) &&
    (await adapter.enterUnitCount(scouts.unitKey, scouts.count)) &&
    (await adapter.selectRaid());
  if (!isFilled) return CODE.FORM_FILL_FAILED;
  // The form is read back, so that Send depends on what the fields hold and not on the entries'
  // own answers.
  if (!proveFilledForm(await adapter.readSendForm(), scouts)) return CODE.FORM_MISMATCH;
  // Asked after the filling, which takes time; a stop goes before a yield when both hold.
  const stop = checkStop();
  if (stop) return stop;
  if (shouldYield()) {
    log('yielding the page to higher-priority work before Send; the send goes back to the queue.');
    return CODE.YIELDED;
  }
  return (await adapter.clickSend()) ? null : CODE.SEND_FORM_MISSING;
}

async function chooseMission({ adapter, scouts, checkStop, log }: Send): Promise<ScoutCode | null> {
  if (!(await adapter.waitForConfirmPage())) return CODE.CONFIRM_PAGE_MISSING;
  if (!proveConfirmPage(await adapter.readConfirmPage(), scouts)) return CODE.CONFIRM_MISMATCH;
  if (!(await adapter.selectScoutMission(scouts.mission))) {
    log('mission not confirmed; Confirm not pressed.');
    return CODE.MISSION_UNCONFIRMED;
  }
  // Choosing the mission touches the page, so the order is proven on it a second time before
  // `confirm` may run.
  return proveConfirmPage(await adapter.readConfirmPage(), scouts) ? checkStop() : CODE.CONFIRM_MISMATCH;
}

async function confirm({ adapter, checkStop, log }: Send, before: ExpectedDeparture): Promise<ScoutCode | null> {
  // For every case where Confirm was or may have been pressed: the code differs from a plain
  // failure because the scouts may be on their way.
  const unknown = (what: string) => {
    log(`${what}; result unknown.`);
    return CODE.CONFIRM_RESULT_UNKNOWN;
  };
  // Kept outside the callback, so that the catch below can tell a stop from a press with an
  // unknown end.
  let stop: ScoutCode | null = null;
  const mayPress = () => {
    stop = checkStop();
    return stop === null;
  };

  try {
    if (!(await adapter.clickConfirmOnce(mayPress))) return CODE.CONFIRM_PAGE_MISSING;
    const post = await adapter.readPostConfirm();
    if (!post.confirmFormGone) return unknown('Confirm pressed, but the Confirm page did not go away');
    // A refusal or a login page takes the form away too, and the overview also follows an order that was dropped.
    if (!provePostConfirm(post)) return unknown('Confirm pressed, but the overview did not follow');
    // Only 'stayed' speaks against the departure; with any other answer the order counts as sent.
    const isStillHome = (await adapter.readDeparture(before)) === 'stayed';
    return isStillHome ? unknown('Confirm pressed, but the scouts are still counted at home') : null;
  } catch (error) {
    // Must come first: otherwise typing would be reported as an unknown result and
    // `giveWayToTyping` would not see it.
    if (isFormChanged(error)) throw error;
    // A recorded stop means `mayPress` said no, so its code is given instead of an unknown result.
    return stop ?? unknown(`Confirm may have been pressed (${safeErrorMessage(error)})`);
  }
}
