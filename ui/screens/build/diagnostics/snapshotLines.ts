/*
 * Describes in translated lines what was last read of a village's buildings: how old it is,
 * whether it is complete, which parts are absent and which warnings came with it. The reconciled
 * state shares the lines on completeness and warnings, while the overview covers all villages. A
 * part counts as unobserved only if the snapshot carries the matching warning and the part has no
 * read time. Ages are measured against the `nowMs` that the caller passes in, so nothing here
 * reads the clock.
 */
import type { BuildStatus } from '../../../../src/control/build/buildStatusTypes.ts';
import type { StoredBuildingSnapshot } from '../../../../src/modules/economy/store/storedBuildingSnapshot.ts';
import type { SnapshotPart } from '../../../../src/modules/economy/village/buildingSnapshot.ts';
import type { ReconciledBuildState } from '../../../../src/modules/economy/village/reconciledBuildState.ts';
import { translate } from '../../../i18n/translate.ts';
import type { Facts } from '../../../parts/build/facts.ts';
import { formatDirectAge, parseTime } from '../../../parts/build/formats.ts';
import { formatDateTime } from '../../../parts/format.ts';
import { snapshotSourceLabel } from '../../../parts/snapshotSource.ts';

/**
 * The least that is needed to tell which parts went unread, so callers can pass any object with
 * these two fields.
 */
type ReadParts = { warnings: readonly string[]; partsObservedAt: Facts };

/**
 * Without this warning getUnobservedViewParts reports nothing, even if a read time is absent.
 */
export const BUILD_SNAPSHOT_PART_NOT_OBSERVED_WARNING = 'snapshot-part-not-observed';

/**
 * These names are also property names of the snapshot, keys of SKIP_WARNINGS and pieces of text
 * keys, so a change here must be made in all of those places.
 */
const BUILD_SNAPSHOT_VIEW_PARTS = ['resourceFields', 'mainBuildingSlots'] as const;
/**
 * Any of these codes marks its part as not scanned, even when the part has a read time.
 */
const SKIP_WARNINGS = {
  resourceFields: ['not-on-dorf1-resource-fields-skipped', 'resource-fields-read-failed'],
  mainBuildingSlots: ['dorf2-slots-skipped-unknown-village', 'main-building-slots-read-failed'],
};
/** Parts that were read further apart have an age each. */
const BUILD_SNAPSHOT_AGE_SPLIT_MS = 60_000;

export function getBuildOverviewLines({
  lastSnapshotAt,
  lastUpdatedVillageId,
  snapshotsByVillageId,
}: BuildStatus): string[] {
  return [
    translate('build.snapshot.last', { value: formatBuildOpsTimestamp(lastSnapshotAt) }),
    translate('build.snapshot.lastVillage', { value: lastUpdatedVillageId ?? '-' }),
    translate('build.snapshot.villageCount', { count: Object.keys(snapshotsByVillageId).length }),
  ];
}

/** What was last read of a village, and how far to trust it. */
export function getVillageBuildingSnapshotLines(snapshot: StoredBuildingSnapshot | null, nowMs: number): string[] {
  if (!snapshot) return [translate('build.snapshot.notScanned')];
  const { warnings, activeBuildCount: active, buildQueueLimit: limit } = snapshot;
  const unread = getUnobservedViewParts(snapshot);
  // This is empty when the warning is there but both view parts have a read time; the line then
  // says that some part wasn't observed without naming it.
  const parts = unread.map(partLabel).join(', ');
  const missingIds = snapshot.dorf2Diagnostics?.missingSlotIds ?? [];
  const notRead = parts
    ? translate('build.snapshot.partNotObserved', { parts })
    : translate('build.snapshot.partNotObservedUnknown');
  return [
    describeFreshness(snapshot, nowMs),
    describeCompleteness(snapshot),
    ...BUILD_SNAPSHOT_VIEW_PARTS.map((part) => {
      // Two separate signs lead to the same text: the part has no read time under the general
      // warning, or one of its own skip codes is present.
      const isSkipped = unread.includes(part) || SKIP_WARNINGS[part].some((code) => warnings.includes(code));
      return translate(isSkipped ? `build.snapshot.${part}NotScanned` : `build.snapshot.${part}`, {
        count: snapshot[part].length,
      });
    }),
    ...(warnings.includes(BUILD_SNAPSHOT_PART_NOT_OBSERVED_WARNING) ? [notRead] : []),
    ...(missingIds.length > 0 ? [translate('build.snapshot.missingSlots', { ids: missingIds.join(', ') })] : []),
    active === null
      ? translate('build.snapshot.queueUnknown')
      : translate(limit === null ? 'build.snapshot.queueNoLimit' : 'build.snapshot.queue', {
          active,
          limit: limit ?? '',
        }),
    translate('shell.resources.warehouseCapacity', { value: snapshot.warehouseCapacity ?? '-' }),
    translate('shell.resources.granaryCapacity', { value: snapshot.granaryCapacity ?? '-' }),
    describeWarnings(snapshot),
  ];
}

