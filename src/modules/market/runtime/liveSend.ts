/*
 * Carries out one planned delivery on the live page and keeps its journal entry in step with what
 * happened. executeLivePlan brings up the donor's form, then hands executeLiveSend the callbacks
 * that recompute the amounts, check the arrival, ask for permission again and journal the attempt.
 * The outcome ends as given way, refused, sent or in doubt, and the last three each have a
 * recorder. The nested functions share the id, the base fields and isAnnounced, so that a form
 * begun anew goes on with the same entry.
 */
import { beginAnewIfChanged, FORM_CHANGED } from '../../../game/forms.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { toIsoTime } from '../../../utils/isoTime.ts';
import { isSameTile } from '../../../utils/worldMap.ts';
import { buildUnverifiedSendAlert } from '../alertTexts.ts';
import { recomputePlanAmounts } from '../decide/amounts.ts';
import { MARKET_SKIP, type MarketSendPlan, type PlannedDelivery, withoutSendInputs } from '../decide/decisionTypes.ts';
import { attackBlocks } from '../decide/incomingAttacks.ts';
import { REFUSED_PAIR_COOLDOWN_MS, UNVERIFIED_PAIR_MIN_BLOCK_MS } from '../decide/journalReadings.ts';
import { coordinatesOf } from '../decide/villageInput.ts';
import { MARKET_JOURNAL_STATUS } from '../journal/journalEntry.ts';
import type { WorkingJournal } from '../journal/workingJournal.ts';
import { log, warn } from '../marketLog.ts';
import { formatResources } from '../resourceSet.ts';
import { executeLiveSend } from '../send/executeLiveSend.ts';
import {
  type LiveSendAttempt,
  type LiveSendOutcome,
  MARKET_SEND_CODE,
  type PressedSend,
  type RefusedSend,
  type SendRefusal,
} from '../send/sendOutcome.ts';
import { villageSwitches } from '../settings/marketFields.ts';
import { formatWhyDetail } from '../why/format.ts';
import { marketMode } from './context.ts';
import { readBuildDemand, readIncomingAttacks } from './cycleInputs.ts';
import { readRenderedSendPage, verifySendPage } from './marketplaceVisit.ts';
import type { Workbench } from './runtimeDeps.ts';

/**
 * One real delivery, which stands in the journal as unverified before its press. It gives way to nobody but an owner who
 * types into its form.
 */
