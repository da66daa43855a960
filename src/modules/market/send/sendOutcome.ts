/*
 * Gives the possible endings of one live send a shape, along with the codes that name what went
 * wrong. The status field splits the outcome: 'refused' carries only a refusal, while 'sent' and
 * 'unverified' carry the attempt's figures and the proof. Code that receives an outcome has to
 * test for 'refused' before it reads amounts, arrival or counts.
 */
import type { JsonRecord } from '../../../utils/readers.ts';
import type { Load } from '../decide/amounts.ts';

/** Nothing was pressed. All its fields go into the journal. */
export type SendRefusal = JsonRecord & { code: string; detail?: JsonRecord };

export type LiveSendAttempt = Load & {
  amountsChanged: boolean;
  durationSec: number;
  arrivalAtMs: number;
  /** Such transports to the receiver that were on their way already. */
  beforeCount: number;
};

export type SendProof = {
  status: 'sent' | 'unverified';
  /** Null when the list could never be read. */
  afterCount: number | null;
  longestArrivalInSeconds: number | null;
};

/**
 * A press error and a proof status stand side by side, so a press that reported an error can still
 * count as 'sent'. There is no 'failed' status: what was pressed but not proven is 'unverified'.
 */
export type PressedSend = SendProof & LiveSendAttempt & { pressError: string | null };

export type RefusedSend = { status: 'refused'; refusal: SendRefusal };

export type LiveSendOutcome = RefusedSend | PressedSend;

export const MARKET_SEND_CODE = {
  PAGE_UNREADABLE: 'send-page-unreadable',
  OWN_PLAYER_UNKNOWN: 'own-player-unknown',
  INPUT_MISSING: 'send-input-missing',
  TYPING_FAILED: 'send-typing-failed',
  COORDINATE_INPUT_MISMATCH: 'coordinate-input-mismatch',
  TARGET_NOT_SETTLED: 'target-not-settled',
  TARGET_ERROR: 'target-error',
  TARGET_PLAYER_MISMATCH: 'target-player-mismatch',
  DURATION_UNKNOWN: 'duration-unknown',
  TARGET_CHANGED: 'target-changed',
  AMOUNT_MISMATCH: 'amount-mismatch',
  EXCEEDS_DONOR_PAGE: 'send-exceeds-donor-page',
  SUMMARY_MISMATCH: 'summary-mismatch',
  DELIVERIES_NOT_SINGLE: 'deliveries-not-1x',
  SEND_DISABLED: 'send-button-disabled',
  OUTGOING_UNREADABLE: 'outgoing-unreadable',
  JOURNAL_WRITE_FAILED: 'journal-write-failed',
  EXECUTION_NOT_ALLOWED: 'execution-not-allowed',
  NO_NEW_OUTGOING_ROW: 'no-new-outgoing-row',
} as const;
