/*
 * Reads one village's buildings on demand and stores the result as a snapshot. Before it queues
 * for the page it refuses if the build module is already using it or if a page hold may not start
 * now. Inside its turn it makes sure of the session, enters the village, collects the snapshot and
 * checks whose it is before recording it. Expected obstacles come back as a reason, so the caller
 * can tell them apart.
 */
import { DODGE_RESERVED_REASON, readHoldDeferral } from '../../../core/reservationGate.ts';
import { BUILD_SNAPSHOT_REFRESH_LABEL } from '../../../core/tasks.ts';
import { resolveServerKey } from '../../../game/serverKey.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { getVillageBuildingSnapshot } from '../reading/buildingSnapshotReader.ts';
import { BUILD_FAILED_VISIT_WARNING, BUILD_SNAPSHOT_SOURCE } from '../store/storedBuildingSnapshot.ts';
import type { BuildingSnapshot } from '../village/buildingSnapshot.ts';
import type { PageTurns } from './pageTurns.ts';
import { type EntryFailure, enterVillage, recordFailedVisit, WORKER_NAME } from './villageEntry.ts';
import type { BuildWorkerDeps } from './workerDeps.ts';

/** The owner's look at one village. It only reads, so it needs neither the switch nor a permission to play. */
export type SnapshotRefresh = (page: GamePage, villageId: string) => Promise<SnapshotRefreshAnswer>;

type SnapshotRefreshAnswer =
  | { ok: true; snapshot: BuildingSnapshot }
  | { ok: false; reason: typeof DODGE_RESERVED_REASON; retryAtMs: number }
  | { ok: false; reason: RefreshFailure };

type RefreshFailure =
  | EntryFailure
  | 'build-queue-busy'
  | 'queue-task-failed'
  | 'session-unavailable'
  | 'village-not-found'
  | typeof BUILD_FAILED_VISIT_WARNING.SNAPSHOT_COLLECTION_THREW;

const source = BUILD_SNAPSHOT_SOURCE.BUILD_REFRESH;

export function createSnapshotRefresh(deps: BuildWorkerDeps, turns: PageTurns): SnapshotRefresh {
  return async function runBuildSnapshotRefreshQueueCycle(page, villageId) {
    // Refuses at once instead of lining up, so the caller is not left waiting behind a build
    // cycle.
    if (turns.isBusy()) return { ok: false, reason: 'build-queue-busy' };
    const deferral = readHoldDeferral(deps.canStartPageHold, Date.now());
    if (deferral) return { ok: false, reason: DODGE_RESERVED_REASON, retryAtMs: deferral.retryAtMs };
    const turn = {
      payload: { kind: 'snapshot-refresh', villageId },
      metadata: { lockLabel: BUILD_SNAPSHOT_REFRESH_LABEL },
    };
    // Null from the turn means that the page was refused or the work threw. Failures that refresh
    // foresees arrive as answers and keep their own reason.
    return (await turns.take(turn, () => refresh(page, villageId))) ?? { ok: false, reason: 'queue-task-failed' };
  };

  async function refresh(page: GamePage, villageId: string): Promise<SnapshotRefreshAnswer> {
    const hasSession = await deps.ensureSession(page, WORKER_NAME[source]);
    // Read after the session is ensured, so the scope names the world selected at that point. The
    // same host is used for the entry and for the stored snapshot.
    const serverHost = deps.getSelectedGameWorldUrl();
    if (!hasSession || !serverHost) return { ok: false, reason: 'session-unavailable' };
    const village = deps.config.villages.find(({ id }) => id === villageId);
    if (!village) return { ok: false, reason: 'village-not-found' };

    const entry = { page, village, scope: { serverHost, villageId }, source };
    const entered = await enterVillage(deps, entry);
    // Nothing is recorded here: enterVillage has already noted a resource view that failed to
    // load, and its other failures leave the stored snapshot as it was.
    if (!entered.ok) return entered;
    const snapshot = await getVillageBuildingSnapshot(page, {
      villageConfig: entered.villageConfig,
      navigateToVillageView: deps.navigation.navigateToVillageView,
      finalView: 'building',
    }).catch(() => null);
    // A collection that threw has been turned into null. It is stored as a failed visit as well as
    // returned, so the reason outlasts this call.
    if (!snapshot) {
      recordFailedVisit(deps, entry, BUILD_FAILED_VISIT_WARNING.SNAPSHOT_COLLECTION_THREW);
      return { ok: false, reason: BUILD_FAILED_VISIT_WARNING.SNAPSHOT_COLLECTION_THREW };
    }
    // Buildings read from another village must not be filed under this id, so the snapshot is
    // dropped instead of stored.
    if (snapshot.did !== villageId) return { ok: false, reason: 'active-village-not-confirmed' };
    const serverKey = resolveServerKey(serverHost);
    deps.snapshotStore.recordVillageBuildingSnapshot(villageId, snapshot, { source, serverKey });
    return { ok: true, snapshot };
  }
}
