import type { Config } from '../../../config/config.ts';
import { readInjectedNetCrop } from '../../../game/catalog/resourceGroupFieldPolicy.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { lazy } from '../../../utils/lazy.ts';
import { readOr } from '../../../utils/readOr.ts';
import type { BuildTaskSelectionRule } from '../decide/buildTaskSelectionPolicy.ts';
import type { CancellationDetails } from '../decide/externalCancellation.ts';
import type { MarketDeliveriesReader } from '../decide/marketDeliveryWait.ts';
import type { ResourceTiming } from '../decide/resourceTiming.ts';
import type { ApprovedQueue } from '../decide/taskApproval.ts';
import {
  type CapacityQuestion,
  type FreshBuildObservation,
  type FreshnessPolicy,
  observeBuildCapacity,
  type ReconciledRead,
  reconcileObservation,
  type VillageRead,
} from '../decide/villageRead.ts';
import type { BuildCapabilityToken } from '../executor/buildExecutionCapability.ts';
import type { SnapshotVillageConfig } from '../reading/buildingSnapshotReader.ts';
import type { BuildVisitObservation } from '../reading/visitObservation.ts';
import type { BuildingSnapshotStore } from '../store/buildSnapshotStore.ts';
import type { BotBuildTaskStore } from '../store/storeTypes.ts';
import { collectScopeQueueCorrelations } from '../tasks/storedCorrelations.ts';
import type { BuildScope } from '../tasks/taskEnvelope.ts';
import type { BuildCapacityObservation } from '../village/buildCapacity.ts';
import type { VillageView } from '../village/buildingSnapshot.ts';
import type { BuildExecutionVillageContext } from '../village/buildVillageContext.ts';
import type { ProductionPerHour } from '../village/stock.ts';
import type { BuildPageSide } from './pageSide.ts';

export type OrchestrationDeps = {
  taskStore: BotBuildTaskStore;
  snapshotStore: Pick<BuildingSnapshotStore, 'getLatestBuildingSnapshot' | 'recordVillageBuildingSnapshot'>;
  pageSide: BuildPageSide;
};

/** One visit to one village, asked for while the page lock is held and the page stands in that village. */
export type DurableOrchestrationInput = BuildExecutionVillageContext & {
  page: GamePage;
  /** With the village's own settings laid over it. */
  config: SnapshotVillageConfig &
    Pick<Config, 'buildQueueDeadlineSettlingMs' | 'buildStructuralNavigationFailureLimit'>;
  intendedServerHost: string;
  intendedVillageId: string;
  capabilityToken: BuildCapabilityToken;
  /** The same for all visits of one process. */
  restartId: string;
  /** When the visit began. */
  now: string;
  getNowIso(): string;
  freshnessPolicy: FreshnessPolicy;
  /** The console when absent. */
  log?: (line: string) => void;
  onTaskSelection(report: TaskSelectionReport): void;
  getNetCrop(villageId: string): { netCrop: number | null } | null;
  getVillageProduction(scope: BuildScope): ProductionPerHour | null;
  getMarketDeliveries: MarketDeliveriesReader;
  readTroopWait(): TroopWaitAnswer | null;
  /** The view whose pages had no lane left for this visit's orders: flexible order passes over its tasks. */
  takenLane: VillageView | null;
};

/** The army's word on whether its training comes before the next building. */
export type TroopWaitAnswer = { wait: boolean; reason?: string | null; buildings?: readonly string[] };

export type TaskSelectionReport = {
  /** The number of active tasks. */
  candidates: number;
  selectedTaskId: string | null;
  orderMode?: 'flexible';
  walk?: WalkSummary;
};

export type WalkSummary = {
  checked: number;
  rule: BuildTaskSelectionRule;
  skipped: readonly { taskId: string; reason: string }[];
};

/** All that the steps of one visit share; nothing of it outlives the visit. */
export type Cycle = DurableOrchestrationInput &
  OrchestrationDeps & {
    scope: BuildScope;
    log(line: string): void;
    visit: DurableBuildVisit;
    selection: DurableCycleSelection;
    /** Both are asked once, and only after the first read, which may itself have brought them. */
    readRunNetCrop(): number | null;
    readRunProduction(): ProductionPerHour | null;
  };

/** A visit that has work, with the queue as it was when the visit began. */
export type QueueCycle = Cycle & { queue: ApprovedQueue };

type DurableBuildVisit = {
  /** The read that the executor may press on without reading again. */
  observation: BuildVisitObservation | null;
  published: boolean;
  /** From then on, no read of this visit authorises anything. */
  pressed: boolean;
};

type DurableCycleSelection = {
  /** The task that the visit's last line is about. */
  taskId: string | null;
  externalDestruction?: CancellationDetails;
  resourceTiming?: ResourceTiming;
};

export function beginCycle(deps: OrchestrationDeps, input: DurableOrchestrationInput): Cycle {
  const scope = { serverHost: input.intendedServerHost, villageId: input.intendedVillageId };
  const { log = defaultDecisionLog } = input;
  return {
    ...input,
    ...deps,
    scope,
    log: (line) => readOr(() => log(line), null),
    onTaskSelection: (report) => readOr(() => input.onTaskSelection(report), null),
    visit: { observation: null, published: false, pressed: false },
    selection: { taskId: null },
    readRunNetCrop: lazy(() => readInjectedNetCrop(input.getNetCrop, scope.villageId)),
    readRunProduction: lazy(() => readOr(() => input.getVillageProduction(scope), null)),
  };
}

/** Called right after an observation, whose age is counted up to this moment. */
export function toVillageRead(cycle: QueueCycle, observation: FreshBuildObservation): VillageRead {
  const { scope, queue, village, tribe, freshnessPolicy } = cycle;
  return {
    evaluatedAt: cycle.getNowIso(),
    ...reconcileObservation(scope, observation, collectScopeQueueCorrelations(queue)),
    village,
    tribe,
    freshnessPolicy,
    netCrop: cycle.readRunNetCrop(),
  };
}

export function readCapacity(
  { config }: Cycle,
  read: ReconciledRead & { evaluatedAt: string },
  waitsFor: Pick<CapacityQuestion, 'blockedSlotIds' | 'unattributedQueueWait'> = {},
): BuildCapacityObservation {
  const settlingMarginMs = config.buildQueueDeadlineSettlingMs;
  return observeBuildCapacity(read, { observedAt: read.evaluatedAt, settlingMarginMs, ...waitsFor });
}

function defaultDecisionLog(line: string): void {
  console.log(line);
}
