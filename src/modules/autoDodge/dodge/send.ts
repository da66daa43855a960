/*
 * Fills in the raid form and confirms it, stopping before Confirm unless the mode is 'live'. The
 * last decision falls in canPressConfirm, which runs when the pointer already rests on the button.
 * It leaves its verdict in gate, and the ending is chosen from that afterwards.
 */
import { parseDurationSeconds } from '../../../game/texts.ts';
import { isSameTile } from '../../../utils/worldMap.ts';
import type { OwnVillageTroops } from '../../rallyPoint/ownTroops.ts';
import { confirmSendTroopsRaid } from '../form/confirmRaid.ts';
import { prepareSendTroopsRaid } from '../form/sendTroopsForm.ts';
import { typesLeftBehind } from '../form/troopSelection.ts';
import { type Lateness, resolveLongestSafeLead } from '../jobs/timing.ts';
import { type Ending, interrupted, tooLate } from './dodgeResult.ts';
import { type DodgeOrders, type DodgeRun, isSendable, latenessOf, openOverview } from './dodgeRun.ts';

/** The next form may take longer than the one before. */
const SECOND_FORM_FACTOR = 1.5;

/** Takes the troops through the game's form, as far as the mode allows. */
export async function send(run: DodgeRun, ownTroops: OwnVillageTroops, { mode, target }: DodgeOrders): Promise<Ending> {
  const { page } = run;
  const begunAt = Date.now();
  // Starts with the lateness at the form's beginning, because a dry run never reaches
  // canPressConfirm and still reports one.
  const gate: { lateness: Lateness; refusal: Ending | null } = { lateness: latenessOf(run), refusal: null };

  const prepared = await prepareSendTroopsRaid(page, { troops: ownTroops, target, isDryRun: mode === 'prepare-only' });
  if (!prepared.success) return { step: 'prepare', reason: prepared.reason, ownTroops, prepared };
  const leftBehind = prepared.troopSelection ? typesLeftBehind(prepared.troopSelection, ownTroops) : [];
  // A function, so that it picks up the lateness as canPressConfirm last set it.
  const sent = () => ({ ownTroops, prepared, dispatchLateness: gate.lateness, leftBehind });
  if (!prepared.clickedContinue) return { success: true, step: 'prepared', reason: null, ...sent() };

  const confirmation = await confirmSendTroopsRaid(page, {
    expected: { troops: prepared.filledTroops, target, sourceVillageId: run.attack.targetVillageDid },
    isDryRun: mode !== 'live',
    openOverview: () => openOverview(run),
    canPressConfirm(travelDuration) {
      const orders = run.readOrders();
      const isStillLive = orders?.mode === 'live';
      // No yielding to an earlier attack this late; a mode that is no longer 'live' or a removed
      // target counts as 'disabled'.
      const interruption = run.checkInterruption({ allowYield: false }) ?? (isStillLive ? null : 'disabled');
      // Without time for another form, the target before is still better than the attack.
      const canFillAnotherForm = latenessOf(run, SECOND_FORM_FACTOR * (Date.now() - begunAt)) !== 'too-late';
      const outboundSeconds = parseDurationSeconds(travelDuration);
      const longestLead = outboundSeconds === null ? null : resolveLongestSafeLead(outboundSeconds);
      gate.lateness = latenessOf(run);
      // The first match decides. A new target counts only if another form fits: when this one took
      // 20 s so far, latenessOf is asked with 30,000 ms.
      if (interruption) gate.refusal = interrupted(interruption);
      else if (!isSendable(gate.lateness)) gate.refusal = tooLate('late-before-confirm');
      else if (canFillAnotherForm && !isSameTile(orders?.target, target)) gate.refusal = interrupted('target-changed');
      else if (longestLead !== null && Date.now() < run.timing.attackArrivalAt - longestLead * 1000) {
        // With a longest lead of 300 s, a press more than 300,000 ms before the arrival is
        // refused. An unreadable travel time skips this check.
        gate.refusal = interrupted('home-too-early');
        run.onTooEarly(longestLead);
      } else run.onConfirmPress();
      return gate.refusal === null;
    },
  });
  // Takes back the mark set by onConfirmPress. If the press throws, this is not reached and the
  // mark stays, as the troops may have left.
  if (!confirmation.clickedConfirm) run.onConfirmSpared();
  if (gate.refusal) return { ...gate.refusal, ownTroops, prepared, confirmation };
  const { success, reason, travelDuration } = confirmation;
  const outboundSeconds = parseDurationSeconds(travelDuration);
  // Out and back in milliseconds: 600 s one way makes 1,200,000. An unreadable duration stays
  // null.
  const awayMs = outboundSeconds && 2_000 * outboundSeconds;
  return { success, reason, step: success ? 'confirmed' : 'confirmation', confirmation, awayMs, ...sent() };
}
