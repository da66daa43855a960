/*
 * Builds the view of one village's queue from its tasks, the game's own queue and the reconciled
 * slots. Entries proven to belong to a slot are gathered in one set that the active tasks share in
 * their order; each task is then presented level by level, and the summary is drawn from the
 * finished steps. Held tasks are presented apart, without the game's queue, and enter the summary
 * as a count alone.
 */
import { RESOURCE_GROUP } from '../../../game/catalog/buildAction.ts';
import { type BuildingCosts, getBuildingCosts } from '../../../game/catalog/buildingLevelData.ts';
import { isTimestamp } from '../../../utils/isoTime.ts';
import { isNonEmptyText } from '../../../utils/readers.ts';
import { eachResource } from '../../../utils/resources.ts';
import type { ActualBuildQueue, ActualBuildQueueEntry } from '../village/actualBuildQueue.ts';
import type { ReconciledBuildState } from '../village/reconciledBuildState.ts';
import type { BotBuildTask } from './botBuildTask.ts';
import { BOT_BUILD_TASK_BUCKET, classifyBotBuildTaskBucket, isBotBuildTaskActive } from './botBuildTaskBuckets.ts';
import type {
  BuildQueuePresentation,
  HeldQueueTaskGroup,
  QueueStep,
  QueueStepDisplayStatus,
  QueueSummary,
  QueueTaskGroup,
} from './queuePresentationTypes.ts';
import { findVillageSlot, type PairedEntry, type PresentedVillage } from './queueSteps.ts';
import { presentTask } from './queueTaskGroup.ts';

/** A step is shown as building only where the game's own queue holds it, whatever its task says. */
export function buildQueuePresentationForVillage({
  tasks,
  actualQueue,
  reconciledState,
}: {
  tasks?: readonly BotBuildTask[] | null;
  actualQueue?: Pick<ActualBuildQueue, 'complete' | 'entries'> | null;
  reconciledState?: Pick<ReconciledBuildState, 'slots'> | null;
}): BuildQueuePresentation {
  const slots = reconciledState?.slots ?? [];
  // Null means that the game's queue is not known, which differs from an empty list, where it is
  // known that nothing is paired. An incomplete read therefore offers no entries at all.
  const paired = actualQueue?.complete ? actualQueue.entries.filter(isPaired) : null;
  // The set is the same object for every active task, so the order of tasks matters: with one
  // order for level 5 and two tasks that pass it, the first shows it as building.
  const village = {
    slots,
    queuedSlotIds: paired?.map(({ slotId }) => slotId) ?? null,
    unclaimedEntries: new Set(paired),
  };
  // Held tasks get an empty set of their own, so they cannot show a construction as theirs.
  const withoutQueue: PresentedVillage = { slots, queuedSlotIds: null, unclaimedEntries: new Set() };

  const groups = (tasks ?? []).filter(isBotBuildTaskActive).map((task) => presentTask(task, village));
  const heldGroups = (tasks ?? [])
    .filter((task) => classifyBotBuildTaskBucket(task) === BOT_BUILD_TASK_BUCKET.HELD)
    .map((task) => presentHeldTask(task, withoutQueue));
  return { groups, heldGroups, summary: summarize(groups, heldGroups.length, village) };
}

function isPaired(entry: ActualBuildQueueEntry): entry is PairedEntry {
  return entry.matched && entry.slotId !== null;
}

function presentHeldTask(task: BotBuildTask, village: PresentedVillage): HeldQueueTaskGroup {
  const { reason } = task.lifecycle;
  // The details are free-form, so each value is checked before it is shown, and one that fails
  // becomes null without affecting the others.
  const { queueEntryId, finishesAt, observedAt } = reason?.details ?? {};
  return {
    ...presentTask(task, village),
    held: true,
    hold: {
      reasonCode: reason?.code ?? null,
      queueEntryId: isNonEmptyText(queueEntryId) ? queueEntryId : null,
      finishesAt: isTimestamp(finishesAt) ? finishesAt : null,
      observedAt: isTimestamp(observedAt) ? observedAt : null,
    },
  };
}

function summarize(groups: readonly QueueTaskGroup[], heldCount: number, village: PresentedVillage): QueueSummary {
  const steps = groups.flatMap((group) => group.steps);
  // Looks at the first step of each task alone, so a task with many levels still counts once.
  const countFirstSteps = (...shownAs: QueueStepDisplayStatus[]) =>
    steps.filter(({ isActive, displayStatus }) => isActive && shownAs.includes(displayStatus)).length;
  // Lists one build per entry and not per step: a step that raises two fields at once gives two
  // builds.
  const activeBuilds = steps.flatMap(({ buildingKey, group, fromLevel, toLevel, buildingEntries }) =>
    buildingEntries.map(({ slotId, remainingSeconds }) => ({
      buildingKey,
      group,
      slotId,
      fromLevel,
      toLevel,
      remainingSeconds,
    })),
  );
  // A task without steps has no first step to count, so it is added to the uncertain ones. Future
  // steps leave out those already under way in the game.
  return {
    activeTaskCount: groups.length,
    activeBuildCount: activeBuilds.length,
    futureStepsCount: steps.filter(({ isActive, dispatched }) => !isActive && !dispatched).length,
    queuedCount: countFirstSteps('ready', 'planned', 'waiting'),
    blockedCount: countFirstSteps('blocked'),
    uncertainCount: countFirstSteps('uncertain') + groups.filter((group) => group.steps.length === 0).length,
    activeBuilds,
    resourcesStillRequired: sumUnpaidLevels(steps, village),
    estimatedTotalSeconds: null,
    estimatedTotalAvailable: false,
    heldCount,
  };
}

/** Several tasks may pass the same level of a building, which is paid once. */
function sumUnpaidLevels(steps: readonly QueueStep[], village: PresentedVillage): BuildingCosts {
  // The key is slot and level. Two tasks on slot 26, from level 4 to 5 and to 6, write 26:5 twice
  // and 26:6 once, so level 5 has one price.
  const prices = new Map<string, BuildingCosts | null>();
  for (const { group, buildingKey, fieldSlotIds, toLevel } of steps) {
    for (const slotId of fieldSlotIds) {
      // A step for all fields may span several building types and then has no key of its own, so
      // each field is priced by what stands on its slot.
      const key = group === RESOURCE_GROUP.ALL ? findVillageSlot(village, slotId)?.buildingKey : buildingKey;
      prices.set(`${slotId}:${toLevel}`, key ? getBuildingCosts(key, toLevel) : null);
    }
  }
  // Paid levels are removed in a second pass, after all prices are in. In a single pass, a later
  // task that passes the same level would put the price back.
  for (const { buildingEntries, toLevel } of steps) {
    for (const { slotId } of buildingEntries) prices.delete(`${slotId}:${toLevel}`);
  }
  // A level whose price is not known adds nothing, so the sum can be lower than the real need.
  return eachResource((resource) => [...prices.values()].reduce((sum, price) => sum + (price?.[resource] ?? 0), 0));
}
