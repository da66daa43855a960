/*
 * Decides whether a construction that a task pressed is still queued, finished, torn down or
 * cancelled. For each attempt still to be checked, a village read is turned into facts about the
 * queue entry and the slot's level, and these, with the finish time and any marker from an earlier
 * read, give the verdict. The gravest verdict then stands for the whole task. Nothing is stored
 * here: a first unexplained absence only becomes a hold on a second read if the attempt carries
 * the pending marker by then.
 */
import { BUILD_ACTION_TYPE } from '../../../game/catalog/buildAction.ts';
import { asFilledText } from '../../../utils/readers.ts';
import { isAttemptAwaitingCancellationCheck, readPendingCancellationMarker } from '../tasks/attemptCancellation.ts';
import type { BuildAttemptRecord, NextBuildAttempt } from '../tasks/buildAttempt.ts';
import type { ReasonDetails } from '../tasks/reasonLike.ts';
import { readAttemptQueueCorrelation } from '../tasks/storedCorrelations.ts';
import { type BotBuildTaskMeta, readPressedAttemptsSinceResume } from '../tasks/taskMeta.ts';
import {
  describeUnclearQueueEntriesOfState,
  type UnclearQueueEntrySummary,
} from '../village/buildUnclearQueueEntries.ts';
import type { ReconciledSlot } from '../village/reconciledBuildState.ts';
import type { ReconciledRead, VillageRead } from './villageRead.ts';

/** What became of a construction that the bot ordered. Unasked, a level that the owner cancelled would be paid again. */
export type CancellationDetection = CancellationVerdict & {
  attempt: BuildAttemptRecord;
  facts: CancellationFacts;
  /**
   * Left by an earlier read that missed the construction; null when there is none.
   */
  pendingMarker: ReasonDetails | null;
  details: CancellationDetails;
};

/**
 * The confirmation is set only for a hold and tells which proof led to it.
 */
type CancellationVerdict = {
  decision: CancellationDecision;
  confirmation: 'before-finish' | 'second-read' | null;
};

type CancellationFacts = SlotLevel & {
  /** Null when the read can't tell. */
  entryPresent: boolean | null;
  queueEntryId: string | null;
  unclearQueueEntries: readonly UnclearQueueEntrySummary[];
  /** Only a read in which every entry has its slot could tell. */
  undecidedByUnclearQueue: boolean;
};

/**
 * The finish time is compared with evaluatedAt; observedAt only records when the read was
 * captured.
 */
export type CancellationDetails = {
  attemptId: string;
  slotId: number;
  attemptedTargetLevel: number;
  queueEntryId: string | null;
  finishesAt: string | null;
  observedAt: string;
  evaluatedAt: string;
  observedLevel: number | null;
};

export type CancellationDecision = (typeof DECISION)[keyof typeof DECISION];

/**
 * Lowered means below the level the press started from, not merely below its target.
 */
type SlotLevel = { levelState: 'raised' | 'not-raised' | 'lowered' | 'unknown'; observedLevel: number | null };

const EXTERNAL_CANCELLATION_DECISION = {
  ENTRY_PRESENT: 'entry-present',
  LEVEL_RAISED: 'level-raised',
  DESTROYED: 'destroyed',
  HOLD: 'hold',
  UNCONFIRMED: 'unconfirmed',
  UNDECIDED: 'undecided',
} as const;

/** This close to its end, a missing construction may just have finished without the slot showing it yet. */
const EXTERNAL_CANCELLATION_FINISH_MARGIN_MS = 120_000;

/**
 * Undefined is part of the element type so that the decision of an absent detection can be looked
 * up directly; it is not in the set.
 */
export const STILL_HOLDING_AFTER_CONFIRMING_READ: ReadonlySet<CancellationDecision | undefined> = new Set([
  'hold',
  'unconfirmed',
  'undecided',
] as const);

const DECISION = EXTERNAL_CANCELLATION_DECISION;
/**
 * Gravest first. A present entry and a raised level are left out, so they speak for a task only
 * when none of these four was found.
 */
