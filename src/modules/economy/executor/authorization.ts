/*
 * The gate that an attempt must pass on its inputs alone, without touching the page. Checks run
 * from the intended target through approval and ownership to the revalidated attempt, and the
 * first failure is returned. The order matters in places, because later steps read fields that
 * earlier ones have proven to exist. findInvalidField checks the attempt by itself, after which it
 * must equal the one in the revalidation evidence.
 */
import { BUILD_ACTION_TYPE } from '../../../game/catalog/buildAction.ts';
import { canonicalEquals } from '../../../game/catalog/canonicalJson.ts';
import { isRecord } from '../../../utils/readers.ts';
import { RESOURCE_KEYS } from '../../../utils/resources.ts';
import {
  BUILD_EXECUTION_REVALIDATION_DECISION,
  QUEUED_NEXT_LEVEL_ACTION_TYPES,
} from '../decide/revalidation/revalidationResult.ts';
import { validateApprovalRecord } from '../proposals/approvalBinding.ts';
import type { NextBuildAttempt } from '../tasks/buildAttempt.ts';
import {
  EXECUTION_OWNERSHIP_CAPABILITY_KIND,
  validateProductionBuildExecutionCapability,
} from './buildExecutionCapability.ts';
import { BUILD_EXACT_EXECUTOR_CODE as CODE } from './executorCodes.ts';
import type { ExecutorInput } from './executorInput.ts';
import { type ExecutorRefusal, refusal } from './executorResult.ts';

/** Null when the owner approved work in this village, the worker holds the page, and this very level was found safe. */
export function validateAuthorizationAndInputs(input: Omit<ExecutorInput, 'page' | 'config'>): ExecutorRefusal | null {
  const { intendedServerHost, intendedVillageId, approvalRecord, ownership, revalidation, nextAttempt } = input;
  if (!intendedServerHost) return refusal(CODE.INTENDED_SERVER_HOST_MISSING);
  if (!intendedVillageId) return refusal(CODE.INTENDED_VILLAGE_ID_MISSING);

  if (!approvalRecord) return refusal(CODE.APPROVAL_BINDING_MISSING);
  // Validated before the candidate's content is read below, since the comparison relies on that
  // structure.
  const { valid, errors } = validateApprovalRecord(approvalRecord);
  if (!valid) return refusal(CODE.APPROVAL_BINDING_INVALID, { errors });
  const { content } = approvalRecord.candidate;
  // Both sides are cut down to the same two keys, so other content of the approval cannot cause a
  // mismatch, and the refusal can show both.
  const expected = { intendedServerHost, intendedVillageId };
  const actual = { intendedServerHost: content.intendedServerHost, intendedVillageId: content.intendedVillageId };
  if (!canonicalEquals(expected, actual)) return refusal(CODE.APPROVAL_SCOPE_MISMATCH, { expected, actual });

  if (!input.attemptId) return refusal(CODE.ATTEMPT_ID_MISSING);
  // The kind alone proves nothing; the token must pass its own validation as well.
  const isOwned =
    ownership.kind === EXECUTION_OWNERSHIP_CAPABILITY_KIND &&
    validateProductionBuildExecutionCapability(ownership.capabilityToken);
  if (!isOwned) return refusal(CODE.EXECUTION_OWNERSHIP_MISSING);

  const { ok, decision, evidence } = revalidation;
  if (!ok || decision !== BUILD_EXECUTION_REVALIDATION_DECISION.SAFE_CANDIDATE) {
    return refusal(CODE.REVALIDATION_NOT_SAFE_CANDIDATE, { decision });
  }
  // The evidence is loosely typed, so its shape is checked before nextAttempt is compared with it
  // at the end.
  if (!isRecord(evidence) || !isRecord(evidence.nextAttempt)) return refusal(CODE.REVALIDATION_EVIDENCE_MISSING);
  const { type } = nextAttempt;
  if (!Object.values(BUILD_ACTION_TYPE).includes(type)) return refusal(CODE.NEXT_ATTEMPT_TYPE_UNSUPPORTED, { type });
  const field = findInvalidField(nextAttempt);
  if (field) return refusal(CODE.NEXT_ATTEMPT_INVALID, { field });
  // A well-formed attempt is still refused when it differs from the revalidated one, for instance
  // in its level or cost.
  return canonicalEquals(nextAttempt, evidence.nextAttempt) ? null : refusal(CODE.NEXT_ATTEMPT_MISMATCH);
}

/**
 * Names the first field that breaks a rule, or gives null when all hold. Later checks build on
 * earlier ones, as the level sums need a valid currentLevel.
 */
function findInvalidField(attempt: NextBuildAttempt): keyof NextBuildAttempt | null {
  const { type, slotId, buildingKey, currentLevel, queuedTargetLevel, attemptedTargetLevel, cost } = attempt;
  if (!isIntegerFrom(1, slotId)) return 'slotId';
  if (!buildingKey) return 'buildingKey';
  // Level 0 is allowed, unlike slot id 0.
  if (!isIntegerFrom(0, currentLevel)) return 'currentLevel';
  const mayQueue = QUEUED_NEXT_LEVEL_ACTION_TYPES.has(type);
  // Tests for presence, so a property that is there but undefined is refused as well. Only types
  // that may queue can carry it, and it must lie above the current level: at level 5 it starts at
  // 6.
  if ('queuedTargetLevel' in attempt && !(mayQueue && isIntegerFrom(currentLevel + 1, queuedTargetLevel))) {
    return 'queuedTargetLevel';
  }
  // An attempt goes exactly one level further than the queue, or than the building when nothing is
  // queued. Level 5 gives 6, and level 5 with 6 queued gives 7.
  if (attemptedTargetLevel !== (queuedTargetLevel ?? currentLevel) + 1) return 'attemptedTargetLevel';
  // Every resource needs a finite amount; zero passes, while a missing, negative or NaN amount
  // does not.
  return cost && RESOURCE_KEYS.every((key) => Number.isFinite(cost[key]) && cost[key] >= 0) ? null : 'cost';
}

function isIntegerFrom(least: number, value: number | undefined): boolean {
  return value !== undefined && Number.isInteger(value) && value >= least;
}
