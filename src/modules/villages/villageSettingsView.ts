/*
 * Translates village records into the settings that the owner edits and back. settingsOf completes
 * a record with defaults, so that checks and patches work on full values, and toVillageFields
 * shortens the result again for storage. toUiVillage runs both steps and adds the identity of the
 * village, so the view leaves out the same defaults as the stored record while its training
 * buildings stay complete.
 */
import type {
  TrainingBuildingEntry,
  TrainingBuildingType,
  VillageMilitary,
  VillageRecord,
} from '../../config/village.ts';
import { asDecimal, oneOf } from '../../utils/readers.ts';
import { isHidden } from './villageListMerge.ts';
import {
  DEFAULT_MILITARY_MODE,
  type NormalizedMilitary,
  normalizeMilitaryConfig,
  VALID_AMOUNT_MODES,
} from './villageMilitary.ts';

/** What the owner sets for one village. */
export type VillageSettings = {
  enabled: boolean;
  /**
   * Null can come from reading a record, but a patch can't set it.
   */
  maxFieldLevel: number | null;
  maxFieldLevelMode: 'auto' | 'manual' | null;
  military: Omit<NormalizedMilitary, 'mode' | 'isLegacy'> & Pick<VillageMilitary, 'mode'>;
};

/** The settings as a village record holds them. */
export type VillageFields = Omit<VillageSettings, 'military'> & { military: VillageMilitary };

/** A village's settings as the control page and other devices see them. */
export type VillageSettingsView = Omit<VillageSettings, 'military'> & {
  id: string;
  name: string;
  availableInSidebar: boolean;
  isCapital: boolean;
  military: Omit<VillageMilitary, 'trainingBuildings'> & { trainingBuildings: TrainingBuildingView[] };
};

export type TrainingBuildingView = {
  type: TrainingBuildingType;
  enabled: boolean;
  buildingId: string;
  unitId: string;
  amountMode: (typeof VALID_AMOUNT_MODES)[number];
  amountPerOrder: number | null;
  amountPercent: number | null;
  /**
   * Left out when there is no target, unlike the amounts, which are then null.
   */
  targetQueueSeconds?: number;
  label: string;
};

export const VALID_MAX_FIELD_LEVEL_MODES = ['auto', 'manual'] as const;

const readFieldLevelMode = oneOf(VALID_MAX_FIELD_LEVEL_MODES);
const readAmountMode = oneOf(VALID_AMOUNT_MODES);

/** As the owner sees them: a change of one writes the others back in this form. */
export function settingsOf(village: VillageRecord) {
  // Sets isLegacy aside, which is no setting, and takes mode out because it is narrowed below.
  const { isLegacy: _, mode, ...military } = normalizeMilitaryConfig(village);
  const trainingBuildings = military.trainingBuildings.map(toUiTrainingBuilding);
  // Any mode other than 'live' becomes the default, and a village counts as enabled unless the
  // record says false. Using satisfies keeps the exact type of the training buildings, which
  // toUiVillage needs.
  return {
    enabled: village.enabled !== false,
    maxFieldLevel: asDecimal(village.maxFieldLevel),
    maxFieldLevelMode: readFieldLevelMode(village.maxFieldLevelMode),
    military: { ...military, mode: mode === 'live' ? mode : DEFAULT_MILITARY_MODE, trainingBuildings },
  } satisfies VillageSettings;
}

/** What says nothing more than the default is left out. */
export function toVillageFields({ military, ...fields }: VillageSettings): VillageFields {
  const { enabled, mode, trainingBuildings, resourceMode, cropThreshold, resourceShares } = military;
  // These three are written in every case; the fields below only when they differ from the
  // default.
  const stored: VillageMilitary = { enabled, mode, trainingBuildings };
  if (resourceMode === 'military') stored.resourceMode = resourceMode;
  // Only null means no threshold, so a threshold of 0 is stored.
  if (cropThreshold !== null) stored.cropThreshold = cropThreshold;
  if (Object.keys(resourceShares).length > 0) stored.resourceShares = { ...resourceShares };
  return { ...fields, military: stored };
}

export function toUiVillage(village: VillageRecord): VillageSettingsView {
  const settings = settingsOf(village);
  // The stored form drops fields at their default, such as resourceMode 'economy', and the view is
  // built from it to match.
  const { military, ...fields } = toVillageFields(settings);
  return {
    id: village.id,
    name: village.name,
    availableInSidebar: !isHidden(village),
    isCapital: village.isCapital === true,
    ...fields,
    military: { ...military, trainingBuildings: settings.military.trainingBuildings },
  };
}

/**
 * Fills each gap with a fixed value: enabled unless false, ids as text, 'fixed' for an amount mode
 * that can't be read, and an empty label. An update stores entries in this form.
 */
function toUiTrainingBuilding(entry: TrainingBuildingEntry): TrainingBuildingView {
  const { type, enabled, buildingId, unitId, amountMode, amountPerOrder, amountPercent, label } = entry;
  const targetQueueSeconds = asDecimal(entry.targetQueueSeconds);
  return {
    type,
    enabled: enabled !== false,
    buildingId: String(buildingId ?? ''),
    unitId: String(unitId ?? ''),
    amountMode: readAmountMode(amountMode) ?? 'fixed',
    amountPerOrder: asDecimal(amountPerOrder),
    amountPercent: asDecimal(amountPercent),
    ...(targetQueueSeconds !== null && { targetQueueSeconds }),
    label: label ?? '',
  };
}
