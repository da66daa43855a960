/*
 * Turns one cycle's market decision into a report for each village that has a planned send, a
 * receiver skip or a need state. For every village the plan, the skips and the need state are
 * looked up by its id, and the strongest of them decides the wording. The text is for people. The
 * signature beside it holds only the facts whose change is worth telling, so a caller can compare
 * two cycles without comparing sentences.
 */
import { HOUR_MS } from '../../../utils/durations.ts';
import {
  type DonorSkip,
  isDonorSkip,
  isReceiverSkip,
  MARKET_DONOR_SKIP,
  MARKET_SKIP,
  type MarketDecision,
  type MarketNeedReason,
  type ReceiverSkip,
} from '../decide/decisionTypes.ts';
import { type MarketVillageInput, starvationHoursLeft } from '../decide/villageInput.ts';
import { villageLabel } from '../marketLog.ts';
import { formatClock, formatDuration } from './format.ts';
import { DONOR_SKIP_TEXT, describeReadFailure, RECEIVER_SKIP_TEXT } from './reasonTexts.ts';

export type ExplainedDecision = {
  decision: MarketDecision;
  villages: readonly MarketVillageInput[];
  readLimit: number;
};

/** The signature leaves out times and amounts: what differs only in those is no news. */
export type MarketReceiverReport = { receiverId: string; signature: string; text: string };

export function buildReceiverReports(cycle: ExplainedDecision): MarketReceiverReport[] {
  // A village with nothing to tell yields null, which becomes an empty list and vanishes in the
  // flattening. The reports keep the order of the villages.
  return cycle.villages.flatMap((village) => reportOn(village, cycle) ?? []);
}

export function nameIn(villages: readonly MarketVillageInput[], villageId: string): string {
  // An empty name falls back to the id as well, which `??` would not do. An id that is not in the
  // list is shown as it stands.
  return villages.find(({ id }) => id === villageId)?.name || villageId;
}

export function describeCropEnd(hoursLeft: number): string {
  return `crop runs out in ${formatDuration(hoursLeft * HOUR_MS)}`;
}

function reportOn(village: MarketVillageInput, cycle: ExplainedDecision): MarketReceiverReport | null {
  const { decision, villages } = cycle;
  const plan = decision.plans.find(({ receiverId }) => receiverId === village.id);
  const skips = decision.skips.filter(({ receiverId }) => receiverId === village.id);
  // When several receiver skips name the same village, the last one counts.
  const outcome = skips.filter(isReceiverSkip).at(-1);
  const state = decision.needState.get(village.id);
  // Donor skips alone are not enough for a report.
  if (!plan && !outcome && !state) return null;

  const reason = plan?.reason ?? outcome?.reason ?? state?.reason;
  const head = `${villageLabel(village)}${reason ? ` (${describeNeed(reason, village)})` : ''}`;
  // The head stays out of the signature, so a falling number of crop hours does not make a report
  // new. JSON turns an undefined fact into null, so the facts keep their positions.
  const report = (text: string, ...facts: unknown[]) => ({
    receiverId: village.id,
    signature: JSON.stringify(facts),
    text: `${head}: ${text}`,
  });
  // A plan outranks any skip. Its signature holds the donor but not the merchants: going from 3 to
  // 4 merchants of the same donor is no change, another donor is.
  if (plan) {
    const text = `send planned from ${plan.donorName || plan.donorId} with ${plan.merchants} merchant(s).`;
    return report(text, 'planned', plan.donorId);
  }

  const passedOver = skips.filter(isDonorSkip);
  const donors = passedOver.map((skip) => `${nameIn(villages, skip.donorId)}: ${describeDonorSkip(skip)}`);
  const donorText = donors.length > 0 ? ` Donors: ${donors.join('; ')}.` : '';
  // The times until which a donor is passed over are left out here, though the text shows them.
  // The order of the donors does count.
  const donorFacts = passedOver.map(({ donorId, code, readFailureReason }) => [donorId, code, readFailureReason]);
  if (outcome) {
    const text = `no send — ${describeOutcome(outcome)} [${outcome.code}].${donorText}`;
    return report(text, reason, outcome.code, outcome.detail?.readFailureReason, donorFacts);
  }
  const text = `no send yet — ${describeUnfinished(village.id, cycle)}.${donorText}`;
  // The next village to be read is part of the signature, so the report counts as changed whenever
  // that village changes.
  return report(text, reason, 'unfinished', decision.reads[0]?.villageId, donorFacts);
}

function describeNeed(reason: MarketNeedReason, village: MarketVillageInput): string {
  if (reason === 'build-shortage') return 'BUILD is waiting for resources';
  // Null means that no number of hours can be given, so the text then says only that the village
  // is starving.
  const hoursLeft = starvationHoursLeft(village);
  return hoursLeft === null ? 'starving' : `starving, ${describeCropEnd(hoursLeft)} (${village.netCrop}/h)`;
}

function describeOutcome({ code, detail, notBeforeMs, wakeAtMs }: ReceiverSkip): string {
  const words = RECEIVER_SKIP_TEXT[code];
  if (code === MARKET_SKIP.RECEIVER_READ_FAILED) return `${words}: ${describeReadFailure(detail?.readFailureReason)}`;
  return `${words}${timeNote('until', notBeforeMs)}${timeNote('earliest retry', wakeAtMs)}`;
}

function describeDonorSkip({ code, readFailureReason, until, wakeAtMs }: DonorSkip): string {
  const words = DONOR_SKIP_TEXT[code];
  if (code === MARKET_DONOR_SKIP.READ_FAILED) return `${words}: ${describeReadFailure(readFailureReason)}`;
  return `${words}${timeNote('until', until ?? wakeAtMs)}`;
}

function describeUnfinished(receiverId: string, { decision, villages, readLimit }: ExplainedDecision): string {
  const nextId = decision.reads[0]?.villageId;
  // With no read left to do, the limit can't be the cause, so the need itself is described as
  // gone.
  if (!nextId) return 'the fresh stock read no longer shows this need';
  const next = nextId === receiverId ? 'its own Marketplace page' : `the Marketplace of ${nameIn(villages, nextId)}`;
  return `not finished: the limit of ${readLimit} Marketplace page reads per cycle is used up; next to read: ${next}`;
}

function timeNote(words: string, atMs: number | null | undefined): string {
  // Testing for a number rather than for truth keeps a time of 0 and drops null and undefined.
  return typeof atMs === 'number' ? ` (${words} ${formatClock(atMs)})` : '';
}