/**
 * The reconciled state gets no line on its age, just completeness and warnings.
 */
export function getReconciliationDiagnosticsLines(state: ReconciledBuildState | null): string[] {
  return state
    ? [describeCompleteness(state), describeWarnings(state)]
    : [translate('build.reconciliation.unavailable')];
}

export function getBuildSnapshotUnobservedViewPartLabels(snapshot: ReadParts): string[] {
  return getUnobservedViewParts(snapshot).map(partLabel);
}

export function formatBuildOpsTimestamp(time: string | null): string {
  const atMs = parseTime(time);
  return atMs === null ? '-' : formatDateTime(atMs);
}

/**
 * Gives one age for the whole snapshot when its parts were read close together, otherwise the
 * oldest and the newest part with an age each. Sources are named only if every timed part has one.
 */
function describeFreshness(
  { oldestPartObservedAt, partsObservedAt, partsSource }: StoredBuildingSnapshot,
  nowMs: number,
): string {
  const oldestMs = parseTime(oldestPartObservedAt);
  if (oldestMs === null) return translate('build.snapshot.ageUnknown');
  // The build queue is timed too, although it isn't a view part. Parts without a read time drop
  // out here, so they can't distort the newest age.
  const timed = [...BUILD_SNAPSHOT_VIEW_PARTS, 'travianBuildQueue' as const].flatMap((part) => {
    const atMs = parseTime(partsObservedAt[part]);
    return atMs === null ? [] : { part, atMs, source: partsSource[part] };
  });
  // With no timed part this is -Infinity, but `oldest` is then undefined and the branch for a
  // single age returns before the number is shown.
  const newestMs = Math.max(...timed.map(({ atMs }) => atMs));
  // The stored oldest time may match none of these three parts; there is then no part to name, and
  // the single age is used.
  const oldest = timed.find(({ atMs }) => atMs === oldestMs);
  const latest = timed.filter(({ atMs }) => atMs === newestMs);
  // On a tie the queue is named as the newest part; otherwise the first in list order.
  const newest = latest.find(({ part }) => part === 'travianBuildQueue') ?? latest[0];
  // `every` is true for an empty list, hence the check on the length.
  const isSourced = timed.length > 0 && timed.every(({ source }) => source);
  // Parts read 59 seconds apart share one age, that of the older; at exactly 60 seconds they are
  // split.
  if (!oldest || !newest || newestMs - oldestMs < BUILD_SNAPSHOT_AGE_SPLIT_MS) {
    // The set names a source once when several parts share it.
    const source = [...new Set(timed.map((one) => snapshotSourceLabel(one.source)))].join(', ');
    return translate(isSourced ? 'build.snapshot.ageSourced' : 'build.snapshot.age', {
      age: formatAge(oldestMs, nowMs),
      source,
    });
  }
  return translate(isSourced ? 'build.snapshot.agesSourced' : 'build.snapshot.ages', {
    oldestAge: formatAge(oldestMs, nowMs),
    oldestPart: partLabel(oldest.part),
    oldestSource: snapshotSourceLabel(oldest.source),
    newestAge: formatAge(newestMs, nowMs),
    newestPart: partLabel(newest.part),
    newestSource: snapshotSourceLabel(newest.source),
  });
}

function formatAge(atMs: number, nowMs: number): string {
  // A read time ahead of `nowMs` counts as 0 seconds instead of a negative age. Fractions are cut
  // off, so 59.9 seconds still reads as 59 and stays below the switch to formatDirectAge.
  const seconds = Math.max(0, Math.floor((nowMs - atMs) / 1000));
  return seconds < 60 ? translate('build.snapshot.ageSeconds', { seconds }) : formatDirectAge(atMs, nowMs);
}

function getUnobservedViewParts({ warnings, partsObservedAt }: ReadParts) {
  if (!warnings.includes(BUILD_SNAPSHOT_PART_NOT_OBSERVED_WARNING)) return [];
  return BUILD_SNAPSHOT_VIEW_PARTS.filter((part) => parseTime(partsObservedAt[part]) === null);
}

function describeCompleteness({ complete }: { complete: boolean }): string {
  return translate('build.snapshot.complete', { value: translate(complete ? 'common.yes' : 'common.no') });
}

/**
 * The codes are shown untranslated, unlike those of the planner preview.
 */
function describeWarnings({ warnings }: { warnings: readonly string[] }): string {
  return warnings.length > 0
    ? translate('build.snapshot.warnings', { codes: warnings.join(', ') })
    : translate('build.snapshot.noWarnings');
}

/**
 * Each part name that reaches this needs a text under the same prefix, the queue included.
 */
function partLabel(part: SnapshotPart): string {
  return translate(`build.snapshot.part.${part}`);
}
