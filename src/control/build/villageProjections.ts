/*
 * Derives what the build status shows for one village from its stored snapshot and its tasks. The
 * steps of projectReadVillage feed each other: the planner preview goes into the reconciled state,
 * and that state goes into both the availability and the actual queue. The planner, reconciliation
 * and queue steps each have a fallback, so later steps still run on a reduced input. The two task
 * projections are separate calls that turn an exception into an empty result with an error.
 */
import type { FieldLimitSettings } from '../../game/catalog/resourceFieldLevelPolicy.ts';
import { type BuildPlannerPreview, createBuildPlannerPreview } from '../../modules/economy/planning/plannerPreview.ts';
import { readFailedVisit, type StoredBuildingSnapshot } from '../../modules/economy/store/storedBuildingSnapshot.ts';
import type { BotBuildTask } from '../../modules/economy/tasks/botBuildTask.ts';
import type { BuildQueueCorrelation } from '../../modules/economy/tasks/buildQueueCorrelation.ts';
import { buildQueuePresentationForVillage } from '../../modules/economy/tasks/buildQueuePresentation.ts';
import { projectDurableSlotReservationsForUi } from '../../modules/economy/tasks/slotReservations.ts';
import {
  ACTUAL_TRAVIAN_BUILD_QUEUE_REASON,
  createActualTravianBuildQueue,
} from '../../modules/economy/village/actualBuildQueue.ts';
import { buildAvailabilityByVillageId } from '../../modules/economy/village/buildingAvailability.ts';
import { reconcileWholeVillage } from '../../modules/economy/village/buildStateReconciliation.ts';
import type { ReconciledBuildState } from '../../modules/economy/village/reconciledBuildState.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import { readOr } from '../../utils/readOr.ts';
import type { BuildStatus, ShownActualQueue } from './buildStatusTypes.ts';

/** What follows from one read of a village. A part that fails says so, and costs no other. */
export type ReadVillage = {
  plannerPreview: BuildPlannerPreview;
  reconciledState: ReconciledBuildState;
  availability: BuildStatus['availabilityByVillageId'][string];
  actualQueue: ShownActualQueue;
};

const ACTUAL_QUEUE_LAST_VISIT_FAILED = 'last-visit-failed';

/**
 * Stands in when reconciliation throws. With complete false and a warning, the empty lists can be
 * told from a village that really has no slots or queue entries.
 */
const UNRECONCILED: ReconciledBuildState = {
  slots: [],
  unmatchedQueueEntries: [],
  unclearQueueEntries: [],
  markerSetBindings: [],
  unknownOccupiedGids: [],
  complete: false,
  warnings: ['reconciliation-failed'],
};

/**
 * The order of the steps matters, since each takes the results of those before it. If only the
 * planner fails, reconciliation still runs, with the failed preview as its input.
 */
export function projectReadVillage(
  villageId: string,
  snapshot: StoredBuildingSnapshot,
  correlatedQueueEntries: readonly BuildQueueCorrelation[] | undefined,
  villageConfig: FieldLimitSettings,
): ReadVillage {
  // The fallback is an ordinary argument, so failedPreview runs each time, even when the planner
  // succeeds; it has to stay cheap and must not throw.
  const plannerPreview = readOr(
    () => createBuildPlannerPreview({ snapshot, villageConfig, buildConfig: null }),
    failedPreview(villageId, snapshot),
  );
  // The snapshot is spread first, so the preview and queue entries given here win over fields of
  // the same name in it.
  const reconciledState = readOr(
    () => reconcileWholeVillage({ ...snapshot, plannerPreview, correlatedQueueEntries }),
    UNRECONCILED,
  );
  // The function works on many villages, so this one is wrapped in a map and a list of one, and
  // its entry is picked out again. Without an entry, availability is an empty object.
  const { [villageId]: availability = {} } = buildAvailabilityByVillageId({
    reconciledStateByVillageId: { [villageId]: reconciledState },
    villages: [{ id: villageId, isCapital: villageConfig.isCapital }],
  });
  // If the projection throws, readOr gives null and the queue is built from the village id alone,
  // so actualQueue is still filled.
  const actualQueue =
    readOr(() => projectActualQueue(villageId, snapshot, reconciledState), null) ??
    createActualTravianBuildQueue({ villageId });
  return { plannerPreview, reconciledState, availability, actualQueue };
}

export function projectQueuePresentation(
  tasks: readonly BotBuildTask[],
  read: ReadVillage | undefined,
): BuildStatus['queuePresentationByVillageId'][string] {
  try {
    // When the village was never read, spreading undefined adds nothing and the presentation is
    // built from the tasks alone. Since tasks comes last, no field of read can replace it.
    return buildQueuePresentationForVillage({ ...read, tasks });
  } catch (error) {
    return {
      groups: [],
      summary: null,
      error: { code: 'queue-presentation-failed', message: safeErrorMessage(error) },
    };
  }
}

export function projectSlotReservations(
  tasks: readonly BotBuildTask[],
): BuildStatus['durableSlotReservationsByVillageId'][string] {
  try {
    return projectDurableSlotReservationsForUi(tasks);
  } catch (error) {
    const failure = { code: 'durable-slot-reservations-failed', message: safeErrorMessage(error) };
    // Keeps the shape of a normal answer with empty collections; the error field is what tells
    // this from a village without reservations.
    return { bySlotId: {}, reservedSlotIds: [], unresolvedWork: [], error: failure };
  }
}

/** A village whose last visit failed tells that, instead of a bare missing queue. */
function projectActualQueue(
  villageId: string,
  snapshot: StoredBuildingSnapshot,
  reconciledState: ReconciledBuildState,
): ShownActualQueue {
  const { travianBuildQueue, snapshotAt: observedAt } = snapshot;
  const queue = createActualTravianBuildQueue({ villageId, travianBuildQueue, reconciledState, observedAt });
  // The failed visit is looked up only when the queue's source is missing. A queue with any other
  // reason is returned untouched, even if a failed visit is on record.
  const visitFailure = queue.reason === ACTUAL_TRAVIAN_BUILD_QUEUE_REASON.SOURCE_MISSING && readFailedVisit(snapshot);
  // Copies the queue instead of changing it, replacing the reason and adding the details of the
  // visit.
  return visitFailure ? { ...queue, reason: ACTUAL_QUEUE_LAST_VISIT_FAILED, visitFailure } : queue;
}

/**
 * Marks the preview as incomplete and names the failure as a blocker, so the empty candidate list
 * does not read as nothing left to build.
 */
function failedPreview(did: string, { villageName }: StoredBuildingSnapshot): BuildPlannerPreview {
  const nothing = { selectedCandidate: null, candidates: [], warnings: [] };
  return { did, villageName, complete: false, ...nothing, blockers: ['planner-evaluation-failed'] };
}
