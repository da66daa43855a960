/*
 * Drives one raid from the tile dialog through the send form to the confirmation page, proving
 * each page before acting on it. Preparation ends just short of Confirm, the intent is then
 * written down, and only after that is the button pressed and the outcome read back. One evidence
 * object is shared by the steps and filled as they read, so a send that ends early still reports
 * what it saw. Failures known to precede the press travel as thrown refusals; once the press may
 * have happened, doubt is returned as an unverified send instead.
 */
import { isFormChanged } from '../../../game/forms.ts';
import { parseDurationSeconds } from '../../../game/texts.ts';
import { errorCode } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { HUMAN_MOUSE_TARGET_CHANGED } from '../../../utils/hand/click.ts';
import { isClickDeadlineError, isClickPointNotOnTargetError } from '../../../utils/hand/clickErrors.ts';
import { isPageCoveredError } from '../../../utils/pageInputGate.ts';
import { provePostConfirm } from '../../rallyPoint/departure.ts';
import { clickRefusal, refuseUnless, StepRefusal, stopReasonCode } from '../gate/stepRefusal.ts';
import { heroLog } from '../heroLog.ts';
import type { HeroTimingTable } from '../timing/heroTiming.ts';
import { normalizeSendTiming } from '../timing/sendTiming.ts';
import { TASK_STOP } from '../timing/taskStop.ts';
import { createSendPageAdapter, type SendPageAdapter } from './sendPageAdapter.ts';
import {
  type ExpectedSend,
  proveConfirmPage,
  proveRaidLink,
  proveSendForm,
  type SendProof,
  validateSendInput,
} from './sendProofs.ts';
import {
  buildSendResult,
  emptyEvidence,
  type HeroSendResult,
  HERO_SEND_OUTCOME as OUTCOME,
  HERO_SEND_REASON as REASON,
  type SendEvidence,
  type Travel,
} from './sendResult.ts';

export type SendOptions = ExpectedSend & {
  /** Asked between the steps and a last time with the pointer on Confirm, never after it. */
  shouldStop: () => string | null;
  /**
   * The raw table; it is normalized before the adapter is built, and a table that yields no timing
   * refuses the send.
   */
  timings: HeroTimingTable;
  /** Writes the raid down ahead of Confirm; a code says that this failed, and refuses the press. */
  recordIntent: (travel: Travel) => string | null;
};

type Send = SendOptions & { adapter: SendPageAdapter; evidence: SendEvidence };

/**
 * Sets a requested stop apart from a failed proof: both carry a reason code, but this one is
 * reported as aborted, not refused.
 */
class SendStop extends StepRefusal {}

/**
 * Sends the hero alone on a raid, from the oasis's open tile dialog. Every page is proven before it is touched, and
 * Confirm is pressed once at most. Never throws; whoever calls it leaves the page.
 */
export async function sendHeroToOasis(page: GamePage, options: SendOptions): Promise<HeroSendResult> {
  // Created outside the inner function, so that the catch can still hand back whatever was
  // gathered before the error.
  const evidence = emptyEvidence();
  const result = await go().catch((error) => {
    // A stop is a refusal too, so the outcome needs the narrower class while the reason code comes
    // from the wider one. An error of another kind counts as a page error.
    const outcome = error instanceof SendStop ? OUTCOME.ABORTED_BEFORE_CONFIRM : OUTCOME.REFUSED;
    return buildSendResult(outcome, error instanceof StepRefusal ? error.reasonCode : REASON.PAGE_ERROR, evidence);
  });
  heroLog.info(resultLine(result));
  return result;

  async function go(): Promise<HeroSendResult> {
    passes(validateSendInput(options));
    const { timing } = normalizeSendTiming(options.timings);
    refuseUnless(timing, REASON.TIMING_INVALID);
    const send = { ...options, adapter: createSendPageAdapter(page, { timings: timing }), evidence };
    const travel = await prepareUpToConfirm(send);
    // Comes after the last proof and before the press: a code returned here still ends the send
    // with Confirm untouched.
    const notWritten = options.recordIntent(travel);
    if (notWritten) throw new StepRefusal(notWritten);
    return confirmAndVerify(send, travel);
  }
}

/**
 * Leaves the page at a proven confirmation with a single Confirm button, or throws. The travel
 * details come from the same read that was proven.
 */
