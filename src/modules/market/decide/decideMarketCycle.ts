/*
 * Decides in one pass which villages get a delivery and from which donor, and when it is worth
 * looking again. Needs are found first, then served from the most pressing on, and each plan made
 * counts at once for the receivers after it. A need has to wait out a delay, so the needState that
 * is returned must come back as input to the next call.
 */
import { villageSwitches } from '../settings/marketFields.ts';
import {
  isReceiverSkip,
  MARKET_DONOR_SKIP,
  MARKET_SKIP,
  type MarketDecision,
  type MarketDecisionInput,
  type MarketNeedReason,
  type MarketNeedState,
  type MarketSendPlan,
  type MarketSkip,
} from './decisionTypes.ts';
import { detectNeed } from './need.ts';
import { drawMinutesAsMs } from './sendPlan.ts';
import { serveReceiver } from './serveReceiver.ts';
import { type MarketVillageInput, stockLeft } from './villageInput.ts';

type Needy = { village: MarketVillageInput; state: MarketNeedState; hoursLeft: number };

/** Who gets what from whom. It stops at the first page that it can't do without, and is asked again with that page. */
export function decideMarketCycle(input: MarketDecisionInput): MarketDecision {
  const { needy, skips } = findNeeds(input);
  // Villages without a need, or with receiving off, drop out here, so a need that returns later
  // begins a new delay.
  const needState = new Map(needy.map(({ village, state }) => [village.id, state]));
  const plans: MarketSendPlan[] = [];
  const starving = needy.filter(({ state }) => state.reason === 'starvation');
  // A village that only waits to build can still feed one that starves.
  const receiverIds = { starvation: idsOf(starving), 'build-shortage': idsOf(needy) };
  const reads: MarketDecision['reads'] = [];

  // The plans array is shared and grows during the loop, which keeps a donor from being planned
  // twice. After a read the loop stops, and villages further down get neither plan nor skip this
  // time, but keep their state.
  for (const { village, state } of needy.sort((a, b) => a.hoursLeft - b.hoursLeft)) {
    const standing = { receiverIds: receiverIds[state.reason], plans };
    const { donorSkips, skip, plan, read } = serveReceiver(input, standing, village, state);
    skips.push(...donorSkips);
    if (skip) skips.push({ receiverId: village.id, ...skip });
    if (plan) {
      plans.push(plan);
      needState.delete(village.id);
    }
    if (read) {
      reads.push(read);
      break;
    }
  }
  // Skips without a time fall out here. With none left the result is null, since the minimum of
  // nothing would be Infinity.
  const wakes = skips.flatMap((skip) => wakeOf(skip) ?? []);
  return { needState, plans, skips, reads, nextWakeMs: wakes.length > 0 ? Math.min(...wakes) : null };
}

/** By the stocks as last seen, however long ago, but for what hungry villages have been sent and have eaten since. */
function findNeeds(input: MarketDecisionInput): { needy: Needy[]; skips: MarketSkip[] } {
  const needy: Needy[] = [];
  const skips: MarketSkip[] = [];
  for (const village of input.villages) {
    const need = detectNeed(village, stockLeft(village, input.journal, input.nowMs), input.settings);
    if (!need) continue;
    if ('skip' in need) {
      skips.push({ receiverId: village.id, code: need.skip, detail: need.detail });
    } else if (!villageSwitches(input.settings, village.id).receive) {
      skips.push({ receiverId: village.id, code: MARKET_SKIP.RECEIVE_DISABLED, reason: need.reason });
    } else {
      const carried = input.needState.get(village.id);
      // A need that changes its reason is a new one: a village that waited to build and now
      // starves gets the delay for starvation.
      const state = carried?.reason === need.reason ? carried : beginNeed(input, need.reason);
      // Building needs have no hours left to compare, so the largest number puts them behind the
      // hungry.
      needy.push({ village, state, hoursLeft: need.hoursLeft ?? Number.MAX_SAFE_INTEGER });
    }
  }
  return { needy, skips };
}

function idsOf(needy: readonly Needy[]): ReadonlySet<string> {
  return new Set(needy.map(({ village }) => village.id));
}

function beginNeed({ nowMs, settings, random }: MarketDecisionInput, reason: MarketNeedReason): MarketNeedState {
  const delayMs =
    reason === 'starvation'
      ? settings.starvationMinDelaySeconds * 1_000
      : drawMinutesAsMs(settings.needDelayMinMinutes, settings.needDelayMaxMinutes, random);
  return { reason, firstSeenAt: nowMs, notBeforeMs: nowMs + delayMs };
}

function wakeOf(skip: MarketSkip): number | null | undefined {
  // A receiver's skip counts only by the end of its own delay; its wakeAtMs is not used here.
  if (isReceiverSkip(skip)) return skip.notBeforeMs;
  return skip.code === MARKET_DONOR_SKIP.REFUSED_PAIR_COOLDOWN ? skip.until : skip.allowedAt;
}
