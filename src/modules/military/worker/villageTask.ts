/*
 * Carries out one village's visit while the page is held. It confirms that the visit is still
 * wanted, that there is a session and that the page can be brought to the village, then gets the
 * net crop and hands the due buildings to the village cycle. Settings and states are looked up
 * again after awaits because they may have changed meanwhile. The outcome tells the calling loop
 * whether to continue, stop or retry soon.
 */
import { isDeepStrictEqual } from 'node:util';
import type { VillageRecord } from '../../../config/village.ts';
import { reportSessionUnavailable } from '../../../core/moduleHealth.ts';
import { TASK_PRIORITIES } from '../../../core/tasks.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import {
  buildingStateKey,
  normalizeMilitaryConfig,
  resolveMilitaryExecutionMode,
} from '../../villages/villageMilitary.ts';
import { log, logVillage, MILITARY_WORKER_NAME } from '../militaryLog.ts';
import { listDueBuildings } from '../plan/dueBuildings.ts';
import { runMilitaryVillageCycle } from '../visit/villageCycle.ts';
import { logMilitaryVillageResult } from '../visit/visitLog.ts';
import { resolveVisitNetCrop } from './netCrop.ts';
import { findEligibleVillage, isWorking, MILITARY_MODULE, type MilitaryRuntimeDeps } from './runtimeDeps.ts';
import type { VillageJoins } from './villageJoins.ts';

/** What it means for the villages that are still to come. */
export type VillageOutcome = 'go-on' | 'stop' | 'yielded';

export type VillageTask = { villageId: string; villageVisit: boolean };

/** One village, in one hold of the page. */
export async function runMilitaryVillageTask(
  deps: MilitaryRuntimeDeps & { joins: VillageJoins },
  page: GamePage,
  { villageId, villageVisit }: VillageTask,
): Promise<VillageOutcome> {
  const { config, states } = deps;
  // A null moment means the present, read at each call. A proven join passes its later moment
  // instead, without which its buildings would not yet be listed.
  const dueBuildings = (village: VillageRecord, atMs: number | null) =>
    listDueBuildings(config, village, { states: states.readAllBuildingStates(), nowMs: atMs ?? Date.now() });
  if (!isWorking(deps)) return 'stop';

  let dueAtMs: number | null = null;
  if (villageVisit) {
    const offered = findEligibleVillage(deps, villageId);
    if (!offered) return 'go-on';
    // If the offered village has fallen due by itself since, no proof is needed and it is handled
    // as an ordinary visit.
    if (dueBuildings(offered, null).length === 0) {
      dueAtMs = await deps.joins.proveVillageVisitJoin(page, offered);
      if (dueAtMs === null) return 'go-on';
    }
  }

  if (!(await deps.ensureSession(page, MILITARY_WORKER_NAME))) {
    reportSessionUnavailable(deps.healthRecorder, MILITARY_MODULE);
    // Without a session the other villages could not be visited either, so the loop stops; the
    // exits below concern this village alone and let it go on.
    return 'stop';
  }
  const village = findEligibleVillage(deps, villageId);
  if (!village) {
    log.info(`Village ${villageId} | ⏭ no longer eligible; skipped`);
    return 'go-on';
  }
  if (dueBuildings(village, dueAtMs).length === 0) return 'go-on';
  if (!(await deps.navigation.activateVillageForWorker(page, village, MILITARY_WORKER_NAME))) return 'go-on';
  await deps.observePassiveVillagePage(page, { source: MILITARY_MODULE });
  const netCrop = await resolveVisitNetCrop(deps, page, village);

  const cycle = await runMilitaryVillageCycle(deps, {
    page: deps.pageSideOf(page),
    village,
    netCrop,
    dueBuildings: dueBuildings(village, dueAtMs),
    // Passed as a function so that the cycle can ask at the time of pressing; the settings may
    // change after the visit has begun.
    mayPress: () => isStillOrdered(deps, village),
    shouldYield: () => deps.pageLock.hasWaiterAbove(TASK_PRIORITIES.NORMAL),
  });
  logMilitaryVillageResult(village, cycle);
  const latest = findEligibleVillage(deps, villageId);
  // Compared by normalized settings, so a replaced record with equal content changes nothing. This
  // comes before the yield check, so buildings handled in a visit cut short are made due again
  // too.
  if (latest && !isSetAlike(latest, village)) {
    // The next visits were planned by settings that the owner has changed meanwhile.
    for (const { buildingType, buildingId } of cycle.buildingResults) {
      states.makeVisitDue(buildingStateKey(villageId, buildingType, buildingId));
    }
  }
  if (cycle.yielded) {
    logVillage(village, 'Yielding the page to higher-priority work between buildings.');
    return 'yielded';
  }
  // Reached only by a visit that did not yield; one cut short isn't reported as ended.
  deps.villageVisitCoordinator.noteVisitEnded({ module: MILITARY_MODULE, villageId, at: Date.now() });
  return 'go-on';
}

/** Whether the village is set as when its visit began, and every switch above it still says that it trains for real. */
function isStillOrdered(deps: MilitaryRuntimeDeps, begunWith: VillageRecord): boolean {
  const village = findEligibleVillage(deps, begunWith.id);
  return (
    isWorking(deps) &&
    village !== undefined &&
    resolveMilitaryExecutionMode(deps.config.mode, normalizeMilitaryConfig(village)) === 'live' &&
    isSetAlike(village, begunWith)
  );
}

function isSetAlike(one: VillageRecord, other: VillageRecord): boolean {
  return isDeepStrictEqual(normalizeMilitaryConfig(one), normalizeMilitaryConfig(other));
}
