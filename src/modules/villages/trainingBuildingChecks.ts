/*
 * Turns unknown input for a village's training buildings and resource shares into typed values, or
 * refuses it with an error code and a message. The list check hands each entry to the check of a
 * single building, which reads type and ids first and the amounts last. One set of keys goes
 * through the whole list to find duplicates. The first refusal ends the check, so a caller gets
 * either the complete value or none of it.
 */
import type { TrainingBuildingEntry } from '../../config/village.ts';
import { asFilledText, asWholeNumber, isRecord, type JsonRecord, oneOf, within } from '../../utils/readers.ts';
import { refuse, type Verdict } from '../storage/settings.ts';
import {
  MAX_RESOURCE_SHARE,
  MIN_RESOURCE_SHARE,
  RESOURCE_SHARE_KEY_PATTERN,
  resourceShareKey,
  VALID_AMOUNT_MODES,
  VALID_TRAINING_BUILDING_TYPES,
} from './villageMilitary.ts';

const NUMERIC_ID_PATTERN = /^[0-9]+$/;
const LONGEST_LABEL = 40;
const MAX_RESOURCE_SHARE_ENTRIES = 50;
/**
 * Both limits are allowed values. The queue target is in seconds, so it runs from 10 minutes to 48
 * hours.
 */
const NUMBERS = [
  { field: 'amountPercent', min: 1, max: 100, error: 'invalid-amount-percent' },
  { field: 'amountPerOrder', min: 1, max: 1_000, error: 'invalid-amount-per-order' },
  { field: 'targetQueueSeconds', min: 600, max: 172_800, error: 'invalid-target-queue-seconds' },
] as const;

const TYPES = VALID_TRAINING_BUILDING_TYPES.join(', ');

const readType = oneOf(VALID_TRAINING_BUILDING_TYPES);
const readAmountMode = oneOf(VALID_AMOUNT_MODES);
const readShare = within(MIN_RESOURCE_SHARE, MAX_RESOURCE_SHARE, asWholeNumber);

/** The list that takes the place of a village's training buildings. */
export function validateTrainingBuildings(raw: unknown): Verdict<TrainingBuildingEntry[]> {
  if (!Array.isArray(raw)) return refuse('invalid-training-buildings', 'trainingBuildings must be an array.');
  const buildings: TrainingBuildingEntry[] = [];
  // Lives for one list only and is filled by the entry check, so each entry is compared with those
  // before it.
  const activeKeys = new Set<string>();
  for (const entry of raw) {
    const verdict = validateTrainingBuilding(entry, activeKeys);
    if (!verdict.valid) return verdict;
    buildings.push(verdict.value);
  }
  return { valid: true, value: buildings };
}

/** In percent, by share key; whether they fit together depends on the buildings that are switched on. */
export function validateResourceShares(raw: unknown): Verdict<Record<string, number>> {
  const error = 'invalid-military-resource-shares';
  // Null stands for no shares and gives an empty record. The fallback is needed because
  // Object.entries throws on null, and it runs before the shape is tested.
  const entries = Object.entries(raw ?? {});
  if ((raw !== null && !isRecord(raw)) || entries.length > MAX_RESOURCE_SHARE_ENTRIES) {
    return refuse(error, 'military.resourceShares must be an object of building keys to percentages.');
  }
  const shares: Record<string, number> = {};
  for (const [key, value] of entries) {
    const share = readShare(value);
    // One bad key or value refuses the whole object; no share is dropped silently.
    if (share === null || !RESOURCE_SHARE_KEY_PATTERN.test(key)) {
      return refuse(
        error,
        `military.resourceShares keys must be "type:buildingId" (${TYPES}) and values integers between ` +
          `${MIN_RESOURCE_SHARE} and ${MAX_RESOURCE_SHARE}.`,
      );
    }
    shares[key] = share;
  }
  return { valid: true, value: shares };
}

function validateTrainingBuilding(raw: unknown, activeKeys: Set<string>): Verdict<TrainingBuildingEntry> {
  if (!isRecord(raw)) return refuse('invalid-training-building', 'Each training building must be an object.');
  const type = readType(raw.type);
  if (type === null) {
    const message = `Unknown training building type: ${raw.type}. Expected one of: ${TYPES}.`;
    return refuse('invalid-training-building-type', message);
  }
  const buildingId = readNumericId(raw.buildingId);
  if (buildingId === null) return refuse('invalid-building-id', 'buildingId must be a non-empty numeric string.');
  const unitId = readNumericId(raw.unitId);
  if (unitId === null) return refuse('invalid-unit-id', 'unitId must be a non-empty numeric string.');

  // The entry is built anew from known fields, so extra ones in the input are not carried over.
  // Only a literal false switches it off; a missing value or the text "false" leaves it on.
  const building: TrainingBuildingEntry = { type, enabled: raw.enabled !== false, buildingId, unitId };
  // Entries that are switched off take no key, so a building may be listed once as active and
  // again as inactive, in either order.
  if (building.enabled) {
    const key = resourceShareKey(building);
    if (activeKeys.has(key)) {
      return refuse('duplicate-training-building', `Duplicate active ${type} entry for buildingId ${buildingId}.`);
    }
    activeKeys.add(key);
  }

  const label = asFilledText(raw.label);
  // A label never causes a refusal: one that can't be read is left out, and one of 50 characters
  // keeps its first 40.
  if (label !== null) building.label = label.slice(0, LONGEST_LABEL);
  return addAmounts(building, raw);
}

/**
 * Adds the optional amount fields to the building it is given and returns that same object. The
 * mode has to be read first, because it decides whether the percentage is required or ignored.
 */
function addAmounts(building: TrainingBuildingEntry, raw: JsonRecord): Verdict<TrainingBuildingEntry> {
  if (isGiven(raw.amountMode)) {
    const mode = readAmountMode(raw.amountMode);
    if (mode === null)
      return refuse('invalid-amount-mode', `amountMode must be one of: ${VALID_AMOUNT_MODES.join(', ')}.`);
    building.amountMode = mode;
  }
  const isPercentage = building.amountMode === 'percentage';
  // An empty string counts as missing here, so it is refused in this mode.
  if (isPercentage && !isGiven(raw.amountPercent)) {
    return refuse('invalid-amount-percent', 'amountPercent is required when amountMode is "percentage".');
  }
  for (const { field, min, max, error } of NUMBERS) {
    // Without the percentage mode a given amountPercent is skipped unchecked, so even 500 causes
    // no refusal and is not kept. An empty optional field leaves its key out of the building.
    if (!isGiven(raw[field]) || (field === 'amountPercent' && !isPercentage)) continue;
    const value = within(min, max, asWholeNumber)(raw[field]);
    if (value === null) return refuse(error, `${field} must be an integer between ${min} and ${max}.`);
    building[field] = value;
  }
  return { valid: true, value: building };
}

/**
 * Tells a field left empty from one with a value. Zero and false count as given, so an
 * amountPerOrder of 0 reaches the range check and is refused instead of being ignored.
 */
function isGiven(raw: unknown): boolean {
  return raw !== undefined && raw !== null && raw !== '';
}

/**
 * Ids stay text and are not converted: "007" is kept as it is, while "12a" and "-3" give null.
 */
function readNumericId(raw: unknown): string | null {
  const id = asFilledText(raw);
  return id !== null && NUMERIC_ID_PATTERN.test(id) ? id : null;
}
