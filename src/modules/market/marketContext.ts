import type { VillageRecord } from '../../config/village.ts';
import type { ActivityInput } from '../../core/activityEntry.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import type { MarketplaceRead as PublishedRead } from '../dataHub/publishers/reads.ts';
import type { IncomingAttackProjection } from './decide/incomingAttacks.ts';
import type { MarketVillageInput } from './decide/villageInput.ts';
import type { WorkingJournal } from './journal/workingJournal.ts';
import type { OffersPassResult, OffersProjection } from './offers/offersTypes.ts';
import type { MarketNavigation } from './page/marketNavigation.ts';
import type { SendPage } from './page/sendPage.ts';
import type { StockBarReading } from './page/sendPageIdentity.ts';
import type { MarketSettings } from './settings/marketFields.ts';

/** What sends and offers share. Those that take the page run inside the market's hold. */
export type MarketContext = MarketNavigation & {
  now(): number;
  random(): number;
  /** As they stand now. */
  getSettings(): MarketSettings;
  /** Those that the game's sidebar lists. */
  getOwnVillages(): VillageRecord[];
  isBotRunning(): boolean;
  isExecutionAllowed(): boolean;
  /** Switched on, and allowed to act. */
  isMarketEnabled(): boolean;
  hasHigherPriorityWaiter(): boolean;
  hasCriticalWaiter(): boolean;
  activateVillage(page: GamePage, village: VillageRecord): Promise<boolean>;
  noteAbsentMarketplace(villageId: string): void;
  /** The villages found without one, by id, and when each is asked again. */
  absentMarketplaces(): ReadonlyMap<string, number>;
  /** Live status learns of it too. */
  observeStockBar(page: GamePage): Promise<StockBarReading | null>;
  publishMarketplaceRead(page: GamePage, read: Omit<PublishedRead, 'pageUrl' | 'observedAtMs'>): void;
  /** Nobody waits for it. */
  sendAlert(text: string): void;
  recordActivity(event: Omit<ActivityInput, 'module'>): void;
};

/** What one cycle knows of the villages. */
export type CycleInputs = {
  readonly rawVillages: readonly VillageRecord[];
  readonly attacks: IncomingAttackProjection;
  /** Each as it was last taken. */
  listVillages(): readonly MarketVillageInput[];
  /** Takes a village's input again, once its page has been seen: before that, its storage may be unknown. */
  retake(village: VillageRecord): MarketVillageInput;
};

/** The offers, as the runtime drives them. */
export type MarketOffers = {
  /** Null when there was nothing to do. */
  runOffersPass(
    page: GamePage,
    inputs: CycleInputs,
    journal: WorkingJournal,
    options: { pageUsed: boolean; forceOffersCheck: boolean },
  ): Promise<OffersPassResult | null>;
  /** Why no pass runs; the detail is written as it stands, right behind the reason's text. */
  noteOffersPass(reason: OffersHeldBack, detail?: string): void;
  noteOutgoingForOffers(village: VillageRecord, page: SendPage): void;
  projectOffers(): OffersProjection;
};

export type OffersHeldBack = 'market-off' | 'execution-not-allowed' | 'long-break' | 'dodge-reserved';
