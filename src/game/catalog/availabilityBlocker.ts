/*
 * Defines the reasons why a building cannot be placed or raised, as a union of plain objects that
 * each carry a code and the facts behind it. The codes live in one constant, and the types take
 * their literals from it, so a code and its shape cannot drift apart unnoticed. A small guard
 * picks out the blockers that a higher building level would lift.
 */
import type { UnsupportedPrerequisite } from './buildingCatalog.ts';
import type { CatalogTribe } from './catalogTribe.ts';

/**
 * Each code belongs to exactly one member of the union below. `as const` keeps the values as
 * literals, without which narrowing by code would be lost.
 */
export const BLOCKER_CODE = {
  PREREQUISITE_MISSING: 'prerequisite-missing',
  PREREQUISITE_LEVEL: 'prerequisite-level',
  PREREQUISITE_OBSERVATION_UNKNOWN: 'prerequisite-observation-unknown',
  PREREQUISITE_UNSUPPORTED: 'prerequisite-unsupported',
  TRIBE_NOT_ALLOWED: 'tribe-not-allowed',
  TRIBE_UNKNOWN: 'tribe-unknown',
  CAPITAL_REQUIRED: 'capital-required',
  CAPITAL_FORBIDDEN: 'capital-forbidden',
  CAPITAL_UNKNOWN: 'capital-unknown',
  BUILDING_CONFLICT: 'building-conflict',
  CONFLICT_OBSERVATION_UNKNOWN: 'conflict-observation-unknown',
  ALREADY_BUILT: 'already-built',
  OBSERVATION_UNKNOWN: 'observation-unknown',
  MULTIPLICITY_UNKNOWN: 'multiplicity-unknown',
  NO_COMPATIBLE_SLOT: 'no-compatible-slot',
  PLACEMENT_UNKNOWN: 'placement-unknown',
  RESOURCE_FIELD_PLACEMENT_UNKNOWN: 'resource-field-placement-unknown',
  ADDITIONAL_INSTANCE_THRESHOLD: 'additional-instance-threshold',
} as const;

/**
 * Turns constant names into their string values, so `Code<'CAPITAL_REQUIRED'>` is
 * 'capital-required'. A name that the constant lacks fails to compile.
 */
type Code<Name extends keyof typeof BLOCKER_CODE> = (typeof BLOCKER_CODE)[Name];

/** Something the village or the context cannot prove; it locks, and never counts as permission. */
export type UnknownContextBlocker = {
  type: 'unknown-context';
  code: Code<
    | 'PREREQUISITE_OBSERVATION_UNKNOWN'
    | 'TRIBE_UNKNOWN'
    | 'CAPITAL_UNKNOWN'
    | 'CONFLICT_OBSERVATION_UNKNOWN'
    | 'OBSERVATION_UNKNOWN'
    | 'MULTIPLICITY_UNKNOWN'
    | 'PLACEMENT_UNKNOWN'
    | 'RESOURCE_FIELD_PLACEMENT_UNKNOWN'
  >;
  field: string;
  buildingKey?: string;
  gid?: number;
};

/**
 * Both codes carry the two levels, so a reader can handle a missing building and one that is too
 * low alike.
 */
export type PrerequisiteBlocker = {
  type: 'prerequisite';
  code: Code<'PREREQUISITE_MISSING' | 'PREREQUISITE_LEVEL'>;
  buildingKey: string;
  requiredLevel: number;
  observedLevel: number;
};

/**
 * Narrow by `code` where the exact shape matters: 'capital' and 'single-instance' each stand for
 * two members, and only one of the single-instance pair carries levels.
 */
export type AvailabilityBlocker =
  | UnknownContextBlocker
  | PrerequisiteBlocker
  | {
      type: 'unsupported-prerequisite';
      code: Code<'PREREQUISITE_UNSUPPORTED'>;
      buildingKey: string;
      conditions: readonly UnsupportedPrerequisite[];
    }
  | {
      type: 'tribe';
      code: Code<'TRIBE_NOT_ALLOWED'>;
      tribe: CatalogTribe;
      tribesAllowed: readonly CatalogTribe[];
    }
  | { type: 'capital'; code: Code<'CAPITAL_REQUIRED'>; rule: 'required'; observedIsCapital: false }
  | { type: 'capital'; code: Code<'CAPITAL_FORBIDDEN'>; rule: 'forbidden'; observedIsCapital: true }
  | { type: 'conflict'; code: Code<'BUILDING_CONFLICT'>; buildingKey?: string; gid?: number }
  | { type: 'single-instance'; code: Code<'ALREADY_BUILT'>; buildingKey: string }
  | {
      type: 'single-instance';
      code: Code<'ADDITIONAL_INSTANCE_THRESHOLD'>;
      buildingKey: string;
      requiredLevel: number;
      observedLevel: number;
    }
  | { type: 'placement'; code: Code<'NO_COMPATIBLE_SLOT'>; reason: 'no-empty-slot' };

/**
 * Accepts anything with a code, yet promises the key and both levels to the caller on the strength
 * of that code alone. Unsupported and unobserved prerequisites are left out because they carry no
 * levels.
 */
export function isMissingPrerequisite(blocker: { readonly code: string }): blocker is PrerequisiteBlocker {
  return blocker.code === BLOCKER_CODE.PREREQUISITE_MISSING || blocker.code === BLOCKER_CODE.PREREQUISITE_LEVEL;
}
