import type { MarketNeedReason, PlannedDelivery } from './decide/decisionTypes.ts';
import type { MarketJournalEntry } from './journal/journalEntry.ts';
import type { MarketJournalError } from './journal/journalStore.ts';
import type { OffersPassResult, OffersProjection } from './offers/offersTypes.ts';
import type { ResourceSet } from './resourceSet.ts';
import type { MarketMode } from './settings/marketFields.ts';

/** The market's section of the status; it reads no file. Times are epoch milliseconds. */
export type MarketSnapshot = {
  enabled: boolean;
  /** Live only while it is switched on. */
  mode: MarketMode;
  running: boolean;
  state: MarketState;
  nextCycleAtMs: number | null;
  breakUntilMs: number | null;
  /** Earliest first. */
  plannedSends: PlannedSend[];
  nextWake: MarketWake | null;
  lastStatus: MarketCycleResult['status'] | null;
  lastCycleAt: number | null;
  lastPlans: PlannedDelivery[];
  offers: OffersProjection;
};

/** All that the market's own screen shows. */
export type MarketStatus = MarketSnapshot & {
  executionAllowed: boolean;
  lastResult: MarketCycleResult | null;
  activeDeliveries: MarketDelivery[];
  starvation: StarvationRow[];
  /** Whether each of the other villages is known to keep its crop. */
  starvationKnown: boolean;
  /** Newest first. */
  journal: { ok: boolean; error: MarketJournalError | null; total: number; entries: MarketJournalEntry[] };
};

export type MarketState = 'off' | 'not-allowed' | 'long-break' | 'running' | 'idle';

/** The donor is chosen only when the send is due. */
export type PlannedSend = {
  receiverVillageId: string;
  receiverName: string | null;
  reason: MarketNeedReason;
  notBeforeMs: number;
  donorVillageId: null;
  donorName: null;
};

export type MarketWake = {
  at: number;
  reason: 'check' | 'send' | 'long-break';
  villageId: string | null;
  villageName: string | null;
};

export type StarvationRow = {
  villageId: string;
  name: string | null;
  netCropPerHour: number;
  cropStock: number;
  observedAtMs: number | null;
  hoursLeft: number;
  starvesAtMs: number;
};

export type MarketDelivery = {
  id: string | null;
  status: 'sent' | 'unverified';
  donorVillageId: string;
  receiverVillageId: string;
  reason: string | null;
  buildTaskId: string | null;
  resources: ResourceSet | null;
  arrivalAtMs: number;
};

/** Without a delay, the worker draws one from the check interval. */
export type NextCycle = { nextDelayMs?: number; nextLabel?: string };

export type MarketCycleResult = NextCycle &
  (
    | { status: 'disabled' | 'already-queued' | 'cancelled' | 'session-unavailable' | 'journal-unreadable' | 'stopped' }
    | { status: 'dodge-reserved'; retryAtMs: number }
    | { status: 'failed'; reason: string | null }
    | { status: 'yielded'; offers?: OffersPassResult }
    | DecidedCycle
  );

type DecidedCycle = Partial<SendCounts> & {
  status: 'decided' | 'read-budget-exhausted';
  mode: MarketMode;
  plans: number;
  skips: number;
  pageReads: number;
  offers?: OffersPassResult;
};

export type SendCounts = { sent: number; unverified: number; refused: number };

export type MarketRunNowOutcome =
  | { accepted: true; reason: null; result: MarketCycleResult }
  | { accepted: false; reason: MarketRunRefusal; result: MarketCycleResult | null; retryAtMs?: number };

export type MarketRunRefusal =
  | 'no-active-page'
  | 'market-disabled'
  | 'market-execution-not-allowed'
  | 'already-running'
  | 'dodge-reserved'
  | 'cancelled'
  | 'cycle-failed';
