import type { DODGE_RESERVED_REASON } from '../../../core/reservationGate.ts';
import { createLogger } from '../../../logging/logger.ts';
import type { CapitalStock } from '../dialog/reading.ts';
import type { UnresolvedCapital } from '../exchange/capital.ts';
import type { NpcExchangeResult } from '../exchange/exchangeResult.ts';
import type { ScheduleMode } from '../settings/npcSettingsFields.ts';
import type { Thresholds } from './autoConfig.ts';
import type { NpcPreviousVisit, NpcVisitReason } from './visitForecast.ts';

export type NpcCheckStatus =
  | 'disabled'
  | 'auto-disabled'
  | 'invalid-config'
  | 'already-running'
  | UnresolvedCapital['status']
  | 'skipped-below-threshold'
  | 'executed'
  | 'prepared-unconfirmed'
  | 'nothing-to-exchange'
  | 'failed'
  | 'daily-limit-reached'
  | 'redeem-confirmation-unknown';

/** What one check answers: with the stock once that was read, and with the run's figures once it was run. */
export type NpcAutoCycleResult = {
  success: boolean;
  /** Whether an exchange was begun. */
  executed: boolean;
  status: NpcCheckStatus;
  reason: string | null;
} & Partial<
  CapitalStock &
    Thresholds & { observationRecorded: boolean } & Pick<
      NpcExchangeResult,
      'step' | 'failedCheck' | 'originalSum' | 'desiredResources' | 'goldCost' | 'goldCharged' | 'redeemed'
    >
>;

export type PlannedCheck = {
  /** The minutes that the timer drew. */
  selectedIntervalMinutes: number | null;
  scheduleMode: ScheduleMode;
  nextCheckAt: number;
  nextCheckReason: NpcVisitReason | typeof DODGE_RESERVED_REASON;
  forecastAt: number | null;
  basedOnObservedAt: string | null;
};

/** What belongs to one run of the bot. */
export type WorkerState = {
  /** Null while the automatic exchange is off. */
  planned: PlannedCheck | null;
  /** Of the last check that passed the gates. */
  lastStartedAt: number | null;
  lastCompletedAt: number | null;
  lastResult: NpcAutoCycleResult | null;
  previousVisit: NpcPreviousVisit | null;
};

export const log = createLogger('NPC AUTO', '🪙');

export function freshWorkerState(): WorkerState {
  return { planned: null, lastStartedAt: null, lastCompletedAt: null, lastResult: null, previousVisit: null };
}

/** A check that ended before any exchange; the ones that are nobody's fault count as a success. */
export function endedEarly(status: NpcCheckStatus, reason: string | null): NpcAutoCycleResult {
  return { success: status !== 'failed' && status !== 'invalid-config', executed: false, status, reason };
}
