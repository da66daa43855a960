/*
 * Picks the resource field to raise next and explains the verdict on each observed one.
 * createBuildPlannerPreview resolves the capital status and the configured limit, has each field
 * judged for one more level, then sorts the eligible ones and takes the first. If none is
 * eligible, explainNoSelection reduces their blockers to one reason for the village. Catalog
 * entries are found by gid, and a missing price is only a warning, so a field can be selected with
 * a null cost. Stocks and storage play no part in the choice.
 */
import {
  type BuildingCatalogEntry,
  getBuildingCatalog,
  hasSourcedMaxLevel,
} from '../../../game/catalog/buildingCatalog.ts';
import type { BuildingCosts, BuildingLevelRow } from '../../../game/catalog/buildingLevelData.ts';
import {
  type FieldLimitSettings,
  isResourceFieldGid,
  isVillageCapital,
  resolveConfiguredResourceFieldLimit,
  resolveResourceFieldGameMaxLevel,
} from '../../../game/catalog/resourceFieldLevelPolicy.ts';

/** Which resource field of a village would go up next, and why the others would not. */
export type BuildPlannerPreview = {
  readonly did: string | null;
  readonly villageName: string | null;
  /**
   * True as soon as one resource field was found. Whether the snapshot itself was partial shows in
   * warnings instead.
   */
  readonly complete: boolean;
  readonly selectedCandidate: PlannerPreviewSelection | null;
  readonly candidates: readonly PlannerPreviewCandidate[];
  /**
   * Empty when a field was selected, otherwise a single reason.
   */
  readonly blockers: readonly PlannerPreviewBlocker[];
  readonly warnings: readonly 'preview-based-on-partial-snapshot'[];
};

/** "planner-evaluation-failed" is for the preview of a village whose evaluation threw. */
type PlannerPreviewBlocker =
  | 'no-resource-fields-observed'
  | 'max-field-level-reached'
  | 'catalog-max-level-reached'
  | 'no-eligible-candidates'
  | 'planner-evaluation-failed';

type PlannerPreviewCandidate = FieldStep &
  CandidateJudgement & { readonly type: 'resource-field'; readonly aid: string };

type PlannerPreviewSelection = FieldStep & {
  readonly type: 'resource-field';
  readonly aid: string;
  readonly buildingKey: string | null;
  readonly reasonCode: 'lowest-level-selected';
  readonly reasonText: string;
  readonly cost: BuildingCosts | null;
  readonly buildTimeSeconds1x: number | null;
  readonly warnings: readonly CandidateWarning[];
};

type CandidateBlocker =
  'catalog-entry-missing' | 'max-level-unknown' | 'max-field-level-reached' | 'catalog-max-level-reached';

type CandidateWarning = 'catalog-level-data-missing';

type CandidateJudgement = {
  /**
   * Null when the catalog has no entry for the field's gid.
   */
  readonly buildingKey: string | null;
  readonly eligible: boolean;
  /**
   * Catalog problems come before a reached limit, and reasonCode takes the first.
   */
  readonly blockers: readonly CandidateBlocker[];
  readonly warnings: readonly CandidateWarning[];
  readonly reasonCode: 'eligible' | CandidateBlocker;
  readonly reasonText: string;
};

/** What the preview reads of a village's building snapshot. */
export type PlannerPreviewSnapshot = {
  readonly did?: string | null;
  readonly villageName?: string | null;
  readonly complete?: boolean;
  readonly resourceFields?: readonly { readonly aid: string; readonly gid: number; readonly level: number }[] | null;
};

type FieldStep = { readonly gid: number; readonly currentLevel: number; readonly targetLevel: number };

/**
 * A null manualMaxFieldLevel means that no limit is configured, not a limit of 0.
 */
type FieldLimits = { readonly isCapital: boolean; readonly manualMaxFieldLevel: number | null };

type Catalog = readonly BuildingCatalogEntry[] | null | undefined;

type CatalogIndex = ReadonlyMap<number, BuildingCatalogEntry>;

