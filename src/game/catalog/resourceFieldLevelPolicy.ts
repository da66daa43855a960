import { asFiniteNumber } from '../../utils/readers.ts';

const RESOURCE_FIELD_GIDS: readonly number[] = [1, 2, 3, 4];

const NON_CAPITAL_RESOURCE_FIELD_GAME_MAX_LEVEL = 10;

/** The limit every village once started with; stored without a mode it says nothing about the owner's wish. */
const LEGACY_DEFAULT_MAX_FIELD_LEVEL = 10;

type FieldLimitFields = {
  readonly isCapital?: boolean | null;
  readonly maxFieldLevelMode?: string | null;
  readonly maxFieldLevel?: number | null;
};

/** A village's own settings; those of `currentVillage` come first. */
export type FieldLimitSettings = FieldLimitFields & { readonly currentVillage?: FieldLimitFields | null };

export function isResourceFieldGid(gid: number): boolean {
  return RESOURCE_FIELD_GIDS.includes(gid);
}

/** Here an unknown mark counts as no capital: the lower field limit is the safe one. */
export function isVillageCapital(config: FieldLimitSettings | null | undefined): boolean {
  return config?.currentVillage?.isCapital === true || config?.isCapital === true;
}

function resolveResourceFieldLimitMode(config: FieldLimitSettings | null | undefined): 'manual' | 'auto' {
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

function storedLimit(config: FieldLimitSettings | null | undefined): number | null {
  return asFiniteNumber(config?.currentVillage?.maxFieldLevel) ?? asFiniteNumber(config?.maxFieldLevel);
}

function isWhole(value: unknown): value is number {
  return Number.isInteger(value);
}
