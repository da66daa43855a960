/*
 * Builds sample actions, tasks, attempts and metadata from a few arguments and fixed defaults. The
 * village, the server host and the time come from shared constants, so a task and an attempt made
 * by separate calls belong to the same village. Actions are made first and handed to `taskOf`,
 * while attempts are handed to `metaOf`.
 */
import type { ResourceGroup } from '../../../game/catalog/buildAction.ts';
import type { ConcreteBuildAction, SingleSlotBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import { totalsOf } from '../planning/buildTotals.ts';
import type { BotBuildTask, BotBuildTaskStatus } from './botBuildTask.ts';
import type { BuildAttemptRecord } from './buildAttempt.ts';
import { normalizeReasonLike, type ReasonLike } from './reasonLike.ts';
import type { BotBuildTaskMeta } from './taskMeta.ts';

export const SCOPE = { serverHost: 'https://ts1.example.com', villageId: '20001' };
export const NOW = '2026-01-01T10:00:00.000Z';

const TRACE = { templateStepId: 'step', templateStepIndex: 0, expandedIndex: null, sourceGroup: null };

/**
 * Called in two steps: the first call fixes the action type, the second fills in slot, building
 * and level.
 */
const onSlot =
  (type: SingleSlotBuildAction['type']) =>
  (slotId: number, buildingKey: string, targetLevel: number): ConcreteBuildAction => ({
    type,
    slotId,
    buildingKey,
    targetLevel,
    ...TRACE,
  });

export const upgrade = onSlot('upgrade-building-to-level');
export const construct = onSlot('construct-building');
export const field = onSlot('upgrade-resource-field-to-level');

export function group(name: ResourceGroup, affectedSlotIds: number[], targetLevel: number): ConcreteBuildAction {
  return { type: 'upgrade-resource-group-to-level', group: name, targetLevel, affectedSlotIds, ...TRACE };
}

export function taskOf(
  id: string,
  action: ConcreteBuildAction,
  status: BotBuildTaskStatus = 'planned',
  reason?: ReasonLike,
): BotBuildTask {
  // The reason passes through the normalizer even when none was given.
  const lifecycle = { status, reason: normalizeReasonLike(reason), evidence: null, history: [] };
  return { id, villageId: SCOPE.villageId, action, source: null, lifecycle };
}

/** A press for main building 2; `outcome` is its code, and null leaves it open. */
export function attemptOf(
  outcome: string | null,
  { slotId = 26, ...changes }: Partial<BuildAttemptRecord> & { slotId?: number } = {},
): BuildAttemptRecord {
  // `slotId` is taken out of the changes because it belongs inside `nextAttempt`, not on the
  // record. The other changes are spread last and win, so a whole `nextAttempt` among them makes
  // `slotId` ineffective.
  return {
    attemptId: 'attempt',
    taskId: 'task',
    intendedServerHost: SCOPE.serverHost,
    intendedVillageId: SCOPE.villageId,
    nextAttempt: {
      type: 'upgrade-building-to-level',
      slotId,
      buildingKey: 'mainBuilding',
      currentLevel: 1,
      attemptedTargetLevel: 2,
      cost: { wood: 90, clay: 50, iron: 75, crop: 25 },
    },
    phase: 'intended',
    outcome: outcome === null ? null : { code: outcome },
    evidenceRefs: [],
    createdAt: NOW,
    ...changes,
  };
}

export function metaOf(attempts: BuildAttemptRecord[] = [], changes: Partial<BotBuildTaskMeta> = {}): BotBuildTaskMeta {
  const provenance = {
    origin: 'original',
    dependencyKind: null,
    dependencyRelationship: null,
    sourceTemplateId: null,
    cost: totalsOf([]),
    materializedEntryId: 'entry',
    importKey: 'import',
  } as const;
  // `changes` comes last, so it can replace the provenance, the attempts or the null recovery
  // flag.
  return { provenance, attempts, recovery: null, ...changes };
}
