import type { BuildTotals } from '../planning/buildTotals.ts';
import type { PlanEntry } from '../proposals/materializedPlan.ts';
import { ATTEMPT_OUTCOME_CODE, type BuildAttemptRecord, isUnresolvedAttempt } from './buildAttempt.ts';
import type { ReasonLike } from './reasonLike.ts';

/** What is kept beside a task: where it came from, and what was tried for it. */
export type BotBuildTaskMeta = {
  readonly provenance: BotBuildTaskProvenance;
  /** Oldest first, never trimmed. */
  readonly attempts: readonly BuildAttemptRecord[];
  readonly recovery?: BotBuildTaskRecoveryFlag | null;
  readonly operatorResume?: OperatorResumeRecord;
  readonly finishWithGold?: true;
  /** Only on a mark that the task inherited from the step it unblocks. */
  readonly goldMarkSource?: GoldMarkSource;
};

export type TaskMetaById = Readonly<Record<string, BotBuildTaskMeta>>;

type BotBuildTaskProvenance = Pick<
  PlanEntry,
  'origin' | 'dependencyKind' | 'dependencyRelationship' | 'sourceTemplateId'
> & { readonly cost: BuildTotals; readonly materializedEntryId: string; readonly importKey: string };

export type BotBuildTaskRecoveryFlag = {
  readonly requiresResolution: boolean;
  readonly flaggedAt: string | null;
  readonly restartId: string | null;
  readonly latestAttemptId: string | null;
  readonly reason: ReasonLike;
};

/** The first `attemptCount` attempts count as answered by the owner. */
type OperatorResumeRecord = { readonly attemptCount: number; readonly resumedAt: string };

export type GoldMarkSource = {
  readonly kind: typeof GOLD_MARK_SOURCE_KIND.INHERITED;
  readonly fromTemplateStepId: string;
  readonly fromTemplateStepIndex: number | null;
  readonly fromTaskId: string | null;
};

type Journal = Pick<BotBuildTaskMeta, 'attempts' | 'operatorResume'> | null | undefined;

export const GOLD_MARK_SOURCE_KIND = { INHERITED: 'inherited' } as const;

/** Whether nobody knows yet what came of the task's last press. */
export function hasUnresolvedAttempt(taskMeta: Journal): boolean {
  const latest = taskMeta?.attempts.at(-1);
  return latest !== undefined && isUnresolvedAttempt(latest);
}

export function readAttemptsSinceOperatorResume(taskMeta: Journal): readonly BuildAttemptRecord[] {
  return taskMeta?.attempts.slice(taskMeta.operatorResume?.attemptCount ?? 0) ?? [];
}

/** Without those that ended before their press: they changed nothing in the game, and must not hide one that did. */
export function readPressedAttemptsSinceResume(taskMeta: Journal): BuildAttemptRecord[] {
  return readAttemptsSinceOperatorResume(taskMeta).filter(
    ({ outcome }) => outcome?.code !== ATTEMPT_OUTCOME_CODE.NO_ATTEMPT_EVIDENCE,
  );
}
