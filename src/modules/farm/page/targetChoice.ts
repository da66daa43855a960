/*
 * Decides which farm targets to tick, how to tick them and whether the ticks came out right, by
 * calculation alone and without touching the page. Needs are summed by kind of troop and held
 * against what is available; if they don't fit, a random subset is drawn that does. The chosen
 * targets can then be compared with the list's rows to see whether the select-all box would do.
 * Afterwards the checked rows are compared with the intended ones. Ids are normalized on both
 * sides before these comparisons.
 */
import type { TroopBudget } from '../farmListPage.ts';
import { type FarmTargetRowRecord, troopsOf } from '../farmListRow.ts';
import { normalizeId } from './rowBoxes.ts';

/** What of a row decides whether its target can be ticked. */
export type ChosenTarget = Pick<FarmTargetRowRecord, 'targetId' | 'requiredUnitClass' | 'requiredTroops'>;

/**
 * The troop needs are taken as given and not derived from `intendedTargets`, so the caller must
 * keep the two in step.
 */
export type SelectAllQuestion = {
  intendedTargets: readonly ChosenTarget[];
  allSelectableRowIds: readonly string[];
  selectAllCheckboxCount: number;
  selectAllVisible: boolean;
  selectAllEnabled: boolean;
  requiredByTroopType: TroopBudget;
  availableByTroopType: TroopBudget;
};

export type SelectAllEligibility = {
  eligible: boolean;
  reason:
    | 'no-accepted-targets'
    | 'master-checkbox-missing'
    | 'master-checkbox-ambiguous'
    | 'master-checkbox-not-interactable'
    | 'id-set-mismatch'
    | 'capacity-mismatch'
    | 'eligible';
  rowIds: string[];
  acceptedIds: string[];
  /** Rows that nobody wants. */
  missingIds: string[];
  /** Wanted targets without a row. */
  extraIds: string[];
  /**
   * True for exactly one box; with two or more it is unclear which one belongs to the rows.
   */
  masterFound: boolean;
};

/**
 * Both counts are of distinct ids, so a target with two checked rows counts once.
 */
export type SelectionVerification = {
  success: boolean;
  expectedCount: number;
  checkedCount: number;
  missingIds: string[];
  unexpectedIds: string[];
};

/** The troops that the targets need, by their kind. */
export function sumRequiredByTroopType(targets: readonly ChosenTarget[]): Record<string, number> {
  const required: Record<string, number> = {};
  for (const target of targets) {
    const unit = target.requiredUnitClass;
    // Targets of 5 and 3 troops of one kind add up to 8. A target without a kind adds nothing to
    // the sums.
    if (unit) required[unit] = (required[unit] ?? 0) + troopsOf(target);
  }
  return required;
}

function troopTypesFit(required: TroopBudget, available: TroopBudget): boolean {
  // A kind that isn't listed as available counts as 0. An exact fit is enough, and no needs at all
  // fit too.
  return Object.entries(required).every(([unit, count]) => count <= (available[unit] ?? 0));
}

function shuffleCopy<T>(items: readonly T[], random: () => number): T[] {
  const left = [...items];
  // Each turn takes one item out of `left`, so none comes twice and the input stays untouched.
  // `random` must stay below 1. If it kept giving 0.5, [a, b, c] would become [b, c, a].
  return items.flatMap(() => left.splice(Math.floor(random() * left.length), 1));
}

/** All targets in their order where the troops suffice for them, else a random choice. */
export function chooseTargets<Target extends ChosenTarget>(
  targets: readonly Target[],
  available: TroopBudget,
  random: () => number = Math.random,
): { candidates: readonly Target[]; allocatedByTroopType: TroopBudget; isPartial: boolean } {
  const required = sumRequiredByTroopType(targets);
  // Decided for all kinds together: a shortage in one kind sends the whole list through the random
  // choice, though targets of other kinds can still all fit there.
  if (troopTypesFit(required, available)) {
    return { candidates: targets, allocatedByTroopType: required, isPartial: false };
  }
  const { selectedTargets, allocatedByTroopType } = selectTargetsWithinBudgets(targets, available, random);
  return { candidates: selectedTargets, allocatedByTroopType, isPartial: true };
}