async function prepareUpToConfirm(send: Send): Promise<Travel> {
  const { adapter, evidence } = send;
  checkStop(send);
  passes(proveRaidLink(await adapter.readRaidLinks(), send.target));
  await touch(adapter.clickRaidLink(), REASON.RAID_LINK_CLICK_FAILED);
  if (!(await adapter.waitForSendForm())) {
    // Read before throwing, since the result line takes its page details from here.
    evidence.formMissing = await adapter.readMissingForm();
    throw new StepRefusal(REASON.FORM_NOT_REACHED);
  }

  // Stored before it is proven, so that a form which fails its proof still appears in the
  // evidence.
  evidence.form = { arrival: await adapter.readSendForm(), entered: null };
  passes(proveSendForm(evidence.form.arrival, send));
  checkStop(send);
  refuseUnless(await touch(adapter.enterHeroCount(), REASON.HERO_ENTRY_FAILED), REASON.HERO_ENTRY_FAILED);
  // Read afresh, because the proof now demands "1" in the hero's field, where the first pass
  // demanded a blank.
  evidence.form.entered = await adapter.readSendForm();
  passes(proveSendForm(evidence.form.entered, { ...send, heroEntered: true }));
  // Two failures, two codes: a click that throws is a failed click, while an answer of false means
  // that the button was not there exactly once.
  refuseUnless(await touch(adapter.clickSend(), REASON.OK_CLICK_FAILED), REASON.OK_BUTTON_NOT_UNIQUE);

  refuseUnless(await adapter.waitForConfirmPage(), REASON.CONFIRM_NOT_REACHED);
  evidence.confirm = await adapter.readConfirmPage();
  passes(proveConfirmPage(evidence.confirm, send));
  checkStop(send);
  // Counts the button on the page again, as the proof above rests on an earlier read.
  refuseUnless(await adapter.confirmButtonIsUnique(), REASON.CONFIRM_BUTTON_NOT_UNIQUE);
  const { inText = null, atText } = evidence.confirm.content ?? {};
  // An empty arrival text becomes null here, so that no empty clock reaches the stored intent or
  // the result.
  return { outboundSeconds: parseDurationSeconds(inText), arrivalClock: atText || null };
}

async function confirmAndVerify(send: Send, travel: Travel): Promise<HeroSendResult> {
  const { adapter, evidence } = send;
  const isClickWhole = await pressConfirm(send);
  // A failed read must not throw: the outer catch would report the send as refused although
  // Confirm may have been pressed.
  const post = await adapter.readPostConfirm(send.expectedHomeVillageId).catch(() => null);
  evidence.postConfirm = post;
  // The overview also follows a Confirm that the game dropped: it then still counts the hero at home.
  const isProven = post !== null && provePostConfirm(post) && post.departure !== 'stayed';
  // Both halves are needed. A click that failed stays unverified even when the page afterwards
  // proves the departure, and of the departure values only "stayed" blocks the proof.
  if (isClickWhole && isProven) return buildSendResult(OUTCOME.SENT, null, evidence, travel);
  const reason = isClickWhole ? REASON.POST_CONFIRM_UNVERIFIED : REASON.CONFIRM_CLICK_FAILED;
  return buildSendResult(OUTCOME.SENT_UNVERIFIED, reason, evidence, travel);
}

/** Throws only when the button surely stayed up; false for a click that failed and may have pressed. */
async function pressConfirm({ adapter, shouldStop }: Send): Promise<boolean> {
  // Kept outside the callback, which can answer only true or false; the catch needs the code to
  // tell a requested stop from a target that changed by itself.
  let stop: string | null = null;
  let isPressed: boolean;
  try {
    isPressed = await adapter.clickConfirmOnce(() => {
      stop = stopReasonCode(shouldStop);
      return stop === null;
    });
  } catch (error) {
    giveWayToTyping(error);
    if (stop && errorCode(error) === HUMAN_MOUSE_TARGET_CHANGED) throw new SendStop(stop);
    // Each of these three errors ends the send as refused. Whatever is not recognized falls
    // through to false, and so counts as a possible press.
    refuseUnless(!isClickDeadlineError(error), REASON.CONFIRM_DEADLINE);
    refuseUnless(!isClickPointNotOnTargetError(error), REASON.CONFIRM_POINT_NOT_ON_TARGET);
    refuseUnless(!isPageCoveredError(error), REASON.CONFIRM_PAGE_COVERED);
    return false;
  }
  refuseUnless(isPressed, REASON.CONFIRM_BUTTON_NOT_UNIQUE);
  return true;
}

function checkStop({ shouldStop }: Send): void {
  const stop = stopReasonCode(shouldStop);
  if (stop) throw new SendStop(stop);
}

/**
 * Turns a proof's answer into control flow: null lets the send go on, a reason ends it.
 */
function passes(doubt: SendProof): void {
  if (doubt) throw new StepRefusal(doubt);
}

/**
 * Takes a promise that is already running and gives its failure a reason code. Interrupted typing
 * is sorted out first, so that it ends as a stop and not as a failed click.
 */
async function touch<T>(input: Promise<T>, failure: string): Promise<T> {
  try {
    return await input;
  } catch (error) {
    giveWayToTyping(error);
    throw clickRefusal(error, REASON, failure);
  }
}

/** Whoever types into the form goes first, like anybody who waits for the page: the send is tried again soon. */
function giveWayToTyping(error: unknown): void {
  if (isFormChanged(error)) throw new SendStop(TASK_STOP.YIELDED);
}

/**
 * A missing form adds what was seen, as in "send refused: HERO_SEND_FORM_NOT_REACHED | page
 * /build.php?gid=16 dialog 1 form 0 table N.A.", where 0 was counted and N.A. could not be.
 */
function resultLine({ outcome, reasonCode, evidence: { formMissing } }: HeroSendResult): string {
  const head = `send ${outcome}${reasonCode ? `: ${reasonCode}` : ''}`;
  if (!formMissing) return head;
  const { path, tileDialogCount: dialog, sendRootCount: form, troopsTableCount: table } = formMissing;
  const seen = Object.entries({ page: path, dialog, form, table }).map(([name, value]) => `${name} ${value ?? 'N.A.'}`);
  return `${head} | ${seen.join(' ')}`;
}
