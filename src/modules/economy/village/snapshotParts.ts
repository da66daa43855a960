import { toIso } from '../../../utils/isoTime.ts';
import {
  type BuildingSnapshot,
  OTHER_VILLAGE_VIEW,
  type PerSnapshotPart,
  VIEW_PART,
  type VillageView,
} from './buildingSnapshot.ts';

export type SnapshotMerge = {
  fresh: BuildingSnapshot;
  freshView: VillageView;
  base: BuildingSnapshot | null;
  /** The merge is complete also when neither read saw the other view. */
  allowUnreadOther?: boolean;
};

type PartTimes = PerSnapshotPart<string | null>;

const PART_NOT_OBSERVED_WARNING = 'snapshot-part-not-observed';

/** How old the whole picture is; null while a part is missing. */
export function oldestSnapshotPartAt(parts: PartTimes): string | null {
  return Object.values(parts).includes(null) ? null : oldestObservedPartAt(parts);
}

/** How old what was read is; null without the queue and at least one view. */
export function oldestObservedPartAt(parts: PartTimes): string | null {
  if (!parts.travianBuildQueue || !(parts.resourceFields || parts.mainBuildingSlots)) return null;
  const times = Object.values(parts).flatMap((at) => (at ? [Date.parse(at)] : []));
  return times.every(Number.isFinite) ? toIso(Math.min(...times)) : null;
}

/** A read of one view, with the other view from an earlier read of the same village; each part keeps its own time. */
export function mergeVillageSnapshotParts({
  fresh,
  freshView,
  base,
  allowUnreadOther = false,
}: SnapshotMerge): BuildingSnapshot {
  const otherPart = VIEW_PART[OTHER_VILLAGE_VIEW[freshView]];
  const earlier = base?.did === fresh.did ? base : null;
  const other = earlier?.partsObservedAt[otherPart] ? earlier : null;
  const partsObservedAt = { ...fresh.partsObservedAt, [otherPart]: other?.partsObservedAt[otherPart] ?? null };
  return {
    ...fresh,
    [otherPart]: other?.[otherPart] ?? [],
    dorf2Diagnostics: (freshView === 'building' ? fresh : other)?.dorf2Diagnostics ?? null,
    partsObservedAt,
    oldestPartObservedAt: oldestSnapshotPartAt(partsObservedAt),
    complete: fresh.complete && (allowUnreadOther ? earlier : other)?.complete === true,
    warnings: other ? fresh.warnings : [...new Set([...fresh.warnings, PART_NOT_OBSERVED_WARNING])],
  };
}

/** Fills the view that a read left out from the stored snapshot: for screens, never for a decision. */
export function withUnreadPartsFromStored(
  snapshot: BuildingSnapshot,
  stored: BuildingSnapshot | null,
): BuildingSnapshot {
  const { resourceFields, mainBuildingSlots } = snapshot.partsObservedAt;
  if (Boolean(resourceFields) === Boolean(mainBuildingSlots)) return snapshot;
  return mergeVillageSnapshotParts({
    fresh: { ...snapshot, warnings: snapshot.warnings.filter((code) => code !== PART_NOT_OBSERVED_WARNING) },
    freshView: resourceFields ? 'resource' : 'building',
    base: stored,
  });
}
