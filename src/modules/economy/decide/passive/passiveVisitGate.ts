/*
 * Judges from a snapshot that another module stored whether a village's build visit can wait until
 * a known time, is worth making now, or stays undecided. evaluatePassiveVisitGate clears the
 * evidence and the preview first, then builds one read and one capacity that judge and its helpers
 * share. judge settles a full queue before it looks at any task. After that, flexible order
 * searches all candidates, while strict order stays with the head or lets the next task stand in
 * for it.
 */
import { BLOCKER_CODE } from '../../../../game/catalog/availabilityBlocker.ts';
import { readInjectedNetCrop } from '../../../../game/catalog/resourceGroupFieldPolicy.ts';
import { toIso } from '../../../../utils/isoTime.ts';
import { BUILD_CAPACITY_REASON, type BuildCapacityObservation } from '../../village/buildCapacity.ts';
import type { BuildExecutionVillageContext } from '../../village/buildVillageContext.ts';
import {
  classifyStrictLookAheadRevalidation,
  isQueuedNextLevelShortOfResources,
  isStrictHeadWaitingOnItsOwnConstruction,
  readFreeQueueLane,
  screenStrictLookAheadTask,
} from '../buildStrictLookAhead.ts';
import { coversViews, resolveActionViews } from '../observationViews.ts';
import { readEffectiveSlotId, revalidateGuarded } from '../revalidation/effectiveSlotGuard.ts';
import {
  BUILD_EXECUTION_REVALIDATION_CODE as CODE,
  type RevalidationResult,
  readFirstReason,
} from '../revalidation/revalidationResult.ts';
import { observeBuildCapacity, reconcileObservation, type VillageRead } from '../villageRead.ts';
import type { DurableBuildHeadPreview, HeadPreviewCandidate } from './headPreview.ts';
import {
  type AcceptedPassiveEvidence,
  createPassiveObservation,
  type PassiveEvidenceQuestion,
  type PassiveGateRefusal,
  PASSIVE_GATE_REFUSAL as REFUSAL,
  readPassiveSnapshotEvidence,
} from './passiveEvidence.ts';

export type PassiveGateQuestion = PassiveEvidenceQuestion & {
  head: DurableBuildHeadPreview | null;
  villageContext: BuildExecutionVillageContext & { getNetCrop(villageId: string): unknown };
  resourcesMaxAgeMs: number;
  settlingMarginMs: number;
};

/** Who read the queue and when is told once that read was gone by. */
export type PassiveGateAnswer = Verdict & Partial<Pick<AcceptedPassiveEvidence, 'source' | 'observedAt' | 'ageMs'>>;

export type PassiveSkipReason = (typeof PASSIVE_SKIP_REASON)[keyof typeof PASSIVE_SKIP_REASON];

/**
 * A skip carries its end, a ready verdict its task, and an undecided one neither.
 */
type Verdict =
  | { skip: true; ready: false; reason: PassiveSkipReason; until: string }
  | { skip: false; ready: true; reason: null; taskId: string }
  | { skip: false; ready: false; reason: PassiveGateRefusal };

/**
 * Only a proposal: judge drops it once untilMs has passed.
 */
type Skip = { reason: PassiveSkipReason; untilMs: number };

/**
 * Made once for each question, so that all helpers judge the same read by the same clock.
 */
type Gate = {
  preview: DurableBuildHeadPreview;
  read: VillageRead;
  capacity: BuildCapacityObservation;
  nowMs: number;
  /** When a construction with this countdown has ended and the page shows it. */
  settledAfter(remainingSeconds: number): number;
};

const PASSIVE_SKIP_REASON = {
  QUEUE_FULL: 'passive-queue-full',
  SLOT_PENDING: 'passive-slot-pending',
  PREREQUISITE_UNDER_CONSTRUCTION: 'passive-prerequisite-under-construction',
  PREREQUISITES_UNMET: 'passive-prerequisites-unmet',
} as const;

const SKIP = PASSIVE_SKIP_REASON;

