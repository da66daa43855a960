/*
 * Describes build templates and checks unknown values against that description, collecting faults
 * instead of stopping at the first. Faults of the template itself come first, then those of its
 * steps in step order. The schema version read at the top is handed down, since it decides which
 * fields and step types the steps may use. The small checks answer with lists of faults, empty
 * when all is well, so that callers can join them by spreading.
 */
import {
  isResourceGroup,
  type ResourceGroup,
  SLOT_PREFERENCE_MODE,
  type SlotPreference,
} from '../../../game/catalog/buildAction.ts';
import { getBuildingCatalogEntryByKey } from '../../../game/catalog/buildingCatalog.ts';
import { isPositiveInteger } from '../../../game/catalog/buildingDataChecks.ts';
import { type CatalogTribe, SUPPORTED_TRIBES } from '../../../game/catalog/catalogTribe.ts';
import {
  getSpecialSlotBuildingKeys,
  isOrdinaryCitySlotId,
  isResourceFieldBuildingKey,
  isResourceFieldSlotId,
  isSpecialSlotBuildingKey,
} from '../../../game/catalog/slotDomain.ts';
import { isRecord, type JsonRecord } from '../../../utils/readers.ts';

/** What a village should reach, step by step. Plain data, as it stands in the template library. */
export type BuildTemplate = {
  readonly id: string;
  readonly name: string;
  /** 2 brought the gold marks, 3 the notes and counts. */
  readonly schemaVersion: 1 | 2 | 3;
  readonly tribeApplicability: 'any' | CatalogTribe;
  /** The gold marks of the steps count only while this is true. */
  readonly finishWithGold?: boolean;
  readonly steps: readonly BuildTemplateStep[];
};

export type BuildTemplateStep = BuildingStep | ResourceGroupStep | NoteStep;

export type BuildingStep = {
  readonly id: string;
  readonly type: 'building';
  readonly buildingKey: string;
  readonly slotPreference: SlotPreference;
  readonly targetLevel: number;
  readonly finishWithGold?: boolean;
};

export type ResourceGroupStep = {
  readonly id: string;
  readonly type: 'resource-group';
  readonly group: ResourceGroup;
  readonly targetLevel: number;
  /** Only this many fields of the group, the highest ones. */
  readonly count?: number;
  readonly finishWithGold?: boolean;
};

/** A reminder for the owner; never built. */
export type NoteStep = {
  readonly id: string;
  readonly type: 'note';
  readonly buildingKey?: string;
  readonly text?: string;
  readonly textKey?: string;
};

export type BuildTemplateValidation = { valid: boolean; errors: BuildTemplateError[] };

type BuildTemplateError = {
  readonly code: BuildTemplateErrorCode;
  readonly field: string | null;
  /** The step at fault; null for the template itself. */
  readonly stepIndex: number | null;
};

type BuildTemplateErrorCode =
  | 'template-invalid'
  | 'id-required'
  | 'id-invalid'
  | 'name-required'
  | 'name-invalid'
  | 'schema-version-unsupported'
  | 'tribe-applicability-invalid'
  | 'steps-invalid'
  | 'step-invalid'
  | 'step-id-required'
  | 'step-id-invalid'
  | 'step-id-duplicate'
  | 'step-type-required'
  | 'step-type-invalid'
  | 'building-key-required'
  | 'building-key-invalid'
  | 'slot-preference-required'
  | 'slot-preference-invalid'
  | 'target-level-invalid'
  | 'resource-group-required'
  | 'resource-group-invalid'
  | 'unsupported-field'
  | 'step-unsupported-field'
  | 'gold-mark-invalid'
  | 'count-invalid'
  | 'note-text-invalid';

type Fault = readonly [code: BuildTemplateErrorCode, field: string | null];

export const BUILD_TEMPLATE_STEP_TYPE = {
  BUILDING: 'building',
  RESOURCE_GROUP: 'resource-group',
  NOTE: 'note',
} as const;

const STEP_TYPE = BUILD_TEMPLATE_STEP_TYPE;
/**
 * Typed as unknown so that `includes` takes a raw value. It compares without conversion: the text
 * "2" is no version.
 */
export const SCHEMA_VERSIONS: readonly unknown[] = [1, 2, 3];
const GOLD_MARK_SCHEMA_VERSION = 2;
const COUNT_AND_NOTE_SCHEMA_VERSION = 3;
const ID_PATTERN = /^[\w-]{1,200}$/;
/**
 * The id pattern plus the dot, so a key such as `notes.start` passes here but would fail as an id.
 */
const TEXT_KEY_PATTERN = /^[\w.-]{1,200}$/;
export const LONGEST_TEXT = 200;

/** Every structural fault of a template; whether a village can carry it out is the simulation's question. */
export function validateBuildTemplate(template: unknown): BuildTemplateValidation {
  const errors = isRecord(template)
    ? findFaults(template)
    : [{ code: 'template-invalid' as const, field: null, stepIndex: null }];
  return { valid: errors.length === 0, errors };
}

