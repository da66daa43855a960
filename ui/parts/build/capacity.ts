/*
 * Flattens an observation of the game's building queue, which may be missing, into one record with
 * a value for every field, and finds the words for its reason code.
 */
import type {
  BuildCapacityObservation,
  BuildCapacityVerdict,
} from '../../../src/modules/economy/village/buildCapacity.ts';
import { findCodeText } from '../codeText.ts';

/** The back end's verdict on room in the game's queue, taken over as it is. */
export type BuildOpsCapacityDescriptor = {
  observed: boolean;
  state: BuildCapacityVerdict['state'];
  reasonCode: string | null;
  /**
   * Null means that there is no verdict, which is not the same as false, a verdict against trying
   * now.
   */
  canAttemptNow: boolean | null;
  nextUsefulBuildCheckAt: string | null;
  queueCount: number | null;
  observedAt: string | null;
};

export function getBuildOpsCapacityDescriptor(
  observation: BuildCapacityObservation | null,
): BuildOpsCapacityDescriptor {
  // Undefined without an observation; the fallbacks below then give state "unknown" and null for
  // the rest.
  const verdict = observation?.capacity;
  return {
    observed: observation !== null,
    state: verdict?.state ?? 'unknown',
    reasonCode: verdict?.reason ?? null,
    canAttemptNow: verdict?.canAttemptNow ?? null,
    nextUsefulBuildCheckAt: verdict?.nextUsefulBuildCheckAt ?? null,
    queueCount: observation?.actualQueue.count ?? null,
    observedAt: observation?.observedAt ?? null,
  };
}

export function findCapacityReasonText(code: string | null): string | null {
  return findCodeText('build.ops.reason.', code);
}
