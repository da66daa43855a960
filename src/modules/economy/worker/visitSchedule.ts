import type { Range } from '../../../config/timing.ts';
import type { BuildingCosts } from '../../../game/catalog/buildingLevelData.ts';
import { MINUTE_MS } from '../../../utils/durations.ts';
import { toIso } from '../../../utils/isoTime.ts';
import { drawInteger } from '../../../utils/numbers.ts';
import type { PassiveSkipReason } from '../decide/passive/passiveVisitGate.ts';
import type { TimingDecider } from '../decide/resourceTiming.ts';
import {
  BUILD_CAPACITY_REASON,
  type BuildCapacityObservation,
  type BuildCapacityReason,
} from '../village/buildCapacity.ts';

/** When and why a village is visited next. */
export type VillageVisitSchedule = Readonly<{
  nextVisitAt: string;
  /** The moment that is waited for, before the jitter. */
  baseVisitAt: string;
  nextVisitReason: VisitReason;
  decidingTaskId: string | null;
  /** The storages as they were when they proved too small. */
  storageWait: StorageWait | null;
  /** The prices that the village could not pay. */
  awaitedCosts: readonly BuildingCosts[];
}>;

type StorageWait = { warehouse: number | null; granary: number | null; code: string };

export type VisitReason =
  | BuildCapacityReason
  | PassiveSkipReason
  | 'attempt-finish'
  | 'market-delivery'
  | 'gold-wait'
  | 'each-cycle'
  | 'resource-eta'
  | 'loot-arrival'
  | 'storage-capacity'
  | 'safety-cap'
  | 'queue-completion'
  | 'restart-spread'
  | 'troop-wait'
  | 'troop-wait-safety-cap'
  | 'passive-slot-free'
  | 'passive-resources-ready';

/** All that a visit has learned about when the next one is of use. */
export type VisitHints = {
  /** When the village was looked at; what lay before that is no news. */
  seenAtMs: number;
  capacity: BuildCapacityObservation | null;
  deciders: readonly TimingDecider[];
  attemptFinishTimes: readonly string[];
  marketDeliveryRecheckTimes: readonly string[];
  /** When the next troops come in: they may bring loot. */
  troopsArriveAtMs: number | null;
  /** Null unless the troops come first. */
  troopRefillTimes: readonly number[] | null;
  /** When the rules for gold may allow a finish that they refuse now. */
  goldWaitUntil?: string;
  /** The visit can't tell what the village could do meanwhile. */
  hasFailed?: boolean;
  /** A task's view could not be read, or not whether its construction still stands. */
  hasUnjudgedTask: boolean;
  /** The building's own page had no room for the order. */
  waitsForLane: boolean;
  settlingMarginMs: number;
};

export type Chance = { nowMs: number; random?: () => number };

type Candidate = { atMs: number; reason: VisitReason; taskId?: string };

const JITTER_MS: Range = [5_000, 45_000];
/** A village that farms has troops coming home all the time. */
const LOOT_VISIT_GAP_MS = 10 * MINUTE_MS;
const SAFETY_CAP_MS: Range = [30 * MINUTE_MS, 45 * MINUTE_MS];
/** An estimate knows nothing of raids that set out after it. */
const ESTIMATED: readonly (VisitReason | undefined)[] = ['resource-eta', 'loot-arrival'];

