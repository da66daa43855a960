import type { LongBreakModuleSettings, LongBreakSettings, LongBreakWindow } from '../../config/longBreak.ts';

const WINDOW: LongBreakWindow = {
  intervalMinHours: 3,
  intervalMaxHours: 6,
  durationMinMinutes: 15,
  durationMaxMinutes: 45,
};

export const LONG_BREAK_SETTINGS_DEFAULTS: Readonly<LongBreakSettings> = Object.freeze({
  enabled: true,
  ...WINDOW,
  modules: Object.freeze({
    farm: followsShared(),
    build: followsShared(),
    military: followsShared(),
    /** Back early: it clears oases before the farm raids again. */
    hero: followsShared(20),
    market: followsShared(),
  }),
});

function followsShared(earlyReturnMinutes = 0): LongBreakModuleSettings {
  return Object.freeze({ mode: 'follow', earlyReturnMinutes, ...WINDOW });
}
