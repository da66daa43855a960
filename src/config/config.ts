import { buildDefaults } from './build.ts';
import { farmDefaults } from './farm.ts';
import type { LongBreakSettings } from './longBreak.ts';
import { marketDefaults } from './market.ts';
import { militaryDefaults } from './military.ts';
import { npcExchangeDefaults } from './npcExchange.ts';
import { attackDetectionDefaults, autoDodgeDefaults, telegramDefaults } from './protection.ts';
import { type Range, timingDefaults } from './timing.ts';
import type { VillageRecord } from './village.ts';

/**
 * Everything the modules are set to, in one flat object. Built from the defaults; the settings of each module are laid
 * over it at the start and after every change, so a module reads it at the moment of use and never keeps a copy.
 */
export type Config = ReturnType<typeof createConfig>;

export function createConfig(env: NodeJS.ProcessEnv = process.env) {
  return {
    username: env.TRAVIAN_USERNAME ?? '',
    password: env.TRAVIAN_PASSWORD ?? '',
    lobbyUrl: 'https://lobby.legends.travian.com/',
    /** Answers as JSON how the world sees whoever asks; a browser proxy is checked with it. */
    ipLookupUrl: 'https://ipinfo.io/json',
    mode: 'live' as 'live' | 'dry-run' | 'observer',
    villages: [] as VillageRecord[],
    /** Whether every calculation is explained in the log. */
    debugCalculations: true,
    debugCursor: false,
    humanBehavior: {} as { longBreak?: LongBreakSettings },
    villageVisitWindowMinutes: 10,
    ...farmDefaults(),
    ...buildDefaults(),
    ...militaryDefaults(),
    timing: timingDefaults(),
    market: marketDefaults(),
    npcExchange: npcExchangeDefaults(),
    attackDetection: attackDetectionDefaults(),
    autoDodge: autoDodgeDefaults(),
    telegram: telegramDefaults(env),
  };
}

/** The account that plays, as far as the environment names it; never the values themselves. */
export function validateRequiredCredentials(env: NodeJS.ProcessEnv = process.env): {
  valid: boolean;
  missing: string[];
} {
  const missing = ['TRAVIAN_USERNAME', 'TRAVIAN_PASSWORD'].filter((name) => !env[name]);
  return { valid: missing.length === 0, missing };
}

type TimingKey = {
  [K in keyof Config['timing']]: Config['timing'][K] extends Range ? K : never;
}[keyof Config['timing']];

/** A configured interval, smaller value first; when it makes no sense, the fallback or else the key's default. */
export function getTimingInterval<Fallback extends Range | null = Range>(
  config: Pick<Config, 'timing'>,
  key: TimingKey,
  fallback?: Fallback,
): Range | Fallback {
  const pair: readonly unknown[] = config.timing[key] ?? [];
  const [first, second] = pair.slice(0, 2).map(Number);
  const usable = (value: number | undefined): value is number => Number.isFinite(value) && Number(value) > 0;
  if (usable(first) && usable(second)) return [Math.min(first, second), Math.max(first, second)];
  return fallback === undefined ? timingDefaults()[key] : fallback;
}
