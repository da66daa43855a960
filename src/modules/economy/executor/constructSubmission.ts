/*
 * Orders a new building through the button of its contract on the open choice page. The path runs
 * from the contract over its cost and the classification of its button to the identity of the
 * order, then scrolls, repeats those proofs, finds a point and presses. Choice carries what was
 * chosen through these steps, so that the later checks compare with the first reading. A refusal
 * after the contract is found goes through withdraw; a press that may have counted goes to
 * settleAfterPress instead.
 */
import { offeredBuilding } from '../../../game/buildPage.ts';
import type { Locator, Point } from '../../../utils/gamePage.ts';
import { clickPointWithDispatchEvidence } from '../../../utils/hand/dispatchEvidence.ts';
import { readBox } from '../../navigation/boxes.ts';
import { scrollToTarget, UNREADABLE_SCROLL_REASONS } from '../../navigation/checkedPress.ts';
import {
  findCheckedClickPoint,
  type PointHitSummary,
  verifyCheckedClickPoint,
} from '../../navigation/clickPointProof.ts';
import { mayHaveReachedGame, UNEXPECTED_PRESS_FAILURE } from './buildButtonPress.ts';
import {
  constructActionIdentityHolds,
  locateConstructContract,
  readConstructActionIdentity,
  refuseMissingContract,
} from './choicePage.ts';
import { constructionActionSignaturesMatch, type DispatchableAction } from './constructionAction.ts';
import { observeConstructionActionCapability } from './constructionActionReader.ts';
import { BUILD_EXACT_EXECUTOR_CODE as CODE } from './executorCodes.ts';
import {
  type ExecutorEvidence,
  type ExecutorRefusal,
  type ExecutorResult,
  isRefusal,
  notAttempted,
  refusal,
} from './executorResult.ts';
import { verifyLiveCostAndResources } from './liveCost.ts';
import {
  evidenceBeforePress,
  NO_LONGER_ALLOWED,
  refuseUndispatchable,
  type Submission,
  settleAfterPress,
  withdraw,
} from './submission.ts';

/** The contract of the building and the button in it that was chosen. */
type Choice = { index: number; root: Locator; action: DispatchableAction; button: Locator; evidence: ExecutorEvidence };

/** Orders a new building on the empty slot whose page is open. The contract's button is the order: nothing follows. */
export async function executeConstructOnChoicePage(submission: Submission): Promise<ExecutorResult> {
  const { page, nextAttempt, target, gid } = submission;
  const located = await locateConstructContract(page, gid);
  // Null covers three cases alike: the page could not be read, it has no eligible contract, or it
  // has several. refuseMissingContract tells them apart.
  const index = located?.index ?? null;
  if (index === null) return notAttempted(await refuseMissingContract(page, orderOf(submission), located), target);

  // The index was counted with this same selector, so both must stay in step. The locator finds
  // its element by place, which is why the contract is located again after the scroll.
  const root = page.locator(offeredBuilding(gid)).nth(index);
  // The scope keeps the cost reading to this contract, as the page may list other buildings with
  // costs of their own.
  const cost = await verifyLiveCostAndResources(page, nextAttempt, { costScope: root });
  if (isRefusal(cost)) return withdraw(submission, cost);

  const action = await classify(submission, root);
  // The classification is stored before it is judged, so a refusal also shows what was seen.
  const evidence = { ...evidenceBeforePress(submission, cost), constructionAction: action };
  if (!action.signature) return withdraw(submission, refuseUndispatchable(submission, action), evidence);
  // The index counts among the matches of the signature's selector inside this contract. Another
  // selector or scope would make it point to a different button.
  const button = root.locator(action.signature.selector).nth(action.signature.index);
  return proveAndPress(submission, { index, root, action, button, evidence });
}

