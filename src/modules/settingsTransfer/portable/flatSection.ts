import { isRecord, type JsonRecord } from '../../../utils/readers.ts';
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

/** Which of a module's settings a file carries. Being stored is not enough. */
export type FlatSectionFormat = {
  key: PortableSectionKey;
  fields: Readonly<Record<string, FieldShape>>;
  /** Where a file lacks one, the value in force stays. */
  optionalFields?: readonly string[];
  liveImpactFields?: readonly string[];
  worldBoundFields?: readonly string[];
};

/** A module's settings file. */
export type FlatSectionStore = {
  readEffective(): object;
  /** Answers the settings in force with the patch laid over them. */
  validatePatch(patch: JsonRecord): Verdict<object>;
  loadPersisted(): JsonRecord;
  savePersisted(stored: JsonRecord): unknown;
  /** Adds what must stand in every record that is saved. */
  completeWrite?: (stored: JsonRecord) => JsonRecord;
  applyToConfig: (() => unknown) | null;
};

export function createFlatSettingsSection(format: FlatSectionFormat, store: FlatSectionStore): PortableSection {
  const { key: section, fields, optionalFields = [], liveImpactFields = [], worldBoundFields = [] } = format;
  const { completeWrite = (stored) => stored } = store;
  const fieldNames = Object.keys(fields);
  const exportValue = () => pickFields(store.readEffective(), fieldNames);

  return {
    key: section,
    fieldNames,
    worldBoundFieldNames: worldBoundFields,
    exportValue,
    applyToConfig: store.applyToConfig,
    validate(raw) {
      if (!isRecord(raw)) return refuseNonObject(section);
      const refusal = refuseForeignFields(section, raw, fieldNames) ?? refuseMissing(raw) ?? refuseMisshapen(raw);
      if (refusal) return refusal;
      const verdict = store.validatePatch(raw);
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
      const previous = store.loadPersisted();
      return {
        write: (value) => void store.savePersisted(completeWrite({ ...previous, ...value })),
        restore: () => void store.savePersisted(previous),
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
    const [field] = Object.entries(fields).find(([name, fits]) => Object.hasOwn(raw, name) && !fits(raw[name])) ?? [];
    if (field === undefined) return null;
    return fail(CODE.INVALID_VALUE, `Section "${section}" field "${field}" has the wrong type.`, { section, field });
  }
}