/** A random choice of targets that the troops suffice for; a smaller target may follow one that did not fit. */
export function selectTargetsWithinBudgets<Target extends ChosenTarget>(
  targets: readonly Target[],
  available: TroopBudget,
  random: () => number,
): { selectedTargets: Target[]; allocatedByTroopType: Record<string, number> } {
  const allocatedByTroopType: Record<string, number> = {};
  // The filter goes through the shuffled copy and books troops as it goes, so the result is in
  // drawn order. With 10 available and needs of 6, 5 and 4, it takes 6, skips 5 (11 is too many)
  // and takes 4.
  const selectedTargets = shuffleCopy(targets, random).filter((target) => {
    const unit = target.requiredUnitClass;
    const troops = troopsOf(target);
    // Without a kind or a number of troops, a target can't be held against a budget.
    if (!unit || troops === 0) return false;
    const allocated = (allocatedByTroopType[unit] ?? 0) + troops;
    if (allocated > (available[unit] ?? 0)) return false;
    allocatedByTroopType[unit] = allocated;
    return true;
  });
  return { selectedTargets, allocatedByTroopType };
}

/** Whether the list's own select-all box would tick exactly the wanted targets, and why not. */
export function explainSelectAllEligibility(question: SelectAllQuestion): SelectAllEligibility {
  const rowIds = question.allSelectableRowIds.map(normalizeId);
  const acceptedIds = question.intendedTargets.map(({ targetId }) => normalizeId(targetId));
  const missingIds = rowIds.filter((id) => !acceptedIds.includes(id));
  const extraIds = acceptedIds.filter((id) => !rowIds.includes(id));
  // A target that has several rows is raided once; the box would tick them all.
  const isOnceEach = rowIds.length === new Set(acceptedIds).size;
  // Comparing ids alone isn't enough: rows 1, 1, 2 against wanted 1, 2 leave nothing missing or
  // extra, but 3 rows are not 2 targets.
  const isSameSet = isOnceEach && missingIds.length === 0 && extraIds.length === 0;
  const masterFound = question.selectAllCheckboxCount === 1;
  // `explain` reads `masterFound` and `isSameSet`, so this call has to stay below both.
  const reason = explain();
  return { eligible: reason === 'eligible', reason, rowIds, acceptedIds, missingIds, extraIds, masterFound };

  // The first obstacle wins, so a later one may exist as well. The id lists are returned whatever
  // the reason.
  function explain(): SelectAllEligibility['reason'] {
    if (acceptedIds.length === 0) return 'no-accepted-targets';
    if (question.selectAllCheckboxCount === 0) return 'master-checkbox-missing';
    if (!masterFound) return 'master-checkbox-ambiguous';
    if (!question.selectAllVisible || !question.selectAllEnabled) return 'master-checkbox-not-interactable';
    if (!isSameSet) return 'id-set-mismatch';
    return troopTypesFit(question.requiredByTroopType, question.availableByTroopType)
      ? 'eligible'
      : 'capacity-mismatch';
  }
}

/**
 * Compares sets, so order and repeated ids don't matter. Checked 1 and 3 against intended 1 and 2
 * gives 2 as missing and 3 as unexpected. Two empty lists count as a success.
 */
export function verifyFarmTargetSelection({
  checkedRowIds,
  intendedTargetIds,
}: {
  checkedRowIds: readonly string[];
  intendedTargetIds: readonly string[];
}): SelectionVerification {
  const checked = new Set(checkedRowIds.map(normalizeId));
  const intended = new Set(intendedTargetIds.map(normalizeId));
  const missingIds = [...intended].filter((id) => !checked.has(id));
  const unexpectedIds = [...checked].filter((id) => !intended.has(id));
  return {
    success: missingIds.length === 0 && unexpectedIds.length === 0,
    expectedCount: intended.size,
    checkedCount: checked.size,
    missingIds,
    unexpectedIds,
  };
}