export function createBuildPlannerPreview({
  snapshot,
  villageConfig,
  buildConfig,
  catalog,
}: {
  readonly snapshot: PlannerPreviewSnapshot;
  readonly villageConfig: FieldLimitSettings | null;
  readonly buildConfig: FieldLimitSettings | null;
  /**
   * When it is null or left out, getBuildingCatalog supplies the entries. An empty list is used as
   * given and leaves each field without an entry.
   */
  readonly catalog?: Catalog;
}): BuildPlannerPreview {
  // buildConfig is spread last, so a currentVillage of its own would replace villageConfig.
  // Spreading null adds nothing.
  const settings = { currentVillage: villageConfig, ...buildConfig };
  const isCapital = isVillageCapital(settings);
  const manualMaxFieldLevel = resolveConfiguredResourceFieldLimit(settings);
  const candidates = evaluateResourceFieldCandidates(snapshot, { catalog, isCapital, manualMaxFieldLevel });
  // filter returns a new array, so sorting it leaves candidates in the order of the snapshot.
  const [next] = candidates.filter((candidate) => candidate.eligible).sort(byLevelThenTypeThenSlot);
  return {
    did: snapshot.did ?? null,
    villageName: snapshot.villageName ?? null,
    complete: candidates.length > 0,
    selectedCandidate: next ? selectCandidate(next, indexByGid(catalog)) : null,
    candidates,
    blockers: next ? [] : [explainNoSelection(candidates)],
    warnings: snapshot.complete === false ? ['preview-based-on-partial-snapshot'] : [],
  };
}

/** Every observed field as a candidate for one more level, in the order of the snapshot. */
function evaluateResourceFieldCandidates(
  { resourceFields }: PlannerPreviewSnapshot,
  { catalog, ...limits }: FieldLimits & { readonly catalog?: Catalog },
): PlannerPreviewCandidate[] {
  const catalogIndex = indexByGid(catalog);
  // Missing fields count as none, and other gids are dropped before they are judged. Either can
  // leave the list empty, which is reported as no-resource-fields-observed.
  return (resourceFields ?? [])
    .filter(({ gid }) => isResourceFieldGid(gid))
    .map(({ aid, gid, level }) => {
      const step = { gid, currentLevel: level, targetLevel: level + 1 };
      return { type: 'resource-field', aid, ...step, ...evaluateCandidateBlockers(step, { catalogIndex, ...limits }) };
    });
}

/**
 * The catalog check and the limit check are independent, so a field can fail both. At level 9 with
 * no entry and a configured limit of 8 it gets catalog-entry-missing and max-field-level-reached,
 * and the first gives the reason text.
 */
function evaluateCandidateBlockers(
  step: FieldStep,
  { catalogIndex, isCapital, manualMaxFieldLevel }: FieldLimits & { readonly catalogIndex: CatalogIndex },
): CandidateJudgement {
  const entry = catalogIndex.get(step.gid);
  const buildingKey = entry?.key ?? null;
  // The catalog's maximum is used only when hasSourcedMaxLevel accepts the entry. Otherwise the
  // game limit stays null and the field is blocked below, even if a configured limit would let it
  // go on.
  const gameMaxLevel = hasSourcedMaxLevel(entry) ? resolveResourceFieldGameMaxLevel(entry.maxLevel, isCapital) : null;
  // Infinity stands in for an absent limit, so the other one decides. A game limit of 10 gives 10
  // with a configured 12, and 8 with a configured 8; with neither limit the level check below
  // cannot trigger.
  const effectiveMaxLevel = Math.min(gameMaxLevel ?? Infinity, manualMaxFieldLevel ?? Infinity);
  const blockers: CandidateBlocker[] = [];
  if (!entry) blockers.push('catalog-entry-missing');
  else if (!hasSourcedMaxLevel(entry)) blockers.push('max-level-unknown');
  if (step.currentLevel >= effectiveMaxLevel) {
    // On a tie the configured limit is named, since it equals the minimum as well. A null never
    // does, so without a configured limit the catalog's is named.
    const isManual = manualMaxFieldLevel === effectiveMaxLevel;
    blockers.push(isManual ? 'max-field-level-reached' : 'catalog-max-level-reached');
  }
  const reasonCode = blockers[0] ?? 'eligible';
  return {
    buildingKey,
    eligible: blockers.length === 0,
    blockers,
    warnings: entry && !findLevel(entry, step.targetLevel) ? ['catalog-level-data-missing'] : [],
    reasonCode,
    reasonText: formatCandidateReason({
      ...step,
      reasonCode,
      buildingKey,
      maxFieldLevel: manualMaxFieldLevel,
      catalogMaxLevel: gameMaxLevel,
    }),
  };
}

