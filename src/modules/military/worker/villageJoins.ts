/*
 * Lets the worker visit a village before its buildings are due, when another module has just been
 * there. Creating the joins registers a target with the coordinator, whose early-visit request
 * stores a village id and wakes the worker. The next cycle takes that offer, and the village's
 * task proves it again while holding the page. Both steps use the same test, because states and
 * switches can change in between.
 */
import type { TrainingBuildingEntry, VillageRecord } from '../../../config/village.ts';
import { TASK_PRIORITIES } from '../../../core/tasks.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { log, villageLabel } from '../militaryLog.ts';
import { listDueBuildings } from '../plan/dueBuildings.ts';
import { stateKeyOf } from '../state/buildingState.ts';
import { findEligibleVillage, isWorking, MILITARY_MODULE, type MilitaryRuntimeDeps } from './runtimeDeps.ts';

/** Visits a little early, in a village that another module has just left. */
export type VillageJoins = {
  /** The village last offered, if the offer still stands; either way it is used up. */
  takeVillageVisitCandidate(dueVillages: readonly VillageRecord[]): VillageRecord | null;
  /** Within the hold of the page. Answers up to when the village's buildings count as due, or null. */
  proveVillageVisitJoin(page: GamePage, village: VillageRecord): Promise<number | null>;
};

export function createVillageJoins(deps: MilitaryRuntimeDeps): VillageJoins {
  const { config, states, villageVisitCoordinator: coordinator } = deps;
  // Holds one offer at most; a newer request replaces one that hasn't been taken.
  let villageVisitRequest: string | null = null;

  coordinator.registerTarget({
    module: MILITARY_MODULE,
    isEnabled: () => isWorking(deps),
    isOnLongBreak: deps.isOnMilitaryLongBreak,
    isDueWithin(villageId, windowMs, nowMs) {
      const village = findEligibleVillage(deps, villageId);
      return village !== undefined && dueBy(village, nowMs + windowMs).length > 0;
    },
    requestEarlyVisit(villageId) {
      // Stored before the wake is requested, so that the cycle it starts finds the offer.
      villageVisitRequest = villageId;
      deps.requestVillageVisitWake();
    },
  });

  return {
    takeVillageVisitCandidate(dueVillages) {
      const village = villageVisitRequest === null ? undefined : findEligibleVillage(deps, villageVisitRequest);
      villageVisitRequest = null;
      // A village that is due anyway gets its ordinary visit, so the offer is simply dropped.
      if (!village || dueVillages.some(({ id }) => id === village.id)) return null;
      return joinableBuildings(village, Date.now()).length > 0 ? village : null;
    },
    async proveVillageVisitJoin(page, village) {
      const now = Date.now();
      const buildings = joinableBuildings(village, now);
      if (buildings.length === 0 || deps.pageLock.hasWaiterAbove(TASK_PRIORITIES.NORMAL)) return null;
      // A join doesn't travel: if the page shows another village by now, the visit waits for its
      // own time.
      if ((await deps.navigation.getCurrentActiveVillageId(page)) !== village.id) return null;
      log.info(
        `Village visit: joins ${villageLabel(village)} (due in ${minutesUntilDue(village, buildings, now)} min)`,
      );
      // A moment, not a duration. With a window of 10 minutes, a proof at 12:00 answers 12:10, and
      // a building planned for 12:07 then counts as due.
      return now + coordinator.getWindowMs();
    },
  };

  function joinableBuildings(village: VillageRecord, now: number): TrainingBuildingEntry[] {
    const isAllowed =
      coordinator.isSwitchOn() &&
      !deps.isOnMilitaryLongBreak() &&
      coordinator.isFreshNote(MILITARY_MODULE, village.id, now);
    return isAllowed ? dueBy(village, now + coordinator.getWindowMs()) : [];
  }

  /** Nothing is joined on doubt: none without their states. */
  function dueBy(village: VillageRecord, atMs: number): TrainingBuildingEntry[] {
    const read = states.readAllBuildingStates();
    return read.ok ? listDueBuildings(config, village, { states: read, nowMs: atMs }) : [];
  }

  function minutesUntilDue(village: VillageRecord, buildings: readonly TrainingBuildingEntry[], now: number): number {
    const entries = states.readAllBuildingStates().buildings;
    const times = buildings.map((building) => {
      const schedule = entries?.[stateKeyOf(village.id, building)]?.schedule;
      return schedule ? Date.parse(schedule.needVisitAt) : now;
    });
    // The earliest building decides, rounded up to whole minutes: 90 seconds ahead shows 2, and an
    // overdue one shows 0. The list must not be empty, which the caller has checked.
    return Math.max(0, Math.ceil((Math.min(...times) - now) / 60_000));
  }
}
