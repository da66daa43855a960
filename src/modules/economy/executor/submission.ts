import { LOOK_PAUSE_MS, waitForDocument } from '../../../game/waitForAddress.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { jsonCopy } from '../../../utils/jsonCopy.ts';
import { pollUntil } from '../../../utils/pollUntil.ts';
import { isBuildPageUrl, sanitizeUrlForEvidence } from '../reading/pageAddress.ts';
import { returnToResourceView } from '../reading/resourceView.ts';
import type { UpgradeCost } from '../village/stock.ts';
import type { AttemptObservation } from './attemptObservation.ts';
import type { BuildPressEvidence } from './buildButtonPress.ts';
import { CONSTRUCTION_ACTION_CAPABILITY, type UndispatchableAction } from './constructionAction.ts';
import { BUILD_EXACT_EXECUTOR_CODE as CODE, BUILD_EXACT_EXECUTOR_OUTCOME as OUTCOME } from './executorCodes.ts';
import type { AttemptContext } from './executorInput.ts';
import {
  type AttemptedResult,
  type ExecutorEvidence,
  type ExecutorRefusal,
  type NotAttemptedResult,
  notAttempted,
  refusal,
  type TargetDescriptor,
} from './executorResult.ts';

/** An attempt whose slot has been proven, and whose page is open. */
export type Submission = AttemptContext & { target: TargetDescriptor; gid: number; observation: AttemptObservation };

/** Why a button that is the right one stays unpressed. */
export const NO_LONGER_ALLOWED = 'no-longer-allowed';

const PRESS_NAVIGATION_TIMEOUT_MS = 10_000;

export function evidenceBeforePress({ page, observation }: Submission, cost: UpgradeCost): ExecutorEvidence {
  const { actualQueue: preDispatchActualQueue, origin } = observation;
  return { cost, url: sanitizeUrlForEvidence(page.url()), preDispatchActualQueue, observation: origin };
}

/** Leaves the building's page without an order; whether the way back works changes nothing. */
export async function withdraw(
  { page, navigation, target }: Submission,
  reason: ExecutorRefusal,
  evidence?: ExecutorEvidence,
): Promise<NotAttemptedResult> {
  await returnToResourceView(page, navigation).catch(() => null);
  return notAttempted(reason, target, evidence);
}

/** Without a button, a queue that holds entries is taken to be full. */
export function refuseUndispatchable({ observation }: Submission, action: UndispatchableAction): ExecutorRefusal {
  const { capability, reason, details } = action;
  if (capability === CONSTRUCTION_ACTION_CAPABILITY.AMBIGUOUS) {
    return refusal(CODE.CONSTRUCTION_ACTION_AMBIGUOUS, { reason, ...details });
  }
  const actualQueueEntryCount = observation.actualQueue.entries.length;
  const code =
    actualQueueEntryCount > 0 ? CODE.CONSTRUCTION_QUEUE_CAPACITY_UNAVAILABLE : CODE.CONSTRUCTION_ACTION_UNAVAILABLE;
  return refusal(code, { reason, actualQueueEntryCount, ...details });
}

/** After a press that may have reached the game. The page stays where the game leads it: the visit reads it next. */
export async function settleAfterPress(
  { page, target, observation }: Submission,
  evidence: ExecutorEvidence & { dispatchEvidence: BuildPressEvidence },
): Promise<AttemptedResult> {
  const postPress = await awaitLanding(page).catch(() => ({ leftBuildPage: null, urlPath: null }));
  return {
    attempted: true,
    outcome: evidence.dispatchEvidence.dispatchConfirmed ? OUTCOME.CLICK_DISPATCHED : OUTCOME.DISPATCH_UNKNOWN,
    target: jsonCopy(target),
    reason: null,
    evidence: jsonCopy({ ...evidence, postPress }),
    attemptObservation: { source: observation.origin.source, snapshot: observation.snapshot },
  };
}

async function awaitLanding(page: GamePage): Promise<NonNullable<ExecutorEvidence['postPress']>> {
  const limits = { timeoutMs: PRESS_NAVIGATION_TIMEOUT_MS, pauseMs: LOOK_PAUSE_MS };
  const leftBuildPage = await pollUntil(() => !isBuildPageUrl(page.url()), Boolean, limits);
  if (leftBuildPage) await waitForDocument(page, PRESS_NAVIGATION_TIMEOUT_MS);
  return { leftBuildPage, urlPath: sanitizeUrlForEvidence(page.url()) };
}