function formatCandidateReason({
  reasonCode,
  gid,
  buildingKey,
  currentLevel,
  targetLevel,
  maxFieldLevel,
  catalogMaxLevel,
}: FieldStep & {
  readonly reasonCode: string;
  readonly buildingKey: string | null;
  readonly maxFieldLevel: number | null;
  readonly catalogMaxLevel: number | null;
}): string {
  const label = labelOf(gid, buildingKey);
  switch (reasonCode) {
    case 'eligible':
      return `${label} is eligible for upgrade from level ${currentLevel} to ${targetLevel}.`;
    case 'catalog-entry-missing':
      return `No catalog entry found for gid ${gid}; cannot evaluate upgrade.`;
    case 'max-level-unknown':
      return `${label} has no verified static maximum level; cannot be treated as buildable until maxLevel is verified.`;
    case 'max-field-level-reached':
      return `${label} is already at or above the configured max field level (${maxFieldLevel}).`;
    case 'catalog-max-level-reached':
      return `${label} is already at the maximum level currently allowed for this village (${catalogMaxLevel}).`;
    // reasonCode is a plain string here, so a code without its own text still gives a readable
    // sentence.
    default:
      return `${label} is blocked (${reasonCode}).`;
  }
}

function selectCandidate(
  { type, aid, gid, buildingKey, currentLevel, targetLevel, warnings }: PlannerPreviewCandidate,
  catalogIndex: CatalogIndex,
): PlannerPreviewSelection {
  // The candidate carries only the warning about a missing price, so the row is looked up again
  // here. Without it, cost and time are both null.
  const row = findLevel(catalogIndex.get(gid), targetLevel);
  const subject = `${labelOf(gid, buildingKey)}, level ${currentLevel} -> ${targetLevel}`;
  return {
    type,
    aid,
    gid,
    buildingKey,
    currentLevel,
    targetLevel,
    reasonCode: 'lowest-level-selected',
    reasonText: `Selected as the lowest-level eligible resource field (${subject}).`,
    cost: row ? { wood: row.wood, clay: row.clay, iron: row.iron, crop: row.crop } : null,
    buildTimeSeconds1x: row?.buildTimeSeconds1x ?? null,
    warnings,
  };
}

/**
 * Goes from the narrowest reason to the most general. If each field has reached the configured
 * limit, that is the answer; a mix of configured and catalog limits counts as
 * catalog-max-level-reached; a single field with neither leads to no-eligible-candidates.
 */
function explainNoSelection(candidates: readonly PlannerPreviewCandidate[]): PlannerPreviewBlocker {
  const allHave = (...codes: readonly CandidateBlocker[]) =>
    candidates.every(({ blockers }) => blockers.some((blocker) => codes.includes(blocker)));
  // Has to come before the checks below: every() holds for an empty list, so a village without
  // fields would be reported as having reached its limit.
  if (candidates.length === 0) return 'no-resource-fields-observed';
  if (allHave('max-field-level-reached')) return 'max-field-level-reached';
  if (allHave('max-field-level-reached', 'catalog-max-level-reached')) return 'catalog-max-level-reached';
  return 'no-eligible-candidates';
}

/**
 * A later key counts only when the earlier ones are equal. The aid is text and is compared as a
 * number, so 5 comes before 17, where text order would put 17 first.
 */
function byLevelThenTypeThenSlot(a: PlannerPreviewCandidate, b: PlannerPreviewCandidate): number {
  return a.currentLevel - b.currentLevel || a.gid - b.gid || Number(a.aid) - Number(b.aid);
}

function indexByGid(catalog: Catalog): CatalogIndex {
  // Should two entries share a gid, the later one in the list is kept.
  return new Map((catalog ?? getBuildingCatalog()).map((entry) => [entry.gid, entry]));
}

function findLevel(entry: BuildingCatalogEntry | undefined, level: number): BuildingLevelRow | undefined {
  // Matches the row's own level instead of its position, so the rows need no particular order and
  // may have gaps.
  return entry?.levels?.find((row) => row.level === level);
}

function labelOf(gid: number, buildingKey: string | null): string {
  return buildingKey ?? `gid ${gid}`;
}