export async function executeLivePlan(
  bench: Workbench,
  page: GamePage,
  plan: MarketSendPlan,
  journal: WorkingJournal,
): Promise<LiveSendOutcome['status'] | 'gave-way'> {
  const { deps, context } = bench;
  const { now } = context;
  const createdAt = now();
  // Fixed once for all attempts at this plan, so that later updates find the entry that the first
  // attempt recorded.
  const id = `market-${createdAt}-${plan.donorId}-${plan.receiverId}`;
  const base = { mode: 'live', createdAt, ...withoutSendInputs(plan) } as const;
  // Whether the journal already holds the entry. It decides between updating that entry and
  // recording a new one.
  let isAnnounced = false;

  const hasFormChanged = (ended: LiveSendOutcome) => ended.status === 'refused' && ended.refusal.code === FORM_CHANGED;
  // openAndSend can run several times, each time from the donor's activation onwards; only a
  // changed form is a reason to begin anew.
  const outcome = await beginAnewIfChanged(openAndSend, hasFormChanged);
  if (hasFormChanged(outcome)) {
    // Nobody has refused anything: donor and receiver may meet again at once.
    const { SKIPPED } = MARKET_JOURNAL_STATUS;
    journal.update(id, { status: SKIPPED, code: FORM_CHANGED, verification: null, donorNextAllowedAt: null });
    return 'gave-way';
  }
  if (outcome.status === 'refused') recordRefusal(outcome);
  else if (outcome.status === 'sent') recordProof(outcome);
  else recordDoubt(outcome);
  // Or the screens would go on counting what has left.
  if (outcome.status === 'sent') await context.observeStockBar(page);
  return outcome.status;

  async function openAndSend(isAnew: boolean): Promise<LiveSendOutcome> {
    const refusal = await openDonorForm(bench, page, plan, { isAnew });
    if (refusal) return { status: 'refused', refusal };
    return executeLiveSend(deps.sendFormOn(page), {
      place: plan.receiverCoordinates,
      now,
      // The amounts are worked out again from the form itself, since the stock may have moved
      // since the decision.
      recompute: (form) => recomputePlanAmounts(plan, form),
      checkArrival: (arrivalAtMs) => liveArrivalCheck(bench, plan, arrivalAtMs),
      // Settings, mode and both village switches are read at the moment of the call and not
      // captured earlier, so a change made while the form is being filled still stops the send.
      stillAllowed: () =>
        context.isBotRunning() &&
        context.isMarketEnabled() &&
        marketMode(context) === 'live' &&
        villageSwitches(context.getSettings(), plan.donorId).give &&
        villageSwitches(context.getSettings(), plan.receiverId).receive &&
        isStillNeeded(bench, plan),
      beforePress: recordAttempt,
    });
  }

  // Runs before the press, so that a crash after it leaves an unverified entry with its pair block
  // instead of no trace. The journal's answer goes back to the caller.
  function recordAttempt(attempt: LiveSendAttempt) {
    const { arrivalAtMs, durationSec } = attempt;
    const pending = { id, status: MARKET_JOURNAL_STATUS.UNVERIFIED, verification: 'pending' };
    // Arrival plus the same travel time again covers the way back: a trip of 1,800 s blocks the
    // pair for an hour from departure. The minimum, counted from now, wins when that is later.
    const pairBlockedUntil = Math.max(arrivalAtMs + durationSec * 1_000, now() + UNVERIFIED_PAIR_MIN_BLOCK_MS);
    const arrivalAt = toIsoTime(arrivalAtMs);
    // The attempt is spread after the plan's fields, so its figures win where both have one;
    // plannedResources keeps the planned amounts beside them.
    const entry = { ...base, ...pending, plannedResources: plan.resources, ...attempt, arrivalAt, pairBlockedUntil };
    const answer = isAnnounced ? journal.update(id, entry) : journal.record([entry]);
    // Stays true once a write has succeeded. After a failed first write the next attempt records
    // the entry again instead of updating one that is not there.
    isAnnounced ||= answer.ok;
    return answer;
  }

  function recordRefusal({ refusal: refused }: RefusedSend): void {
    // The pause counts from the start of the plan, not from the moment of the refusal.
    const wakeAtMs = createdAt + REFUSED_PAIR_COOLDOWN_MS;
    const end = { status: MARKET_JOURNAL_STATUS.REFUSED, ...refused, wakeAtMs };
    // An announced entry still says that its verification is pending, which has to be cleared. A
    // refusal before the announcement gets its first entry here.
    if (isAnnounced) journal.update(id, { ...end, verification: null });
    else journal.record([{ ...base, ...end }]);
    warn(`LIVE send ${routeOf(plan)} refused: ${refused.code}.${formatWhyDetail(refused.detail)}`);
  }

  function recordProof(sent: PressedSend): void {
    const { resources, merchants, afterCount, pressError, longestArrivalInSeconds } = sent;
    const verifiedAt = now();
    // Takes the later of two estimates. An attempt due at 12:30:00, verified at 12:00:05 with
    // 1,800 s still to go, arrives at 12:30:05. Without a longest arrival, -Infinity drops out of
    // the maximum.
    const arrivalAtMs = Math.max(sent.arrivalAtMs, verifiedAt + (longestArrivalInSeconds ?? -Infinity) * 1_000);
    const arrivalAt = toIsoTime(arrivalAtMs);
    const proof = { verification: 'new-outgoing-row', verifiedAt, verifiedBy: 'send-page', afterCount };
    journal.update(id, { status: MARKET_JOURNAL_STATUS.SENT, ...proof, arrivalAtMs, arrivalAt, pressError });
    log(`LIVE sent ${describeDelivery({ ...plan, resources, merchants })} | arrives ${arrivalAt}`);
    deps.onDeliverySent();
    context.recordActivity({
      kind: 'merchantsSent',
      villageId: plan.receiverId,
      villageName: plan.receiverName,
      params: {
        from: plan.donorName || plan.donorId,
        to: plan.receiverName || plan.receiverId,
        merchants,
        ...resources,
      },
    });
  }

  // Leaves the status alone: the entry is already unverified, and the pair block from
  // recordAttempt goes on holding.
  function recordDoubt({ resources, arrivalAtMs, afterCount, pressError }: PressedSend): void {
    const code = MARKET_SEND_CODE.NO_NEW_OUTGOING_ROW;
    journal.update(id, { verification: code, checkedAt: now(), afterCount, pressError });
    warn(`LIVE send ${routeOf(plan)} UNVERIFIED (${code}); never retried, pair blocked.`);
    context.sendAlert(buildUnverifiedSendAlert({ ...plan, resources, code, arrivalAt: toIsoTime(arrivalAtMs) }));
  }
}

