/*
 * Compares the ticked rows of a list with the wanted targets and corrects the difference in a
 * single pass. It reads the ticks, unticks the unexpected rows, ticks the missing ones, and reads
 * again. That second reading is the verdict, not the results of the clicks, and a remaining
 * mismatch is left to the caller.
 */
import { createLogger } from '../../../logging/logger.ts';
import type { ElementHandle, GamePage } from '../../../utils/gamePage.ts';
import {
  clearFarmTargetSelection,
  defaultClickRowCheckbox,
  getCheckedRowIds,
  normalizeId,
  type RowClicker,
} from './rowBoxes.ts';
import { type ChosenTarget, type SelectionVerification, verifyFarmTargetSelection } from './targetChoice.ts';

/** The ways to read and change the ticks of a list's rows. */
export type TickOperations<Target> = {
  /**
   * Callers can replace any of the three operations, for instance to click rows in another way.
   */
  clickRowCheckbox: RowClicker<Target>;
  getCheckedRowIds: typeof getCheckedRowIds;
  clearSelection: typeof clearFarmTargetSelection;
};

export type RepairOptions<Target> = Partial<TickOperations<Target>> & {
  listLabel?: string;
  intendedTargets: readonly Target[];
};

export const TICK_OPERATIONS: TickOperations<ChosenTarget> = {
  clickRowCheckbox: defaultClickRowCheckbox,
  getCheckedRowIds,
  clearSelection: clearFarmTargetSelection,
};

const log = createLogger('FARM', '🌾');

/** Brings a list's ticks in line with the wanted targets once, and tells what they are then. */
export async function repairFarmTargetSelection<Target extends ChosenTarget>(
  page: GamePage,
  container: ElementHandle,
  { listLabel = 'Farm List', intendedTargets, ...given }: RepairOptions<Target>,
): Promise<{ verification: SelectionVerification; repairedIds: string[] }> {
  // The spread also copies an explicit undefined over a default, so an operation that is not
  // replaced should be left out.
  const ticks = { ...TICK_OPERATIONS, ...given };
  // Normalized ids as keys merge duplicates: targets "11" and " 11" become one entry, and the
  // later target is used.
  const wanted = new Map(intendedTargets.map((target) => [normalizeId(target.targetId), target]));
  const verify = async () =>
    verifyFarmTargetSelection({
      checkedRowIds: await ticks.getCheckedRowIds(container),
      intendedTargetIds: [...wanted.keys()],
    });

  const before = await verify();
  if (before.success) return { verification: before, repairedIds: [] };
  logSelectionMismatch(before);
  if (before.unexpectedIds.length > 0) {
    // Limited to the unexpected ids so that correct ticks stay. The results are not looked at,
    // since the later reading shows what is still ticked.
    await ticks.clearSelection(page, container, { listLabel, onlyIds: before.unexpectedIds });
  }
  const repairedIds: string[] = [];
  for (const [id, target] of wanted) {
    // Missing is judged by the first reading, so rows that were already ticked are not clicked
    // again.
    if (!before.missingIds.includes(id)) continue;
    const options = { listLabel: `${listLabel} (repair)`, container };
    if ((await ticks.clickRowCheckbox(page, target, true, options)).success) repairedIds.push(id);
  }
  const verification = await verify();
  // Repairs are logged only if the whole selection is right in the end, but the ids are returned
  // in either case.
  if (verification.success) for (const id of repairedIds) log.info(`Selection repaired | Target: ${id}`);
  return { verification, repairedIds };
}

export function logSelectionMismatch(verification: SelectionVerification): void {
  const { expectedCount, checkedCount, missingIds, unexpectedIds } = verification;
  log.warn(
    `Selection mismatch | Expected: ${expectedCount} | Checked: ${checkedCount} | ` +
      `Missing: ${missingIds.join(', ') || 'none'} | Unexpected: ${unexpectedIds.join(', ') || 'none'}`,
  );
}
