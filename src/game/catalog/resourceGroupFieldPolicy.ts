import { asFiniteNumber, isRecord } from '../../utils/readers.ts';
import type { ResourceFieldKey } from './buildAction.ts';
import type { BuildingCosts } from './buildingLevelData.ts';

export type FieldLevel = { readonly slotId: number; readonly currentLevel: number };

export type TypedFieldLevel = FieldLevel & { readonly buildingKey: ResourceFieldKey };

const STOCK_KEY_BY_FIELD_BUILDING_KEY = {
  woodcutter: 'wood',
  clayPit: 'clay',
  ironMine: 'iron',
  cropland: 'crop',
} as const satisfies Record<ResourceFieldKey, keyof BuildingCosts>;

/** What told the chosen field apart from the others at the lowest level. */
const EVEN_FIELD_SELECTION_RULE = {
  LOWEST_LEVEL: 'lowest-level',
  LOW_NET_CROP: 'low-net-crop',
  LOWEST_STOCK: 'lowest-stock',
  SLOT_ID: 'slot-id',
} as const;

type EvenFieldSelectionRule = (typeof EVEN_FIELD_SELECTION_RULE)[keyof typeof EVEN_FIELD_SELECTION_RULE];

export type FieldChoice = FieldLevel & { readonly attemptedTargetLevel: number };

export type EvenFieldChoice = FieldChoice & TypedFieldLevel & { readonly rule: EvenFieldSelectionRule };

/** All the fields that pass from one level to the next on the group's way to its target. */
export type GroupTransition = { fromLevel: number; toLevel: number; fieldCount: number; slotIds: number[] };

export type ResourceStock = { readonly [resource in keyof BuildingCosts]?: number | null };

type FieldList<Field> = readonly Field[] | null | undefined;
type GroupTarget = { fields: FieldList<FieldLevel>; targetLevel: number };

const RULE = EVEN_FIELD_SELECTION_RULE;

/** The lowest field below the target, by slot id among equals. */
export function selectNextResourceFieldUpgrade({ fields, targetLevel }: GroupTarget): FieldChoice | null {
  const [next] = lowestBelow(checked(fields), targetLevel);
  return next ? { ...levelOf(next), attemptedTargetLevel: next.currentLevel + 1 } : null;
}

/** The lowest field below the target; among equals first what the village lacks: crop production, then stock. */
export function selectNextEvenResourceFieldUpgrade(subject: {
  fields: FieldList<TypedFieldLevel>;
  targetLevel: number;
  netCrop?: number | null;
  lowNetCropFloorPerHour?: number | null;
  stock?: ResourceStock | null;
}): EvenFieldChoice | null {
  const fields = checked(subject.fields);
  if (!fields.every((field) => Object.hasOwn(STOCK_KEY_BY_FIELD_BUILDING_KEY, field.buildingKey))) return null;
  const tied = lowestBelow(fields, subject.targetLevel);
  const [first] = tied;
  if (!first) return null;
  if (tied.length === 1) return chosen(first, RULE.LOWEST_LEVEL);

  const cropland = isNetCropLow(subject) ? tied.find((field) => field.buildingKey === 'cropland') : undefined;
  if (cropland) return chosen(cropland, RULE.LOW_NET_CROP);
  const scarcest = findLowestStock(tied, subject.stock);
  return scarcest ? chosen(scarcest, RULE.LOWEST_STOCK) : chosen(first, RULE.SLOT_ID);
}

/** The village's net crop production per hour by a reader from outside, whose failure only means "unknown". */
export function readInjectedNetCrop(
  getNetCrop: ((villageId: string) => unknown) | null | undefined,
  villageId: string | number,
): number | null {
  if (!getNetCrop) return null;
  try {
    const answer = getNetCrop(String(villageId));
    return isRecord(answer) ? asFiniteNumber(answer.netCrop) : null;
  } catch {
    return null;
  }
}

export function computeResourceGroupAggregateTransitions({ fields, targetLevel }: GroupTarget): GroupTransition[] {
  const list = checked(fields);
  const lowest = resolveLowestResourceFieldLevel({ fields });
  const transitions: GroupTransition[] = [];
  if (lowest === null || !Number.isInteger(targetLevel)) return transitions;
  for (let level = lowest; level < targetLevel; level += 1) {
    const slotIds = list.filter((field) => field.currentLevel <= level).map((field) => field.slotId);
    transitions.push({ fromLevel: level, toLevel: level + 1, fieldCount: slotIds.length, slotIds });
  }
  return transitions;
}

/** How many single-level upgrades the group still needs. */
export function countRemainingResourceFieldUpgrades({ fields, targetLevel }: GroupTarget): number {
  if (!Number.isInteger(targetLevel)) return 0;
  return checked(fields).reduce((sum, field) => sum + Math.max(0, targetLevel - field.currentLevel), 0);
}

export function resolveLowestResourceFieldLevel({ fields }: { fields: FieldList<FieldLevel> }): number | null {
  const levels = checked(fields).map((field) => field.currentLevel);
  return levels.length === 0 ? null : Math.min(...levels);
}

/** The fields by slot id; none at all when a single one is doubtful, so that no choice rests on half a village. */
function checked<Field extends FieldLevel>(fields: FieldList<Field>): Field[] {
  const list = [...(fields ?? [])].sort((a, b) => a.slotId - b.slotId);
  const isSound = list.every(
    ({ slotId, currentLevel }, index) =>
      Number.isInteger(slotId) &&
      slotId > 0 &&
      slotId !== list[index - 1]?.slotId &&
      Number.isInteger(currentLevel) &&
      currentLevel >= 0,
  );
  return isSound ? list : [];
}

function lowestBelow<Field extends FieldLevel>(fields: readonly Field[], targetLevel: number): Field[] {
  if (!Number.isInteger(targetLevel)) return [];
  const lowest = Math.min(...fields.map((field) => field.currentLevel));
  return lowest < targetLevel ? fields.filter((field) => field.currentLevel === lowest) : [];
}

function isNetCropLow(subject: { netCrop?: number | null; lowNetCropFloorPerHour?: number | null }): boolean {
  const netCrop = asFiniteNumber(subject.netCrop);
  const floor = asFiniteNumber(subject.lowNetCropFloorPerHour);
  return netCrop !== null && floor !== null && netCrop < floor;
}

/** Undefined when a stock is unknown or all are equal: then the stock tells nothing. */
function findLowestStock(
  fields: readonly TypedFieldLevel[],
  stock?: ResourceStock | null,
): TypedFieldLevel | undefined {
  const amounts = fields.map((field) => asFiniteNumber(stock?.[STOCK_KEY_BY_FIELD_BUILDING_KEY[field.buildingKey]]));
  const known = amounts.filter((amount) => amount !== null);
  const lowest = Math.min(...known);
  if (known.length < fields.length || known.every((amount) => amount === lowest)) return undefined;
  return fields[amounts.indexOf(lowest)];
}

function chosen(field: TypedFieldLevel, rule: EvenFieldSelectionRule): EvenFieldChoice {
  return { ...levelOf(field), attemptedTargetLevel: field.currentLevel + 1, buildingKey: field.buildingKey, rule };
}

function levelOf({ slotId, currentLevel }: FieldLevel): FieldLevel {
  return { slotId, currentLevel };
}
