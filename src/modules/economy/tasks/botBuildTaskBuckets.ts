/*
 * Sorts build tasks into a few buckets by their lifecycle status and counts them. One table maps
 * status to bucket, and the active check, the search for gold-marked work and the summary all go
 * through it, so they cannot disagree about a task.
 */
import type { BotBuildTask, BotBuildTaskStatus } from './botBuildTask.ts';
import type { BotBuildTaskStoreEnvelope } from './taskEnvelope.ts';

export type BotBuildTaskBucket = (typeof BOT_BUILD_TASK_BUCKET)[keyof typeof BOT_BUILD_TASK_BUCKET];

export type BotBuildTaskCounts = {
  activeCount: number;
  historyCount: number;
  heldCount: number;
  invalidCount: number;
  queued: number;
  blocked: number;
  executing: number;
};

export const BOT_BUILD_TASK_BUCKET = {
  QUEUED: 'queued',
  BLOCKED: 'blocked',
  EXECUTING: 'executing',
  HISTORY: 'history',
  HELD: 'held',
  INVALID: 'invalid',
} as const;

/**
 * The record type demands a bucket for each status, so a new status does not compile until it is
 * placed here.
 */
const BOT_BUILD_TASK_BUCKET_BY_STATUS: Readonly<Record<BotBuildTaskStatus, BotBuildTaskBucket>> = {
  planned: 'queued',
  waiting: 'queued',
  ready: 'queued',
  running: 'executing',
  blocked: 'blocked',
  failed: 'blocked',
  completed: 'history',
  skipped: 'history',
  held: 'held',
};

const ACTIVE_BUCKETS: readonly BotBuildTaskBucket[] = ['queued', 'blocked', 'executing'];

export function classifyBotBuildTaskBucket(task: BotBuildTask): BotBuildTaskBucket {
  // The fallback catches a status outside the table, which the types rule out but data read at run
  // time may hold.
  return BOT_BUILD_TASK_BUCKET_BY_STATUS[task.lifecycle.status] ?? BOT_BUILD_TASK_BUCKET.INVALID;
}

/** Work still to be done: a failed task is, a held one is not. */
export function isBotBuildTaskActive(task: BotBuildTask): boolean {
  return ACTIVE_BUCKETS.includes(classifyBotBuildTaskBucket(task));
}

/**
 * A null envelope gives false, a task without meta counts as unmarked, and a mark on a held or
 * finished task is ignored.
 */
export function hasActiveGoldMarkedTask(envelope: BotBuildTaskStoreEnvelope | null): boolean {
  return (
    envelope?.tasks.some((task) => isBotBuildTaskActive(task) && envelope.taskMeta[task.id]?.finishWithGold) ?? false
  );
}

export function summarizeBotBuildTaskBuckets(tasks: readonly BotBuildTask[]): BotBuildTaskCounts {
  // The keys must match the bucket values, since the loop uses the bucket as the index.
  const counts = { queued: 0, blocked: 0, executing: 0, history: 0, held: 0, invalid: 0 };
  for (const task of tasks) counts[classifyBotBuildTaskBucket(task)] += 1;
  const { queued, blocked, executing } = counts;
  return {
    activeCount: queued + blocked + executing,
    historyCount: counts.history,
    heldCount: counts.held,
    invalidCount: counts.invalid,
    queued,
    blocked,
    executing,
  };
}
