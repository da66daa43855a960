/*
 * Carries an upgrade from an open building page to a press on its button, or withdraws with a
 * reason. The price is verified first, then the button is classified twice, the observation behind
 * the attempt is asked whether it still holds, and the button is checked once more during the
 * press itself. The signature from the first classification ties these steps together: later reads
 * must match it. Refusals before the press and presses that cannot have reached the game go
 * through `withdraw`; other presses go to `settleAfterPress`, which reports an attempt.
 */
import {
  type BuildPressEvidence,
  clickBuildButtonWithDispatchEvidence,
  mayHaveReachedGame,
} from './buildButtonPress.ts';
import { UPGRADE_BLOCK_SELECTOR } from './constructionAction.page.ts';
import {
  CONSTRUCTION_ACTION_REASON,
  type ConstructionActionSignature,
  constructionActionSignaturesMatch,
  spellsOutAnotherOrder,
  type UndispatchableAction,
  upgradeButtonMatchesSignature,
} from './constructionAction.ts';
import { observeConstructionActionCapability, readResolvedUpgradeButton } from './constructionActionReader.ts';
import { BUILD_EXACT_EXECUTOR_CODE as CODE, type ExecutorCode } from './executorCodes.ts';
import {
  type ExecutorEvidence,
  type ExecutorRefusal,
  type ExecutorResult,
  isRefusal,
  refusal,
} from './executorResult.ts';
import { verifyLiveCostAndResources } from './liveCost.ts';
import { refuseUnverifiedQueuedNextLevel } from './queuedNextLevel.ts';
import {
  evidenceBeforePress,
  NO_LONGER_ALLOWED,
  refuseUndispatchable,
  type Submission,
  settleAfterPress,
  withdraw,
} from './submission.ts';

/**
 * Reasons that concern the block itself keep a code of their own. Other reasons miss this table
 * and fall to `refuseUndispatchable`, which also weighs how full the queue is.
 */
const UPGRADE_BLOCK_REFUSAL_CODES: Partial<Record<UndispatchableAction['reason'], ExecutorCode>> = {
  [CONSTRUCTION_ACTION_REASON.UPGRADE_BLOCK_NOT_FOUND]: CODE.UPGRADE_BLOCK_NOT_FOUND,
  [CONSTRUCTION_ACTION_REASON.UPGRADE_BLOCK_AMBIGUOUS]: CODE.UPGRADE_BLOCK_AMBIGUOUS,
  [CONSTRUCTION_ACTION_REASON.UPGRADE_BLOCK_IDENTITY_MISMATCH]: CODE.UPGRADE_BLOCK_IDENTITY_MISMATCH,
};
/**
 * Pre-press reasons that speak of the point under the pointer rather than of the button's
 * identity; they decide which refusal code is given below.
 */
const POINT_REFUSAL_REASONS: readonly (string | null)[] = ['point-off-target', 'probe-unreadable'];

/** Orders the next level of the field or building whose page is open. */
export async function submitUpgrade(submission: Submission): Promise<ExecutorResult> {
  const { page, nextAttempt, target, gid } = submission;
  // Before the price: a page that offers another level would only seem to ask a wrong one.
  if (target.queuedTargetLevel !== undefined) {
    const constructionAction = await classify(submission);
    const unverified = refuseUnverifiedQueuedNextLevel(constructionAction, target, gid);
    if (unverified) return withdraw(submission, unverified, { constructionAction });
  }
  // A cost and a refusal come back through the same value, so it must be narrowed before it is
  // used as evidence.
  const cost = await verifyLiveCostAndResources(page, nextAttempt);
  if (isRefusal(cost)) return withdraw(submission, cost);
  return performSubmissionClick(submission, evidenceBeforePress(submission, cost));
}

async function performSubmissionClick(submission: Submission, gathered: ExecutorEvidence): Promise<ExecutorResult> {
  const action = await classify(submission);
  const evidence = { ...gathered, constructionAction: action };
  // The page is classified anew here, so the level check for queued orders is repeated on this
  // reading; the one made before the price belongs to an older state of the page.
  const unverified = refuseUnverifiedQueuedNextLevel(action, submission.target, submission.gid);
  if (unverified) return withdraw(submission, unverified, evidence);
  // No signature means no button that may be pressed. From here on, the signature is what the
  // recheck and the press are compared with.
  if (!action.signature) {
    const code = UPGRADE_BLOCK_REFUSAL_CODES[action.reason];
    const reason = code ? refusal(code, action.details) : refuseUndispatchable(submission, action);
    return withdraw(submission, reason, evidence);
  }

  // A second reading must give the same signature. If the page redraws between the two, the
  // attempt stops while nothing has been pressed, and both readings are kept in the evidence.
  const recheck = await classify(submission);
  if (!constructionActionSignaturesMatch(action.signature, recheck.signature)) {
    const unstable = refusal(CODE.CONSTRUCTION_ACTION_IDENTITY_UNSTABLE, {
      classifiedCapability: action.capability,
      recheckedCapability: recheck.capability,
      recheckedReason: recheck.reason,
    });
    return withdraw(submission, unstable, { ...evidence, constructionActionRecheck: recheck });
  }
  // Asked last before the press, so that the time spent on the price and on both classifications
  // is covered as well.
  const outdated = await submission.observation.beforePress();
  if (outdated) return withdraw(submission, outdated, evidence);

  const dispatchEvidence = await pressUpgradeButton(submission, action.signature);
  // This split decides what the caller may assume. A press that may have arrived is reported as
  // attempted even without confirmation; only one that cannot have arrived becomes a refusal.
  if (mayHaveReachedGame(dispatchEvidence)) return settleAfterPress(submission, { ...evidence, dispatchEvidence });
  return withdraw(submission, notDispatchedUpgradePress(dispatchEvidence), { ...evidence, dispatchEvidence });
}

