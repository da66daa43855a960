import type { BuildStatus } from '../../../../src/control/build/buildStatusTypes.ts';
import type { ActualBuildQueueEntry } from '../../../../src/modules/economy/village/actualBuildQueue.ts';
import { findBuildingName } from '../../../parts/build/labels.ts';
import { type ConstructionTiming, createConstructionTiming } from '../../../parts/constructionTiming.ts';
import type { ObservationDescriptor } from './overviewRows.ts';

/** The game's build queue of a village, as the build module last read it, without the works that are over since. */
export type ConstructionQueue = {
  works: Work[];
  /** Whether an empty queue means that nothing is built. */
  isKnown: boolean;
  observedAt: string | null;
  source: string | null;
};

export type Work = { name: string | null; levelText: string; timing: ConstructionTiming | null };

export type ConstructionDescriptor = Work & {
  state: 'busy' | 'idle' | 'unknown';
  /** Of the build queue, where that was read. */
  queueObservedAt: string | null;
  queueSource: string | null;
};

const NOTHING_READ = { name: null, levelText: '', timing: null, queueObservedAt: null, queueSource: null };

export function readConstructionQueue(build: BuildStatus | null, villageId: string, nowMs: number): ConstructionQueue {
  const queue = build?.actualQueueByVillageId[villageId];
  const reading = build?.snapshotsByVillageId[villageId];
  const observedAt = reading?.partsObservedAt.travianBuildQueue ?? reading?.snapshotAt ?? null;
  const entries = [...(queue?.entries ?? [])].sort((a, b) => (a.queuePosition ?? 0) - (b.queuePosition ?? 0));
  return {
    works: entries
      .map((entry) => describeWork(entry, observedAt))
      .filter(({ timing }) => !timing || timing.finishAtMs > nowMs),
    isKnown: queue?.complete === true,
    observedAt,
    source: reading?.partsSource.travianBuildQueue ?? null,
  };
}

/** The build queue counts before the game's overview, which names a building but no level and no time. */
export function describeConstruction(
  { works, isKnown, observedAt, source }: ConstructionQueue,
  overview: ObservationDescriptor | undefined,
): ConstructionDescriptor {
  const read = { ...NOTHING_READ, queueObservedAt: observedAt, queueSource: source };
  const [first] = works;
  if (first) return { ...read, ...first, state: 'busy' };
  if (isKnown) return { ...read, state: 'idle' };
  if (overview?.items.length) return { ...NOTHING_READ, state: 'busy', name: overview.items.join(', ') };
  return { ...NOTHING_READ, state: overview?.state === 'none' ? 'idle' : 'unknown' };
}

function describeWork(
  { buildingKey, observedBuildingKey, buildingName, targetLevel, remainingSeconds }: ActualBuildQueueEntry,
  observedAt: string | null,
) {
  return {
    name: findBuildingName(buildingKey ?? observedBuildingKey) ?? buildingName,
    levelText: targetLevel === null ? '' : `${Math.max(0, targetLevel - 1)} → ${targetLevel}`,
    timing: createConstructionTiming({ remainingSeconds, observedAt }),
  };
}
