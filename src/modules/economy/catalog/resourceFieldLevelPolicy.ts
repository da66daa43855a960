export const RESOURCE_FIELD_GIDS: readonly number[] = [1, 2, 3, 4];

export const NON_CAPITAL_RESOURCE_FIELD_GAME_MAX_LEVEL = 10;

/** The limit every village once started with; stored without a mode it says nothing about the owner's wish. */
export const LEGACY_DEFAULT_MAX_FIELD_LEVEL = 10;

type FieldLimitFields = {
  readonly isCapital?: boolean | null;
  readonly maxFieldLevelMode?: string | null;
  readonly maxFieldLevel?: number | null;
};

/** A village's own settings; those of `currentVillage` come first. */
export type FieldLimitSettings = FieldLimitFields & { readonly currentVillage?: FieldLimitFields | null };

export type EffectiveFieldMaxLevel = { effectiveMaxLevel: number | null; reachedByManualLimit: boolean };

export function isResourceFieldGid(gid: number): boolean {
  return RESOURCE_FIELD_GIDS.includes(gid);
}

/** Here an unknown mark counts as no capital: the lower field limit is the safe one. */
export function isVillageCapital(config: FieldLimitSettings | null | undefined): boolean {
  return config?.currentVillage?.isCapital === true || config?.isCapital === true;
}

export function resolveResourceFieldLimitMode(config: FieldLimitSettings | null | undefined): 'manual' | 'auto' {
  const mode = config?.currentVillage?.maxFieldLevelMode ?? config?.maxFieldLevelMode;
  if (mode === 'manual' || mode === 'auto') return mode;
  const limit = storedLimit(config);
  return limit === null || limit === LEGACY_DEFAULT_MAX_FIELD_LEVEL ? 'auto' : 'manual';
}

export function resolveConfiguredResourceFieldLimit(config: FieldLimitSettings | null | undefined): number | null {
  return resolveResourceFieldLimitMode(config) === 'manual' ? storedLimit(config) : null;
}

/** How high the game lets a field grow in this village. */
export function resolveResourceFieldGameMaxLevel(
  catalogMaxLevel: number | null | undefined,
  isCapital: boolean,
): number | null {
  if (!isWhole(catalogMaxLevel)) return null;
  return isCapital ? catalogMaxLevel : Math.min(catalogMaxLevel, NON_CAPITAL_RESOURCE_FIELD_GAME_MAX_LEVEL);
}

/** The game's maximum, lowered by the owner's limit for this village. */
export function resolveEffectiveResourceFieldMaxLevel(
  config: FieldLimitSettings | null | undefined,
  gid: number,
  catalogMaxLevel: number | null | undefined,
): EffectiveFieldMaxLevel {
  const gameMaxLevel = isResourceFieldGid(gid)
    ? resolveResourceFieldGameMaxLevel(catalogMaxLevel, isVillageCapital(config))
    : null;
  const manualLimit = resolveConfiguredResourceFieldLimit(config);
  const reachedByManualLimit = gameMaxLevel !== null && manualLimit !== null && manualLimit <= gameMaxLevel;
  return { effectiveMaxLevel: reachedByManualLimit ? manualLimit : gameMaxLevel, reachedByManualLimit };
}

function storedLimit(config: FieldLimitSettings | null | undefined): number | null {
  return [config?.currentVillage?.maxFieldLevel, config?.maxFieldLevel].find(isFiniteNumber) ?? null;
}

function isFiniteNumber(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value);
}

function isWhole(value: unknown): value is number {
  return Number.isInteger(value);
}
