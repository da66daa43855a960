import { jsonCopy } from '../../../utils/jsonCopy.ts';
import type { NextBuildAttempt } from '../tasks/buildAttempt.ts';
import type { ActualBuildQueue } from '../village/actualBuildQueue.ts';
import type { BuildingSnapshot } from '../village/buildingSnapshot.ts';
import type { UpgradeCost } from '../village/stock.ts';
import type { BuildPressEvidence } from './buildButtonPress.ts';
import type { ConstructionActionObservation } from './constructionAction.ts';
import { BUILD_EXACT_EXECUTOR_OUTCOME, type ExecutorCode } from './executorCodes.ts';

export type ExecutorResult = NotAttemptedResult | AttemptedResult;

/** The only answer after which an attempt may be taken to have left no trace in the game. */
export type NotAttemptedResult = {
  attempted: false;
  outcome: 'not-attempted';
  /** Null when the refusal came before the slot was looked at. */
  target: TargetDescriptor | null;
  reason: ExecutorRefusal;
  evidence: ExecutorEvidence;
};

export type AttemptedResult = {
  attempted: true;
  outcome: 'click-dispatched' | 'dispatch-unknown';
  target: TargetDescriptor;
  reason: null;
  evidence: ExecutorEvidence;
  /** The read on which the press was decided. */
  attemptObservation: { source: 'visit' | 'fresh'; snapshot: BuildingSnapshot };
};

export type ExecutorRefusal = { code: ExecutorCode; details: Readonly<Record<string, unknown>> };

export type TargetDescriptor = { intendedServerHost: string; intendedVillageId: string } & Omit<
  NextBuildAttempt,
  'cost'
>;

/** Plain data, gathered step by step; it is stored with the attempt. */
export type ExecutorEvidence = {
  cost?: UpgradeCost;
  url?: string | null;
  preDispatchActualQueue?: ActualBuildQueue;
  /** `refusal` says why the visit's read was not used. */
  observation?: { source: 'visit' | 'fresh'; refusal: string | null; ageMs: number | null };
  constructionAction?: ConstructionActionObservation;
  constructionActionRecheck?: ConstructionActionObservation;
  dispatchEvidence?: BuildPressEvidence;
  postPress?: { leftBuildPage: boolean | null; urlPath: string | null };
};

export function refusal(code: ExecutorCode, details: ExecutorRefusal['details'] = {}): ExecutorRefusal {
  return { code, details };
}

export function notAttempted(
  reason: ExecutorRefusal,
  target: TargetDescriptor | null = null,
  evidence: ExecutorEvidence = {},
): NotAttemptedResult {
  const outcome = BUILD_EXACT_EXECUTOR_OUTCOME.NOT_ATTEMPTED;
  return { attempted: false, outcome, ...jsonCopy({ target, reason, evidence }) };
}

export function isRefusal(answer: object): answer is ExecutorRefusal {
  return 'code' in answer;
}
