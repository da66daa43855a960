/*
 * Puts the live gate directly in front of the click sequence that sends the hero, and reduces the
 * outcome to a small summary. A refusal returns the gate's verdict without touching the page. Once
 * the sending has begun, an attempt is always reported, and a failure on the way is summed up as
 * sent but unverified. The small predicates let callers tell a proven send and a yield ahead of
 * Confirm from the rest.
 */
import type { GamePage } from '../../../utils/gamePage.ts';
import { evaluateLiveGate, type LiveGateVerdict } from '../gate/liveGate.ts';
import { summarizeSendEvidence } from '../send/sendEvidenceSummary.ts';
import { type SendOptions, sendHeroToOasis } from '../send/sendHero.ts';
import {
  HERO_SEND_OUTCOME,
  HERO_SEND_REASON,
  type HeroSendOutcome,
  type HeroSendResult,
  NO_TRAVEL,
  type Travel,
} from '../send/sendResult.ts';
import type { OasisDecision } from '../state/oasisDecision.ts';
import { TASK_STOP } from '../timing/taskStop.ts';

/** All that is kept of a send; `confirmClicked` is null when not even that is known. */
export type HeroSendSummary = Travel & {
  outcome: HeroSendOutcome;
  reasonCode: string | null;
  confirmClicked: boolean | null;
};

/**
 * Decision and timings are left out because the send step adds them itself, so the gate judges the
 * very decision and timings that are used for sending.
 */
export type SendGateInput = Omit<Parameters<typeof evaluateLiveGate>[0], 'decision' | 'timings'>;

export type SendRequest = Pick<SendOptions, 'shouldStop' | 'timings' | 'recordIntent'> & {
  gateInput: SendGateInput;
  decision: OasisDecision;
  homeVillageId: string;
};

type SendAttempt = { gate: LiveGateVerdict } & (
  | { attempted: true; result: HeroSendSummary }
  | { attempted: false; result: null }
);

export type OasisSendStep = {
  /** Asks the live gate once more; the page is touched only when it allows the send. */
  sendIfAllowed(request: SendRequest): Promise<SendAttempt>;
};

/** Whatever went wrong, Confirm may have been pressed. */
const UNKNOWN_SEND: HeroSendSummary = {
  outcome: HERO_SEND_OUTCOME.SENT_UNVERIFIED,
  reasonCode: HERO_SEND_REASON.PAGE_ERROR,
  confirmClicked: null,
  ...NO_TRAVEL,
};

export function createOasisSendStep({
  page,
  sendHero = sendHeroToOasis,
}: {
  page: GamePage;
  sendHero?: typeof sendHeroToOasis;
}): OasisSendStep {
  return {
    async sendIfAllowed({ gateInput, decision, homeVillageId, ...options }) {
      const gate = evaluateLiveGate({ ...gateInput, decision, timings: options.timings });
      // An allowed verdict without a target is no attempt either, so the blockers may be empty in
      // that case.
      if (!gate.allowed || !decision.target) return { attempted: false, gate, result: null };
      const { x, y, mapId } = decision.target;
      // The catch also covers a failure while summing up the evidence. By then the hero may be on
      // the way, so the result must not look like a send that never happened.
      const result = await sendHero(page, { ...options, target: { x, y, mapId }, expectedHomeVillageId: homeVillageId })
        .then(sendSummary)
        .catch(() => UNKNOWN_SEND);
      return { attempted: true, gate, result };
    },
  };
}

export function isVerifiedSend({ outcome }: HeroSendSummary): boolean {
  return outcome === HERO_SEND_OUTCOME.SENT;
}

/**
 * Both parts are needed: only an abort ahead of Confirm with the yield code may lead to a second
 * try. An unknown send has another outcome and can never pass here.
 */
export function isYieldBeforeConfirm({ outcome, reasonCode }: HeroSendSummary): boolean {
  return outcome === HERO_SEND_OUTCOME.ABORTED_BEFORE_CONFIRM && reasonCode === TASK_STOP.YIELDED;
}

function sendSummary(result: HeroSendResult): HeroSendSummary {
  const { outcome, reasonCode, confirmClicked, outboundSeconds, arrivalClock } = summarizeSendEvidence(result);
  return { outcome, reasonCode, confirmClicked, outboundSeconds, arrivalClock };
}