/**
 * Narrows the type by running the whole validation, so a template passes exactly when its list of
 * faults is empty.
 */
export function isValidBuildTemplate(template: unknown): template is BuildTemplate {
  return validateBuildTemplate(template).valid;
}

/** Whether every version of the app can read it. */
export function isLegacyReadableTemplate(template: unknown): boolean {
  // Looks at the version alone and says nothing about the rest of the record.
  return isRecord(template) && (template.schemaVersion === 1 || template.schemaVersion === GOLD_MARK_SCHEMA_VERSION);
}

export function isTemplateName(name: unknown): boolean {
  return isShortText(name);
}

/** The slots that steps name for themselves. */
export function fixedSlotIds(steps: readonly BuildTemplateStep[]): number[] {
  // Steps without a fixed slot add an empty list, which `flatMap` drops. A slot that two steps
  // name appears twice, in step order.
  return steps.flatMap((step) =>
    step.type === STEP_TYPE.BUILDING && step.slotPreference.mode === SLOT_PREFERENCE_MODE.FIXED
      ? [step.slotPreference.slotId]
      : [],
  );
}

function findFaults(template: JsonRecord): BuildTemplateError[] {
  const { id, name, schemaVersion, tribeApplicability, steps } = template;
  // An unknown version becomes null and checking goes on with the fields common to all versions.
  // Version 4 with `finishWithGold: true` therefore gives both `schema-version-unsupported` and
  // `unsupported-field`.
  const version = SCHEMA_VERSIONS.includes(schemaVersion) ? Number(schemaVersion) : null;
  const faults: Fault[] = [
    ...requiredFault(id, matches(ID_PATTERN), 'id-required', 'id-invalid', 'id'),
    ...requiredFault(name, isShortText, 'name-required', 'name-invalid', 'name'),
    ...fault(version === null, 'schema-version-unsupported', 'schemaVersion'),
    ...fault(!isTribeApplicability(tribeApplicability), 'tribe-applicability-invalid', 'tribeApplicability'),
    ...goldMarkFaults(template),
    ...fault(!Array.isArray(steps), 'steps-invalid', 'steps'),
    ...unsupportedFields(
      template,
      ['id', 'name', 'schemaVersion', 'tribeApplicability', 'steps', ...goldField(version)],
      'unsupported-field',
    ),
  ];
  const errors: BuildTemplateError[] = faults.map(([code, field]) => ({ code, field, stepIndex: null }));
  // Shared by all steps of one run, so that a step can be compared with those before it.
  const seen = new Set<unknown>();
  // When `steps` is no array, the fault is already recorded and the loop runs over nothing. An
  // empty array is valid.
  for (const [stepIndex, step] of (Array.isArray(steps) ? steps : []).entries()) {
    const stepFaults = isRecord(step) ? findStepFaults(step, version, seen) : ([['step-invalid', null]] as const);
    errors.push(...stepFaults.map(([code, field]) => ({ code, field, stepIndex })));
  }
  return errors;
}

function findStepFaults(step: JsonRecord, version: number | null, seen: Set<unknown>): readonly Fault[] {
  const { id, type } = step;
  // Must be read before the id is added, or each step would count as its own duplicate. With the
  // ids a, b, a only the step at index 2 is reported. An undefined id is left out below, as it
  // already counts as missing.
  const isDuplicate = seen.has(id);
  seen.add(id);
  const faults = [
    ...requiredFault(id, matches(ID_PATTERN), 'step-id-required', 'step-id-invalid', 'id'),
    ...fault(isDuplicate && id !== undefined, 'step-id-duplicate', 'id'),
  ];
  const allowsCountsAndNotes = version === COUNT_AND_NOTE_SCHEMA_VERSION;
  switch (type) {
    case STEP_TYPE.BUILDING:
      return [
        ...faults,
        ...requiredFault(
          step.buildingKey,
          isBuildingKey,
          'building-key-required',
          'building-key-invalid',
          'buildingKey',
        ),
        ...requiredFault(
          step.slotPreference,
          (preference) => isSlotPreference(preference, step.buildingKey),
          'slot-preference-required',
          'slot-preference-invalid',
          'slotPreference',
        ),
        ...fault(!isPositiveInteger(step.targetLevel), 'target-level-invalid', 'targetLevel'),
        ...goldMarkFaults(step),
        ...unsupportedFields(step, [
          'id',
          'type',
          'buildingKey',
          'slotPreference',
          'targetLevel',
          ...goldField(version),
        ]),
      ];
    case STEP_TYPE.RESOURCE_GROUP:
      // `count` is judged only in version 3. In versions 1 and 2 it isn't among the supported
      // fields, so a wrong count there gives one fault, `step-unsupported-field`, and not a second
      // one about its value.
      return [
        ...faults,
        ...requiredFault(step.group, isResourceGroup, 'resource-group-required', 'resource-group-invalid', 'group'),
        ...fault(!isPositiveInteger(step.targetLevel), 'target-level-invalid', 'targetLevel'),
        ...fault(allowsCountsAndNotes && 'count' in step && !isPositiveInteger(step.count), 'count-invalid', 'count'),
        ...goldMarkFaults(step),
        ...unsupportedFields(step, [
          'id',
          'type',
          'group',
          'targetLevel',
          ...(allowsCountsAndNotes ? ['count'] : []),
          ...goldField(version),
        ]),
      ];
    case STEP_TYPE.NOTE:
      // Before version 3 a note is an unknown type like any other, so its own fields aren't
      // examined.
      if (!allowsCountsAndNotes) return [...faults, ['step-type-invalid', 'type']];
      return [
        ...faults,
        ...fault('buildingKey' in step && !isBuildingKey(step.buildingKey), 'building-key-invalid', 'buildingKey'),
        ...fault(!hasOneNoteText(step), 'note-text-invalid', 'text'),
        ...unsupportedFields(step, ['id', 'type', 'buildingKey', 'text', 'textKey']),
      ];
    default:
      // Which fields are allowed depends on the type, so without a known type only the id faults
      // and this one are reported.
      return [...faults, [type === undefined ? 'step-type-required' : 'step-type-invalid', 'type']];
  }
}

