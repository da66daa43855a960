/*
 * Turns the level transitions of one task into the steps that a queue display shows. Each step
 * first claims matching constructions from the village's shared set, and what it claims decides
 * its status, slot, remaining time and dispatched cost. Claiming deletes from that set, so the
 * order of tasks and rows decides who gets an entry, and a second pass over the same set would
 * find the entries gone. Prices are summed per step, and an unknown price gives null instead of a
 * total that is too low.
 */
import { RESOURCE_FIELD_BUILDING_KEYS, RESOURCE_GROUP } from '../../../game/catalog/buildAction.ts';
import { type BuildingCosts, getBuildingCosts } from '../../../game/catalog/buildingLevelData.ts';
import type { GroupTransition } from '../../../game/catalog/resourceGroupFieldPolicy.ts';
import { eachResource } from '../../../utils/resources.ts';
import { type ActualBuildQueueEntry, isActualEntrySlotPairingProven } from '../village/actualBuildQueue.ts';
import type { ReconciledSlot } from '../village/reconciledBuildState.ts';
import type { BotBuildTask, BotBuildTaskLifecycle, BotBuildTaskStatus } from './botBuildTask.ts';
import type { QueueStep, QueueStepDisplayStatus, QueueTaskGroup, StepBuildingEntry } from './queuePresentationTypes.ts';

/** An entry of the game's queue whose slot is known. */
export type PairedEntry = ActualBuildQueueEntry & { readonly slotId: number };

/**
 * The same object has to serve all tasks of a village, since `unclaimedEntries` shrinks as steps
 * are built. The other two fields are only read.
 */
export type PresentedVillage = {
  readonly slots: readonly ReconciledSlot[];
  /** Null when the game's queue is not known. */
  readonly queuedSlotIds: readonly number[] | null;
  /** A step takes its entries out, so that one construction is never shown for two tasks. */
  readonly unclaimedEntries: Set<PairedEntry>;
};

type Subject = Pick<QueueTaskGroup, 'buildingKey' | 'group' | 'slotId'>;
type PricedLevel = Pick<QueueStep, 'toLevel' | 'unitCost' | 'cost'>;

/**
 * A failed task is shown as blocked. Statuses left out here, such as completed, fall back to
 * uncertain in `displayStatusOf`.
 */
const SHOWN_AS: Partial<Record<BotBuildTaskStatus, QueueStepDisplayStatus>> = {
  planned: 'planned',
  ready: 'ready',
  blocked: 'blocked',
  failed: 'blocked',
  held: 'held',
};

/** A stored word that a construction runs proves nothing without its entry in the game's queue. */
const UNCERTAIN_WAITS = [
  'pending-construction-at-slot',
  'attempt-observed-pending',
  'attempt-outcome-uncertain',
  'exact-executor-not-attempted',
];
const BETWEEN_LEVELS = 'intermediate-level-satisfied-awaiting-next-level';

export function presentSteps(
  { id: taskId, lifecycle }: BotBuildTask,
  subject: Subject,
  rows: readonly GroupTransition[],
  village: PresentedVillage,
): QueueStep[] {
  // For work on all fields the type differs by slot, so it is looked up there and is null when the
  // slot is not known. Otherwise each slot gets the subject's key, even when no slot id is given.
  const keyOn = (slotId: number | undefined) =>
    subject.group === RESOURCE_GROUP.ALL
      ? (findVillageSlot(village, slotId)?.buildingKey ?? null)
      : subject.buildingKey;

  return rows.map((row, index) => {
    const { fromLevel, toLevel, fieldCount, slotIds } = row;
    // Changes the shared set, so the rows must be mapped once and in order.
    const buildingEntries = claimEntries(village, row, subject.buildingKey);
    // Where several entries are claimed, the first alone supplies the slot, time and queue
    // position of the step, while `dispatchedCost` covers them all.
    const [first] = buildingEntries;
    const buildingKey = keyOn(first?.slotId);
    // Only the first row carries the state of the task; later rows are planned. A claimed
    // construction overrides both and shows the step as building.
    const isActive = index === 0;
    const waiting = isActive ? displayStatusOf(lifecycle) : 'planned';
    return {
      stepId: `${taskId}:${fromLevel}-${toLevel}`,
      taskId,
      slotId: subject.slotId ?? first?.slotId ?? null,
      group: subject.group,
      buildingKey,
      fromLevel,
      toLevel,
      fieldCount,
      fieldSlotIds: slotIds,
      buildingSlotId: first?.slotId ?? null,
      buildingEntries,
      isActive,
      displayStatus: first ? 'building' : waiting,
      internalStatus: lifecycle.status,
      reasonCode: lifecycle.reason?.code ?? null,
      cost: costOf(slotIds.map(keyOn), toLevel),
      unitCost: costOf([buildingKey], toLevel),
      dispatchedCost: first
        ? costOf(
            buildingEntries.map(({ slotId }) => keyOn(slotId)),
            toLevel,
          )
        : null,
      remainingSeconds: first?.remainingSeconds ?? null,
      queuePosition: first?.queuePosition ?? null,
      dispatched: first !== undefined,
    };
  });
}

