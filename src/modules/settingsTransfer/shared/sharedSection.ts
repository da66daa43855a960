import type { Failure } from '../failure.ts';
import type { BackupExtra } from '../portable/portableSection.ts';
import type { Written } from '../rollback.ts';
import type { SharedSectionKey } from './format.ts';

/**
 * A module's settings, as the devices of a workspace share them. `remote` is the section of a document, without its
 * legacy fields; undefined stands for a section that a document doesn't carry.
 */
export type SharedSection = {
  readonly key: SharedSectionKey;
  /** This device's value as it travels. */
  build(): unknown;
  /** What counts when two devices compare their settings. */
  comparable(remote: unknown): unknown;
  receive(remote: unknown, schemaVersion: number): { success: true; incoming: IncomingSection | null } | Failure;
  localValue(villageIds: VillageIds): unknown;
  matchesLocal(remote: unknown, context: SaveContext): boolean;
  /** What takes the place of `remote` when the owner saves `nextValue`. */
  compose(remote: unknown, nextValue: unknown, context: SaveContext): ComposedSection | Failure;
};

/** A section that holds; reads what it will be written over, and throws when it can't. */
export type IncomingSection = (sameWorld: boolean) => SectionWrite;

export type SectionWrite = {
  /** What it writes over that the backup's settings file doesn't hold. */
  backupExtras: BackupExtra[];
  /** Throws when a store refuses. */
  write(progress: ApplyProgress): void;
  failureMessage: string;
  /** For when everything is written. */
  applyToConfig: (() => unknown) | null;
};

/** Where the sections note what they have done. */
export type ApplyProgress = {
  written: Written[];
  appliedSections: SharedSectionKey[];
  /** What the document carried for another world, such as "farm.yellowSwordFarmListNames". */
  skippedWorldBound: string[];
  skippedMilitaryVillages: { villageId: string; reason: 'legacy-military-record' }[];
  fellBackToDefaults: SharedSectionKey[];
};

/** The villages that a save is about; all without any. */
export type VillageIds = readonly string[] | undefined;

export type SaveContext = {
  schemaVersion: number;
  /** Whether the document's world-bound values are this device's to take and to compare. */
  sameWorld: boolean;
  mayWriteWorldBound: boolean;
  villageIds: VillageIds;
};

type ComposedSection = { success: true; value: unknown; keptRemote: string[] };