const CANCELLATION_DECISION_PRIORITY = [DECISION.HOLD, DECISION.UNCONFIRMED, DECISION.UNDECIDED, DECISION.DESTROYED];
const UNKNOWN_LEVEL: SlotLevel = { levelState: 'unknown', observedLevel: null };

/** The latest press of a task, or of each field of a group, as far as the game's queue showed its construction. */
export function readAttemptsToCheckForCancellation(taskMeta: BotBuildTaskMeta | undefined): BuildAttemptRecord[] {
  const attempts = readPressedAttemptsSinceResume(taskMeta);
  const isGroup = attempts.at(-1)?.nextAttempt.type === BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL;
  // A later attempt overwrites an earlier one on the same slot: presses on slots 3, 7 and 3 leave
  // the second press on 3 and the one on 7.
  const latest = isGroup
    ? [...new Map(attempts.map((attempt) => [attempt.nextAttempt.slotId, attempt])).values()]
    : attempts.slice(-1);
  // Filtering comes after picking the latest, so an older attempt on the slot never steps in for a
  // newer one that needs no check.
  return latest.filter(isAttemptAwaitingCancellationCheck);
}

export function readAttemptFinishesAt(attempt: BuildAttemptRecord): string | null {
  // A date that can't be parsed becomes null, so it can't serve as proof that the construction
  // went missing before its end.
  const finishesAt = asFilledText(readAttemptQueueCorrelation(attempt)?.finishesAt);
  return finishesAt && !Number.isNaN(Date.parse(finishesAt)) ? finishesAt : null;
}

/** The gravest finding among a task's constructions; null when it has none to check. */
export function decideTaskExternalCancellation(
  taskMeta: BotBuildTaskMeta | undefined,
  read: VillageRead,
): CancellationDetection | null {
  const detections = readAttemptsToCheckForCancellation(taskMeta).map((attempt) => detect(attempt, read));
  const [gravest] = CANCELLATION_DECISION_PRIORITY.flatMap((grave) =>
    detections.filter(({ decision }) => decision === grave),
  );
  // An entry seen again after it was missed goes before plain sightings, so its marker isn't lost
  // behind another field's result.
  const seenAgain = detections.find(
    ({ decision, pendingMarker }) => decision === DECISION.ENTRY_PRESENT && pendingMarker,
  );
  return gravest ?? seenAgain ?? detections.at(-1) ?? null;
}

export function isUnattributedQueueDetection(detected: CancellationDetection | null | undefined): boolean {
  return detected?.decision === DECISION.UNDECIDED && detected.facts.undecidedByUnclearQueue;
}

function detect(attempt: BuildAttemptRecord, read: VillageRead): CancellationDetection {
  const facts = observeAttemptQueueEntry(attempt, read);
  const pendingMarker = readPendingCancellationMarker(attempt);
  const details: CancellationDetails = {
    attemptId: attempt.attemptId,
    slotId: attempt.nextAttempt.slotId,
    attemptedTargetLevel: attempt.nextAttempt.attemptedTargetLevel,
    queueEntryId: facts.queueEntryId,
    finishesAt: readAttemptFinishesAt(attempt),
    observedAt: read.observation.capturedAt,
    evaluatedAt: read.evaluatedAt,
    observedLevel: facts.observedLevel,
  };
  return { attempt, facts, pendingMarker, details, ...decideExternalCancellation(facts, details, pendingMarker) };
}

