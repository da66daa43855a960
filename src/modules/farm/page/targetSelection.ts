/*
 * Brings the ticks of one farm list in line with a set of targets that the available troops can
 * cover. It first settles which targets are meant, then removes foreign ticks, then tries the
 * select-all box, and ticks row by row where that box cannot be used or did not deliver. Success
 * is judged by reading the ticked ids back from the page, not by what the clicks reported. The
 * inner functions share the candidates and the ticks kept from before, so they must run in that
 * order.
 */
import { createLogger } from '../../../logging/logger.ts';
import type { ElementHandle, GamePage } from '../../../utils/gamePage.ts';
import type { ShouldInterrupt, TargetSelectionResult, TroopBudget } from '../farmListPage.ts';
import { type CheckboxPace, normalizeId, selectIndividualFarmTargets } from './rowBoxes.ts';
import { clickNativeSelectAll, type FindSelectAllCheckbox, findSelectAllCheckbox } from './selectAllBox.ts';
import { isSelectAllEligible } from './selectAllEligibility.ts';
import {
  logSelectionMismatch,
  repairFarmTargetSelection,
  TICK_OPERATIONS,
  type TickOperations,
} from './selectionRepair.ts';
import { type ChosenTarget, chooseTargets, verifyFarmTargetSelection } from './targetChoice.ts';

/**
 * The tick operations are optional so that a caller can replace any of them; those left out fall
 * back to the real ones.
 */
export type TargetSelectionContext<Target> = CheckboxPace &
  Partial<TickOperations<Target>> & {
    listLabel?: string;
    container: ElementHandle;
    /** The only list whose select-all box will do. */
    elementId?: string | null;
    intendedTargets?: readonly Target[];
    /** As the list was read just before. */
    allSelectableRowIds?: readonly string[];
    availableByTroopType?: TroopBudget;
    random?: () => number;
    shouldInterrupt?: ShouldInterrupt;
    findSelectAllCheckbox?: FindSelectAllCheckbox;
    clickSelectAllCheckbox?: typeof clickNativeSelectAll;
  };

const log = createLogger('FARM', '🌾');

/**
 * Makes a list's ticks equal to the chosen targets, or to a random choice of them where the troops don't suffice for
 * all, and proves it by the ids of the ticked rows. A list that cannot be brought there is left without ticks.
 */
