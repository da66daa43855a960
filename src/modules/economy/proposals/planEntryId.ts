import type { DependencyKind } from './materializedPlan.ts';

/** One level of one building that a step needs first. */
export type GeneratedWork = {
  readonly owningStepId: string;
  readonly dependencyKind: DependencyKind;
  readonly buildingKey: string;
  readonly slotId: number;
  readonly fromLevel: number;
  readonly toLevel: number;
};

/** A building step has one entry, a resource step one for each of its parts. */
export function originalEntryId(stepId: string, expandedIndex: number | null): string {
  return `original:${stepId}:${expandedIndex ?? 'building'}`;
}

/** A step that waits for storage is carried out in segments, each up to a level. */
export function segmentEntryId(entryId: string, segmentLevel: number): string {
  return `${entryId}:segment-to-${segmentLevel}`;
}

/** Names slot and levels, since two instances of one building may need the same level for one shortage. */
export function generatedEntryId(work: GeneratedWork): string {
  const { owningStepId, dependencyKind, buildingKey, slotId, fromLevel, toLevel } = work;
  return `generated:${owningStepId}:${dependencyKind}:${buildingKey}:slot${slotId}:${fromLevel}->${toLevel}`;
}
