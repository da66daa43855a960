/*
 * Judges a task on a single slot and plans at most one level of it. Early exits cover a slot
 * absent from the read, a level already reached and a unique building that satisfies the task
 * elsewhere; if that building stands elsewhere but is too low, the evaluation runs again on its
 * slot. What remains is planned on top of the completed level, or on top of the queued levels when
 * the slot is busy. A busy slot gives a safe candidate only if that stacked level can be pressed
 * now, and otherwise a wait that records why not.
 */
import { BUILD_ACTION_TYPE, type BuildAction } from '../../../../game/catalog/buildAction.ts';
import type { ConcreteBuildAction, SingleSlotBuildAction } from '../../../../game/catalog/concreteBuildAction.ts';
import type { ReasonDetails } from '../../tasks/reasonLike.ts';
import {
  findSingleInstanceRetargetSlot,
  findSingleInstanceSatisfyingSlot,
} from '../../village/buildSingleInstanceSatisfaction.ts';
import { findSlot, holds, type ProjectedSlot } from '../../village/projectedVillageState.ts';
import {
  type BoundEntry,
  blocked,
  checkResources,
  entriesOnSlots,
  judgeUnplanned,
  type ProjectedRead,
  planOneLevel,
  readEntryTiming,
  satisfied,
  waiting,
} from './judgements.ts';
import { findPrerequisiteWait } from './prerequisiteWait.ts';
import {
  BUILD_EXECUTION_REVALIDATION_CODE as CODE,
  describeRevalidationSkip,
  type Judgement,
  type PendingConstructionReason,
  QUEUED_NEXT_LEVEL_ACTION_TYPES,
  type RevalidationEvidence,
  readFirstReason,
} from './revalidationResult.ts';

/** What is really pressed on a slot, and what the read shows there. */
type SlotWork = SingleSlotBuildAction & { slot: ProjectedSlot; currentLevel: number; evidence: RevalidationEvidence };

/**
 * Never empty by type, so `waitForSlot` can read the first entry without a check.
 */
type PendingEntries = readonly [BoundEntry, ...BoundEntry[]];

const { CONSTRUCT_BUILDING: CONSTRUCT, UPGRADE_BUILDING_TO_LEVEL: UPGRADE } = BUILD_ACTION_TYPE;

/** A construction, an upgrade or one exact field. */
export function evaluateBuildingAction(
  action: ConcreteBuildAction & SingleSlotBuildAction,
  read: ProjectedRead,
  storedRefusal: ReasonDetails | null,
): Judgement {
  const { slotId, buildingKey, targetLevel } = action;
  const slot = findSlot(read.projected, slotId);
  if (!slot) return blocked({ code: CODE.SLOT_NOT_FOUND, details: { slotId } }, { checkedSlotId: slotId });

  const evidence = describeSlot(slot, buildingKey);
  // Only completed levels count, so level 2 with level 3 in the queue has not reached a target of
  // 3. Another building in the slot, or an unknown level, counts as 0.
  const currentLevel = holds(slot, buildingKey) ? (slot.observed.observedLevel ?? 0) : 0;
  if (currentLevel >= targetLevel) return satisfied(evidence);

  const done = findSingleInstanceSatisfyingSlot(action, read.reconciled.slots);
  if (done) {
    return satisfied({ ...evidence, satisfiedBySlotId: done.slotId, satisfiedByObservedLevel: done.observedLevel });
  }
  const instance = findSingleInstanceRetargetSlot(action, read.reconciled.slots);
  if (instance) {
    // The second run uses the queue, level and refusal of the slot where the building stands. A
    // main building wanted at level 5 in slot 19 but standing in slot 26 becomes an upgrade of 26.
    // The added `effectiveSlotId` is what the effective slot guard reads to find other tasks on
    // that slot.
    const judgement = evaluateBuildingAction(
      { ...action, type: UPGRADE, slotId: instance.slotId },
      read,
      storedRefusal,
    );
    return withEvidence(judgement, { retargetedFromSlotId: slotId, effectiveSlotId: instance.slotId });
  }

  // An occupied slot offers no construction page.
  const type = action.type === CONSTRUCT && currentLevel >= 1 ? UPGRADE : action.type;
  const work: SlotWork = { type, slotId, buildingKey, targetLevel, slot, currentLevel, evidence };
  const [first, ...further] = entriesOnSlots(read, [slotId]);
  return first ? judgeBusySlot(work, [first, ...further], read, storedRefusal) : judgeNextLevel(work, null, read);
}

/** The slot is being built on: its next level goes on top of that, or the task waits. */
function judgeBusySlot(
  work: SlotWork,
  entries: PendingEntries,
  read: ProjectedRead,
  refusal: ReasonDetails | null,
): Judgement {
  const { slotId, currentLevel } = work;
  const queuedTargetLevel = findTopToBuildOn(work, entries, read);
  if (queuedTargetLevel === null) return waitForSlot(work, entries);
  // A refusal counts only while slot, completed level and queued top are all unchanged. Refused at
  // level 2 with 3 queued, the task is tried again once the slot shows 3 with 4 queued. Until then
  // the wait carries the same values forward.
  if (
    refusal?.slotId === slotId &&
    refusal.currentLevel === currentLevel &&
    refusal.queuedTargetLevel === queuedTargetLevel
  ) {
    const queuedNextLevelRefused = { slotId, currentLevel, queuedTargetLevel, reason: refusal.reason ?? null };
    return waitForSlot(work, entries, { queuedNextLevelRefused });
  }

  const next = judgeNextLevel(work, queuedTargetLevel, read);
  // Any other verdict, even blocked or invalid, becomes a wait for the slot, and its code survives
  // only as a detail of that wait.
  if (next.decision === 'safe-candidate') return next;
  const reason = readFirstReason(next);
  const queuedNextLevelShortfall = {
    level: queuedTargetLevel + 1,
    reason: describeRevalidationSkip(next),
    ...(reason?.code === CODE.RESOURCE_INSUFFICIENT && { shortfall: reason.details.shortfall }),
  };
  const wait = waitForSlot(work, entries, { queuedNextLevelShortfall });
  // The wait is built from the slot's evidence, not from that of the next level, so the price has
  // to be copied over. The resource timing reads it from there.
  return next.evidence.cost ? withEvidence(wait, { queuedNextLevelCost: next.evidence.cost }) : wait;
}