async function proveAndPress(submission: Submission, choice: Choice): Promise<ExecutorResult> {
  const { button, evidence } = choice;
  const order = orderOf(submission);
  const refuse = (reason: ExecutorRefusal) => withdraw(submission, reason, evidence);

  // Read before the scroll, so that a button with another order ends the attempt before the page
  // is moved.
  const identity = await readConstructActionIdentity(button, order);
  if (!constructActionIdentityHolds(identity)) {
    return refuse(refusal(CODE.CONSTRUCTION_ACTION_IDENTITY_MISMATCH, { ...order, identity }));
  }
  const { reason: scrollReason } = await scrollToTarget(submission.page, button);
  // Just the listed reasons stop here. After any other scroll result the attempt goes on, and the
  // point check decides whether the button can be pressed.
  if (UNREADABLE_SCROLL_REASONS.includes(scrollReason)) {
    return refuse(unclickable(submission, { reason: 'scroll-failed', scrollReason }));
  }
  const drifted = await withdrawIfDrifted(submission, choice);
  if (drifted) return drifted;

  const check = await findCheckedClickPoint(button, await readBox(button));
  if (!check.ok) {
    const { samples, hits } = check;
    return refuse(unclickable(submission, { reason: 'point-check-failed', phase: 'pre-move', samples, hits }));
  }
  // The last look at the observation before the pointer is sent off. A refusal from it withdraws
  // the attempt with the evidence gathered so far.
  const outdated = await submission.observation.beforePress();
  return outdated ? refuse(outdated) : submitConstructAction(submission, choice, check.point);
}

/** The page had time to change while it was scrolled. */
async function withdrawIfDrifted(submission: Submission, { index, root, action, button, evidence }: Choice) {
  // All three readings are taken before any is judged, so the refusal can show each of them. The
  // contract must still be the single eligible one and stand at the same index.
  const contractStable = (await locateConstructContract(submission.page, submission.gid))?.index === index;
  const recheck = await classify(submission, root);
  const identity = await readConstructActionIdentity(button, orderOf(submission));
  // Compares the whole signature, so a changed text, class list or place counts as another button
  // even if its handler still gives the right order.
  const isSameButton = constructionActionSignaturesMatch(action.signature, recheck.signature);
  if (contractStable && isSameButton && constructActionIdentityHolds(identity)) return null;
  const unstable = refusal(CODE.CONSTRUCTION_ACTION_IDENTITY_UNSTABLE, {
    classifiedCapability: action.capability,
    recheckedCapability: recheck.capability,
    recheckedReason: recheck.reason,
    contractStable,
    identity,
  });
  return withdraw(submission, unstable, { ...evidence, constructionActionRecheck: recheck });
}

async function submitConstructAction(submission: Submission, choice: Choice, point: Point): Promise<ExecutorResult> {
  // Kept outside the callback so that a refusal can say what lay at the point. It stays null if
  // the check never ran.
  let hit: PointHitSummary | null = null;
  const dispatchEvidence = await clickPointWithDispatchEvidence(submission.page, point, {
    async verifyBeforePress(at) {
      const verification = await verifyCheckedClickPoint(choice.button, at);
      hit = verification.hit;
      // A point that fails keeps its own reason. Permission is asked after the awaited point
      // check, so that nothing slower stands between this answer and the return to the press.
      if (!verification.ok || submission.isStillAllowed()) return verification;
      return { ok: false, reason: NO_LONGER_ALLOWED };
    },
  }).catch(() => UNEXPECTED_PRESS_FAILURE);
  const evidence = { ...choice.evidence, dispatchEvidence };
  // Must come before any withdrawal: an order that may already stand can't be reported as one that
  // was not given. This includes the unexpected failure from the catch above.
  if (mayHaveReachedGame(dispatchEvidence)) return settleAfterPress(submission, evidence);

  const { errorPhase, preVerify } = dispatchEvidence;
  // A lost permission and a covered point both stop in the phase 'pre-press-verify', so the reason
  // decides. A covered point makes the target unclickable; lost permission and the other phases
  // count as a click that was not dispatched.
  const reason =
    errorPhase === 'pre-press-verify' && preVerify?.reason !== NO_LONGER_ALLOWED
      ? unclickable(submission, { reason: 'point-check-failed', phase: 'pre-press', hit })
      : refusal(CODE.BUILD_CLICK_NOT_DISPATCHED, { errorPhase });
  return withdraw(submission, reason, evidence);
}

/**
 * Used for the choice and for the recheck with the same level and scope, without which the two
 * signatures could not be compared.
 */
function classify({ page, target }: Submission, root: Locator) {
  return observeConstructionActionCapability(page, { attemptedTargetLevel: target.attemptedTargetLevel, root });
}

function unclickable(submission: Submission, details: ExecutorRefusal['details']): ExecutorRefusal {
  return refusal(CODE.CONSTRUCTION_ACTION_TARGET_UNCLICKABLE, { ...details, ...orderOf(submission) });
}

function orderOf({ target, gid }: Submission) {
  return { slotId: target.slotId, gid };
}
