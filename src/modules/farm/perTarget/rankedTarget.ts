import type { FarmListCandidate } from '../farmListRow.ts';
import type { TargetScore } from './targetScoring.ts';

export type RankedTarget = FarmListCandidate &
  TargetScore & {
    /** The place among the targets of all lists: 1 is the best. */
    globalRank: number;
    /** Whose troops it takes; null while all lists are taken to share theirs. */
    troopOwner: string | null;
  };

/** Why a target is not raided. */
export type TargetRejection = { target: Pick<FarmListCandidate, 'targetId'>; reason: string };

export function unitOf({ requiredUnitClass, requiredTroops }: FarmListCandidate): string {
  return requiredUnitClass ? `${requiredUnitClass} x${requiredTroops}` : 'unknown';
}

export function formatCoordinates({ rawFields, place }: Pick<FarmListCandidate, 'rawFields' | 'place'>): string {
  return rawFields.coordinates?.text || (place ? `(${place.x}|${place.y})` : 'unknown');
}

/** Names the troops that a target needs: those of one kind in one village, for all its lists. */
export function budgetKeyOf({ troopOwner, requiredUnitClass }: RankedTarget): string {
  return troopOwner === null ? `${requiredUnitClass}` : `${requiredUnitClass} of ${troopOwner}`;
}

/** Such as by their lists or villages; each group keeps the order. */
export function groupTargetsBy<Key extends keyof RankedTarget>(
  key: Key,
  targets: Iterable<RankedTarget>,
): Map<RankedTarget[Key], RankedTarget[]> {
  const groups = new Map<RankedTarget[Key], RankedTarget[]>();
  for (const target of targets) {
    const group = groups.get(target[key]);
    if (group) group.push(target);
    else groups.set(target[key], [target]);
  }
  return groups;
}
