/*
 * Obtains the village state on which one build attempt is decided. A read kept from the visit is
 * used while checkVisitObservationReuse accepts it; otherwise one view is read anew, and a second
 * one if that could resolve the orders in the way. Both paths end in deriveAttemptState, which
 * refuses when the queue cannot be explained well enough. Failures are returned as refusals, and a
 * successful result leaves the page on the requested view with host and village checked.
 */
import { readOr } from '../../../utils/readOr.ts';
import { canUnreadViewResolveBlocking, readObservedViews, resolveUnreadViews } from '../decide/observationViews.ts';
import { getVillageBuildingSnapshot } from '../reading/buildingSnapshotReader.ts';
import { verifyServerHostOnPage } from '../reading/pageAddress.ts';
import { checkVisitObservationReuse, type VisitObservationVerdict } from '../reading/visitObservation.ts';
import { type ActualBuildQueue, createActualTravianBuildQueue } from '../village/actualBuildQueue.ts';
import type { BuildingSnapshot, VillageView } from '../village/buildingSnapshot.ts';
import { reconcileBuildState } from '../village/buildStateReconciliation.ts';
import {
  findUnclearQueueEntriesBlockingAttempt,
  summarizeUnclearQueueEntries,
} from '../village/buildUnclearQueueEntries.ts';
import type { ReconciledBuildState } from '../village/reconciledBuildState.ts';
import { mergeVillageSnapshotParts } from '../village/snapshotParts.ts';
import { BUILD_EXACT_EXECUTOR_CODE as CODE } from './executorCodes.ts';
import type { AttemptContext } from './executorInput.ts';
import { type ExecutorEvidence, type ExecutorRefusal, isRefusal, refusal } from './executorResult.ts';

/** The proven picture of the village on which one attempt is decided. */
export type AttemptObservation = AttemptState & {
  origin: NonNullable<ExecutorEvidence['observation']>;
  /** Null while the picture still holds. */
  beforePress(): Promise<ExecutorRefusal | null>;
};

/**
 * All three parts come from one snapshot and must be replaced together; a queue from another read
 * would not fit the reconciled slots.
 */
type AttemptState = { snapshot: BuildingSnapshot; reconciled: ReconciledBuildState; actualQueue: ActualBuildQueue };

/** Uses the visit's read while it holds, else reads anew; leaves the page on the view that the slot is opened from. */
export async function establishAttemptObservation(
  context: AttemptContext,
  view: VillageView,
): Promise<AttemptObservation | ExecutorRefusal> {
  const verdict = await judgeVisitObservation(context);
  // The second condition also tells the type checker that the visit's snapshot exists further
  // down.
  if (!verdict.ok || !context.visitObservation) {
    const state = await establishFreshObservation(context, view);
    const origin = { source: 'fresh', refusal: verdict.ok ? null : verdict.code, ageMs: null } as const;
    // A fresh read has no visit observation to check again, so its beforePress answers null
    // without looking at the page.
    return isRefusal(state) ? state : { ...state, origin, beforePress: async () => null };
  }

  const state = deriveAttemptState(context, context.visitObservation.snapshot);
  // Returned before the page is moved. A valid visit read with a blocking order ends the attempt
  // here and does not fall back to a fresh read.
  if (isRefusal(state)) return state;
  // Judges the visit read again with the page address, active village and time of that moment, so
  // a picture accepted at the start can still be refused just before the press.
  const beforePress = async () => {
    const again = await judgeVisitObservation(context);
    return again.ok ? null : refusal(CODE.VISIT_OBSERVATION_INVALID, { refusal: again.code, ...again.details });
  };
  const origin = { source: 'visit', refusal: null, ageMs: verdict.ageMs } as const;
  // positionOnView answers null on success, so `??` hands out the observation only when the page
  // is in place.
  return (await positionOnView(context, view)) ?? { ...state, origin, beforePress };
}

async function judgeVisitObservation(context: AttemptContext): Promise<VisitObservationVerdict> {
  const { page, navigation, visitObservation, getNowIso } = context;
  // The page is asked for its active village only when there is a visit read to compare it with.
  const activeVillageId = visitObservation ? await navigation.getCurrentActiveVillageId(page) : null;
  // Without getNowIso the empty string parses to NaN, which `||` replaces with the system clock.
  // An unparsable time is replaced in the same way.
  return checkVisitObservationReuse(visitObservation, {
    lockHoldToken: context.ownership.capabilityToken,
    intendedServerHost: context.intendedServerHost,
    intendedVillageId: context.intendedVillageId,
    pageUrl: readOr(() => page.url(), null),
    activeVillageId,
    nowMs: readOr(() => Date.parse(getNowIso?.() ?? ''), null) || Date.now(),
  });
}

