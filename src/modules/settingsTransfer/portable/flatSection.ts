/*
 * Makes a portable section out of a table of fields and a module's settings store. Export reads
 * the named fields from the settings in force. Validation checks keys and shapes before it asks
 * the module's own rules, and answers a value limited to the same fields. A snapshot then keeps
 * the stored record, from which both the write and the rollback start.
 */
import { isRecord, type JsonRecord } from '../../../utils/readers.ts';
import type { JsonStore } from '../../storage/jsonStore.ts';
import type { Verdict } from '../../storage/settings.ts';
import { SETTINGS_TRANSFER_ERROR_CODE as CODE, type Failure, fail } from '../failure.ts';
import { pickFields } from '../records.ts';
import type { FieldShape } from './fieldShapes.ts';
import {
  type PortableSection,
  type PortableSectionKey,
  refuseForeignFields,
  refuseNonObject,
} from './portableSection.ts';

/** Which of a module's settings a file carries, and in which shape; each is named, so that none is left out unseen. */
export type FlatSectionFormat<S> = {
  key: PortableSectionKey;
  /**
   * `-?` demands an entry even for optional settings, so a new setting won't compile until someone
   * gives it a shape or marks it 'stays'.
   */
  fields: { readonly [Field in keyof S]-?: FieldShape | 'stays' };
  /** Where a file lacks one, the value in force stays. */
  optionalFields?: readonly FieldOf<S>[];
  /**
   * Fields whose change is listed for the owner before the import.
   */
  liveImpactFields?: readonly FieldOf<S>[];
  /**
   * Fields that the import plan leaves out unless the file fits the current world and account.
   */
  worldBoundFields?: readonly FieldOf<S>[];
};

type FieldOf<S> = keyof S & string;

/** A module's settings file. */
export type FlatSectionStore<S extends object> = {
  effective(): S;
  /** Answers the settings in force with the patch laid over them. */
  validatePatch(patch: JsonRecord): Verdict<Partial<S>>;
  store: Pick<JsonStore, 'load' | 'save'>;
  /** Adds what must stand in every record that is saved. */
  completeWrite?: (stored: JsonRecord) => JsonRecord;
  /**
   * Null when the section has nothing to carry over into the running config.
   */
  applyToConfig: (() => unknown) | null;
};

export function createFlatSettingsSection<S extends object>(
  format: FlatSectionFormat<S>,
  settings: FlatSectionStore<S>,
): PortableSection {
  const { key: section, liveImpactFields = [], worldBoundFields = [] } = format;
  const optionalFields: readonly string[] = format.optionalFields ?? [];
  const { store, completeWrite = (stored) => stored } = settings;
  // Drops the 'stays' entries. Their names are then missing from `fieldNames`, so they are neither
  // exported nor accepted from a file.
  const fields = Object.entries<FieldShape | 'stays'>(format.fields).flatMap(([name, fits]) =>
    fits === 'stays' ? [] : [{ name, fits }],
  );
  const fieldNames = fields.map(({ name }) => name);
  const exportValue = () => pickFields(settings.effective(), fieldNames);

  return {
    key: section,
    fieldNames,
    worldBoundFieldNames: worldBoundFields,
    exportValue,
    applyToConfig: settings.applyToConfig,
    validate(raw) {
      if (!isRecord(raw)) return refuseNonObject(section);
      // Shapes are checked before validatePatch because that may be more lenient, for example
      // towards numbers written as text.
      const refusal = refuseForeignFields(section, raw, fieldNames) ?? refuseMissing(raw) ?? refuseMisshapen(raw);
      if (refusal) return refusal;
      const verdict = settings.validatePatch(raw);
      // The verdict covers the settings in force with the patch on top, so it is cut back to the
      // portable fields. An optional field that the file lacks gets its current value this way.
      if (verdict.valid) return { success: true, value: pickFields(verdict.value, fieldNames) };
      return fail(CODE.INVALID_VALUE, verdict.message, { section, field: null, reason: verdict.error });
    },
    describeLiveImpact(value) {
      const current = exportValue();
      return Object.entries(pickFields(value, liveImpactFields))
        .map(([field, to]) => ({ section, field, from: current[field], to }))
        .filter(({ from, to }) => JSON.stringify(from) !== JSON.stringify(to));
    },
    snapshot() {
      // Loaded once, when the snapshot is taken, so that must happen before the write. What is
      // saved in between would be lost, because write and restore both build on this record.
      const previous = store.load();
      return {
        // Spreading the stored record first keeps what the import doesn't carry, such as fields
        // marked 'stays' or left out as world-bound.
        write: (value) => void store.save(completeWrite({ ...previous, ...value })),
        restore: () => void store.save(previous),
        describe: () => null,
        listBackupExtras: () => [],
      };
    },
  };

  function refuseMissing(raw: JsonRecord): Failure | null {
    const missing = fieldNames.filter((name) => !Object.hasOwn(raw, name) && !optionalFields.includes(name));
    const [field] = missing;
    if (field === undefined) return null;
    const message = `Section "${section}" is missing field(s): ${missing.join(', ')}.`;
    return fail(CODE.INVALID_STRUCTURE, message, { section, field });
  }

  function refuseMisshapen(raw: JsonRecord): Failure | null {
    // A missing field is skipped here; refuseMissing has already let it through as optional.
    const field = fields.find(({ name, fits }) => Object.hasOwn(raw, name) && !fits(raw[name]))?.name;
    if (field === undefined) return null;
    return fail(CODE.INVALID_VALUE, `Section "${section}" field "${field}" has the wrong type.`, { section, field });
  }
}