/** Whether what another module saw of a village puts its visit off, brings it forward, or decides nothing. */
export function evaluatePassiveVisitGate(question: PassiveGateQuestion): PassiveGateAnswer {
  // Comes before the checks of the preview, so a bad snapshot is reported even when there is no
  // head either.
  const evidence = readPassiveSnapshotEvidence(question);
  if (!evidence.ok) return undecided(evidence.reason);
  const { head: preview, villageContext, nowMs, maxAgeMs } = question;
  if (!preview) return undecided(REFUSAL.NO_HEAD);
  if (preview.reconciliationPending) return undecided(REFUSAL.RECONCILIATION_PENDING);

  const { source, observedAt, ageMs, queueAtMs } = evidence;
  // A margin that is negative or not finite counts as 0, so it cannot move the end of a skip to
  // before the countdown's end.
  const settlingMarginMs = Number.isFinite(question.settlingMarginMs) ? Math.max(0, question.settlingMarginMs) : 0;
  const scope = { serverHost: question.intendedServerHost, villageId: question.intendedVillageId };
  const read: VillageRead = {
    ...reconcileObservation(scope, createPassiveObservation(evidence, question), preview.knownCorrelations),
    village: villageContext.village,
    tribe: villageContext.tribe,
    netCrop: readInjectedNetCrop(villageContext.getNetCrop, scope.villageId),
    evaluatedAt: toIso(nowMs),
    freshnessPolicy: { maxAgeMs },
  };
  const capacity = observeBuildCapacity(read, { observedAt, settlingMarginMs });
  // A countdown runs from the moment the queue was read, not from now: read at 12:00:00 with 300
  // seconds left and a margin of 5 seconds, it settles at 12:05:05.
  const settledAfter = (remainingSeconds: number) => queueAtMs + remainingSeconds * 1000 + settlingMarginMs;
  return { ...judge({ preview, read, capacity, nowMs, settledAfter }), source, observedAt, ageMs };
}

function judge(gate: Gate): Verdict {
  const { preview, read, capacity, nowMs } = gate;
  const { reason, nextUsefulBuildCheckAt } = capacity.capacity;
  // Without a known time this is not a number, the comparison below is false, and a full queue
  // goes on to the later checks instead of being skipped without an end.
  const untilMs = Date.parse(nextUsefulBuildCheckAt ?? '');
  if (reason === BUILD_CAPACITY_REASON.QUEUE_FULL && nowMs < untilMs) return skip({ reason: SKIP.QUEUE_FULL, untilMs });

  if (preview.orderMode === 'flexible') return findReady(preview.candidates, gate);
  const isBuilding = (read.observation.travianBuildQueue?.entries.length ?? 0) > 0;
  // With nothing under construction the head goes straight to findReady. An unmet prerequisite
  // then ends as undecided and not as a skip.
  const revalidation = isBuilding && isUsable(preview.head) ? revalidateOnPassiveRead(preview.head, gate) : null;
  if (!revalidation) return findReady([preview.head], gate);

  const headSkip = resolveStrictHeadSkip(revalidation, gate);
  // A skip that ended before now no longer stands: one until 12:05:05 judged at 12:06:00 leads on
  // to findReady.
  const standing = headSkip && nowMs < headSkip.untilMs ? headSkip : null;
  // Two cases open the way to the next task: the head's slot is busy for a known time, or its
  // queued next level lacks resources, which gives no skip of its own. A head that waits for a
  // prerequisite lets nobody pass.
  const looksAhead =
    standing?.reason === SKIP.SLOT_PENDING || isQueuedNextLevelShortOfResources(readFirstReason(revalidation));
  const next = looksAhead ? readStrictLookAheadCandidate(revalidation, gate) : null;
  // Final even if the next task turns out not to be safe. Falling back to the head's skip could
  // sleep past the moment when that task becomes doable, so the answer is undecided instead.
  if (next) return findReady([next], gate);
  return standing ? skip(standing) : findReady([preview.head], gate);
}