async function establishFreshObservation(
  context: AttemptContext,
  view: VillageView,
): Promise<AttemptState | ExecutorRefusal> {
  const base = await readVillageViewForAttempt(context, view);
  if (isRefusal(base)) return base;
  const freshView = findUnreadViewResolvingAttempt(context, base);
  // The common case ends here after one read, with the page already on the requested view.
  if (!freshView) return deriveAttemptState(context, base);

  const fresh = await readVillageViewForAttempt(context, freshView);
  if (isRefusal(fresh)) return fresh;
  const merged = mergeVillageSnapshotParts({ fresh, freshView, base });
  // Checked again after merging, although each part was complete when it was read on its own.
  if (!merged.complete) return refusal(CODE.OBSERVATION_INCOMPLETE, { warnings: merged.warnings });
  const state = deriveAttemptState(context, merged);
  // The second read left the page on the other view, so it has to go back before the slot can be
  // opened. A refused state skips that page load.
  return isRefusal(state) ? state : ((await positionOnView(context, view)) ?? state);
}

async function readVillageViewForAttempt(
  context: AttemptContext,
  onlyView: VillageView,
): Promise<BuildingSnapshot | ExecutorRefusal> {
  const { page, config: villageConfig, intendedVillageId } = context;
  // Moving there also verifies the host, so nothing is read from a page on the wrong server.
  const astray = await positionOnView(context, onlyView);
  if (astray) return astray;
  const options = { villageConfig, onlyView, navigateToVillageView: context.navigation.navigateToVillageView };
  // A thrown error becomes null and then a refusal, which keeps this function from rejecting when
  // the read fails.
  const snapshot = await getVillageBuildingSnapshot(page, options).catch(() => null);
  if (!snapshot) return refusal(CODE.OBSERVATION_FAILED);
  if (!snapshot.complete) return refusal(CODE.OBSERVATION_INCOMPLETE, { warnings: snapshot.warnings });
  // The village id in the snapshot itself is compared, in addition to the one that navigation was
  // told to expect.
  if (snapshot.did === intendedVillageId) return snapshot;
  return refusal(CODE.VILLAGE_IDENTITY_MISMATCH, { intendedVillageId, observedVillageId: snapshot.did });
}

async function positionOnView(context: AttemptContext, view: VillageView): Promise<ExecutorRefusal | null> {
  const { page, navigation, intendedServerHost, intendedVillageId: expectedVillageId } = context;
  // A thrown error and a negative answer both end in NAVIGATION_FAILED, but only the answer can
  // supply a reason and details.
  const moved = await navigation.navigateToVillageView(page, view, { expectedVillageId }).catch(() => null);
  if (!moved) return refusal(CODE.NAVIGATION_FAILED, { view });
  if (!moved.ok) return refusal(CODE.NAVIGATION_FAILED, { view, reason: moved.code, details: moved.details });
  // Tested after the move, because navigation can change the address that the page shows.
  if (verifyServerHostOnPage(page, intendedServerHost)) return null;
  return refusal(CODE.SERVER_IDENTITY_MISMATCH, { intendedServerHost });
}

/** The other view is worth its page load only when it could place every entry that is in this attempt's way. */
function findUnreadViewResolvingAttempt(context: AttemptContext, snapshot: BuildingSnapshot): VillageView | null {
  const observed = readObservedViews(snapshot.partsObservedAt);
  const [unread, ...others] = resolveUnreadViews(observed);
  // Goes on only with exactly one unread view: with none there is nothing to gain, and with
  // several a single extra load would not complete the picture.
  if (!unread || others.length > 0) return null;
  const reconciled = reconcileAttemptSnapshot(context, snapshot);
  const blocking = findUnclearQueueEntriesBlockingAttempt(reconciled, context.nextAttempt);
  // Both the reconciled state and the views already seen are needed to tell whether the missing
  // view could help.
  return canUnreadViewResolveBlocking(reconciled, observed, blocking).length > 0 ? unread : null;
}

function deriveAttemptState(context: AttemptContext, snapshot: BuildingSnapshot): AttemptState | ExecutorRefusal {
  const reconciled = reconcileAttemptSnapshot(context, snapshot);
  // Unclear entries are weighed against the next attempt, so the answer holds for this attempt
  // only and must not be reused for another.
  const { blocking, entries } = findUnclearQueueEntriesBlockingAttempt(reconciled, context.nextAttempt);
  if (blocking) {
    const unclearQueueEntries = summarizeUnclearQueueEntries(entries);
    return refusal(CODE.RECONCILIATION_INCOMPLETE, { warnings: reconciled.warnings, unclearQueueEntries });
  }
  const { did: villageId, travianBuildQueue } = snapshot;
  const actualQueue = createActualTravianBuildQueue({ villageId, travianBuildQueue, reconciledState: reconciled });
  // Even with no blocking entry the queue may be incomplete, and then it gives no firm basis for
  // deciding.
  if (!actualQueue.complete) return refusal(CODE.ACTUAL_QUEUE_INCOMPLETE, { reason: actualQueue.reason });
  return { snapshot, reconciled, actualQueue };
}

/**
 * Shared by the check for a second view and by the final state, so both rest on the same
 * reconciliation. Missing correlated entries count as an empty list.
 */
function reconcileAttemptSnapshot(
  { correlatedQueueEntries = [] }: AttemptContext,
  { mainBuildingSlots, resourceFields, travianBuildQueue }: BuildingSnapshot,
): ReconciledBuildState {
  return reconcileBuildState({ mainBuildingSlots, resourceFields, travianBuildQueue, correlatedQueueEntries });
}
