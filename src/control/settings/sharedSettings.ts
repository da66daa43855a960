import type { SettingsAnswer } from './settingsAnswer.ts';

/** The settings of a workspace that several devices share, as far as the commands of this one use them. */
export type SharedSettings = {
  isSharedModeActive(): boolean;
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

/** For a device that shares nothing. */
export const NO_SHARED_SETTINGS: SharedSettings = Object.freeze({
  isSharedModeActive: () => false,
  publishSection: async () => ({ success: false, error: 'shared-settings-publish-failed' }) as const,
});