/** A building may be fixed only to a slot where it can stand. */
function isSlotPreference(preference: unknown, buildingKey: unknown): boolean {
  // The slot can't be judged without a building, so a step that has a preference but no building
  // key gets a fault for each of the two.
  if (!isRecord(preference) || typeof buildingKey !== 'string') return false;
  const { mode, slotId, ...surplus } = preference;
  if (Object.keys(surplus).length > 0) return false;
  // Tests for the presence of the field, so even `slotId: undefined` is refused in automatic mode.
  if (mode === SLOT_PREFERENCE_MODE.AUTO) return !('slotId' in preference);
  if (mode !== SLOT_PREFERENCE_MODE.FIXED || typeof slotId !== 'number') return false;
  // Must come before the general rule: a building with a special slot is accepted only where that
  // slot lists it, and the ordinary city slots below aren't open to it.
  if (isSpecialSlotBuildingKey(buildingKey)) return getSpecialSlotBuildingKeys(slotId).includes(buildingKey);
  return isOrdinaryCitySlotId(slotId) || (isResourceFieldSlotId(slotId) && isResourceFieldBuildingKey(buildingKey));
}

/**
 * Exactly one of the two must be given. With neither, the pattern check fails because undefined is
 * no string; with both, the second line refuses.
 */
function hasOneNoteText({ text, textKey }: JsonRecord): boolean {
  if (text === undefined) return matches(TEXT_KEY_PATTERN)(textKey);
  return textKey === undefined && isShortText(text);
}

/**
 * A missing mark is fine, but null is malformed. The value is checked in every version: in version
 * 1, `true` is only an unsupported field, while a text there gives two faults.
 */
function goldMarkFaults(record: JsonRecord): readonly Fault[] {
  const isMalformed = record.finishWithGold !== undefined && typeof record.finishWithGold !== 'boolean';
  return fault(isMalformed, 'gold-mark-invalid', 'finishWithGold');
}

/**
 * Spread into the lists of supported fields: nothing for version 1 or an unknown version, the mark
 * for 2 and 3.
 */
function goldField(version: number | null): readonly string[] {
  return version !== null && version >= GOLD_MARK_SCHEMA_VERSION ? ['finishWithGold'] : [];
}

/**
 * Separates a missing value from a wrong one. Only undefined and null are missing; an empty name
 * is present and so gives `name-invalid`, not `name-required`. `accepts` isn't called for a
 * missing value.
 */
function requiredFault(
  value: unknown,
  accepts: (value: unknown) => boolean,
  required: BuildTemplateErrorCode,
  invalid: BuildTemplateErrorCode,
  field: string,
): readonly Fault[] {
  if (value === undefined || value === null) return [[required, field]];
  return fault(!accepts(value), invalid, field);
}

function fault(isFault: boolean, code: BuildTemplateErrorCode, field: string): readonly Fault[] {
  return isFault ? [[code, field]] : [];
}

/**
 * Gives one fault for each surplus key, with that key as the field. A field that is added to a
 * template or step type must also enter the list its caller passes, or templates that use it
 * become invalid.
 */
function unsupportedFields(
  record: JsonRecord,
  supported: readonly string[],
  code: BuildTemplateErrorCode = 'step-unsupported-field',
): readonly Fault[] {
  return Object.keys(record)
    .filter((name) => !supported.includes(name))
    .map((name): Fault => [code, name]);
}

const matches = (pattern: RegExp) => (value: unknown) => typeof value === 'string' && pattern.test(value);
/**
 * Blank text is refused, but the length is measured untrimmed, so spaces at the ends count towards
 * the 200.
 */
const isShortText = (value: unknown) =>
  typeof value === 'string' && value.trim() !== '' && value.length <= LONGEST_TEXT;
const isBuildingKey = (value: unknown) => typeof value === 'string' && getBuildingCatalogEntryByKey(value) !== null;
const isTribeApplicability = (value: unknown) => value === 'any' || SUPPORTED_TRIBES.some((tribe) => tribe === value);
