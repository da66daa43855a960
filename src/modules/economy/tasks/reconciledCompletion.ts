import { BUILD_ACTION_TYPE } from '../../../game/catalog/buildAction.ts';
import type { ResourceGroupBuildAction, SingleSlotBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import { BOT_BUILD_TASK_LIFECYCLE_ERROR, type BotBuildTask, type BotBuildTaskLifecycleResult } from './botBuildTask.ts';
import { enterStatus, refuseChange, unchanged } from './botBuildTaskLifecycle.ts';
import { unsupportedFields } from './recordFields.ts';

/** What a fresh read showed of a task whose whole target stands. */
export type ReconciliationEvidence = {
  readonly intendedServerHost: string;
  readonly intendedVillageId: string;
  readonly taskId: string;
  readonly observedIdentity: {
    readonly affectedSlotIds?: readonly number[];
    readonly slotId?: number;
    readonly buildingKey?: string | null;
    /** Where a building that was to be constructed stands already. */
    readonly satisfiedBySlotId?: number;
  };
  /** For a resource group, one for each of its fields. */
  readonly observedLevel: number | null | readonly (number | null)[];
  readonly targetLevel: number;
  readonly capturedAt: string;
  readonly evaluatedAt: string;
};

/** Tells such a completion apart, in the history, from one that the bot's own press brought about. */
const RECONCILIATION_COMPLETION_REASON_CODE = 'build-task-observed-already-satisfied';

const ERROR = BOT_BUILD_TASK_LIFECYCLE_ERROR;

const RECONCILIATION_EVIDENCE_FIELDS: readonly (keyof ReconciliationEvidence)[] = [
  'intendedServerHost',
  'intendedVillageId',
  'taskId',
  'observedIdentity',
  'observedLevel',
  'targetLevel',
  'capturedAt',
  'evaluatedAt',
];

/** The one way to completed that does not pass through running; it invents no attempt. */
export function transitionBotBuildTaskToReconciledCompletion(
  task: BotBuildTask,
  evidence: ReconciliationEvidence,
): BotBuildTaskLifecycleResult {
  const from = task.lifecycle.status;
  const to = 'completed';
  if (from === to) return unchanged(task);
  if (from === 'skipped' || from === 'held') return refuseChange(ERROR.TRANSITION_NOT_ALLOWED, { from, to });
  if (!isValidReconciliationEvidence(evidence, task)) return refuseChange(ERROR.RECONCILIATION_EVIDENCE_INVALID);
  return enterStatus(task, { to, evidence: { code: RECONCILIATION_COMPLETION_REASON_CODE, details: evidence } });
}

/** Whether the evidence fits itself and this task; that the read is real and fresh is the caller's duty. */
function isValidReconciliationEvidence(evidence: ReconciliationEvidence, task: BotBuildTask): boolean {
  const { action } = task;
  return (
    unsupportedFields(evidence, RECONCILIATION_EVIDENCE_FIELDS).length === 0 &&
    evidence.intendedServerHost !== '' &&
    evidence.intendedVillageId === task.villageId &&
    evidence.taskId === task.id &&
    Date.parse(evidence.evaluatedAt) >= Date.parse(evidence.capturedAt) &&
    evidence.targetLevel === action.targetLevel &&
    ('group' in action ? provesGroup(evidence, action) : provesSlot(evidence, action))
  );
}

function provesGroup(
  { observedIdentity, observedLevel }: ReconciliationEvidence,
  { affectedSlotIds, targetLevel }: ResourceGroupBuildAction,
): boolean {
  const observed = observedIdentity.affectedSlotIds;
  return (
    observed?.length === affectedSlotIds.length &&
    observed.every((slotId) => affectedSlotIds.includes(slotId)) &&
    affectedSlotIds.every((slotId) => observed.includes(slotId)) &&
    Array.isArray(observedLevel) &&
    observedLevel.length === affectedSlotIds.length &&
    observedLevel.every((level) => reaches(level, targetLevel))
  );
}

function provesSlot(
  { observedIdentity, observedLevel }: ReconciliationEvidence,
  action: SingleSlotBuildAction,
): boolean {
  const { slotId, buildingKey, satisfiedBySlotId } = observedIdentity;
  const mayStandThere =
    satisfiedBySlotId === undefined ||
    (action.type === BUILD_ACTION_TYPE.CONSTRUCT_BUILDING &&
      Number.isInteger(satisfiedBySlotId) &&
      satisfiedBySlotId !== action.slotId);
  return (
    slotId === action.slotId &&
    buildingKey === action.buildingKey &&
    mayStandThere &&
    reaches(observedLevel, action.targetLevel)
  );
}

function reaches(level: unknown, targetLevel: number): boolean {
  return Number.isFinite(level) && Number(level) >= targetLevel;
}