/** Where fields of several types may be next, enough for any of them. */
export function priceOfOneUnit({ unitCost, cost, toLevel }: PricedLevel): BuildingCosts | null {
  // The unit price is missing while the total is known when work on all fields has no claimed
  // entry, so the type of the next field is open.
  if (unitCost || !cost) return unitCost;
  const prices = RESOURCE_FIELD_BUILDING_KEYS.flatMap((key) => getBuildingCosts(key, toLevel) ?? []);
  // Takes the dearest type for each resource, but no more than the whole step costs. If the types
  // cost 40, 70 and 100 of a resource and the step 180, the result is 100; if the step is a single
  // field costing 70, it is 70.
  return eachResource((key) => Math.min(cost[key], Math.max(...prices.map((price) => price[key]))));
}

export function findVillageSlot({ slots }: PresentedVillage, slotId: number | undefined): ReconciledSlot | undefined {
  return slots.find((slot) => slot.slotId === slotId);
}

function claimEntries(
  { unclaimedEntries }: PresentedVillage,
  { slotIds, toLevel, fieldCount }: GroupTransition,
  buildingKey: string | null,
): StepBuildingEntry[] {
  // An entry that lacks a building key or target level counts as matching, so only a contradicting
  // value excludes it. At most `fieldCount` entries are taken, in the order of the set: with two
  // matches and a count of one, the second stays for a later row or task.
  const claimed = [...unclaimedEntries]
    .filter(
      (entry) =>
        slotIds.includes(entry.slotId) &&
        (buildingKey === null || (entry.buildingKey ?? buildingKey) === buildingKey) &&
        (entry.targetLevel ?? toLevel) === toLevel,
    )
    .slice(0, fieldCount);
  for (const entry of claimed) unclaimedEntries.delete(entry);
  return claimed.map((entry) => {
    const { slotId, remainingSeconds, queuePosition } = entry;
    // An entry whose slot pairing is not proven is still claimed and still shows the step as
    // building, but its time and position are withheld, since they might belong to another slot.
    return isActualEntrySlotPairingProven(entry)
      ? { slotId, remainingSeconds, queuePosition }
      : { slotId, remainingSeconds: null, queuePosition: null };
  });
}

function displayStatusOf({ status, reason }: BotBuildTaskLifecycle): QueueStepDisplayStatus {
  if (status !== 'waiting') return SHOWN_AS[status] ?? 'uncertain';
  // Waiting without a reason code is as uncertain as waiting on an unproven construction.
  if (!reason?.code || UNCERTAIN_WAITS.includes(reason.code)) return 'uncertain';
  // A task that has reached one level and waits for the next can go on, so it is shown as ready.
  return reason.code === BETWEEN_LEVELS ? 'ready' : 'waiting';
}

/** What it costs to raise each of these buildings to the level; unknown as soon as one price is. */
function costOf(buildingKeys: readonly (string | null)[], level: number): BuildingCosts | null {
  // A null key or a missing price drops out here, and the length check below notices the gap. An
  // empty list passes that check and costs zero.
  const costs = buildingKeys.flatMap((key) => (key && getBuildingCosts(key, level)) || []);
  if (costs.length < buildingKeys.length) return null;
  return eachResource((resource) => costs.reduce((sum, cost) => sum + cost[resource], 0));
}
