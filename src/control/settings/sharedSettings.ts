import type { SettingsAnswer } from './settingsAnswer.ts';

/** The settings of a workspace that several devices share, as far as the commands of this one use them. */
export type SharedSettings = {
  isSharedModeActive(): boolean;
  /** Whether this member may change them; null before the workspace was first read. */
  mayEdit(): boolean | null;
  /** Saves on this device only what the workspace has taken. */
  publishSection<Success extends object>(change: SectionChange<Success>): Promise<SettingsAnswer<Success>>;
};

export type SectionChange<Success extends object> = {
  sectionKey: string;
  nextValue: unknown;
  commitLocal: () => SettingsAnswer<Success>;
  /** Writes over what another device has changed meanwhile. */
  reapply?: boolean;
  /** The villages whose settings the section carries; all by default. */
  villageIds?: readonly string[];
};
