/*
 * Moves the page to the village views that a decision needs and turns what it reads into one
 * observation. Each read passes through the same steps: reach the view, check the host, read
 * buildings and stock, and check the village id. Accepted snapshots are recorded in the store and
 * may become the visit's live observation, even if the missing stock then makes the result a
 * failure. Partial reads are merged with an earlier snapshot of the same village. Expected trouble
 * comes back as a failure value with a reason.
 */
import { resolveServerKey } from '../../../game/serverKey.ts';
import { decisionLine } from '../decide/decisionLine.ts';
import { readObservedViews, resolveUnreadViews, VILLAGE_VIEW } from '../decide/observationViews.ts';
import type { UnreadViewNeed } from '../decide/unreadViewNeed.ts';
import type { FreshBuildObservation } from '../decide/villageRead.ts';
import { currentVillageView, verifyServerHostOnPage } from '../reading/pageAddress.ts';
import { createVisitObservation, stopVisitObservation } from '../reading/visitObservation.ts';
import { BUILD_SNAPSHOT_SOURCE } from '../store/storedBuildingSnapshot.ts';
import type { BuildingSnapshot, VillageView } from '../village/buildingSnapshot.ts';
import { formatUnclearQueueEntries } from '../village/buildUnclearQueueEntries.ts';
import { mergeVillageSnapshotParts, withUnreadPartsFromStored } from '../village/snapshotParts.ts';
import type { EconomySnapshot } from '../village/stock.ts';
import type { Cycle } from './cycle.ts';
import { BUILD_DURABLE_ORCHESTRATION_RESULT as RESULT } from './orchestrationResult.ts';
import type { SnapshotViews } from './pageSide.ts';

export type ObservationResult =
  { ok: true; snapshot: BuildingSnapshot; observation: FreshBuildObservation } | ObservationFailure;

export type ObservationFailure = {
  /**
   * The code is the same for every failure here; the reason in the details tells them apart.
   */
  ok: false;
  code: typeof RESULT.OBSERVATION_FAILED;
  details: { reason: string; [fact: string]: unknown };
};

export type ObservationPlan = {
  /** Null for both. */
  views: readonly VillageView[] | null;
  finalView: VillageView;
  /**
   * Asked only after a first read that left exactly one view unread. Null means that no decision
   * hangs on that view.
   */
  explainUnreadViewNeed(observation: FreshBuildObservation): UnreadViewNeed | null;
};

/** The stock bar is null when the page did not answer. */
type SnapshotRead = { ok: true; snapshot: BuildingSnapshot; economy: EconomySnapshot | null };

/** Reads the views that the decisions need, and the other one only when a decision hangs on it. */
export async function observeVillageForDecisions(cycle: Cycle, plan: ObservationPlan): Promise<ObservationResult> {
  const first = await collectFreshObservation(cycle, plan);
  if (!first.ok) return first;
  const { observation } = first;
  // Taking the first unread view and the rest apart shows whether exactly one is missing. With
  // none there is no view to read, and with more than one no need is asked for, so the first
  // result is returned.
  const [view, ...more] = resolveUnreadViews(observation.observedViews);
  const need = view && more.length === 0 ? plan.explainUnreadViewNeed(observation) : null;
  if (!view || !need) return first;

  const second = await readUnreadView(cycle, first.snapshot, view);
  cycle.log(
    decisionLine('VIEW', {
      village: cycle.scope.villageId,
      read: observation.observedViews.join('+'),
      other: view,
      reason: need.reason,
      task: need.taskId,
      entries: formatUnclearQueueEntries(need.entries) ?? 'none',
      result: second.ok ? 'read' : `failed:${second.details.reason}`,
    }),
  );
  // A second read that succeeds replaces the first, as it already holds both views. If it fails,
  // the first observation is still used and carries the failure, so that later judgements can see
  // why the view is unread.
  if (second.ok) return second;
  return { ...first, observation: { ...observation, unreadViewFailure: { view, reason: second.details.reason } } };
}

