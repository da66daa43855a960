/*
 * Gathers what a market cycle decides on: village records, snapshots, build demand and incoming
 * attacks. `collectInputs` reads the queues and attacks once and builds an input per village from
 * them; `retake` renews a single village later in the cycle. `readBuildDemand` and
 * `readIncomingAttacks` offer the same readings outside a cycle. Sources that can't be read become
 * null or false, so one of them failing doesn't end the cycle.
 */
import type { VillageRecord } from '../../../config/village.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import { readOr } from '../../../utils/readOr.ts';
import { type BuildQueues, type MarketBuildDemand, projectMarketBuildDemand } from '../decide/buildDemand.ts';
import { type IncomingAttackProjection, projectIncomingAttacks } from '../decide/incomingAttacks.ts';
import { buildMarketVillageInput } from '../decide/villageInput.ts';
import type { CycleInputs } from '../marketContext.ts';
import { warn } from '../marketLog.ts';
import type { MarketRuntimeDeps, Workbench } from './runtimeDeps.ts';

export function collectInputs({ deps, context }: Workbench, nowMs: number): CycleInputs {
  const rawVillages = context.getOwnVillages();
  const build = readBuildQueues(deps);
  // Has to be read before the map below is filled, because `inputOf` takes the attacks from this
  // variable.
  const attacks = readIncomingAttacks(deps, nowMs);
  const inputs = new Map(rawVillages.map((village) => [village.id, inputOf(village, build)]));

  return {
    rawVillages,
    attacks,
    // Reads the map when called, so inputs renewed by `retake` are included.
    listVillages: () => [...inputs.values()],
    retake(village) {
      // Reads the queues and the snapshot afresh, while attacks stay as they were when the cycle
      // began.
      const input = inputOf(village, readBuildQueues(deps));
      // Replacing an existing key keeps its place in the map, so the order of the villages doesn't
      // change.
      inputs.set(village.id, input);
      return input;
    },
  };

  function inputOf(village: VillageRecord, queues: BuildQueues | null) {
    return buildMarketVillageInput(village, deps.getVillageSnapshot(village.id), {
      build: buildDemandOf(deps, village, queues),
      incomingAttackEarliestMs: attacks.earliestByVillageId.get(village.id) ?? null,
    });
  }
}

export function readBuildDemand(deps: MarketRuntimeDeps, village: VillageRecord): MarketBuildDemand | null {
  return buildDemandOf(deps, village, readBuildQueues(deps));
}

/**
 * With an unreadable detection setting, detection counts as off. The longest scan interval is
 * passed along in seconds, while `nowMs` is in milliseconds.
 */
export function readIncomingAttacks(deps: MarketRuntimeDeps, nowMs: number): IncomingAttackProjection {
  return projectIncomingAttacks(readOr(deps.getAttackGroupsRaw, null), nowMs, {
    attackDetectionEnabled: readOr(deps.isAttackDetectionEnabled, false),
    maxScanIntervalSeconds: deps.config.attackDetection.baseScanIntervalMaxSeconds,
  });
}

/** Where building waits for troops, they would take what is sent for it. */
function buildDemandOf(
  deps: MarketRuntimeDeps,
  village: VillageRecord,
  queues: BuildQueues | null,
): MarketBuildDemand | null {
  const demand = projectMarketBuildDemand(queues, village.id);
  // The troops are asked about just when there is a blocked shortfall to drop. If the answer can't
  // be read, the demand stays as it is.
  if (!demand?.blockedShortfall || !readOr(() => deps.isBuildWaitingForTroops(village), false)) return demand;
  // A copy without the shortfall; the rest of the demand still counts.
  return { ...demand, blockedShortfall: null };
}

/**
 * The failure is logged and returned as null, which the projection takes in place of the queues.
 */
function readBuildQueues({ getBuildStatus }: MarketRuntimeDeps): BuildQueues | null {
  try {
    return getBuildStatus();
  } catch (error) {
    warn(`BUILD queue unreadable: ${safeErrorMessage(error)}`);
    return null;
  }
}
