/*
 * Declares what the market runtime is given from outside: settings, switches to ask, page access,
 * readings from other modules and callbacks that pass news on. Apart from one constant it holds
 * types alone, and as every import is an `import type`, loading it pulls in no other module at run
 * time. `createOffers` turns a `MarketContext` into `MarketOffers`, and a `Workbench` carries both
 * together with the deps, so a step can take them as one argument.
 */
import type { Config } from '../../../config/config.ts';
import type { VillageRecord } from '../../../config/village.ts';
import type { ActivityFeed } from '../../../core/activityFeed.ts';
import type { PageLock } from '../../../core/pageLock.ts';
import type { PageHoldCheck } from '../../../core/reservationGate.ts';
import type { VillageVisit } from '../../../core/villageVisits.ts';
import type { RunAutonomousWorker } from '../../../core/workerLoop.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { AttackGroupsRaw } from '../../attackDetection/attacks/attackGroups.ts';
import type { DataHubReader } from '../../dataHub/dataHubReader.ts';
import type { MarketplaceRead } from '../../dataHub/publishers/reads.ts';
import type { LiveStatusVillage } from '../../liveStatus/observation.ts';
import type { BuildQueues } from '../decide/buildDemand.ts';
import type { VillageReading } from '../decide/villageInput.ts';
import type { MarketJournalStore } from '../journal/journalStore.ts';
import type { MarketContext, MarketOffers } from '../marketContext.ts';
import type { MarketNavigation } from '../page/marketNavigation.ts';
import type { SendForm } from '../send/sendForm.ts';

export type MarketRuntimeDeps = {
  config: Pick<Config, 'market' | 'villages' | 'attackDetection'>;
  /**
   * These switches are functions, not values, so a long cycle can ask again later instead of
   * trusting the answer it began with.
   */
  isExecutionAllowed: () => boolean;
  isBotRunning: () => boolean;
  isVillagesReady: () => boolean;
  journalStore: MarketJournalStore;
  createOffers: (context: MarketContext) => MarketOffers;

  pageLock: Pick<PageLock, 'withPageLock' | 'hasWaiterAbove'>;
  canStartPageHold: PageHoldCheck;
  runAutonomousWorker: RunAutonomousWorker;
  ensureSession: (page: GamePage, workerName: string) => Promise<boolean>;
  /** Null when the village could not be made the active one. */
  activateVillageForWorker: (page: GamePage, village: VillageRecord, workerName: string) => Promise<object | null>;
  marketNavigation: MarketNavigation;
  sendFormOn: (page: GamePage) => SendForm;

  /** Lets the observers read the page, and answers the village that it shows. */
  observeLoadedVillagePage: (page: GamePage, options: { source: string }) => Promise<ShownVillage | null>;
  /**
   * A caller has to handle null: there may be no reading of that village.
   */
  getVillageSnapshot: (villageId: string) => VillageReading | null;
  getBuildStatus: () => BuildQueues;
  isBuildWaitingForTroops: (village: VillageRecord) => boolean;
  getAttackGroupsRaw: () => AttackGroupsRaw;
  isAttackDetectionEnabled: () => boolean;
  readDataHub: DataHubReader['read'];

  notify: (html: string) => Promise<unknown>;
  /** It is among the active deliveries by now. */
  onDeliverySent: () => void;
  onMarketplaceRead: (read: MarketplaceRead) => void;
  onVillageVisitEnded: (visit: VillageVisit) => unknown;
  activity?: Pick<ActivityFeed, 'recordActivity'>;
  /**
   * Clock and chance are optional, so code that uses them needs a fallback; passing fixed ones
   * makes times and choices repeatable.
   */
  now?: () => number;
  random?: () => number;
};

/**
 * The id lets a caller compare the village on the page with the one it meant to open.
 */
type ShownVillage = Pick<LiveStatusVillage, 'villageId' | 'resources'>;

/** What every step of a cycle works with. */
export type Workbench = { deps: MarketRuntimeDeps; context: MarketContext; offers: MarketOffers };

export const MARKET_MODULE = 'market';
