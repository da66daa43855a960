import { isDeepStrictEqual } from 'node:util';
import { safeErrorMessage } from '../../utils/errors.ts';
import { isRecord, type JsonRecord } from '../../utils/readers.ts';
import { createJsonStore, type JsonStore, type JsonStoreOptions } from './jsonStore.ts';

/** Why a value is not taken: a code for the program, a message for the owner. */
export type Refusal = { valid: false; error: string; message: string };
export type Verdict<T> = { valid: true; value: T } | Refusal;

/** Checks one field and answers its normalised value. */
export type FieldCheck<T> = (raw: unknown, field: string) => Verdict<T>;
export type FieldChecks<S> = { readonly [K in keyof S]: FieldCheck<S[K]> };

export type SettingsResult<S> = { success: true; settings: S } | { success: false; error: string; message: string };

export type SettingsDefinition<S extends object, C> = JsonStoreOptions & {
  /** How messages name the module: "Unknown FARM setting field(s)". */
  subject: string;
  defaults: Readonly<S>;
  /** In the order in which fields are checked and written. */
  fields: FieldChecks<S>;
  /** A rule over several fields; null when it holds. */
  conflict?: (settings: S) => Refusal | null;
  /** The fields that fall back to their defaults together when stored values break the rule. */
  resetTogether?: readonly (keyof S)[] | ((settings: S) => readonly (keyof S)[]);
  /** Brings values that an older version stored up to today's rules, before they are checked. */
  upgradeStored?: (stored: JsonRecord) => JsonRecord;
  /** Keys of the file that are no settings and outlive a reset. */
  keptOnReset?: readonly string[];
  /** Fields that a reset spells out, where a file without them would mean something else. */
  writtenOnReset?: Partial<S>;
  project: (config: C, settings: S) => void;
};

export type Settings<S extends object, C> = {
  readonly defaults: Readonly<S>;
  readonly store: JsonStore;
  /** The stored values that hold, over the defaults; read afresh on every call. */
  effective(): S;
  validatePatch(patch: unknown): Verdict<S>;
  update(patch: unknown, config?: C): SettingsResult<S>;
  reset(config?: C): SettingsResult<S>;
  applyTo(config: C | undefined, settings?: S): S;
  /** Applies what another program has stored since the last time. */
  followStored(config: C): void;
};

export function refuse(error: string, message: string): Refusal {
  return { valid: false, error, message };
}

/** A module's settings file from its table of fields. */
export function defineSettings<S extends object, C>(definition: SettingsDefinition<S, C>): Settings<S, C> {
  const { subject, defaults, fields, conflict, resetTogether = [], keptOnReset = [], project } = definition;
  const names = Object.keys(fields) as (keyof S & string)[];
  const store = createJsonStore(definition);
  let applied: S | null = null;

  function effective(): S {
    const loaded = store.load();
    const stored = definition.upgradeStored?.(loaded) ?? loaded;
    const settings = structuredClone(defaults) as S;
    for (const name of names) {
      if (stored[name] === undefined) continue;
      const verdict = fields[name](stored[name], name);
      if (verdict.valid) settings[name] = verdict.value;
    }
    if (conflict?.(settings)) {
      const broken = typeof resetTogether === 'function' ? resetTogether(settings) : resetTogether;
      for (const name of broken) settings[name] = structuredClone(defaults[name]);
    }
    return settings;
  }

  function validatePatch(patch: unknown): Verdict<S> {
    if (!isRecord(patch)) return refuse('invalid-patch', 'Patch must be an object.');
    const unknown = Object.keys(patch).filter((key) => !Object.hasOwn(fields, key));
    if (unknown.length > 0) {
      return refuse('unknown-field', `Unknown ${subject} setting field(s): ${unknown.join(', ')}.`);
    }
    if (Object.keys(patch).length === 0) {
      return refuse('empty-patch', `Patch must include at least one ${subject} setting field.`);
    }
    const settings = effective();
    for (const name of names) {
      if (!Object.hasOwn(patch, name)) continue;
      const verdict = fields[name](patch[name], name);
      if (!verdict.valid) return verdict;
      settings[name] = verdict.value;
    }
    return conflict?.(settings) ?? { valid: true, value: settings };
  }

  function applyTo(config: C | undefined, settings = effective()): S {
    if (config) {
      project(config, settings);
      applied = settings;
    }
    return settings;
  }

  function saveAndApply(content: JsonRecord, config: C | undefined): SettingsResult<S> {
    try {
      store.save(content);
    } catch (error) {
      return { success: false, error: 'persistence-failed', message: safeErrorMessage(error) ?? 'not saved' };
    }
    return { success: true, settings: applyTo(config) };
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
    update(patch, config) {
      const verdict = validatePatch(patch);
      if (!verdict.valid) return { success: false, error: verdict.error, message: verdict.message };
      return saveAndApply({ ...store.load(), ...verdict.value }, config);
    },
    reset(config) {
      const stored = store.load();
      const kept = keptOnReset.filter((key) => Object.hasOwn(stored, key)).map((key) => [key, stored[key]]);
      return saveAndApply({ ...definition.writtenOnReset, ...Object.fromEntries(kept) }, config);
    },
  };
}
