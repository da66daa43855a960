/*
 * Declares what a build worker has to be handed before it can run: configuration, page navigation,
 * the orchestrator, the stores and readers it consults, and the callbacks through which it reports
 * back. Apart from two string constants and a logger, everything here is a type and vanishes at
 * run time. The single value import is the logger's factory, so depending on this contract does
 * not load the modules whose types it names, and those modules may import it without a runtime
 * cycle.
 */
import type { Config } from '../../../config/config.ts';
import type { VillageRecord } from '../../../config/village.ts';
import type { ModuleHealthRecorder } from '../../../core/moduleHealth.ts';
import type { PageHoldCheck } from '../../../core/reservationGate.ts';
import type { VillageVisit } from '../../../core/villageVisits.ts';
import { createLogger } from '../../../logging/logger.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { Navigation } from '../../navigation/navigation.ts';
import type { NextBuildCosts } from '../../resourcePlanning/nextBuildCosts.ts';
import type { VillageProductionStore } from '../../resourcePlanning/villageProduction.ts';
import type { MarketDeliveriesReader } from '../decide/marketDeliveryWait.ts';
import type { GoldFinisher } from '../finishing/goldFinisher.ts';
import type { PassiveProductionEvent } from '../reading/passive/passiveVillageObserver.ts';
import type { BuildingSnapshotStore } from '../store/buildSnapshotStore.ts';
import type { DurableOrchestrationInput, TroopWaitAnswer } from '../visit/cycle.ts';
import type { BuildOrchestrator } from '../visit/orchestrator.ts';
import type { BuildReadOuts } from '../visit/readOuts.ts';

export type BuildWorkerDeps = {
  config: Config;
  /**
   * May be null, so a caller has to settle that case before using the address.
   */
  getSelectedGameWorldUrl(): string | null;
  /** Whether the bot plays, building is switched on and may act. */
  isEnabled(): boolean;
  ensureSession(page: GamePage, workerName: string): Promise<boolean>;
  /**
   * Narrowed with Pick: a test double needs just these methods, and a worker that wants another
   * navigation method must add its name here first.
   */
  navigation: Pick<
    Navigation,
    | 'activateVillageForWorker'
    | 'verifyActiveVillage'
    | 'navigateToVillageView'
    | 'resolveVillageViewControl'
    | 'clickVillageViewControl'
    | 'clickWithProvenEffect'
    | 'pressUntilHeard'
  >;
  orchestrator: BuildOrchestrator;
  gold: Pick<GoldFinisher, 'finishWithGold' | 'mayFinishIn'>;
  readOuts: BuildReadOuts;
  snapshotStore: BuildingSnapshotStore;
  production: VillageProductionStore;
  nextBuildCosts: NextBuildCosts;
  /**
   * The promise resolves to unknown, so a caller can wait for the observation but cannot build on
   * its value.
   */
  observePassiveVillagePage(page: GamePage, options: { source: string }): Promise<unknown>;
  /** For the market and the screens, which know a village by its stock. Never throws. */
  observeStock(page: GamePage, options: { source: string }): Promise<unknown>;
  getTribeId(): number | null;
  /**
   * Taken from the orchestration input by indexed access, so a changed signature there carries
   * over here instead of drifting apart.
   */
  getNetCrop: DurableOrchestrationInput['getNetCrop'];
  getMarketDeliveries: MarketDeliveriesReader;
  /**
   * A function rather than a ready object: the source is looked up at the time of the call, not
   * fixed when the dependencies are put together.
   */
  getTroopWait(): TroopWaitSource;
  canStartPageHold: PageHoldCheck;
  healthRecorder: ModuleHealthRecorder;
  onOwnProductionRecorded(event: PassiveProductionEvent & { pageUrl: string }): void;
  onVillageVisitEnded(visit: VillageVisit): unknown;
};

/** The army's say in a village whose resources go to its troops first. */
export type TroopWaitSource = {
  /**
   * Answers with a TroopWaitAnswer, the type the build cycle declares, so the army's side has to
   * follow the shape defined there.
   */
  shouldBuildWaitForTroops(village: VillageRecord): TroopWaitAnswer;
  /** The planned visit of one training building; times as ISO texts. */
  getTrainingSchedule(
    villageId: string,
    type: string,
    buildingId: string,
  ): { needVisitAt?: string | null; queueEndAt?: string | null } | null;
};

export const BUILD_WORKER_NAME = '🏗 BUILD';

export const BUILD_TELEMETRY_KEY = 'build';

/**
 * Created once when the module loads, so its importers share one logger.
 */
export const log = createLogger('BUILD', '🏗');
