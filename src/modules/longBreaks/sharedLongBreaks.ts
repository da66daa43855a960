import { isDeepStrictEqual } from 'node:util';
import type { LongBreakSettings } from '../../config/longBreak.ts';
import { LONG_BREAK_SETTINGS_DEFAULTS } from './longBreakDefaults.ts';

type Modules = LongBreakSettings['modules'];

export type SharedLongBreakSettings = Omit<LongBreakSettings, 'modules'> & {
  modules: Omit<Modules, 'market'> & Partial<Pick<Modules, 'market'>>;
};

/** As the settings travel: devices from before the market took breaks refuse its entry, so it goes only when it says something. */
export function toSharedLongBreakSettings(settings: LongBreakSettings): SharedLongBreakSettings {
  const { market, ...others } = structuredClone(settings.modules);
  const isDefault = isDeepStrictEqual(market, LONG_BREAK_SETTINGS_DEFAULTS.modules.market);
  return { ...settings, modules: isDefault ? others : { ...others, market } };
}
