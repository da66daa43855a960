import type { FarmListCandidate } from '../farmListRow.ts';
import type { TargetScore } from './targetScoring.ts';

/** A candidate with its place among those of all lists: 1 is the best. */
export type RankedTarget = FarmListCandidate & TargetScore & { globalRank: number };

/** Why a target is not raided. */
export type TargetRejection = { target: Pick<FarmListCandidate, 'targetId'>; reason: string };

export function troopsOf({ requiredTroops }: Pick<FarmListCandidate, 'requiredTroops'>): number {
  return Math.max(0, Math.floor(requiredTroops ?? 0));
}

export function unitOf({ requiredUnitClass, requiredTroops }: FarmListCandidate): string {
  return requiredUnitClass ? `${requiredUnitClass} x${requiredTroops}` : 'unknown';
}

export function formatCoordinates({ rawFields }: Pick<FarmListCandidate, 'rawFields'>): string {
  return rawFields.coordinates?.text || 'unknown';
}

/** By the lists' places among the runnable ones. */
export function groupByList(targets: Iterable<RankedTarget>): Map<number, RankedTarget[]> {
  const lists = new Map<number, RankedTarget[]>();
  for (const target of targets) {
    const list = lists.get(target.farmListIndex);
    if (list) list.push(target);
    else lists.set(target.farmListIndex, [target]);
  }
  return lists;
}

/** The troops that targets need, by their kind. */
export function sumTroops(targets: readonly RankedTarget[]): Map<string, number> {
  const sums = new Map<string, number>();
  for (const target of targets) {
    const unit = target.requiredUnitClass;
    if (unit) sums.set(unit, (sums.get(unit) ?? 0) + troopsOf(target));
  }
  return sums;
}
