export const LONG_BREAK_MODULES = ['farm', 'build', 'military', 'hero', 'market'] as const;
export type LongBreakModule = (typeof LONG_BREAK_MODULES)[number];

/** When the bot stays away from the game for a while: how often in hours, for how many minutes. */
export type LongBreakWindow = {
  intervalMinHours: number;
  intervalMaxHours: number;
  durationMinMinutes: number;
  durationMaxMinutes: number;
};

export type LongBreakModuleSettings = LongBreakWindow & {
  /** Pause with the shared window, on a window of its own, or never. */
  mode: 'follow' | 'own' | 'never';
  /** How long before the end of a shared break the module may come back. */
  earlyReturnMinutes: number;
};

export type LongBreakSettings = LongBreakWindow & {
  enabled: boolean;
  modules: Record<LongBreakModule, LongBreakModuleSettings>;
};