export function planNextVisit(hints: VisitHints, { nowMs, random }: Chance): VillageVisitSchedule {
  const { deciders, troopRefillTimes } = hints;
  const capacity = hints.capacity?.capacity;
  const storage = deciders.find((decider) => decider.kind === 'storage');
  const safetyCap: Candidate = {
    atMs: nowMs + drawInteger(...SAFETY_CAP_MS, random),
    reason: troopRefillTimes ? 'troop-wait-safety-cap' : storage ? 'storage-capacity' : 'safety-cap',
  };
  // What comes in before a lane of a full queue is free can't be spent yet.
  const isFull = capacity?.reason === BUILD_CAPACITY_REASON.QUEUE_FULL;
  const known = listCandidates(isFull ? { ...hints, deciders: [] } : hints);
  const first = earliest(known);
  const mayMissTask = hints.hasUnjudgedTask && !hints.waitsForLane && !capacity?.nextUsefulBuildCheckAt;
  const isCapped = hints.hasFailed || mayMissTask || troopRefillTimes !== null || ESTIMATED.includes(first?.reason);
  const next = earliest(isCapped ? [...known, safetyCap] : known) ?? safetyCap;
  const jitterMs = next === safetyCap ? 0 : drawInteger(...JITTER_MS, random);
  return {
    nextVisitAt: toIso(Math.max(next.atMs, nowMs) + jitterMs),
    baseVisitAt: toIso(next.atMs),
    nextVisitReason: next.reason,
    decidingTaskId: next.taskId ?? deciders[0]?.taskId ?? null,
    storageWait: storage ? { warehouse: storage.warehouse, granary: storage.granary, code: storage.code } : null,
    awaitedCosts: deciders.flatMap((decider) => (decider.kind === 'resource' && decider.cost) || []),
  };
}

/** A visit at exactly this time; what the village waits for stays known. */
export function moveVisit(
  schedule: VillageVisitSchedule | null,
  atMs: number,
  nextVisitReason: VisitReason,
): VillageVisitSchedule {
  const at = toIso(atMs);
  const waits = schedule ?? { decidingTaskId: null, storageWait: null, awaitedCosts: [] };
  return { ...waits, nextVisitAt: at, baseVisitAt: at, nextVisitReason };
}

/** Past times don't count: the attempts of a group stay pending for ever, and would be visited without a pause. */
function listCandidates(hints: VisitHints): Candidate[] {
  const { capacity, deciders, settlingMarginMs, seenAtMs } = hints;
  const ahead = (time: string | null | undefined, reason: VisitReason, marginMs = 0): Candidate[] => {
    const atMs = Date.parse(time ?? '') + marginMs;
    return atMs > seenAtMs ? [{ atMs, reason }] : [];
  };
  const known = [
    ...(capacity ? ahead(capacity.capacity.nextUsefulBuildCheckAt, capacity.capacity.reason) : []),
    ...hints.attemptFinishTimes.flatMap((time) => ahead(time, 'attempt-finish', settlingMarginMs)),
    ...hints.marketDeliveryRecheckTimes.flatMap((time) => ahead(time, 'market-delivery')),
    ...ahead(hints.goldWaitUntil, 'gold-wait'),
    ...deciders.flatMap((decider) =>
      decider.kind === 'resource'
        ? ahead(decider.readyAt, 'resource-eta').map((eta) => ({ ...eta, taskId: decider.taskId }))
        : [],
    ),
    ...listLootVisit(hints),
    ...(hints.troopRefillTimes ?? []).flatMap((atMs) => ahead(toIso(atMs), 'troop-wait')),
  ];
  if (known.length > 0 && !hints.waitsForLane) return known;
  return [...known, ...ahead(capacity?.actualQueue.earliestCompletionAt, 'queue-completion', settlingMarginMs)];
}

function listLootVisit({ troopsArriveAtMs, deciders, seenAtMs, settlingMarginMs }: VisitHints): Candidate[] {
  const waiting = deciders.find(({ kind }) => kind === 'resource');
  if (!waiting || troopsArriveAtMs === null || troopsArriveAtMs <= seenAtMs) return [];
  const atMs = Math.max(troopsArriveAtMs + settlingMarginMs, seenAtMs + LOOT_VISIT_GAP_MS);
  return [{ atMs, reason: 'loot-arrival', taskId: waiting.taskId }];
}

function earliest(candidates: readonly Candidate[]): Candidate | undefined {
  return candidates.toSorted((a, b) => a.atMs - b.atMs)[0];
}
