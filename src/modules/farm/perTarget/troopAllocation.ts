/*
 * Shares out the troops at home among ranked targets, then ticks the chosen rows.
 * `allocateFarmListTargets` works in two passes: the first goes through the targets by rank and
 * charges each accepted one to the budget of its kind of troops, the second groups the accepted
 * ones by list and ticks them in batches. The nested functions share the budgets, the accepted set
 * and the tick count, so targets and lists have to be handled one after the other.
 */
import type { Range } from '../../../config/timing.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { FarmInterruption, ShouldInterrupt } from '../farmListPage.ts';
import { troopsOf } from '../farmListRow.ts';
import type { FarmPage } from '../farmPage.ts';
import type { RowClicker } from '../page/rowBoxes.ts';
import { budgetKeyOf, groupTargetsBy, type RankedTarget, type TargetRejection } from './rankedTarget.ts';
import { setTargetCheckbox } from './targetCheckbox.ts';
import { probeTroopCapacity } from './troopCapacity.ts';

export type AllocationOptions = {
  /**
   * Counts over all lists together; Infinity sets no cap. Targets left over once it is reached get
   * no rejection reason.
   */
  mostTargets: number;
  checkboxDelayRange: Range;
  debugCalculations: boolean;
  shouldInterrupt: ShouldInterrupt;
};

export type TroopAllocation = {
  /** Ticked on the page; best first. None when it was interrupted before all were chosen. */
  selectedTargets: RankedTarget[];
  /** Of the selected targets, as many as there was time to tick before an interruption. */
  tickedCount: number;
  /** The troops at home of each kind that was asked about, by `budgetKeyOf`. */
  availableByUnit: ReadonlyMap<string, number>;
  /**
   * Refusals from the choice come first, in rank order, then the targets of lists whose ticks
   * failed.
   */
  rejectionReasons: TargetRejection[];
  /** Ticks made so far are then left to the caller. */
  interrupted: FarmInterruption | null;
};

/** What is known of one kind of troops, shared by all lists of a village. */
type UnitBudget = { status: 'available' | 'unavailable' | 'unknown'; count: number; allocated: number };

const SCOPE = 'Farm cycle';

/**
 * Gives the troops to the best targets first and ticks these, list by list. Each village sends its own. Of each kind of
 * troops one row is ticked to learn how many are at home; a target that needs too many never stops a smaller one after
 * it.
 */