export async function selectFarmListTargets<Target extends ChosenTarget>(
  page: GamePage,
  context: TargetSelectionContext<Target>,
): Promise<TargetSelectionResult> {
  const { listLabel = 'Farm List', container, intendedTargets = [], availableByTroopType = {}, random } = context;
  const ticks = {
    clickRowCheckbox: context.clickRowCheckbox ?? TICK_OPERATIONS.clickRowCheckbox,
    getCheckedRowIds: context.getCheckedRowIds ?? TICK_OPERATIONS.getCheckedRowIds,
    clearSelection: context.clearSelection ?? TICK_OPERATIONS.clearSelection,
  };
  const eligibleCount = intendedTargets.length;
  const nothing = { eligibleCount, selectedCount: 0, selectedTargetIds: [] };
  // Partial means that the troops did not cover all the intended targets. The totals per troop
  // type belong to the candidates, not to the intended targets.
  const { candidates, allocatedByTroopType, isPartial } = chooseTargets(intendedTargets, availableByTroopType, random);
  // Returns before the page is touched: ticks already in the list stay as they are. The result is
  // a success with mode 'none', so a caller that wants to send has to look at the mode or the
  // count, not at success alone.
  if (candidates.length === 0) {
    const why = eligibleCount > 0 ? ' | No candidate fit within available troop-type capacity.' : '';
    log.info(`No targets selected | Eligible: ${eligibleCount}${why}`);
    return { ...nothing, success: true, mode: 'none', allocatedByTroopType: {} };
  }

  // Normalized once here, because these ids are compared with the ids read from the page in the
  // steps below.
  const candidateIds = candidates.map(({ targetId }) => normalizeId(targetId));
  // Must come before the ticking: row by row ticking skips what is kept here, and a leftover
  // foreign tick would make the id check fail.
  const retained = await untickOthers();
  // A partial choice goes straight to single rows, since the select-all box would also tick
  // targets the troops do not suffice for.
  const selected = isPartial ? null : await tickAllAtOnce();
  return selected ?? tickOneByOne(isPartial ? 'individual-random' : 'individual');

  /** Answers the candidates that are ticked already. */
  async function untickOthers(): Promise<ReadonlySet<string>> {
    const checkedIds = await ticks.getCheckedRowIds(container);
    const staleIds = checkedIds.filter((id) => !candidateIds.includes(id));
    // Just the foreign ids are unticked. With 'x' and 'b' ticked and a, b, c wanted, 'x' goes and
    // 'b' stays, which saves a click later.
    if (staleIds.length > 0) await ticks.clearSelection(page, container, { listLabel, onlyIds: staleIds });
    const kept = new Set(checkedIds.filter((id) => candidateIds.includes(id)));
    if (kept.size > 0) log.info(`Probe selections retained: ${kept.size} | Final clicks skipped: ${kept.size}`);
    return kept;
  }

  /** Null where the rows must be ticked one by one; then none is ticked that was not before. */
  async function tickAllAtOnce(): Promise<TargetSelectionResult | null> {
    const { elementId = null, allSelectableRowIds = [], findSelectAllCheckbox: find = findSelectAllCheckbox } = context;
    const { clickSelectAllCheckbox = clickNativeSelectAll } = context;
    const master = await find(container, elementId);
    // Judged on the candidates and their troop totals against everything selectable in the list,
    // as one click on the box reaches more than the rows named here.
    const isEligible = await isSelectAllEligible(container, master, {
      intendedTargets: candidates,
      allSelectableRowIds,
      requiredByTroopType: allocatedByTroopType,
      availableByTroopType,
    });
    if (!isEligible) return null;

    logMode('select-all');
    // The finder is passed along with the handle, so the click uses the same way of finding the
    // box as the search above.
    const options = { listLabel, container, elementId, findSelectAllCheckbox: find };
    const { success } = await clickSelectAllCheckbox(page, master.handle, options);
    if (success) {
      const selectedTargetIds = await ticks.getCheckedRowIds(container);
      // A click that reports success is not proof: the box may have ticked a and b but not c. The
      // ids must match before the result counts.
      const verification = verifyFarmTargetSelection({
        checkedRowIds: selectedTargetIds,
        intendedTargetIds: candidateIds,
      });
      const { checkedCount: selectedCount, expectedCount } = verification;
      if (verification.success) {
        log.info(`Select-all verified by target IDs | Selected: ${selectedCount}/${expectedCount}`);
        log.info('Footer totals will be validated by pre-send capacity check');
        const seen = { eligibleCount, selectedCount, selectedTargetIds };
        return { ...seen, success: true, mode: 'select-all', allocatedByTroopType };
      }
      logSelectionMismatch(verification);
    }
    log.warn('Select-all verification failed | Falling back to individual selection');
    // Clears the whole list, including ticks kept from before, so that the row by row path does
    // not build on a half-ticked list. It also runs when the click itself failed, because some
    // rows may have changed by then.
    await ticks.clearSelection(page, container, { listLabel });
    return null;
  }

  async function tickOneByOne(mode: 'individual' | 'individual-random'): Promise<TargetSelectionResult> {
    logMode(mode);
    const { humanLikeDelayEnabled, checkboxDelayRange, shouldInterrupt } = context;
    const { interrupted } = await selectIndividualFarmTargets(
      page,
      // Those that a failed select-all has unticked are left to the repair.
      candidates.filter(({ targetId }) => !retained.has(normalizeId(targetId))),
      {
        listLabel,
        container,
        humanLikeDelayEnabled,
        checkboxDelayRange,
        shouldInterrupt,
        clickRowCheckbox: ticks.clickRowCheckbox,
      },
    );
    // The ticks made so far stay on the page, and the result names no selected targets. Whoever
    // gets this result has to deal with those ticks.
    if (interrupted) {
      log.info(`Individual selection interrupted (${interrupted}) | ${listLabel}`);
      return { ...nothing, success: false, mode, reason: 'interrupted', interrupted };
    }

    // Runs even if the clicks seemed to go well. It supplies the final check of the ids as well as
    // the second attempt at rows still missing, so its verification decides the outcome.
    const { verification, repairedIds } = await repairFarmTargetSelection(page, container, {
      listLabel,
      intendedTargets: candidates,
      ...ticks,
    });
    const { success, ...seen } = verification;
    if (!success) {
      log.warn('Selection repair failed | Clearing selection; send skipped');
      // A list with some wrong ticks must not be sent, so nothing is left ticked. The ids and
      // counts of the mismatch still go into the result for the caller.
      await ticks.clearSelection(page, container, { listLabel });
      return { ...nothing, success, mode, reason: 'selection-mismatch', ...seen };
    }
    log.info(`Individual selection verified | Selected: ${seen.checkedCount}/${seen.expectedCount}`);
    // The ids are the candidates' normalized ones, which the check has just matched with the page;
    // the select-all path returns the ids as read instead.
    const selection = { eligibleCount, selectedCount: seen.checkedCount, selectedTargetIds: candidateIds };
    return { ...selection, success, mode, allocatedByTroopType, repairedIds };
  }

  function logMode(mode: string): void {
    // Shows planned against available troops per type, such as 't1: 45/45'.
    const budget = Object.entries(allocatedByTroopType).map(
      ([unit, count]) => `${unit}: ${count}/${availableByTroopType[unit] ?? 0}`,
    );
    log.info(`Selection mode: ${mode} | Targets: ${candidates.length} | ${budget.join(' | ') || 'none'}`);
  }
}