/** After a press only the view that the game landed on is read; the other comes from the read before the press. */
export async function collectLandedPageObservation(
  cycle: Cycle,
  base: BuildingSnapshot,
  plan: Omit<ObservationPlan, 'views'>,
): Promise<ObservationResult> {
  const { finalView: view } = plan;
  // A base from another village cannot lend its slots to this one, so the landed view is then read
  // as a plain observation with no merge.
  if (base.did !== cycle.scope.villageId) return observeVillageForDecisions(cycle, { ...plan, views: [view] });
  const read = (await reachView(cycle, view)) ?? (await readSnapshot(cycle, { onlyView: view }));
  if (!read.ok) return read;
  // The base may lack the other view, and allowUnreadOther accepts that. readUnreadView leaves the
  // option out, because its base has just been read.
  const merged = mergeVillageSnapshotParts({ fresh: read.snapshot, freshView: view, base, allowUnreadOther: true });
  return merged.complete ? acceptSnapshot(cycle, merged, read.economy) : failure('snapshot-merge-incomplete');
}

/** For the screens only: records the view that the page shows anyway, if it is this village's. */
export async function publishLoadedVillagePage(cycle: Cycle): Promise<void> {
  // No navigation takes place here: the page stays where it is, and a page that shows no village
  // view ends the call. Failures are dropped silently, and the visit's own observation is left
  // untouched.
  const view = currentVillageView(cycle.page);
  const read = view && (await readSnapshot(cycle, { onlyView: view }));
  if (!view || !read?.ok) return;
  const base = readStoredSnapshot(cycle);
  recordOwnSnapshot(cycle, mergeVillageSnapshotParts({ fresh: read.snapshot, freshView: view, base }));
}

/**
 * To be called once a press makes the earlier view of the page outdated. The pressed mark stays
 * set, which keeps adoptVisitObservation from starting a new observation on this visit.
 */
export function retireVisitObservation({ visit }: Cycle): void {
  stopVisitObservation(visit.observation);
  visit.observation = null;
  visit.pressed = true;
}

async function collectFreshObservation(
  cycle: Cycle,
  { views, finalView }: ObservationPlan,
): Promise<ObservationResult> {
  // One planned view restricts the read to that view. Null or several views go through the full
  // read, which starts from the resource view and is told where to end.
  const onlyView = views?.length === 1 ? views[0] : undefined;
  const read =
    (await reachView(cycle, onlyView ?? VILLAGE_VIEW.RESOURCE)) ??
    (await readSnapshot(cycle, onlyView ? { onlyView } : { finalView }));
  return read.ok ? acceptSnapshot(cycle, read.snapshot, read.economy) : read;
}

async function readUnreadView(cycle: Cycle, base: BuildingSnapshot, view: VillageView): Promise<ObservationResult> {
  const read = (await reachView(cycle, view)) ?? (await readSnapshot(cycle, { onlyView: view }));
  if (!read.ok) return read;
  const merged = mergeVillageSnapshotParts({ fresh: read.snapshot, freshView: view, base });
  return merged.complete ? acceptSnapshot(cycle, merged, read.economy) : failure('snapshot-merge-incomplete');
}

async function reachView({ pageSide, page, scope }: Cycle, view: VillageView): Promise<ObservationFailure | null> {
  // Null means that the view was reached, so callers can chain the read with ?? and a failure
  // skips it. A rejected navigation becomes a failure value too.
  return pageSide.navigateToVillageView(page, view, { expectedVillageId: scope.villageId }).then(
    (reached) => (reached.ok ? null : failure(reached.code, { details: reached.details })),
    () => failure('navigation-threw'),
  );
}

