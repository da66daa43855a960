import { canonicalDigest } from '../../../game/catalog/canonicalJson.ts';
import { isRecord, type JsonRecord } from '../../../utils/readers.ts';
import type { AttackProtectionSettings } from '../../attackProtection/protectionFields.ts';
import type { FarmSettings } from '../../farm/farmSettings.ts';
import { MARKET_DEVICE_LOCAL_FIELDS, type MarketSettings } from '../../market/settings/marketFields.ts';
import type { NpcSettings } from '../../npcExchange/settings/npcSettingsFields.ts';
import { omitFields } from '../records.ts';

export type SharedSectionKey = (typeof PUBLISHABLE_SECTION_KEYS)[number];
export type SharedPortableKey = (typeof SHARED_SECTION_KEYS)[number];

type FieldsBySection = {
  readonly farm?: readonly (keyof FarmSettings)[];
  readonly npcExchange?: readonly (keyof NpcSettings)[];
  readonly market?: readonly (keyof MarketSettings)[];
  readonly attackProtection?: readonly (keyof AttackProtectionSettings)[];
};

export const SHARED_SETTINGS_SCHEMA = 'taloven-shared-settings';
/** The highest that this device reads. */
export const SHARED_SETTINGS_SCHEMA_VERSION = 3;
const SHARED_SETTINGS_BASE_SCHEMA_VERSION = 2;
export const SHARED_SETTINGS_MAX_BYTES = 256 * 1024;

/** The sections of a settings file that travel. */
export const SHARED_SECTION_KEYS = ['farm', 'npcExchange', 'attackProtection', 'buildTemplates'] as const;
/** In the order of the document. */
export const PUBLISHABLE_SECTION_KEYS = [...SHARED_SECTION_KEYS, 'military', 'longBreak', 'market'] as const;
export const APPLY_ORDER = [...SHARED_SECTION_KEYS, 'longBreak', 'market', 'military'] as const;

/** Each device keeps its own; every other setting of a section travels. */
const DEVICE_LOCAL_FIELDS: FieldsBySection = {
  farm: ['sendAllStartMode'],
  npcExchange: ['scheduleMode'],
  market: MARKET_DEVICE_LOCAL_FIELDS,
  attackProtection: ['voiceAttackAlertEnabled', 'telegramEnabled', 'telegramChatIds'],
};

/** They travel with the module switches, so that no revision of the settings, however old, arms anything. */
const OPERATIONAL_STATE_FIELDS: FieldsBySection = { attackProtection: ['attackDetectionEnabled', 'autoDodgeMode'] };

/** Older documents may still carry them: accepted, never applied. */
const LEGACY_SHARED_FIELDS: FieldsBySection = { ...DEVICE_LOCAL_FIELDS, ...OPERATIONAL_STATE_FIELDS };

export const SHARED_SETTINGS_ERROR_CODE = {
  PAYLOAD_EMPTY: 'shared-settings-empty',
  PAYLOAD_INVALID: 'shared-settings-invalid',
  PAYLOAD_TOO_LARGE: 'shared-settings-too-large',
  SCHEMA_UNSUPPORTED: 'shared-settings-schema-unsupported',
  CURRENT_UNREADABLE: 'shared-settings-current-unreadable',
  BACKUP_FAILED: 'shared-settings-backup-failed',
  WRITE_FAILED: 'shared-settings-write-failed',
  SECTION_UNKNOWN: 'shared-settings-section-unknown',
  WORLD_UNAVAILABLE: 'shared-settings-world-unavailable',
} as const;

/** The fields of a section that are never in the document. */
export function unsharedFieldsOf(key: SharedSectionKey): string[] {
  return [DEVICE_LOCAL_FIELDS, OPERATIONAL_STATE_FIELDS].flatMap((table) => fieldsIn(table, key));
}

export function withoutLegacyFields(key: string, section: unknown): unknown {
  return isRecord(section) ? omitFields(section, fieldsIn(LEGACY_SHARED_FIELDS, key)) : section;
}

function fieldsIn(table: FieldsBySection, section: string): readonly string[] {
  return new Map<string, readonly string[]>(Object.entries(table)).get(section) ?? [];
}

/** Leaves out the sections without a value. Only a document that needs the newest schema names it. */
export function toDocument(sections: JsonRecord, sourceWorldHost: string | null): JsonRecord {
  const schemaVersion =
    sections.market === undefined ? SHARED_SETTINGS_BASE_SCHEMA_VERSION : SHARED_SETTINGS_SCHEMA_VERSION;
  const carried = Object.entries(sections).filter(([key, value]) => key !== 'meta' && value !== undefined);
  return { meta: { schema: SHARED_SETTINGS_SCHEMA, schemaVersion, sourceWorldHost }, ...Object.fromEntries(carried) };
}

/** Of the value as it would arrive on another device, whatever the order of its members. */
export function digestOf(value: unknown): string {
  return canonicalDigest(JSON.parse(JSON.stringify(value ?? null))) ?? '';
}

export function isSameValue(a: unknown, b: unknown): boolean {
  return digestOf(a) === digestOf(b);
}
