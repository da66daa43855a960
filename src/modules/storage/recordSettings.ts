import { isDeepStrictEqual } from 'node:util';
import { createLogger } from '../../logging/logger.ts';
import { createProblemLog } from '../../logging/problemLog.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import { nowIso } from '../../utils/isoTime.ts';
import { isRecord } from '../../utils/readers.ts';
import { keepCopy, type StoredJson } from './jsonFile.ts';
import { createJsonStore, type JsonStore, type JsonStoreOptions } from './jsonStore.ts';
import type { FieldError, RecordVerdict } from './recordCheck.ts';

type RecordSettingsResult<S, E extends FieldError = FieldError> =
  { success: true; settings: S } | { success: false; error: string; message: string; errors: E[] };

/** Settings that came from the shared workspace were not valid here; the defaults stand in. */
export type IncomingNotice = { readonly kind: string; readonly at: string };

export type RecordSettingsDefinition<S extends object, C, E extends FieldError> = Omit<JsonStoreOptions, 'content'> & {
  defaults: Readonly<S>;
  /** Judges a whole record, from a file or another device, and answers its canonical form. */
  validate(raw: unknown): RecordVerdict<S, E>;
  /** Lays a change over the settings and judges the whole. */
  validatePatch(patch: unknown, base: S): RecordVerdict<S, E>;
  project(config: C, settings: S): void;
  /** The kind of the notice about shared settings that were not valid. */
  incomingNoticeKind: string;
  /** What the log calls the defaults that stand in for an invalid file. */
  defaultsInWords?: string;
  notSaved?: { error: string; message: string };
};

export type RecordSettings<S extends object, C, E extends FieldError = FieldError> = {
  readonly defaults: Readonly<S>;
  readonly store: JsonStore;
  /** The stored record when it holds, else the defaults; read afresh on every call. */
  effective(): S;
  isDefault(settings: unknown): boolean;
  validatePatch(patch: unknown): RecordVerdict<S, E>;
  applyTo(config: C, settings?: S): void;
  /** Applies what another program has stored since the last time. */
  followStored(config: C): void;
  /** Saves a whole record, as another device sent it. */
  write(settings: unknown, config?: C): RecordSettingsResult<S, E>;
  /** Saves the owner's change; the notice about shared settings has then done its work. */
  update(patch: unknown, config?: C): RecordSettingsResult<S, E>;
  reset(config?: C): RecordSettingsResult<S, E>;
  noteIncoming(shared: { fellBackToDefaults: boolean }): void;
  incomingNotice(): IncomingNotice | null;
};

/** Settings that hold or fall as a whole: one wrong field refuses them all, and every wrong field is named. */
export function defineRecordSettings<S extends object, C, E extends FieldError = FieldError>(
  definition: RecordSettingsDefinition<S, C, E>,
): RecordSettings<S, C, E> {
  const { defaults, validate, project, defaultsInWords = 'the defaults', notSaved } = definition;
  const store = createJsonStore({ ...definition, content: definition.label });
  const tellProblem = createProblemLog(createLogger(definition.label, '💾'));
  let notice: IncomingNotice | null = null;
  let applied: S | null = null;

  function effective(): S {
    const stored = store.inspect();
    const verdict = stored.state === 'loaded' && isRecord(stored.value) ? validate(stored.value) : null;
    tellProblem(problemOf(stored, verdict));
    return verdict?.valid ? verdict.value : structuredClone(defaults);
  }

  function problemOf(stored: StoredJson, verdict: RecordVerdict<S, E> | null): string | null {
    if (stored.state === 'missing' || verdict?.valid) return null;
    if (stored.state === 'unreadable') {
      return `Persisted file could not be read (${stored.message}); using the defaults.`;
    }
    if (!verdict) return 'Persisted file root is not an object; using the defaults.';
    return `Saved settings are invalid (${verdict.error}); using ${defaultsInWords}.`;
  }

  function save(verdict: RecordVerdict<S, E>, config: C | undefined): RecordSettingsResult<S, E> {
    if (!verdict.valid) {
      const { error, message, errors } = verdict;
      return { success: false, error, message, errors };
    }
    try {
      keepInvalidFile();
      store.save(verdict.value);
    } catch (error) {
      const failure = notSaved ?? { error: 'persistence-failed', message: safeErrorMessage(error) ?? 'not saved' };
      return { success: false, ...failure, errors: [] };
    }
    if (config) applyTo(config, verdict.value);
    return { success: true, settings: verdict.value };
  }

  /** One wrong value has put the whole file out of use; all else that the owner wrote there must outlive the save. */
  function keepInvalidFile(): void {
    const stored = store.inspect();
    if (stored.state === 'loaded' && isRecord(stored.value) && !validate(stored.value).valid) keepCopy(store.path());
  }

  function saveOwnChange(verdict: RecordVerdict<S, E>, config: C | undefined): RecordSettingsResult<S, E> {
    const result = save(verdict, config);
    if (result.success) notice = null;
    return result;
  }

  function applyTo(config: C, settings: S = effective()): void {
    project(config, structuredClone(settings));
    applied = settings;
  }

  function validatePatch(patch: unknown): RecordVerdict<S, E> {
    return definition.validatePatch(patch, effective());
  }

  return {
    defaults,
    store,
    effective,
    validatePatch,
    applyTo,
    followStored(config) {
      const settings = effective();
      if (!isDeepStrictEqual(settings, applied)) applyTo(config, settings);
    },
    isDefault(settings) {
      const verdict = validate(settings);
      return verdict.valid && isDeepStrictEqual(verdict.value, defaults);
    },
    write: (settings, config) => save(validate(settings), config),
    update: (patch, config) => saveOwnChange(validatePatch(patch), config),
    reset: (config) => saveOwnChange({ valid: true, value: structuredClone(defaults) }, config),
    incomingNotice: () => notice,
    noteIncoming({ fellBackToDefaults }) {
      const at = nowIso();
      notice = fellBackToDefaults ? { kind: definition.incomingNoticeKind, at } : null;
    },
  };
}
