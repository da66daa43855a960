import type { JsonRecord } from '../../../utils/readers.ts';
import { SETTINGS_TRANSFER_ERROR_CODE as CODE, type Failure, fail } from '../failure.ts';
import { keysOutside } from '../records.ts';

/** A module's settings, as a settings file carries them. What touches a store throws that store's error. */
export type PortableSection = {
  readonly key: PortableSectionKey;
  readonly fieldNames: readonly string[];
  /** They hold ids and names of one game world, which mean something else in another. */
  readonly worldBoundFieldNames: readonly string[];
  exportValue(): JsonRecord;
  /** Answers the value in its canonical form. */
  validate(raw: unknown): { success: true; value: JsonRecord } | Failure;
  /** Whether the value is for another account's villages, and would replace what is set for this one's. */
  isOfAnotherAccount?(value: JsonRecord): boolean;
  /** What the value would change among the fields that act on troops, gold or alerts by themselves. */
  describeLiveImpact(value: JsonRecord): LiveImpactChange[];
  snapshot(): SectionSnapshot;
  /** Lets the running bot know what is stored now. */
  readonly applyToConfig: (() => unknown) | null;
};

/** What a section's store held at one moment. */
export type SectionSnapshot = {
  /** Saves the value over it; what the value doesn't name stays. */
  write(value: JsonRecord): void;
  restore(): void;
  describe(value: JsonRecord): TemplateMerge | null;
  /** What writing the value would replace, and no settings file can hold. */
  listBackupExtras(value: JsonRecord): BackupExtra[];
};

export type LiveImpactChange = { section: PortableSectionKey; field: string; from: unknown; to: unknown };
export type TemplateMerge = { total: number; added: number; replaced: number };

/** A file of its own beside a backup. */
export type BackupExtra = { name: string; content: object };

export type PortableSectionKey = (typeof PORTABLE_SECTION_KEYS)[number];

/** In the order in which they are exported, checked and written. */
export const PORTABLE_SECTION_KEYS = ['general', 'farm', 'npcExchange', 'attackProtection', 'buildTemplates'] as const;

export function refuseNonObject(section: PortableSectionKey): Failure {
  return fail(CODE.INVALID_STRUCTURE, `Section "${section}" must be an object.`, { section });
}

export function refuseForeignFields(
  section: PortableSectionKey,
  raw: JsonRecord,
  fieldNames: readonly string[],
): Failure | null {
  const foreign = keysOutside(raw, fieldNames);
  const [field] = foreign;
  if (field === undefined) return null;
  const message = `Section "${section}" contains unsupported field(s): ${foreign.join(', ')}.`;
  return fail(CODE.UNSUPPORTED_FIELD, message, { section, field });
}
