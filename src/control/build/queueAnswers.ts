import type { OwnerRefusalReason, RetainedTask } from '../../modules/economy/store/storeTypes.ts';
import type { BuildQueueOrderMode } from '../../modules/economy/tasks/queueOrderMode.ts';
import type { ReasonDetails } from '../../modules/economy/tasks/reasonLike.ts';

export type QueueBlocker = { code: string; message?: string; details?: ReasonDetails | null };

type QueueAnswer = { ok: boolean; blocker: QueueBlocker | null };

/** Task and reason are missing where the request never reached the store. */
export type TaskAnswer = QueueAnswer & { taskId?: string | null; reason?: OwnerRefusalReason | 'queue-corrupt' | null };

export type DeleteTaskAnswer = TaskAnswer & { removed: boolean };

export type ForceDeleteTaskAnswer = DeleteTaskAnswer & { forced: boolean };

export type ResumeTaskAnswer = TaskAnswer & { resumed: boolean };

export type GoldMarkAnswer = TaskAnswer & { changed: boolean; finishWithGold: boolean | null };

export type OrderModeAnswer = QueueAnswer & { changed: boolean; villageId?: string; mode?: BuildQueueOrderMode | null };

export type ClearQueueAnswer = QueueAnswer & { removedCount: number; retainedCount: number; retained: RetainedTask[] };
