import { asBoolean, asFilledText, asFiniteNumber, isRecord, oneOf } from '../utils/readers.ts';

const ACTIVITY_MODULES = [
  'farm',
  'military',
  'build',
  'npc',
  'market',
  'hero',
  'attackDetection',
  'autoDodge',
  'session',
  'system',
] as const;

export type ActivityModule = (typeof ACTIVITY_MODULES)[number];
export type ActivityValue = string | number | boolean;
export type ActivityFields = { readonly [name: string]: ActivityValue };

/** What an event and an alert have in common: who reports what, of which village. The control page words it. */
export type ActivityEntry = {
  readonly module: ActivityModule;
  readonly kind: string;
  readonly villageId: string | null;
  readonly villageName: string | null;
  readonly params: ActivityFields;
  /** Present only when there are any. */
  readonly details?: readonly ActivityFields[];
};

type FieldsInput = { readonly [name: string]: ActivityValue | null | undefined };

/** An entry as modules report it; values that are missing, empty or not finite are left out. */
export type ActivityInput = {
  module: ActivityModule;
  /** Lower camel case, at most 48 characters. */
  kind: string;
  villageId?: string | number | null | undefined;
  villageName?: string | null | undefined;
  /** At most 8, with lower camel names. */
  params?: FieldsInput | undefined;
  details?: readonly FieldsInput[] | undefined;
};

const KIND = /^[a-z][A-Za-z0-9]{0,47}$/;
const FIELD_NAME = /^[a-z][A-Za-z0-9]{0,31}$/;
const MOST_PARAMS = 8;
const MOST_DETAILS = 30;
const MOST_DETAIL_FIELDS = 6;
const LONGEST_TEXT = 120;

const asModule = oneOf(ACTIVITY_MODULES);

/** The entry in what a module reports or a file holds; null when it names no known module, kind or parameters. */
export function readActivityEntry(raw: unknown): ActivityEntry | null {
  if (!isRecord(raw)) return null;
  const module = asModule(raw.module);
  const params = readParams(raw.params ?? {});
  if (module === null || params === null || typeof raw.kind !== 'string' || !KIND.test(raw.kind)) return null;
  const entry = {
    module,
    kind: raw.kind,
    villageId: shortText(Number.isFinite(raw.villageId) ? String(raw.villageId) : raw.villageId),
    villageName: shortText(raw.villageName),
    params,
  };
  const details = readDetails(raw.details);
  return details.length > 0 ? { ...entry, details } : entry;
}

function readParams(raw: unknown): ActivityFields | null {
  if (!isRecord(raw)) return null;
  const fields = Object.entries(raw);
  if (fields.length > MOST_PARAMS || !fields.every(([name]) => FIELD_NAME.test(name))) return null;
  return readFields(fields);
}

function readDetails(raw: unknown): ActivityFields[] {
  if (!Array.isArray(raw)) return [];
  return raw
    .slice(0, MOST_DETAILS)
    .filter(isRecord)
    .map((detail) =>
      readFields(
        Object.entries(detail).filter(([name]) => FIELD_NAME.test(name)),
        MOST_DETAIL_FIELDS,
      ),
    )
    .filter((detail) => Object.keys(detail).length > 0);
}

function readFields(fields: [string, unknown][], most = fields.length): ActivityFields {
  const read: Record<string, ActivityValue> = {};
  for (const [name, raw] of fields.slice(0, most)) {
    const value = asBoolean(raw) ?? asFiniteNumber(raw) ?? shortText(raw);
    if (value !== null) read[name] = value;
  }
  return read;
}

function shortText(raw: unknown): string | null {
  return asFilledText(raw)?.slice(0, LONGEST_TEXT) ?? null;
}
