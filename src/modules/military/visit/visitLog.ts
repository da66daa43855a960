/*
 * Turns plans and results into log lines without touching the state of the visit. One entry point
 * writes the planning line while a building is being visited; the other runs over a finished
 * cycle, logs each building and adds up the totals. The plan is a union that carries a unit and
 * amount only if nothing was skipped, so missing values are printed as a placeholder instead of
 * being left out.
 */
import type { TrainingBuildingEntry, VillageRecord } from '../../../config/village.ts';
import { buildingLabel, formatDurationSeconds, log, logBuilding, logVillage } from '../militaryLog.ts';
import { normalizeUnitId } from '../page/selectors.ts';
import type { TrainingBuildingResult } from '../plan/buildingResult.ts';
import { FILL_LIMIT_KEYS, type FillLimits } from '../plan/fillPlan.ts';
import { type ObservationPlan, resolveTargetSeconds } from '../plan/observationPlan.ts';
import type { Pass } from './pass.ts';
import type { MilitaryVillageCycleResult } from './villageCycle.ts';

type Tally = 'trained' | 'dryRun' | 'skipped' | 'failed';

const UNKNOWN = 'n/a';

/** One line that says how the amount came about. */
export function logPlan(
  { config, village, mode }: Pass,
  building: TrainingBuildingEntry,
  planned: ObservationPlan,
): void {
  // A skipped plan has no unit or plan to read, so the empty object lets both fall back to null.
  const { unit = null, plan = null } = planned.skipReason === null ? planned : {};
  const target = formatDurationSeconds(resolveTargetSeconds(config, building));
  const parts = [
    buildingLabel(building.type),
    `Building: ${building.buildingId}`,
    `Unit: ${normalizeUnitId(building.unitId)}`,
    `Queue: ${formatQueue(planned.queueSeconds)} / target ${target}`,
    `Train max: ${unit?.max ?? UNKNOWN}`,
    `Limits: ${plan?.limits ? formatLimits(plan.limits) : UNKNOWN}`,
    `Final: ${plan?.amount ?? UNKNOWN}`,
    describeResult(planned, mode),
  ];
  logVillage(village, parts.join(' | '));
}

export function logMilitaryVillageResult(village: VillageRecord, cycle: MilitaryVillageCycleResult): void {
  logVillage(village, `Mode: ${cycle.effectiveMode} | Buildings: ${cycle.buildingResults.length}`);
  const tally: Record<Tally, number> = { trained: 0, dryRun: 0, skipped: 0, failed: 0 };
  // The call does two things: it logs the building and names the tally to raise.
  for (const result of cycle.buildingResults) tally[logBuildingResult(result)] += 1;
  const { trained, dryRun, skipped, failed } = tally;
  log.info(`Village completed | Trained: ${trained} | Dry-run: ${dryRun} | Skipped: ${skipped} | Failed: ${failed}`);
}

function logBuildingResult(result: TrainingBuildingResult): Tally {
  const { action, reason, amount, unitId, clickDispatched } = result;
  // The result carries no building entry, so one with just the type is made up for the logger.
  const say = (message: string) => logBuilding({ type: result.buildingType }, message);
  if (action === 'skipped') {
    say(`⏭ ${reason}`);
    return 'skipped';
  }
  if (action === 'dry-run') {
    say(`🧪 Would train ${amount} ${unitId} | ${reason === 'global-dry-run' ? 'Global' : 'Military'} dry-run`);
    return 'dryRun';
  }
  // An absent click field means that the visit failed before any order was attempted, for instance
  // because the building didn't open. False means that an attempt stopped short of its press, and
  // that case still gets the queue and amount lines below.
  if (clickDispatched === undefined) {
    say(`⚠️ ${reason}`);
    return 'failed';
  }
  // A press is not yet an order: only one that the queue has shown counts as trained.
  const isTrained = action === 'trained';
  say(`Queue: ${formatQueue(result.queueTime)} | Unit: ${unitId} | Train max: ${result.trainMax}`);
  say(`${isTrained ? '✅ Training started' : '⚠️ Training failed'} | Amount: ${amount}`);
  return isTrained ? 'trained' : 'failed';
}

function describeResult(planned: ObservationPlan, mode: string): string {
  if (planned.skipReason !== null) return `skipped (${planned.skipLabel})`;
  const { action, reason, limitedBy } = planned.plan;
  if (action === 'train') return `limited by ${limitedBy} | mode: ${mode}`;
  // A skip without a limit prints its reason alone, so no empty "limited by" appears.
  return `skipped (${reason}${limitedBy ? `, limited by ${limitedBy}` : ''})`;
}

function formatQueue(seconds: number | null | undefined): string {
  // Zero is a real queue length and gets formatted; only null and undefined become the
  // placeholder.
  return typeof seconds === 'number' ? formatDurationSeconds(seconds) : UNKNOWN;
}

function formatLimits(limits: FillLimits): string {
  // Limits that don't apply may be infinite and are printed as a dash, as in "key 48, key -".
  return FILL_LIMIT_KEYS.map((key) => `${key} ${Number.isFinite(limits[key]) ? limits[key] : '-'}`).join(', ');
}
