import type { BuildApprovalRecord } from '../proposals/approvalBinding.ts';
import type { BotBuildTask } from './botBuildTask.ts';
import type { TaskMetaById } from './taskMeta.ts';

/** One village of one game world; `serverHost` is the world's address exactly as the caller holds it. */
export type BuildScope = { readonly serverHost: string; readonly villageId: string };

/** All that is kept of one village's building. */
export type BotBuildTaskStoreEnvelope = BuildScope & {
  readonly schemaVersion: typeof BOT_BUILD_TASK_STORE_SCHEMA_VERSION;
  readonly kind: typeof BOT_BUILD_TASK_STORE_KIND;
  /** Raised by one with every write. */
  readonly revision: number;
  readonly imports: Readonly<Record<string, BotBuildTaskImportEntry>>;
  /** In the order of the queue. */
  readonly tasks: readonly BotBuildTask[];
  readonly taskMeta: TaskMetaById;
};

/** What was approved; it stays when its tasks are gone, so that the same approval is never queued again. */
export type BotBuildTaskImportEntry = {
  readonly candidateDigest: string;
  readonly approvalId: string;
  readonly approvalEventId: string;
  readonly importedAt: string;
  readonly taskIds: readonly string[];
  readonly approvalRecord: BuildApprovalRecord;
};

export const BOT_BUILD_TASK_STORE_SCHEMA_VERSION = 2;
export const BOT_BUILD_TASK_STORE_KIND = 'bot-build-task-store-envelope';

export function emptyEnvelope({ serverHost, villageId }: BuildScope): BotBuildTaskStoreEnvelope {
  return {
    schemaVersion: BOT_BUILD_TASK_STORE_SCHEMA_VERSION,
    kind: BOT_BUILD_TASK_STORE_KIND,
    serverHost,
    villageId,
    revision: 0,
    imports: {},
    tasks: [],
    taskMeta: {},
  };
}