export async function allocateFarmListTargets(
  farmPage: FarmPage,
  page: GamePage,
  sortedTargets: readonly RankedTarget[],
  { mostTargets, checkboxDelayRange, debugCalculations, shouldInterrupt }: AllocationOptions,
): Promise<TroopAllocation> {
  // A kind without an entry has not been probed yet. While a kind is available, `allocated` stays
  // at or below `count`, since a target is charged only after its need was compared with what is
  // left.
  const budgets = new Map<string, UnitBudget>();
  const availableByUnit = new Map<string, number>();
  // A Set keeps the order of insertion, so the targets stay best first even after some are
  // deleted.
  const accepted = new Set<RankedTarget>();
  const rejectionReasons: TargetRejection[] = [];
  let interrupted: FarmInterruption | null = null;
  let tickedCount = 0;
  farmPage.forgetLoggedReacquisitions();

  // Counts verified ticks but not the clearing of a box, and turns an empty answer into a failed
  // one, so that the selection gets a result either way.
  const clickRowCheckbox: RowClicker<RankedTarget> = async (_page, target, desiredState, { listLabel }) => {
    const logLabel = `${listLabel} target ${target.targetId}`;
    const result = await setTargetCheckbox(farmPage, page, target, desiredState, logLabel);
    if (result?.success && desiredState) tickedCount += 1;
    return result ?? { success: false, finalState: null, reason: 'checkbox-not-found' };
  };

  for (const target of sortedTargets) {
    // The cap is checked before the question is asked, so a full selection is not reported as
    // interrupted.
    if (accepted.size >= mostTargets) break;
    interrupted = shouldInterrupt();
    if (interrupted) break;
    const reason = await findRejection(target);
    if (reason) rejectionReasons.push({ target, reason: `Skipped: ${reason}` });
    else accepted.add(target);
  }
  // Fixed before the second loop can set `interrupted` too: an interruption during the choice
  // empties the selection, while one during the ticking keeps it and leaves `tickedCount` to tell
  // how far it got.
  const isChosen = interrupted === null;
  // Lists go by their index, not by their best target: with the best in list 1 and the next in
  // list 0, list 0 is ticked first. After an interrupted choice the loop ends before its first
  // list.
  for (const [, batch] of [...groupTargetsBy('listIndex', accepted)].sort(([one], [other]) => one - other)) {
    interrupted ??= shouldInterrupt();
    if (interrupted) break;
    const reason = await tickBatch(batch);
    if (reason) giveBack(batch, reason);
  }

  if (interrupted) {
    console.log(`🛡️ ${SCOPE} allocation interrupted (${interrupted}) | Selected so far: ${accepted.size}.`);
  }
  const capacities = [...availableByUnit].map(([unit, count]) => `${unit}: ${count}`);
  console.log(`🛡️ ${SCOPE} troop capacity | ${capacities.join(' | ') || 'none probed'}`);
  const allocations = [...availableByUnit].map(
    ([unit, count]) => `${unit}: ${budgets.get(unit)?.allocated ?? 0}/${count}`,
  );
  console.log(`🛡️ Global allocation | Selected targets: ${accepted.size} | ${allocations.join(' | ') || 'none'}`);
  const selectedTargets = isChosen ? [...accepted] : [];
  return { selectedTargets, tickedCount, availableByUnit, rejectionReasons, interrupted };

  // Null means accepted, with the troops already charged. Checks that need no page come first. The
  // row is found before anything is charged, so a row that is gone costs no troops; if it was the
  // first of its kind, the next target probes instead.
  async function findRejection(target: RankedTarget): Promise<string | null> {
    const required = troopsOf(target);
    const unit = target.requiredUnitClass;
    if (required === 0) return 'troop requirement is missing or invalid';
    if (!unit || !target.requiredTribeClass) return 'troop type (tribe/unit class) could not be determined';
    const budget = budgets.get(budgetKeyOf(target));
    // No troops, or a count that could not be read, settles the kind for the whole run. A kind
    // with merely too few for one target stays available to smaller ones.
    if (budget && budget.status !== 'available') return `troop type ${unit} already marked ${budget.status} this cycle`;
    // Most targets of a long list are too many for the troops: no look at the page for these.
    if (budget && budget.allocated + required > budget.count) return tooFewLeft(target, unit, required, budget);

    const { checkbox } = await farmPage.reacquireTarget(page, target);
    if (!checkbox) return 'target checkbox could not be reacquired';
    if (!(await farmPage.isTargetInteractable(checkbox))) return 'target is no longer active/interactable';
    if (!budget) return probe(target, unit, required);
    spend(target, unit, required, budget);
    return null;
  }

  async function probe(target: RankedTarget, unit: string, required: number): Promise<string | null> {
    const { available, rejection } = await probeTroopCapacity(farmPage, page, target, unit);
    const status = available === null ? 'unknown' : available === 0 ? 'unavailable' : 'available';
    // With 30 at home and 40 required, the entry is available with count 30 and nothing allocated,
    // so a later target of 25 fits. An unreadable count is stored as 0 but marked unknown, and
    // stays out of `availableByUnit`.
    budgets.set(budgetKeyOf(target), { status, count: available ?? 0, allocated: rejection ? 0 : required });
    if (available !== null) availableByUnit.set(budgetKeyOf(target), available);
    if (rejection && available !== null) logSkip(target, `capacity ${available}/${required}`);
    return rejection;
  }

  function tooFewLeft(target: RankedTarget, unit: string, required: number, { count, allocated }: UnitBudget): string {
    logSkip(target, `allocated ${allocated} + required ${required} > available ${count}`);
    return `required ${required} ${unit} troops, but only ${Math.max(0, count - allocated)} remain`;
  }

  function spend({ listLabel, targetId }: RankedTarget, unit: string, required: number, budget: UnitBudget): void {
    budget.allocated += required;
    console.log(
      `🛡️ ${listLabel} target ${targetId}: accepted (${unit}), allocated ${budget.allocated}/${budget.count} ` +
        '— click deferred for batched selection.',
    );
  }

  /** Answers why the list's ticks are not what they should be. */
  async function tickBatch(batch: RankedTarget[]): Promise<string | null> {
    const [first] = batch;
    if (!first) return null;
    const { listLabel, listIndex, elementId } = first;
    // A batch holds the targets of one list, so its first target can stand for all of them.
    const container = await farmPage.resolveFarmListContainerForTarget(page, first);
    if (!container) {
      console.warn(
        `⚠️ ${listLabel}: unable to resolve Farm List container for batched selection ` +
          `(meta index ${listIndex}); rejecting ${batch.length} deferred target(s).`,
      );
      return 'Farm List container unavailable for batched selection';
    }
    // On success the clicks counted meanwhile give way to the batch size: from 3, a batch of 2
    // ends at 5 even when a probe had already ticked one of its rows.
    const tickedBefore = tickedCount;
    const selection = await farmPage.selectFarmListTargets<RankedTarget>(page, {
      listLabel,
      container,
      elementId,
      // Down the page, as a person goes.
      intendedTargets: batch.toSorted((one, other) => one.rowIndex - other.rowIndex),
      allSelectableRowIds: await farmPage.getSelectableRowIds(container),
      availableByTroopType: Object.fromEntries(
        batch.map((target) => [target.requiredUnitClass, availableByUnit.get(budgetKeyOf(target)) ?? 0]),
      ),
      humanLikeDelayEnabled: true,
      checkboxDelayRange,
      shouldInterrupt,
      clickRowCheckbox,
    });
    if (selection.success) {
      // One press may have ticked them all.
      tickedCount = tickedBefore + batch.length;
      return null;
    }
    // Not a rejection: the targets stay accepted and the ticks counted so far stand. The loop over
    // the lists ends because it shares `interrupted`.
    if (selection.reason === 'interrupted') {
      interrupted = selection.interrupted;
      return null;
    }
    console.warn(
      `⚠️ ${listLabel}: batched selection could not be verified; rejecting ${batch.length} deferred target(s).`,
    );
    return 'batched checkbox selection could not be verified';
  }

  // Takes the batch out of the selection and lowers its budgets to match. The choice is over by
  // now, so no target refused earlier moves up into the freed troops; the totals logged at the end
  // do show the change.
  function giveBack(batch: readonly RankedTarget[], reason: string): void {
    for (const target of batch) {
      accepted.delete(target);
      const budget = budgets.get(budgetKeyOf(target));
      if (budget) budget.allocated -= troopsOf(target);
      rejectionReasons.push({ target, reason: `Skipped: ${reason}` });
    }
  }

  function logSkip({ targetId, requiredUnitClass, requiredTroops }: RankedTarget, reason: string): void {
    if (!debugCalculations) return;
    console.log(`🔍 SKIP | Target ${targetId} | ${requiredUnitClass} x${requiredTroops} | Reason: ${reason}`);
  }
}

/**
 * Silent when nothing was rejected; otherwise it prints whatever `debugCalculations` was set to.
 */
export function logTargetRejectionSummary(rejectionReasons: readonly TargetRejection[]): void {
  if (rejectionReasons.length === 0) return;
  console.log(`🔍 ${SCOPE} target rejection summary:`);
  for (const { target, reason } of rejectionReasons) console.log(`   - Target ${target.targetId}: ${reason}.`);
}
