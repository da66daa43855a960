/*
 * Turns a send and the decision behind it into what is kept of them: a run record, a log line and
 * the last-send entry of the decision state. All three build on the reduced send summary. An
 * unverified send is treated as sent throughout, but stays marked as unverified so that the doubt
 * remains visible.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { toDryRunRecord } from '../decision/decisionRecords.ts';
import { heroLog } from '../heroLog.ts';
import { isSent, HERO_SEND_OUTCOME as OUTCOME } from '../send/sendResult.ts';
import { type DecisionStore, updateDecision } from '../state/decisionUpdate.ts';
import type { LastSendRecord } from '../state/lastSend.ts';
import type { OasisDecision, OasisPlace } from '../state/oasisDecision.ts';
import { type OasisRunRecord, RUN_OUTCOME } from '../state/runRecords.ts';
import { type HeroSendSummary, isVerifiedSend } from './sendStep.ts';
import { SEND_TASK_CODE } from './sendTaskTypes.ts';

export type SendRunRecord = OasisRunRecord &
  Pick<HeroSendSummary, 'reasonCode' | 'outboundSeconds' | 'arrivalClock'> & {
    /**
     * Set for every attempt, whereas `sentAt` stays null when the hero did not leave.
     */
    attemptedAt: string;
    /** Null when the hero did not leave. */
    verified: boolean | null;
  };

/** How a planned send ended. */
export type SendEnding = {
  nowMs: number;
  code: string;
  target: OasisPlace | null;
  send?: HeroSendSummary;
  blockers?: readonly string[];
};

const NA = 'N.A.';

/**
 * Both sent outcomes become the same run outcome; `verified` in the record keeps them apart.
 */
const RUN_OUTCOME_BY_SEND = {
  [OUTCOME.SENT]: RUN_OUTCOME.SENT,
  [OUTCOME.SENT_UNVERIFIED]: RUN_OUTCOME.SENT,
  [OUTCOME.ABORTED_BEFORE_CONFIRM]: RUN_OUTCOME.ABORTED,
  [OUTCOME.REFUSED]: RUN_OUTCOME.REFUSED,
} as const;

const LOG_LABEL_BY_SEND = {
  [OUTCOME.SENT]: 'SENT',
  [OUTCOME.SENT_UNVERIFIED]: 'SENT_UNVERIFIED',
  [OUTCOME.ABORTED_BEFORE_CONFIRM]: 'ABORTED',
  [OUTCOME.REFUSED]: 'REFUSED',
} as const;

/** A send that is not verified is a real one in every count. */
export function toSendRunRecord(decision: OasisDecision, send: HeroSendSummary, atMs: number): SendRunRecord | null {
  // A decision that yields no dry-run record yields no send record either. Before Confirm, the
  // held send treats that null as a failed write.
  const decided = toDryRunRecord(decision);
  if (!decided) return null;
  const { reasonCode, outboundSeconds, arrivalClock } = send;
  const outcome = RUN_OUTCOME_BY_SEND[send.outcome];
  // The send's fields follow the spread so that they replace those of the dry run. The id contains
  // outcome and time, so the final record can have another id than the one stored ahead of
  // Confirm; replacing that one needs its old id.
  return {
    ...decided,
    id: `${outcome}-${atMs}-${decided.mapId}`,
    outcome,
    sentAt: isSent(send) ? toIso(atMs) : null,
    attemptedAt: toIso(atMs),
    verified: isSent(send) ? isVerifiedSend(send) : null,
    reasonCode,
    outboundSeconds,
    outboundSec: outboundSeconds,
    arrivalClock,
  };
}

export function sendLogLine({ target, estimate }: OasisDecision, send: HeroSendSummary): string {
  const head = `${LOG_LABEL_BY_SEND[send.outcome]} (${target ? `${target.x}|${target.y}` : NA})`;
  if (!isSent(send)) return `${head} | ${send.reasonCode ?? NA}`;
  // Without an estimate `figures` is null and the line ends in "estimate: N.A."; a missing reason
  // code is dropped from the line instead.
  const figures =
    estimate && `loss ${estimate.expectedHealthLossPoints ?? NA} pts, reward ${estimate.rewardTotal ?? NA}`;
  const travel = `outbound ${send.outboundSeconds ?? NA} s | arrival ${send.arrivalClock ?? NA}`;
  return [head, travel, send.reasonCode, `estimate: ${figures ?? NA}`].filter(Boolean).join(' | ');
}

/**
 * Missing values become null instead of undefined, and the blockers are copied, so the record
 * shares no array with the task's result.
 */
export function lastSendOf({ nowMs, code, target, send, blockers = [] }: SendEnding): LastSendRecord {
  const { mapId = null, x = null, y = null } = target ?? {};
  const { outcome = null, reasonCode = null } = send ?? {};
  return { at: toIso(nowMs), code, mapId, x, y, outcome, reasonCode, blockers: [...blockers] };
}

export function recordLastSend(store: DecisionStore, ending: SendEnding): void {
  const lastSend = lastSendOf(ending);
  if (!updateDecision(store, { lastSend })) {
    heroLog.info(`send task result not stored: ${SEND_TASK_CODE.STATE_WRITE_FAILED}`);
  }
  // Logged even when the store refused the entry, so the ending can still be found in the log.
  const { code, mapId, x, y, blockers } = lastSend;
  const head = `send task: ${code}${mapId === null ? '' : ` (${x}|${y})`}`;
  heroLog.info([head, blockers.join(','), outcomeNote(ending.send)].filter(Boolean).join(' | '));
}

/**
 * Null for a verified send or none at all, which leaves the note out of the log line.
 */
function outcomeNote(send: HeroSendSummary | undefined): string | null {
  if (!send || isVerifiedSend(send)) return null;
  return `${isSent(send) ? 'sent, unverified' : 'not sent'}: ${send.reasonCode ?? NA}`;
}
