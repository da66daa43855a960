/*
 * Reduces the full status snapshot to a small report on the bot, its modules, the world and the
 * build queues. The projection copies named fields, takes the running modules from the worker
 * names, and leaves villages, freshness and queues to helpers that return counts or short
 * descriptions. Everything is computed from the arguments: no clock is read and no state is kept,
 * so the same input gives the same report.
 */
import type { StatusSnapshot } from '../control/status/statusSnapshot.ts';
import { toIso } from '../utils/isoTime.ts';

/** What may leave the process of the status, each field picked by name: what the snapshot gains stays inside. */
export type LifecycleStatus = ReturnType<typeof projectLifecycleStatus>;

/**
 * Asks of the build part just the facts read below, so a caller may pass a small literal or
 * anything richer that has these fields.
 */
export type LifecycleStatusSource = Omit<StatusSnapshot, 'build'> & { build: BuildFacts };

type BuildFacts = {
  enabled: boolean;
  /** As ISO text. */
  lastSnapshotAt: string | null;
  /**
   * Reported as the active village.
   */
  lastUpdatedVillageId: string | null;
  botTaskQueue: {
    initialized: boolean;
    countsByVillageId: Readonly<Record<string, TaskCounts>>;
    /**
     * The task ids are keys here and don't reach the report; the entries are merely counted.
     */
    executionMetaByTaskId: Readonly<Record<string, AttemptFacts>>;
    /**
     * The values are never looked at, so their shape may change freely; the number of keys is what
     * counts.
     */
    errorsByVillageId: Readonly<Record<string, unknown>>;
  };
  actualQueueByVillageId: Readonly<Record<string, GameQueue>>;
};

type TaskCounts = { activeCount: number; historyCount: number; invalidCount: number };
type AttemptFacts = { unresolvedAttempt?: boolean; recoveryRequiresResolution?: boolean };
/**
 * Where activeCount is null, the length of entries stands in for it.
 */
type GameQueue = { complete: boolean; activeCount: number | null; entries: readonly unknown[] };

export type LifecycleMoment = {
  snapshot: LifecycleStatusSource;
  activeWorkerNames: readonly string[];
  /** The selected game world's address. */
  serverHost: string | null;
};

const LIFECYCLE_STATUS_SCHEMA_VERSION = 2;
/**
 * Measured without the ellipsis, so a shortened error is 201 characters long.
 */
const LONGEST_ERROR = 200;

export function projectLifecycleStatus({ snapshot, activeWorkerNames, serverHost }: LifecycleMoment) {
  const { generatedAt, processStartedAt, bot, inspection, villages, build, npcExchange } = snapshot;
  const { automatic } = npcExchange;
  // The two facts are independent: enabled comes from the snapshot, running from the worker names.
  // The name must therefore equal the worker's name exactly, or the module never shows as running.
  const moduleStatus = (name: string, { enabled }: { enabled: boolean }) => ({
    enabled,
    running: activeWorkerNames.includes(name),
  });

  return {
    schemaVersion: LIFECYCLE_STATUS_SCHEMA_VERSION,
    generatedAt: toIso(generatedAt),
    processStartedAt,
    lifecycle: { state: bot.state, lastError: shorten(bot.lastError) },
    inspection: { active: inspection.active, activatedAt: inspection.activatedAt, reason: inspection.reason },
    modules: {
      farm: moduleStatus('farm', snapshot.farm),
      build: moduleStatus('build', build),
      military: moduleStatus('military', snapshot.military),
      attackDetection: moduleStatus('attackDetection', snapshot.attackDetection),
      autoDodge: moduleStatus('autoDodge', snapshot.autoDodge),
      npcExchange: moduleStatus('npcExchange', { enabled: automatic.enabled && automatic.autoEnabled }),
      hero: moduleStatus('hero', snapshot.hero),
    },
    world: {
      serverHost,
      villageCount: villages.length,
      activeVillage: describeVillage(build.lastUpdatedVillageId, villages),
    },
    snapshotFreshness: describeFreshness(build.lastSnapshotAt, generatedAt),
    buildQueue: countTasks(build.botTaskQueue),
    actualTravianQueue: countGameQueues(Object.values(build.actualQueueByVillageId)),
  };
}

function shorten(text: string | null): string | null {
  // Null, an empty text and one of exactly 200 characters pass unchanged.
  return text && text.length > LONGEST_ERROR ? `${text.slice(0, LONGEST_ERROR)}…` : text;
}

function describeVillage(id: string | null, villages: StatusSnapshot['villages']) {
  // An id that is not among the villages is still reported, with null for its name.
  return id === null ? null : { id, name: villages.find((village) => village.id === id)?.name ?? null };
}

function describeFreshness(lastSnapshotAt: string | null, now: number) {
  // A snapshot stamped later than the report, say 13:00 against 12:00, gets age 0 instead of a
  // negative one. Null means there was no snapshot, which differs from an age of 0.
  const ageMs = lastSnapshotAt === null ? null : Math.max(0, now - Date.parse(lastSnapshotAt));
  return { lastSnapshotAt, ageMs };
}

function countTasks(queue: BuildFacts['botTaskQueue']) {
  const counts = Object.values(queue.countsByVillageId);
  const attempts = Object.values(queue.executionMetaByTaskId);
  return {
    initialized: queue.initialized,
    villagesWithTasks: counts.filter(({ activeCount }) => activeCount > 0).length,
    taskCount: sum(counts.map(({ activeCount }) => activeCount)),
    historyTaskCount: sum(counts.map(({ historyCount }) => historyCount)),
    invalidTaskCount: sum(counts.map(({ invalidCount }) => invalidCount)),
    unresolvedAttemptCount: attempts.filter(({ unresolvedAttempt }) => unresolvedAttempt).length,
    recoveryRequiresResolutionCount: attempts.filter((attempt) => attempt.recoveryRequiresResolution).length,
    errorVillageCount: Object.keys(queue.errorsByVillageId).length,
  };
}

function countGameQueues(queues: readonly GameQueue[]) {
  // Incomplete queues add nothing to the entry count. When no queue is complete, the count is 0
  // and available is false, which tells that apart from queues seen to be empty.
  const observed = queues.filter(({ complete }) => complete);
  return {
    available: observed.length > 0,
    villagesObserved: observed.length,
    villagesIncomplete: queues.length - observed.length,
    activeEntryCount: sum(observed.map(({ activeCount, entries }) => activeCount ?? entries.length)),
  };
}

function sum(numbers: readonly number[]): number {
  // Starting from 0 gives an empty list the sum 0; without it reduce would throw.
  return numbers.reduce((total, number) => total + number, 0);
}
