import type { ResourceKey } from '../../../utils/resources.ts';
import type { Coordinates } from '../../../utils/worldMap.ts';
import type { MarketJournalEntry } from '../journal/journalEntry.ts';
import type { MarketReadFailure, PageReads } from '../page/marketplaceRead.ts';
import type { ResourceSet } from '../resourceSet.ts';
import type { MarketSettings } from '../settings/marketFields.ts';
import type { MarketVillageInput } from './villageInput.ts';

export type MarketDecisionInput = {
  /** When the cycle began. */
  nowMs: number;
  /** The time of this call, by which the age of a stock is judged. */
  observationNowMs: number;
  random: () => number;
  settings: MarketSettings;
  villages: readonly MarketVillageInput[];
  journal: readonly MarketJournalEntry[];
  pageReads: PageReads;
  knownAbsentMarketplaces: readonly string[];
  donorCooldowns: ReadonlyMap<string, number>;
  needState: MarketNeedStates;
  attackDataAvailable: boolean;
  liveMode: boolean;
};

export type MarketDecision = {
  /** Without the receivers that got a plan: a need that comes back waits its delay again. */
  needState: MarketNeedStates;
  plans: MarketSendPlan[];
  skips: MarketSkip[];
  /** At most one: the page without which the decision can't go on. */
  reads: MarketReadRequest[];
  nextWakeMs: number | null;
};

export type MarketNeedReason = 'starvation' | 'build-shortage';
export type MarketNeedState = { reason: MarketNeedReason; firstSeenAt: number; notBeforeMs: number };
export type MarketNeedStates = ReadonlyMap<string, MarketNeedState>;
export type MarketReadRequest = { villageId: string; role: 'receiver' | 'donor' };

export type MarketSkip = ReceiverSkip | DonorSkip;
export type ReceiverSkipCode = (typeof MARKET_SKIP)[keyof typeof MARKET_SKIP];
export type DonorSkipCode = (typeof MARKET_DONOR_SKIP)[keyof typeof MARKET_DONOR_SKIP];

/** Why a village gets nothing. */
export type ReceiverSkip = {
  receiverId: string;
  donorId?: undefined;
  code: ReceiverSkipCode;
  reason?: MarketNeedReason;
  detail?: SkipDetail | null;
  notBeforeMs?: number;
  attackEarliestMs?: number;
  deliveryArrivalKnown?: boolean;
  deliveryArrivalEstimateMs?: number;
  wakeAtMs?: number;
  wakeCode?: DonorSkipCode;
};

export type SkipDetail = {
  resource?: ResourceKey;
  required?: number;
  capacity?: number;
  readFailureReason?: MarketReadFailure;
  donorReadFailures?: { donorId: string; readFailureReason: MarketReadFailure | null }[];
};

/** Why a village does not give to this receiver. */
export type DonorSkip = { receiverId: string; donorId: string } & DonorObstacle;

export type DonorObstacle = {
  code: DonorSkipCode;
  /** When a pause ends; null when it has no end. */
  wakeAtMs?: number | null;
  until?: number | null;
  /** By the journal alone, even when that is past: a delivery planned just now makes the pause longer. */
  allowedAt?: number | null;
  readFailureReason?: MarketReadFailure;
};

/** A delivery as the journal and the status show it. */
export type PlannedDelivery = {
  donorId: string;
  donorName: string | null;
  receiverId: string;
  receiverName: string | null;
  receiverCoordinates: Coordinates;
  reason: MarketNeedReason;
  taskId: string | null;
  resources: ResourceSet;
  merchants: number;
  merchantCapacity: number;
  /** What was added to fill the last merchant. */
  toppedUp: number;
  marginPercent: number;
  shortfall: ResourceSet;
  inTransit: ResourceSet;
  inTransitSource: 'market-journal';
  stockSource: StockSource;
  donorObserved: {
    stock: ResourceSet;
    stockSource: StockSource;
    marketplaceLevel: number | null;
    merchantsAvailable: number | null;
    merchantsTotal: number | null;
    usableMerchants: number;
    reserve: ResourceSet;
  };
  distance: number;
  distanceSource: 'coordinates';
  notBeforeMs: number;
  donorNextAllowedAt: number;
};

export type StockSource = 'send-resources-page' | 'live-status-after-activation' | 'live-status';

export type MarketSendPlan = PlannedDelivery & { sendInputs: SendInputs };

/** What it takes to work the amounts out again on the donor's form. */
export type SendInputs = { need: ResourceSet; receiverFree: ResourceSet; reserve: ResourceSet; marginPercent: number };

export const MARKET_SKIP = {
  RECEIVE_DISABLED: 'receive-disabled',
  RECEIVER_STOCK_UNKNOWN: 'receiver-stock-unknown',
  RECEIVER_COORDINATES_UNKNOWN: 'receiver-coordinates-unknown',
  BUILD_COST_EXCEEDS_CAPACITY: 'build-cost-exceeds-capacity',
  PACING: 'pacing',
  INCOMING_ATTACK: 'incoming-attack',
  ATTACK_DATA_UNAVAILABLE: 'attack-data-unavailable',
  DELIVERY_IN_TRANSIT: 'delivery-in-transit',
  RECEIVER_READ_FAILED: 'receiver-read-failed',
  NO_DONOR: 'no-donor',
} as const;

export const MARKET_DONOR_SKIP = {
  GIVE_DISABLED: 'give-disabled',
  IS_RECEIVER: 'is-receiver',
  COORDINATES_UNKNOWN: 'coordinates-unknown',
  NO_MARKETPLACE: 'no-marketplace',
  UNVERIFIED_PAIR: 'unverified-pair',
  REFUSED_PAIR_COOLDOWN: 'refused-pair-cooldown',
  DONOR_COOLDOWN: 'donor-cooldown',
  DONOR_GAP: 'donor-gap',
  READ_FAILED: 'read-failed',
  MERCHANTS_UNREADABLE: 'merchants-unreadable',
  NO_FREE_MERCHANTS: 'no-free-merchants',
  STOCK_UNKNOWN: 'stock-unknown',
  CAPACITY_UNKNOWN: 'capacity-unknown',
  RESERVE_UNKNOWN: 'reserve-unknown',
  NOTHING_ABOVE_RESERVE: 'nothing-above-reserve',
} as const;

export const isDonorSkip = (skip: MarketSkip): skip is DonorSkip => skip.donorId !== undefined;

export const isReceiverSkip = (skip: MarketSkip): skip is ReceiverSkip => skip.donorId === undefined;

export const withoutSendInputs = ({ sendInputs: _, ...delivery }: MarketSendPlan): PlannedDelivery => delivery;