async function readSnapshot(cycle: Cycle, views: SnapshotViews): Promise<SnapshotRead | ObservationFailure> {
  const { pageSide, page, scope, config: villageConfig } = cycle;
  // The host is checked before anything is read, so a page on another server is not taken for this
  // village, even where the ids are equal.
  if (!verifyServerHostOnPage(page, scope.serverHost)) return failure('server-identity-mismatch');
  const readBuildings = () => pageSide.getVillageBuildingSnapshot(page, { villageConfig, ...views }).catch(() => null);
  const readStock = () => pageSide.getEconomySnapshot(page).catch(() => null);
  // A single view lets both reads run at once. Otherwise the stock is read only after the building
  // read has settled, so the two do not overlap on the page.
  const [snapshot, economy] = views.onlyView
    ? await Promise.all([readBuildings(), readStock()])
    : [await readBuildings(), await readStock()];
  // A building read that threw arrives here as null. The stock is not checked yet: its null
  // travels on to acceptSnapshot, which keeps the snapshot first.
  if (!snapshot) return failure('snapshot-threw');
  if (!snapshot.complete) return failure('snapshot-incomplete', { warnings: snapshot.warnings });
  return snapshot.did === scope.villageId ? { ok: true, snapshot, economy } : failure('village-identity-mismatch');
}

/** The snapshot is good whatever the stock bar says, so it is kept in any case. */
function acceptSnapshot(cycle: Cycle, snapshot: BuildingSnapshot, economy: EconomySnapshot | null): ObservationResult {
  // The stored snapshot is read before the new one is recorded over it. The filled-in copy goes to
  // the store only; the decisions below get the snapshot as it was handed in, without stored parts
  // slipped in.
  recordOwnSnapshot(cycle, withUnreadPartsFromStored(snapshot, readStoredSnapshot(cycle)));
  adoptVisitObservation(cycle, snapshot);

  // Both checks come after the recording above, so a failure here costs the decision but not the
  // building data.
  if (!economy) return failure('economy-snapshot-threw');
  if (!economy.currentResources) return failure('resources-unavailable');
  const observation: FreshBuildObservation = {
    capturedAt: snapshot.snapshotAt,
    identity: { villageId: snapshot.did, serverHost: cycle.scope.serverHost },
    mainBuildingSlots: snapshot.mainBuildingSlots,
    resourceFields: snapshot.resourceFields,
    travianBuildQueue: snapshot.travianBuildQueue,
    resources: economy.currentResources,
    observedViews: readObservedViews(snapshot.partsObservedAt),
    storageCapacity: economy.maxCapacity,
    constructionQueueLimit: snapshot.constructionQueueLimit,
  };
  return { ok: true, snapshot, observation };
}

function adoptVisitObservation(cycle: Cycle, snapshot: BuildingSnapshot): void {
  const { visit, page, intendedServerHost, capabilityToken: lockHoldToken } = cycle;
  // Set even after a press, since the snapshot has been recorded either way. Only the live
  // observation is withheld then.
  visit.published = true;
  if (visit.pressed) return;
  // The previous observation is stopped before it is replaced; otherwise its reference would be
  // lost while it was still running.
  stopVisitObservation(visit.observation);
  visit.observation = createVisitObservation({ page, snapshot, intendedServerHost, lockHoldToken });
}

/** Another world may have a village of the same id, whose slots must not fill this one's. */
function readStoredSnapshot({ snapshotStore, scope }: Cycle): BuildingSnapshot | null {
  const stored = snapshotStore.getLatestBuildingSnapshot(scope.villageId);
  return stored?.serverKey === resolveServerKey(scope.serverHost) ? stored : null;
}

function recordOwnSnapshot({ snapshotStore, scope }: Cycle, snapshot: BuildingSnapshot): void {
  snapshotStore.recordVillageBuildingSnapshot(scope.villageId, snapshot, {
    source: BUILD_SNAPSHOT_SOURCE.BUILD,
    serverKey: resolveServerKey(scope.serverHost),
    readComplete: true,
  });
}

/**
 * The facts are spread last, so a fact named reason would overwrite the reason given.
 */
function failure(reason: string, facts = {}): ObservationFailure {
  return { ok: false, code: RESULT.OBSERVATION_FAILED, details: { reason, ...facts } };
}