export function describeDelivery(delivery: PlannedDelivery): string {
  const { reason, resources, merchants } = delivery;
  return `${routeOf(delivery)} | ${reason} | ${formatResources(resources)} | merchants ${merchants}`;
}

/** Null when the page shows the donor's form, and both villages are still the account's. */
async function openDonorForm(
  bench: Workbench,
  page: GamePage,
  plan: MarketSendPlan,
  { isAnew }: { isAnew: boolean },
): Promise<SendRefusal | null> {
  const { context } = bench;
  // Both are looked up in the current list, because the plan may be older than the last change to
  // the account's villages.
  const [receiver, donor] = [plan.receiverId, plan.donorId].map((villageId) =>
    context.getOwnVillages().find(({ id }) => id === villageId),
  );
  // A matching id is not enough. The plan's coordinates are the ones handed to the form, so they
  // must still be those of this village.
  if (!isSameTile(receiver && coordinatesOf(receiver), plan.receiverCoordinates)) {
    return { code: 'receiver-not-own-village' };
  }
  if (!donor) return { code: 'donor-not-own-village' };
  if (!(await context.activateVillage(page, donor))) return { code: 'donor-activation-failed' };
  const opened = await context.openSendResources(page, { expectedVillageId: donor.id, isAnew });
  if (!opened.ok) return { code: opened.code };
  const { read } = await readRenderedSendPage(bench, page, donor.id);
  if (!read.ok) return { code: MARKET_SEND_CODE.PAGE_UNREADABLE, reason: read.reason };
  return verifySendPage(bench, page, donor, read);
}

/** A building may have been called off since. */
function isStillNeeded({ deps, context }: Workbench, { reason, receiverId, taskId }: MarketSendPlan): boolean {
  if (reason === 'starvation') return true;
  const receiver = context.getOwnVillages().find(({ id }) => id === receiverId);
  const demand = receiver ? readBuildDemand(deps, receiver) : null;
  // The same task must still head the demand and still lack something. If another task has moved
  // up, the planned goods were worked out for the wrong one.
  return demand !== null && demand.blockedShortfall !== null && demand.headTaskId === taskId;
}

/** Hunger does not wait for raiders to pass; building does. */
function liveArrivalCheck({ deps, context }: Workbench, plan: MarketSendPlan, arrivalAtMs: number): SendRefusal | null {
  if (plan.reason === 'starvation') return null;
  const { available, unavailableReason, earliestByVillageId } = readIncomingAttacks(deps, context.now());
  // Unknown attacks count as a reason to hold building goods back, not as peace.
  if (!available) {
    return { code: MARKET_SKIP.ATTACK_DATA_UNAVAILABLE, attackDataUnavailableReason: unavailableReason };
  }
  const attackEarliestMs = earliestByVillageId.get(plan.receiverId) ?? null;
  if (!attackBlocks(attackEarliestMs, arrivalAtMs)) return null;
  return { code: MARKET_SKIP.INCOMING_ATTACK, attackEarliestMs, deliveryArrivalKnown: true };
}

/**
 * An empty name falls back to the id as well, hence `||` and not `??`.
 */
function routeOf({ donorName, donorId, receiverName, receiverId }: PlannedDelivery): string {
  return `${donorName || donorId} -> ${receiverName || receiverId}`;
}
