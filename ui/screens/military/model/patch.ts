/*
 * Checks a village's military draft and turns it into the patch that a save sends. Validation
 * gives back a list of codes, each with its place, so that the message can stand beside the entry
 * it concerns. The builder runs that validation first and gives null while any error is left. Both
 * take rows through isEmitted and shares through draftResourceShares, so what is checked is also
 * what is sent.
 */
import type { TrainingBuildingType } from '../../../../src/config/village.ts';
import type { TrainingBuildingView } from '../../../../src/modules/villages/villageSettingsView.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { typedNumber } from '../../../parts/fields.ts';
import { buildingKeyOf, isEmitted, type MilitaryDraft, type MilitaryDraftRow, shareKeyOf, targetOf } from './draft.ts';

export type VillageMilitarySettingsPatch = Pick<MilitaryDraft, 'enabled' | 'mode' | 'resourceMode'> & {
  cropThreshold: number | null;
  trainingBuildings: Partial<TrainingBuildingView>[];
  resourceShares?: Record<string, number>;
};

/** It is about the village, about the row of a type, or about the extra entry at a position. */
export type MilitaryValidationError = { code: keyof typeof VALIDATION_MESSAGE_KEYS; place: ErrorPlace };
/**
 * A position counts removed extras too, so an entry keeps its number when one before it is
 * removed.
 */
export type ErrorPlace = 'village' | TrainingBuildingType | number;

/**
 * The codes of MilitaryValidationError come from these keys, so a new code needs its message here.
 */
export const VALIDATION_MESSAGE_KEYS = {
  'crop-threshold-invalid': 'military.editor.error.cropThreshold',
  'unit-invalid': 'military.editor.error.unit',
  'target-invalid': 'military.editor.error.target',
  'target-out-of-range': 'military.editor.error.target',
  'cap-invalid': 'military.editor.error.cap',
  'share-invalid': 'military.editor.error.share',
  'building-duplicate': 'military.editor.error.duplicate',
  'shares-over-100': 'military.editor.error.sharesSum',
} as const satisfies Record<string, TextKey>;

const MAX_CROP_THRESHOLD = 1_000_000;
const MAX_AMOUNT_PER_ORDER = 1_000;
const MAX_RESOURCE_SHARE = 100;

/** By the limits that the back end keeps. */
export function validateMilitaryDraft(draft: MilitaryDraft): MilitaryValidationError[] {
  const errors: MilitaryValidationError[] = [];
  const note = (code: MilitaryValidationError['code'], place: ErrorPlace) => errors.push({ code, place });
  // Keys of the entries that are switched on; they serve both the duplicate check and the sum of
  // the shares.
  const activeKeys = new Set<string>();

  if (!isEmptyOrWithin(draft.cropThreshold, -MAX_CROP_THRESHOLD, MAX_CROP_THRESHOLD))
    note('crop-threshold-invalid', 'village');
  // A row that is switched off is still checked if it is emitted, since its values go into the
  // patch as well.
  for (const row of draft.rows.filter(isEmitted)) {
    const target = targetOf(row);
    if (!/^\d+$/.test(row.unitId.trim())) note('unit-invalid', row.type);
    if (!target.ok) note(target.error, row.type);
    if (!isEmptyOrWithin(row.amountPerOrder, 1, MAX_AMOUNT_PER_ORDER)) note('cap-invalid', row.type);
    // A share of 0 is refused; an empty field is the way to have none.
    if (!isEmptyOrWithin(row.share, 1, MAX_RESOURCE_SHARE)) note('share-invalid', row.type);
    if (row.enabled) activeKeys.add(shareKeyOf(row));
  }
  // Rows have put their keys in first, so a clash between a row and an extra is noted at the
  // extra.
  for (const [position, { source, removed }] of draft.extras.entries()) {
    if (removed || !source.enabled) continue;
    // Has to be spelled as shareKeyOf spells it, or neither the duplicate nor the share would be
    // found.
    const key = `${source.type}:${source.buildingId.trim()}`;
    if (activeKeys.has(key)) note('building-duplicate', position);
    activeKeys.add(key);
  }

  const shares = draftResourceShares(draft);
  // Shares of 60 and 50 make 110 and are refused, but with the second building switched off only
  // 60 counts.
  const total = [...activeKeys].reduce((sum, key) => sum + (shares[key] ?? 0), 0);
  // A single share of 150 is reported once, as invalid, and not a second time as a sum.
  if (total > MAX_RESOURCE_SHARE && errors.every(({ code }) => code !== 'share-invalid'))
    note('shares-over-100', 'village');
  return errors;
}

/** Null for a draft that is not valid. Saved entries keep their order, and all that the editor doesn't show. */
export function buildMilitaryPatch(draft: MilitaryDraft): VillageMilitarySettingsPatch | null {
  if (validateMilitaryDraft(draft).length > 0) return null;
  const { enabled, mode, resourceMode, rows, extras } = draft;
  // Rows and extras are merged by index in the sort below, which would otherwise put all rows
  // first.
  const entries = [
    ...rows.filter(isEmitted).map((row) => ({ index: row.index, source: rowPatch(row) })),
    ...extras.filter(({ removed }) => !removed),
  ];
  const resourceShares = draftResourceShares(draft);
  // Saved shares count too: when the owner clears the last one, an empty record is sent instead of
  // no field at all.
  const hasShares = Object.keys({ ...draft.savedShares, ...resourceShares }).length > 0;
  return {
    enabled,
    mode,
    resourceMode,
    cropThreshold: typedNumber(draft.cropThreshold),
    trainingBuildings: entries.sort((one, other) => one.index - other.index).map(({ source }) => source),
    ...(hasShares && { resourceShares }),
  };
}

function rowPatch(row: MilitaryDraftRow): Partial<TrainingBuildingView> {
  const fresh: Partial<TrainingBuildingView> = { type: row.type, buildingId: buildingKeyOf(row) };
  // The old target and amount are taken out here, because an emptied field adds nothing below and
  // the saved value would otherwise stay in the patch.
  const { targetQueueSeconds: _target, amountPerOrder: _amount, ...kept } = row.source ?? fresh;
  const target = targetOf(row);
  const amountPerOrder = typedNumber(row.amountPerOrder);
  return {
    ...kept,
    enabled: row.enabled,
    unitId: row.unitId.trim(),
    ...(target.ok && target.seconds !== null && { targetQueueSeconds: target.seconds }),
    ...(amountPerOrder !== null && { amountPerOrder }),
  };
}

/**
 * Starts from a copy of the saved shares, so those of buildings without an emitted row survive; an
 * emptied field deletes its key.
 */
function draftResourceShares({ savedShares, rows }: MilitaryDraft): Record<string, number> {
  const shares = { ...savedShares };
  for (const row of rows.filter(isEmitted)) {
    const share = typedNumber(row.share);
    if (share === null) delete shares[shareKeyOf(row)];
    else shares[shareKeyOf(row)] = share;
  }
  return shares;
}

/**
 * Takes whole numbers only, so "1.5" fails, while blank text passes as not set.
 */
function isEmptyOrWithin(typed: string, min: number, max: number): boolean {
  const text = typed.trim();
  return text === '' || (/^-?\d+$/.test(text) && Number(text) >= min && Number(text) <= max);
}
