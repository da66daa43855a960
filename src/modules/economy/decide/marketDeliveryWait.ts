/*
 * Turns a build task's lack of resources into a waiting state and reads that state back later. A
 * shortage enters through resolveResourceShortfallTransition, which looks for deliveries on their
 * way to the village for this very task. If there is one, the latest arrival goes into the
 * reason's details; otherwise an estimate of when the stock will suffice does. The stored reason
 * is the only link between the two halves: readMarketDeliveryRecheckAt later finds the recheck
 * time in it.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { asFiniteNumber, asText, isRecord, recordOf } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import {
  estimateShortfallReadyEta,
  type ReadyEtaInput,
  type Shortfall,
} from '../../resourcePlanning/resourceReadyEta.ts';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import type { ReasonDetails, ReasonLike } from '../tasks/reasonLike.ts';
import { decisionLine } from './decisionLine.ts';

/** What building needs to know of the market's open deliveries. */
export type MarketDeliveriesReader = () => { ok: boolean; deliveries: readonly OpenMarketDelivery[] };

export type OpenMarketDelivery = {
  id: string | null;
  status: string;
  donorVillageId: string | null;
  receiverVillageId: string;
  buildTaskId: string | null;
  arrivalAtMs: number;
};

/**
 * Spread as a whole into the details of the waiting reason, so these names are also the stored
 * keys; recheckAt is read back by that name.
 */
export type MarketDeliveryWait = {
  deliveryId: string | null;
  donorVillageId: string | null;
  arrivalAtMs: number;
  arrivalAt: string;
  recheckAt: string;
  /**
   * Counts the task's deliveries under way, while the other fields describe only the last one to
   * arrive.
   */
  deliveryCount: number;
};

/** A task stands still, and why. */
export type TaskStop = { to: 'waiting' | 'blocked'; reason: ReasonLike };

type ResourceEtaInputs = Omit<ReadyEtaInput, 'cost' | 'stock'>;

export type ShortfallQuestion = TaskStop & {
  getMarketDeliveries: MarketDeliveriesReader;
  villageId: string;
  taskId: string;
  nowMs: number;
  /**
   * With null the details lose their earlier estimate and get no new one.
   */
  resourceEta: ResourceEtaInputs | null;
};

const MARKET_DELIVERY_IN_TRANSIT_REASON_CODE = 'market-delivery-in-transit';
export const RESOURCE_INSUFFICIENT_REASON_CODE = 'resource-insufficient';
/**
 * Added to the last arrival: an arrival at 12:00:00 gives a recheck at 12:02:00.
 */
export const MARKET_DELIVERY_RECHECK_MARGIN_MS = 120_000;

/** A send that the market saw go through on the game's page. */
const VERIFIED_DELIVERY_STATUS = 'sent';

const asShortAmount = recordOf({ available: asFiniteNumber, required: asFiniteNumber });

/** A lack of resources never blocks. The task waits for a delivery that is under way, or else keeps asking for one. */
export function resolveResourceShortfallTransition(
  question: ShortfallQuestion,
): TaskStop & { marketDelivery: MarketDeliveryWait | null } {
  const { to, reason, resourceEta } = question;
  // Any other reason passes through untouched, and only here can a requested 'blocked' survive.
  if (reason.code !== RESOURCE_INSUFFICIENT_REASON_CODE) return { to, reason, marketDelivery: null };

  const marketDelivery = findDeliveryWait(question);
  const decided = marketDelivery
    ? { code: MARKET_DELIVERY_IN_TRANSIT_REASON_CODE, details: { ...reason.details, ...marketDelivery } }
    : { code: reason.code, details: withReadyEta(reason.details ?? {}, resourceEta) };
  return { to: 'waiting', reason: { ...reason, ...decided }, marketDelivery };
}

export function isMarketDeliveryWait({ lifecycle }: BotBuildTask): boolean {
  return lifecycle.status === 'waiting' && lifecycle.reason?.code === MARKET_DELIVERY_IN_TRANSIT_REASON_CODE;
}

/**
 * Gives the stored text as it is, but only if it parses as a date; null for a task that waits for
 * something else.
 */
export function readMarketDeliveryRecheckAt(task: BotBuildTask): string | null {
  const recheckAt = isMarketDeliveryWait(task) ? asText(task.lifecycle.reason?.details.recheckAt) : null;
  return recheckAt && !Number.isNaN(Date.parse(recheckAt)) ? recheckAt : null;
}

export function formatMarketDeliveryWaitLine(taskId: string, wait: MarketDeliveryWait): string {
  const { deliveryId, arrivalAt, recheckAt } = wait;
  return decisionLine('MARKET WAIT', { id: taskId, delivery: deliveryId, arrival: arrivalAt, recheck: recheckAt });
}

/** Whatever they were sent for. */
export function listDeliveriesUnderWay(
  question: Pick<ShortfallQuestion, 'getMarketDeliveries' | 'villageId' | 'nowMs'>,
): OpenMarketDelivery[] {
  // An answer that is null or not ok counts as no deliveries, so a shortage then falls back to the
  // estimate.
  const answer = readOr(question.getMarketDeliveries, null);
  return (answer?.ok ? answer.deliveries : []).filter(
    ({ status, receiverVillageId, arrivalAtMs }) =>
      status === VERIFIED_DELIVERY_STATUS &&
      receiverVillageId === question.villageId &&
      Number.isFinite(arrivalAtMs) &&
      arrivalAtMs > question.nowMs,
  );
}

function findDeliveryWait(question: ShortfallQuestion): MarketDeliveryWait | null {
  const underWay = listDeliveriesUnderWay(question).filter(({ buildTaskId }) => buildTaskId === question.taskId);
  // Latest first, because the wait covers all deliveries for the task: arrivals at 10:00 and 10:30
  // give 10:30 and a count of 2. The sort works on the array that filter has just made, not on the
  // market's list.
  const [last] = underWay.sort((a, b) => b.arrivalAtMs - a.arrivalAtMs);
  if (!last) return null;
  const { id, donorVillageId, arrivalAtMs } = last;
  return {
    deliveryId: id || null,
    donorVillageId,
    arrivalAtMs,
    arrivalAt: toIso(arrivalAtMs),
    recheckAt: toIso(arrivalAtMs + MARKET_DELIVERY_RECHECK_MARGIN_MS),
    deliveryCount: underWay.length,
  };
}

function withReadyEta(details: ReasonDetails, inputs: ResourceEtaInputs | null): ReasonDetails {
  // The earlier estimate is taken out first; otherwise an old readyAt would stay when the new
  // estimate has none.
  const { etaState: _earlierState, readyAt: _earlierTime, ...kept } = details;
  if (!inputs) return kept;
  const { shortfall } = kept;
  const { state, readyAt } = estimateShortfallReadyEta({
    ...inputs,
    shortfall: isShortfall(shortfall) ? shortfall : null,
  });
  return { ...kept, etaState: state, ...(readyAt && { readyAt }) };
}

/**
 * A record without entries passes too, since every holds for an empty list.
 */
function isShortfall(raw: unknown): raw is Shortfall {
  return isRecord(raw) && Object.values(raw).every(asShortAmount);
}
