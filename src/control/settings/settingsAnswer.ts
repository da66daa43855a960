/** What every settings command answers; a refusal is an answer, never an exception. */
export type SettingsAnswer<Success extends object> = (SettingsTaken & Success) | SettingsRefusal;

type SettingsTaken = {
  success: true;
  /** The workspace's revision that carries the change. */
  sharedRevision?: number;
};

export type SettingsRefusal = {
  success: false;
  error: string;
  /** For the owner, in English. */
  message?: string;
  /** Everything that is wrong, where the settings are judged as a whole. */
  errors?: readonly unknown[];
  /** The error once more, from the workspace. */
  reason?: string;
  /** What the workspace holds, when somebody else was quicker. */
  current?: unknown;
  sharedRevision?: number;
};