/**
 * The block is expected to show the current level, while the button is judged against the
 * attempted one. With queued orders these differ by more than one: level 3 with 4 and 5 queued
 * means a block at 3 and a button for 6.
 */
function classify({ page, target, gid }: Submission) {
  const upgradeBlock = { expectedGid: gid, expectedLevel: target.currentLevel };
  return observeConstructionActionCapability(page, { attemptedTargetLevel: target.attemptedTargetLevel, upgradeBlock });
}

function pressUpgradeButton(submission: Submission, signature: ConstructionActionSignature) {
  const { page, target, gid } = submission;
  // The locator is built from the signature's selector and index within the upgrade block, so it
  // can resolve to another element if the page changes. That is why `verifyTarget` reads the
  // button itself as well as the whole block.
  const button = page.locator(UPGRADE_BLOCK_SELECTOR).locator(signature.selector).nth(signature.index);
  return clickBuildButtonWithDispatchEvidence(page, button, {
    async verifyTarget() {
      const [now, facts] = await Promise.all([classify(submission), readResolvedUpgradeButton(button)]);
      if (!constructionActionSignaturesMatch(signature, now.signature)) {
        return { ok: false, reason: now.reason ?? 'signature-drift' };
      }
      // Comes before the general comparison, so that a handler naming a different slot or building
      // gets its own reason instead of a plain identity mismatch.
      if (facts && spellsOutAnotherOrder(facts.onclick, { slotId: target.slotId, gid })) {
        return { ok: false, reason: 'button-orders-something-else' };
      }
      if (!facts || !upgradeButtonMatchesSignature(facts, signature)) {
        return { ok: false, reason: facts ? 'button-identity-mismatch' : 'button-unreadable' };
      }
      // Permission is asked after both reads have returned, because the task may be removed or
      // building switched off while they run.
      return submission.isStillAllowed() ? { ok: true } : { ok: false, reason: NO_LONGER_ALLOWED };
    },
  });
}

/**
 * Translates the phase in which the press stopped into a refusal. An identity that changed and a
 * button that could not be hit get different codes, and the phase says whether it happened before
 * the pointer moved or just before pressing.
 */
function notDispatchedUpgradePress(press: BuildPressEvidence): ExecutorRefusal {
  const { errorPhase, identityReason = null, scrollReason = null, preVerify } = press;
  const preVerifyReason = preVerify?.reason ?? null;
  const unstable = (details: ExecutorRefusal['details']) =>
    refusal(CODE.CONSTRUCTION_ACTION_IDENTITY_UNSTABLE, details);
  const unclickable = (details: ExecutorRefusal['details']) =>
    refusal(CODE.CONSTRUCTION_ACTION_TARGET_UNCLICKABLE, details);

  // Withdrawn permission can surface in either check, so both reasons are searched before the
  // phase is considered. Otherwise it would be reported as an unstable button.
  if ([identityReason, preVerifyReason].includes(NO_LONGER_ALLOWED)) {
    return refusal(CODE.BUILD_CLICK_NOT_DISPATCHED, { errorPhase });
  }
  switch (errorPhase) {
    case 'target-identity':
      return unstable({ phase: 'pre-move', reason: identityReason });
    case 'pre-press-verify':
      // The same phase has two meanings: a failed point check makes the button unclickable, and
      // any other reason means that its identity no longer holds.
      return POINT_REFUSAL_REASONS.includes(preVerifyReason)
        ? unclickable({ reason: 'point-check-failed', phase: 'pre-press', preVerifyReason })
        : unstable({ phase: 'pre-press', reason: preVerifyReason });
    case 'scroll':
      return unclickable({ reason: 'scroll-failed', phase: 'pre-move', scrollReason });
    case 'point-check':
      return unclickable({ reason: 'point-check-failed', phase: 'pre-move' });
    case 'outside-viewport':
      return unclickable({ reason: 'outside-viewport', phase: 'pre-move' });
    default:
      return refusal(CODE.BUILD_CLICK_NOT_DISPATCHED, { errorPhase });
  }
}
