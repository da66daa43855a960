/*
 * Runs one village's due buildings in sequence and collects their results. Mode, reservation and
 * crop total are set up once and put into a single pass that the visits share, so what one
 * building orders narrows what the next may order. After each visit the building is marked in the
 * reservation and its next visit is scheduled. The loop ends early when military is switched off,
 * when a result asks to stop, or when more urgent work wants the page; only the last is reported
 * as yielded.
 */
import type { TrainingBuildingEntry, VillageRecord } from '../../../config/village.ts';
import {
  type MilitaryMode,
  normalizeMilitaryConfig,
  resolveMilitaryExecutionMode,
} from '../../villages/villageMilitary.ts';
import { type Amounts, formatAmounts } from '../amounts.ts';
import { logVillage } from '../militaryLog.ts';
import type { TrainingBuildingResult } from '../plan/buildingResult.ts';
import { createShareReservation } from '../plan/reservation.ts';
import { processTrainingBuilding } from './buildingVisit.ts';
import type { Pass, PassDeps } from './pass.ts';
import { recordScheduleAfterVisit } from './visitRecords.ts';

export type VillageCycle = Pick<Pass, 'page' | 'village' | 'mayPress'> & {
  dueBuildings: readonly TrainingBuildingEntry[];
  /** Per hour; without it every building is read and none trains. */
  netCrop: number | null;
  /** Whether more urgent work waits for the page. */
  shouldYield(): boolean;
};

export type MilitaryVillageCycleResult = {
  effectiveMode: MilitaryMode;
  buildingResults: TrainingBuildingResult[];
  yielded: boolean;
};

/** Visits the due buildings one after the other; the page is given up only between two of them. */
export async function runMilitaryVillageCycle(
  deps: PassDeps,
  cycle: VillageCycle,
): Promise<MilitaryVillageCycleResult> {
  const { config, states } = deps;
  const { page, village, mayPress, dueBuildings, netCrop, shouldYield } = cycle;
  const mode = resolveMilitaryExecutionMode(config.mode, normalizeMilitaryConfig(village));

  const buildReserved = resolveBuildReservation(deps, village);
  if (buildReserved) logVillage(village, `Reserved for BUILD: ${formatAmounts(buildReserved)}`);
  logVillage(village, describeNetCrop(netCrop, config.militaryNetCropMaxAgeMinutes));
  const reservation = createShareReservation(config, village, {
    buildReserved,
    states: states.readAllBuildingStates(),
    nowMs: Date.now(),
  });
  // The crop object is new for each cycle and is changed in place by the orders. A copy per
  // building would lose the upkeep of those before it.
  const pass: Pass = { ...deps, page, village, mayPress, mode, reservation, crop: { netCrop, cropUpkeepOrdered: 0 } };

  const buildingResults: TrainingBuildingResult[] = [];
  for (const building of dueBuildings) {
    if (!deps.getIsMilitaryEnabled()) break;
    // The first building is visited even if other work is waiting, so a cycle that keeps being
    // asked to yield still makes progress.
    if (buildingResults.length > 0 && shouldYield()) return { effectiveMode: mode, buildingResults, yielded: true };
    const result = await processTrainingBuilding(pass, building);
    reservation.markVisited(building);
    buildingResults.push(result);
    // This comes before the stop check, so the building that ended the cycle is rescheduled like
    // the others.
    recordScheduleAfterVisit(pass, building, result);
    if (result.stopProcessing) break;
  }
  return { effectiveMode: mode, buildingResults, yielded: false };
}

/** Where the economy comes first, the price of the next build stays in stock. */
function resolveBuildReservation(deps: PassDeps, village: VillageRecord): Amounts | null {
  // Null means that nothing is held back: the village doesn't put its economy first, building is
  // off, or no recent enough cost is known.
  if (normalizeMilitaryConfig(village).resourceMode !== 'economy' || !deps.getIsBuildEnabled()) return null;
  const maxAgeMs = deps.config.militaryBuildCostMaxAgeMinutes * 60_000;
  return deps.getNextBuildCost(village.id, { maxAgeMs })?.cost ?? null;
}

function describeNetCrop(netCrop: number | null, maxAgeMinutes: number): string {
  if (netCrop !== null) return `Net crop ${netCrop}/h (dorf1)`;
  return `Net crop unknown or older than ${Math.round(maxAgeMinutes)} min — no training this visit (crop-unreadable)`;
}
