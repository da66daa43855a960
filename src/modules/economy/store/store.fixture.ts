/*
 * Builds approved plans from bare actions and puts them into a store for tests. `approvalOf` wraps
 * the actions in a candidate, digests it and has the real approval code make the record.
 * `queueActions` sends that record through the store's own import, so the tasks arrive by the same
 * path as an owner's plan. Either one throws when a step is refused, which ends a test at its
 * setup.
 */
import type { ConcreteBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import { totalsOf } from '../planning/buildTotals.ts';
import {
  type BuildApprovalContent,
  type BuildApprovalRecord,
  computeBuildPlanDigest,
  createApprovalRecord,
} from '../proposals/approvalBinding.ts';
import { buildOriginalEntry } from '../proposals/planEntries.ts';
import type { BuildScope } from '../tasks/taskEnvelope.ts';
import { NOW, SCOPE } from '../tasks/tasks.fixture.ts';
import type { BotBuildTaskStore } from './storeTypes.ts';

/** An approval of exactly these actions, whatever a planner would say to them. */
export function approvalOf(
  actions: readonly ConcreteBuildAction[],
  scope: BuildScope = SCOPE,
  plan: Partial<BuildApprovalContent['materializedPlan']> = {},
): BuildApprovalRecord {
  // All three totals stay those of an empty plan, whatever the actions cost.
  const none = totalsOf([]);
  // Entry ids follow the position: two actions become `entry-0` and `entry-1`. `plan` is spread
  // last, so a test can override any member of the plan, such as its blockers.
  const content: BuildApprovalContent = {
    kind: 'build-approval-candidate-content',
    schemaVersion: 1,
    templateSnapshot: { id: 'plan', name: 'Plan', schemaVersion: 1, tribeApplicability: 'any', steps: [] },
    intendedServerHost: scope.serverHost,
    intendedVillageId: scope.villageId,
    catalogIdentity: null,
    materializedPlan: {
      schemaVersion: 1,
      templateId: 'plan',
      entries: actions.map((action, index) => buildOriginalEntry(`entry-${index}`, action, [], [])),
      totals: { originalTotals: none, generatedTotals: none, combinedTotals: none },
      blockers: [],
      warnings: [],
      reviewedProposalDigest: 'reviewed',
      ...plan,
    },
  };
  // Taken after the overrides are in place, so the digest covers the content exactly as the
  // candidate carries it.
  const digest = computeBuildPlanDigest(content).digest ?? '';
  const candidate = {
    ok: true,
    kind: 'build-approval-candidate',
    schemaVersion: 1,
    content,
    digest,
    error: null,
  } as const;
  const record = createApprovalRecord({ candidate, decision: 'approved', approvedAt: NOW });
  if (!record.ok) throw new Error(record.error.code);
  return record;
}

/** Queues the actions and answers their tasks' ids. */
export function queueActions(
  store: BotBuildTaskStore,
  actions: readonly ConcreteBuildAction[],
  scope: BuildScope = SCOPE,
): readonly string[] {
  // The scope goes into the approval and into the request alike, so the two name the same village.
  const approvalRecord = approvalOf(actions, scope);
  const { blocker, taskIds } = store.importApprovedPlan({
    ...scope,
    approvalRecord,
    approvalEventId: 'event',
    importedAt: NOW,
  });
  if (blocker) throw new Error(blocker.message);
  return taskIds;
}
