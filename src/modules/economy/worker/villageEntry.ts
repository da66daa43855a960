/*
 * Brings the page into a village and makes sure it can be read there. The steps depend on their
 * order: activate the village, load its resource view, confirm that it is the active one, and only
 * then read production and let passive observers look at the page. A failure at any of the first
 * three ends the entry with a reason. The build cycle's source and the refresh's differ only in
 * the name and label they travel under.
 */
import type { VillageRecord } from '../../../config/village.ts';
import { resolveServerKey } from '../../../game/serverKey.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { nowIso } from '../../../utils/isoTime.ts';
import { readOr } from '../../../utils/readOr.ts';
import { isWithoutEffect } from '../../navigation/provenClick.ts';
import type { VillageConfig } from '../../navigation/villageActivation.ts';
import { currentVillageView } from '../reading/pageAddress.ts';
import { readProductionPerHour } from '../reading/production.ts';
import {
  BUILD_FAILED_VISIT_WARNING,
  BUILD_SNAPSHOT_SOURCE,
  type FailedVisitWarning,
} from '../store/storedBuildingSnapshot.ts';
import type { BuildScope } from '../tasks/taskEnvelope.ts';
import { emptyBuildingSnapshot } from '../village/buildingSnapshot.ts';
import type { ProductionPerHour } from '../village/stock.ts';
import { BUILD_WORKER_NAME, type BuildWorkerDeps } from './workerDeps.ts';

/** Who comes to which village. */
export type Entry = { page: GamePage; village: VillageRecord; scope: BuildScope; source: keyof typeof WORKER_NAME };

export type EntryResult = { ok: true; villageConfig: VillageConfig } | { ok: false; reason: EntryFailure };

export type EntryFailure =
  | 'village-activation-failed'
  | 'active-village-not-confirmed'
  | typeof BUILD_FAILED_VISIT_WARNING.RESOURCE_VIEW_RECOVERY_FAILED;

export const WORKER_NAME = {
  [BUILD_SNAPSHOT_SOURCE.BUILD]: BUILD_WORKER_NAME,
  [BUILD_SNAPSHOT_SOURCE.BUILD_REFRESH]: `${BUILD_WORKER_NAME} SNAPSHOT`,
} as const;

/** Leaves the page on the village's resource view, newly loaded, and shares what that shows. */
export async function enterVillage(deps: BuildWorkerDeps, entry: Entry): Promise<EntryResult> {
  const { navigation } = deps;
  const { page, village, source } = entry;
  const villageConfig = await navigation.activateVillageForWorker(page, village, WORKER_NAME[source]);
  if (!villageConfig) return { ok: false, reason: 'village-activation-failed' };

  // A village just switched to has come with a fresh page, which spares the reload if the resource
  // view is already showing.
  const isNewPage = villageConfig.villageSwitchReason === 'activated';
  if (!(await loadResourceView(navigation, page, isNewPage))) {
    const reason = BUILD_FAILED_VISIT_WARNING.RESOURCE_VIEW_RECOVERY_FAILED;
    // Of the entry's failures this is the only one stored. The other two mean that the village was
    // not reached or not confirmed, and they are only returned.
    recordFailedVisit(deps, entry, reason);
    return { ok: false, reason };
  }
  // Checked after the last load and before anything is read, since otherwise another village's
  // production could be recorded under this id.
  if (!(await navigation.verifyActiveVillage(page, village.id))) {
    return { ok: false, reason: 'active-village-not-confirmed' };
  }
  // The read is started before the observers get the page but awaited only after them, so the
  // worker's own record is made once they have finished.
  const production = readProductionPerHour(page);
  await deps.observePassiveVillagePage(page, { source });
  recordOwnProduction(deps, entry, await production);
  return { ok: true, villageConfig };
}

/** So that the screens tell why nothing is known of the village. */
export function recordFailedVisit(
  { snapshotStore }: BuildWorkerDeps,
  { scope, source }: Entry,
  warning: FailedVisitWarning,
): void {
  // The snapshot is empty apart from the warning and the time, and it goes through the same store
  // call as a real one, under the source that made the attempt.
  const snapshot = { ...emptyBuildingSnapshot(scope.villageId, nowIso()), warnings: [warning] };
  const serverKey = resolveServerKey(scope.serverHost);
  snapshotStore.recordVillageBuildingSnapshot(scope.villageId, snapshot, { source, serverKey });
}

async function loadResourceView(
  navigation: BuildWorkerDeps['navigation'],
  page: GamePage,
  isNewPage: boolean,
): Promise<boolean> {
  // From any other view, navigating there loads the page anyway, so its outcome is the answer.
  if (currentVillageView(page) !== 'resource') return (await navigation.navigateToVillageView(page, 'resource')).ok;
  if (isNewPage) return true;
  // A page that has stood open knows nothing of what happened since, in the game or on another device.
  const control = await navigation.resolveVillageViewControl(page, 'resource');
  // Without a control to press the page can't be renewed, and the entry fails instead of going on
  // with old numbers.
  if (!control) return false;
  // Handed over as a function so that pressUntilHeard decides when to press and, if a press has no
  // effect, whether to do it again.
  const press = () => navigation.clickWithProvenEffect(page, control);
  return (await navigation.pressUntilHeard(page, 'dorf1.php', press, isWithoutEffect)).effective;
}

function recordOwnProduction(
  deps: BuildWorkerDeps,
  { page, scope, source }: Entry,
  production: ProductionPerHour | null,
): void {
  const read = production && { ...scope, observedAt: nowIso(), production, source };
  // Listeners are told only of a reading that the production store accepted; a null reading
  // reaches neither the store nor them.
  if (read && deps.production.record(read)) {
    readOr(() => deps.onOwnProductionRecorded({ ...read, pageUrl: page.url() }), null);
  }
}
