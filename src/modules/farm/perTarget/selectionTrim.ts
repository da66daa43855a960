/*
 * Fits one list's ticked targets to the troops that are still there, one kind of troops at a time.
 * For each kind it takes the lower of the page's count and the caller's running budget, then
 * unticks from the worst rank upwards until the rest fits. Failed unticks are handed back instead
 * of thrown, so the caller has to look at them before it starts the list.
 */
import type { GamePage } from '../../../utils/gamePage.ts';
import type { TroopBudget } from '../farmListPage.ts';
import { troopsOf } from '../farmListRow.ts';
import type { FarmPage } from '../farmPage.ts';
import { sumRequiredByTroopType } from '../page/targetChoice.ts';
import { budgetKeyOf, type RankedTarget } from './rankedTarget.ts';
import { setTargetCheckbox } from './targetCheckbox.ts';
import { readAvailableTroops } from './troopCapacity.ts';

export type SelectionTrim = {
  keptTargets: RankedTarget[];
  /** Targets that may still be ticked although the troops do not suffice: the list must not be started. */
  untickFailures: { targetId: string; reason: string }[];
  /** The troops of the kept targets. */
  plannedByUnit: TroopBudget;
};

/** Right before a list is started: unticks its lowest-ranked targets that the troops no longer suffice for. */
export async function verifyAndTrimListSelection(
  farmPage: FarmPage,
  page: GamePage,
  listLabel: string,
  listTargets: readonly RankedTarget[],
  remainingByUnit: ReadonlyMap<string, number>,
): Promise<SelectionTrim> {
  const untickFailures: SelectionTrim['untickFailures'] = [];
  const dropped = new Set<RankedTarget>();

  for (const [unit, planned] of Object.entries(sumRequiredByTroopType(listTargets))) {
    const ofUnit = listTargets.filter(({ requiredUnitClass }) => requiredUnitClass === unit);
    const affordable = await readAffordable(ofUnit, unit, planned);
    let troops = planned;
    // Worst rank first. With 35 troops for targets of 20, 20 and 10 in rank order, the 10 goes (40
    // left), then the second 20 (20 left). The 10 is not taken back, though it would now fit.
    for (const target of ofUnit.toSorted((a, b) => b.globalRank - a.globalRank)) {
      if (troops <= affordable) break;
      troops -= troopsOf(target);
      // Counts as dropped whatever the untick brings; a failure shows up in `untickFailures`
      // alone.
      dropped.add(target);
      await untick(target);
    }
  }

  const keptTargets = listTargets.filter((target) => !dropped.has(target));
  return { keptTargets, untickFailures, plannedByUnit: sumRequiredByTroopType(keptTargets) };

  async function readAffordable(ofUnit: readonly RankedTarget[], unit: string, planned: number): Promise<number> {
    const [first] = ofUnit;
    const fresh = first ? await readAvailableTroops(farmPage, page, first, unit) : null;
    // The first target stands for its whole group, in the budget key as in the page's count.
    // Without a booked budget the plan itself is the limit; a booked 0 stays 0.
    const remaining = (first && remainingByUnit.get(budgetKeyOf(first))) ?? planned;
    // An unreadable page count leaves the budget to decide alone, and a negative figure counts as
    // no troops.
    const effective = Math.max(0, Math.min(remaining, fresh ?? remaining));
    console.log(
      `🛡️ ${listLabel} pre-send | planned ${unit}: ${planned} | fresh DOM: ${fresh ?? 'unknown'} | ` +
        `local remaining: ${remaining} | effective: ${effective}`,
    );
    return effective;
  }

  async function untick(target: RankedTarget): Promise<void> {
    const { targetId, requiredUnitClass, requiredTroops, globalRank } = target;
    const logLabel = `${listLabel} target ${targetId} (pre-send trim)`;
    const result = await setTargetCheckbox(farmPage, page, target, false, logLabel);
    if (!result?.success) untickFailures.push({ targetId, reason: result?.method ?? 'checkbox not reacquired' });
    console.log(
      `🔍 SKIP | Target ${targetId} | ${requiredUnitClass} x${requiredTroops} | ` +
        `Reason: pre-send capacity reduced (rank ${globalRank})`,
    );
  }
}