function decideExternalCancellation(
  { entryPresent, levelState }: CancellationFacts,
  { finishesAt, evaluatedAt }: CancellationDetails,
  pendingMarker: ReasonDetails | null,
): CancellationVerdict {
  const plain = (decision: CancellationDecision) => ({ decision, confirmation: null });
  const evaluatedAtMs = Date.parse(evaluatedAt);
  // Presence is judged before the level: null means the read can't tell, and only a proven absence
  // goes on to the checks below.
  if (entryPresent !== false) return plain(entryPresent ? DECISION.ENTRY_PRESENT : DECISION.UNDECIDED);
  if (levelState === 'raised') return plain(DECISION.LEVEL_RAISED);
  if (levelState === 'lowered') return plain(DECISION.DESTROYED);
  if (levelState === 'unknown' || Number.isNaN(evaluatedAtMs)) return plain(DECISION.UNDECIDED);
  // With an end at 12:10, a read evaluated at 12:07 is a hold at once. From 12:08 on the
  // construction may have just finished, so a second read has to confirm.
  if (finishesAt && evaluatedAtMs < Date.parse(finishesAt) - EXTERNAL_CANCELLATION_FINISH_MARGIN_MS) {
    return { decision: DECISION.HOLD, confirmation: 'before-finish' };
  }
  return pendingMarker ? { decision: DECISION.HOLD, confirmation: 'second-read' } : plain(DECISION.UNCONFIRMED);
}

function observeAttemptQueueEntry(attempt: BuildAttemptRecord, read: ReconciledRead): CancellationFacts {
  const { reconciled, actualQueue } = read;
  const { slotId, queuedTargetLevel, attemptedTargetLevel } = attempt.nextAttempt;
  const queueEntryId =
    asFilledText(readAttemptQueueCorrelation(attempt)?.queueEntryId) ??
    asFilledText(attempt.outcome?.details?.queueEntryId);
  const open = { entryPresent: null, ...UNKNOWN_LEVEL, queueEntryId, undecidedByUnclearQueue: false };
  // An incomplete queue can't prove that an entry is absent, so both presence and level stay
  // unknown.
  if (!actualQueue.complete) return { ...open, unclearQueueEntries: [] };

  const unclearQueueEntries = describeUnclearQueueEntriesOfState(reconciled);
  const level = classifySlot(
    reconciled.slots.find((slot) => slot.slotId === slotId),
    attempt.nextAttempt,
  );
  const isPresentById =
    queueEntryId !== null && actualQueue.entries.some((entry) => entry.queueEntryId === queueEntryId);
  // An entry's id and a raised level need no pairing of entries with slots; all else does.
  if (!reconciled.complete && !isPresentById && level.levelState !== 'raised') {
    // The unclear queue is blamed only when the level was readable; with an unknown level, it
    // isn't the only obstacle.
    return { ...open, unclearQueueEntries, undecidedByUnclearQueue: level.levelState !== 'unknown' };
  }
  // When the press went on top of a queued level, the slot alone isn't enough: with 5 queued and 6
  // pressed, the entry for 5 must not pass for the one for 6.
  const isPresentBySlot =
    reconciled.complete &&
    actualQueue.entries.some(
      (entry) =>
        entry.slotId === slotId && (queuedTargetLevel === undefined || entry.targetLevel === attemptedTargetLevel),
    );
  return { ...open, ...level, unclearQueueEntries, entryPresent: isPresentById || isPresentBySlot };
}

function classifySlot(slot: ReconciledSlot | undefined, attempt: NextBuildAttempt): SlotLevel {
  if (!slot) return UNKNOWN_LEVEL;
  // A press for level 5 normally starts from 4, so 3 is lowered, 4 not raised and 5 raised. On top
  // of a queued level the base is the completed level, since the queued one may not be built yet.
  const pressedFrom = attempt.queuedTargetLevel === undefined ? attempt.attemptedTargetLevel - 1 : attempt.currentLevel;
  // Where another building stands, the task's own was torn down.
  const isGone = slot.empty || (slot.buildingKey !== null && slot.buildingKey !== attempt.buildingKey);
  // Gone counts as level 0, so an empty slot after pressing a first level is not raised rather
  // than lowered.
  const observedLevel = isGone ? 0 : slot.observedLevel;
  if (observedLevel === null || (!isGone && slot.buildingKey === null)) return { levelState: 'unknown', observedLevel };
  if (observedLevel >= attempt.attemptedTargetLevel) return { levelState: 'raised', observedLevel };
  return { levelState: observedLevel < pressedFrom ? 'lowered' : 'not-raised', observedLevel };
}