/** The highest queued level, when a lane is proven free and the queued levels follow the completed one without a gap. */
function findTopToBuildOn(work: SlotWork, entries: PendingEntries, read: ProjectedRead): number | null {
  const { slot, currentLevel } = work;
  // An unknown limit counts as 0, which means no lane is proven free.
  const limit = read.observation.constructionQueueLimit?.limit ?? 0;
  const top = currentLevel + entries.length;
  // A missing target turns into NaN, which equals nothing and so fails the gap test. On completed
  // level 2, entries for 3 and 4 pass with top 4, while 3 and 5 fail at the second.
  const levels = entries.map(({ targetLevel }) => targetLevel ?? Number.NaN).sort((a, b) => a - b);
  const canBuildOn =
    QUEUED_NEXT_LEVEL_ACTION_TYPES.has(work.type) &&
    holds(slot, work.buildingKey) &&
    read.actualQueue.entries.length < limit &&
    levels.every((level, index) => level === currentLevel + 1 + index) &&
    slot.observed.inGameTargetLevel === top &&
    slot.projectedLevel === top &&
    top < work.targetLevel;
  return canBuildOn ? top : null;
}

function waitForSlot(
  { slotId, evidence }: SlotWork,
  entries: PendingEntries,
  nextLevel: Pick<PendingConstructionReason['details'], 'queuedNextLevelRefused' | 'queuedNextLevelShortfall'> = {},
): Judgement {
  const [first] = entries;
  const pendingEntry = readEntryTiming(first);
  // Unknown targets drop out here, and the length comparison below notices it: entries for 3 and
  // for an unknown level give a top of null, not 3.
  const levels = entries.flatMap(({ targetLevel }) => targetLevel ?? []);
  const details = {
    slotId,
    ...pendingEntry,
    inGameTargetLevel: first.targetLevel,
    ...(entries.length > 1 && { queuedTopLevel: levels.length === entries.length ? Math.max(...levels) : null }),
    ...nextLevel,
  };
  return waiting({ code: CODE.PENDING_CONSTRUCTION_AT_SLOT, details }, { ...evidence, pendingEntry });
}

function judgeNextLevel(work: SlotWork, queuedTargetLevel: number | null, read: ProjectedRead): Judgement {
  const { type, slotId, buildingKey, currentLevel } = work;
  // Completed level 2 with nothing queued gives 3; with 3 queued it gives 4.
  const attemptedTargetLevel = (queuedTargetLevel ?? currentLevel) + 1;
  const evidence = { ...work.evidence, attemptedTargetLevel };
  const probe: BuildAction =
    type === CONSTRUCT
      ? { type, buildingKey, targetLevel: attemptedTargetLevel, slotPreference: { mode: 'fixed', slotId } }
      : { type, slotId, buildingKey, targetLevel: attemptedTargetLevel };
  const step = planOneLevel(probe, read);
  if (step.status !== 'planned') return judgeUnplanned(step, evidence);

  // Runs before the stock check, so a prerequisite still in the queue is reported as a wait even
  // when resources are short as well.
  const details = type === CONSTRUCT ? findPrerequisiteWait(work, read) : null;
  if (details) {
    const { prerequisitesUnderConstruction } = details;
    const code = CODE.PREREQUISITE_UNDER_CONSTRUCTION;
    return waiting({ code, details }, { ...evidence, prerequisitesUnderConstruction });
  }
  const queued = queuedTargetLevel === null ? {} : { queuedTargetLevel };
  return checkResources(read, {
    transitions: step.transitions,
    warnings: step.warnings,
    evidence: { ...evidence, ...queued },
    attempt: { type, slotId, buildingKey, currentLevel, ...queued, attemptedTargetLevel },
  });
}

function describeSlot(slot: ProjectedSlot, expectedBuildingKey: string): RevalidationEvidence {
  // Two views are mixed here: `observedLevel` is the completed level, while the building key, the
  // projected level and the emptiness include what is queued.
  return {
    checkedSlotId: slot.slotId,
    expectedBuildingKey,
    observedBuildingKey: slot.projectedBuildingKey,
    observedLevel: slot.observed.observedLevel,
    observedProjectedLevel: slot.projectedLevel,
    observedProjectedEmpty: slot.projectedEmpty,
  };
}

function withEvidence<J extends Judgement>(judgement: J, more: RevalidationEvidence): J {
  // An invalid judgement passes through unchanged, so a retargeted task with an unknown stock
  // carries no `effectiveSlotId`.
  if (judgement.decision === 'invalid') return judgement;
  return { ...judgement, evidence: { ...judgement.evidence, ...more } };
}