function findReady(candidates: readonly HeadPreviewCandidate[], gate: Gate): Verdict {
  const { free, count } = readFreeQueueLane(gate.capacity);
  const isSafe = (candidate: HeadPreviewCandidate) =>
    isUsable(candidate) && revalidateOnPassiveRead(candidate, gate)?.decision === 'safe-candidate';
  // An empty queue is enough even when no free lane is proven. Otherwise a lane must be free, and
  // the first safe candidate in queue order wins.
  const ready = free || count === 0 ? candidates.find(isSafe) : undefined;
  return ready ? { skip: false, ready: true, reason: null, taskId: ready.task.id } : undecided(REFUSAL.NO_DECISION);
}

function resolveStrictHeadSkip(revalidation: RevalidationResult, { read, settledAfter }: Gate): Skip | null {
  const first = readFirstReason(revalidation);
  const untilFirstEnd = (reason: PassiveSkipReason, countdowns: readonly (number | null | undefined)[]) => {
    const known = countdowns.filter((seconds) => typeof seconds === 'number');
    // One unknown countdown spoils the answer, since that construction might be the first to end.
    // Countdowns of 120 and 300 seconds give the end of the 120; 120 and an unknown one give null.
    return known.length < countdowns.length ? null : { reason, untilMs: settledAfter(Math.min(...known)) };
  };
  switch (first?.code) {
    case CODE.PENDING_CONSTRUCTION_AT_SLOT:
      // No skip here; judge makes the same test and looks at the next task instead.
      if (isQueuedNextLevelShortOfResources(first)) return null;
      return untilFirstEnd(SKIP.SLOT_PENDING, [first.details.remainingSeconds]);
    case CODE.PREREQUISITE_UNDER_CONSTRUCTION:
      return untilFirstEnd(
        SKIP.PREREQUISITE_UNDER_CONSTRUCTION,
        first.details.prerequisitesUnderConstruction.map(({ pendingEntry }) => pendingEntry?.remainingSeconds),
      );
    case BLOCKER_CODE.PREREQUISITE_MISSING:
    case BLOCKER_CODE.PREREQUISITE_LEVEL: {
      // Nothing under way tells when this will change, so the skip lasts only as long as the read
      // may be used: captured at 12:00 with a limit of 600 seconds, it ends at 12:10.
      const untilMs = Date.parse(read.observation.capturedAt) + read.freshnessPolicy.maxAgeMs;
      return { reason: SKIP.PREREQUISITES_UNMET, untilMs };
    }
    default:
      return null;
  }
}

/** The task after the head, when it could take a free lane before the head's construction ends. */
function readStrictLookAheadCandidate(headRevalidation: RevalidationResult, gate: Gate): HeadPreviewCandidate | null {
  const head = gate.preview.head.task;
  // Looks one task ahead and no further; a third candidate is not considered even if the second is
  // ruled out.
  const [, next] = gate.preview.candidates;
  // Stricter than findReady: the lane itself must be proven free.
  if (!next || !readFreeQueueLane(gate.capacity).free) return null;
  if (!isStrictHeadWaitingOnItsOwnConstruction(head, headRevalidation)) return null;
  const headEffectiveSlotId = readEffectiveSlotId(headRevalidation);
  if (screenStrictLookAheadTask({ ...next, head, next: next.task, headEffectiveSlotId })) return null;
  const revalidation = revalidateOnPassiveRead(next, gate);
  // A next task that the read does not fully show is kept. findReady cannot prove it safe, so the
  // head's skip gives way to an undecided answer.
  return !revalidation || classifyStrictLookAheadRevalidation(revalidation).mayBecomeDoable ? next : null;
}

/** Null for a task that this read does not show all of. */
function revalidateOnPassiveRead({ task }: HeadPreviewCandidate, { read, preview }: Gate): RevalidationResult | null {
  const views = resolveActionViews(task.action);
  // Views that cannot be narrowed down count as not shown, even when both were read.
  const isShown = views !== null && coversViews(read.observation.observedViews, views);
  return isShown ? revalidateGuarded(task, read, preview.slotContext) : null;
}

function isUsable({ approvalOk, slotHeld }: HeadPreviewCandidate): boolean {
  return approvalOk && !slotHeld;
}

function skip({ reason, untilMs }: Skip): Verdict {
  return { skip: true, ready: false, reason, until: toIso(untilMs) };
}

function undecided(reason: PassiveGateRefusal): Verdict {
  return { skip: false, ready: false, reason };
}
