import { heroLog } from '../heroLog.ts';
import { HERO_SEND_OUTCOME, HERO_SEND_REASON, type Travel } from '../send/sendResult.ts';
import { publishOasisSent } from './oasisActivity.ts';
import { sendLogLine, toSendRunRecord } from './sendJournal.ts';
import { type HeroSendSummary, isVerifiedSend, isYieldBeforeConfirm, type SendRequest } from './sendStep.ts';
import { SEND_TASK_CODE, type SendTaskInputs } from './sendTaskTypes.ts';

export type HeldSendResult =
  | { attempted: false; blockers: string[] }
  | { attempted: true; summary: HeroSendSummary; leaveFailed: boolean; yieldBeforeConfirm: boolean };

/** What a raid is taken for from just before Confirm until more is known. */
const UNPROVEN_SEND = {
  outcome: HERO_SEND_OUTCOME.SENT_UNVERIFIED,
  reasonCode: HERO_SEND_REASON.POST_CONFIRM_UNVERIFIED,
  confirmClicked: null,
  arrivalClock: null,
} as const;

/**
 * Sends from the tile dialog that is held open; when the gate refuses, closing it is the caller's. The raid is stored
 * ahead of Confirm, so that not even a crash hides it from the daily cap.
 */
export async function sendFromHeldDialog(
  { heroPage, store, live, now = Date.now }: Pick<SendTaskInputs, 'heroPage' | 'store' | 'live' | 'now'>,
  request: Pick<SendRequest, 'decision' | 'gateInput' | 'homeVillageId'>,
): Promise<HeldSendResult> {
  const { decision, homeVillageId } = request;
  let intentId: string | null = null;

  function recordIntent({ outboundSeconds }: Travel): string | null {
    const intent = toSendRunRecord(decision, { ...UNPROVEN_SEND, outboundSeconds }, now());
    if (!intent || !store.appendRun(intent).ok) return SEND_TASK_CODE.STATE_WRITE_FAILED;
    intentId = intent.id;
    return null;
  }

  const { timings, sendShouldStop: shouldStop } = live;
  const attempt = await live.sendStep.sendIfAllowed({ ...request, timings, shouldStop, recordIntent });
  if (!attempt.attempted) return { attempted: false, blockers: attempt.gate.blockers };

  const { result: summary } = attempt;
  const run = toSendRunRecord(decision, summary, now());
  // Any other ending may have left a form on the page, on which one key sends the hero.
  const leaveFailed = !isVerifiedSend(summary) && !(await heroPage.leaveToResourceView().catch(() => null))?.ok;

  const isStored = run && (intentId ? store.replaceRun(intentId, run) : store.appendRun(run)).ok;
  if (!isStored) heroLog.info(`send not stored: ${SEND_TASK_CODE.STATE_WRITE_FAILED}`);
  heroLog.info(sendLogLine(decision, summary));
  if (decision.target && isVerifiedSend(summary)) publishOasisSent(homeVillageId, decision.target);
  return { attempted: true, summary, leaveFailed, yieldBeforeConfirm: !leaveFailed && isYieldBeforeConfirm(summary) };
}
