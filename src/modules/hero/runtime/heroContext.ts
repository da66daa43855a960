/*
 * Builds the object through which the runtime reads settings, timing, gates and the clock. Memory,
 * combat and the adventure schedule are made once per context, while settings and what derives
 * from them are looked up at each call. The memory is shared: the schedule receives the same
 * object, and liveGateInput reads leaveFailed from it. settings and liveGateInput are function
 * declarations, so the code above them can already use them.
 */
import type { Range } from '../../../config/timing.ts';
import { MINUTE_MS } from '../../../utils/durations.ts';
import { readOr } from '../../../utils/readOr.ts';
import { type AdventureSchedule, createAdventureSchedule } from '../adventures/adventureSchedule.ts';
import { createHeroCombat, type HeroCombat } from '../combat/heroCombat.ts';
import type { AutoDodgeWindowInput } from '../gate/autoDodgeWindow.ts';
import { evaluateStaticLiveGate, type LiveGateInput, type LiveGateVerdict } from '../gate/liveGate.ts';
import { heroLog } from '../heroLog.ts';
import { DISCOVERY_CODE } from '../oases/discoveryCodes.ts';
import { adventureRulesOf } from '../settings/adventureSettingRules.ts';
import { HERO_DEFAULTS, type HeroSettings, type OasisSettings } from '../settings/heroSettingsTypes.ts';
import { type HeroPacingKey, withPacing } from '../settings/pacing.ts';
import { type HeroTiming, normalizeHeroTiming } from '../timing/heroTiming.ts';
import { emptyHeroMemory, type HeroMemory } from './heroMemory.ts';
import type { HeroSurroundings } from './runtimeTypes.ts';

/** What all parts of the runtime read. Each reader looks anew, so that a change holds from the next read. */
export type HeroContext = Required<HeroSurroundings> & {
  memory: HeroMemory;
  combat: HeroCombat;
  adventures: AdventureSchedule;
  settings(): HeroSettings;
  oasisSettings(): OasisSettings;
  /** Null while it is invalid. */
  timing(): HeroTiming | null;
  intervalMinutes(key: HeroPacingKey): Range;
  /** The least time between two reads of the hero page. */
  heroReadBackoffMs(): number;
  liveGateInput(): LiveGateInput;
  staticLiveGate(): LiveGateVerdict;
  autoDodge(timing: HeroTiming): AutoDodgeWindowInput;
  drawMinutes(range: Range): number;
  drawSeconds(range: Range): number;
};

/**
 * Stands in when the timing is invalid. Both ends are equal, so a draw from it gives exactly an
 * hour.
 */
const TIMING_INVALID_RECHECK_MINUTES: Range = [60, 60];

export function createHeroContext(surroundings: HeroSurroundings): HeroContext {
  const { store, random = Math.random, now = Date.now } = surroundings;
  const memory = emptyHeroMemory();
  let loggedSettingsResets = '';

  const oasisSettings = () => settings().features.oases;
  // The pacing from the oasis settings is laid over the timing before it is normalized, so the
  // combined values are what gets checked.
  const timing = () => normalizeHeroTiming(withPacing(surroundings.getTiming(), oasisSettings())).timing;
  const intervalMinutes = (key: HeroPacingKey) => timing()?.[key] ?? TIMING_INVALID_RECHECK_MINUTES;
  // Takes the lower end of the range: [20, 40] gives 20 minutes, in milliseconds.
  const heroReadBackoffMs = () => intervalMinutes('decisionIntervalMinutes')[0] * MINUTE_MS;
  // The result is in milliseconds for both units. [10, 20] minutes with a random value of 0.25
  // gives 12.5 minutes, or 750,000 ms.
  const draw = ([min, max]: Range, unitMs: number) => Math.round((min + random() * (max - min)) * unitMs);

  // The surroundings are spread first, so that random and now with their defaults filled in
  // replace values that were left out.
  return {
    ...surroundings,
    random,
    now,
    memory,
    settings,
    oasisSettings,
    timing,
    intervalMinutes,
    heroReadBackoffMs,
    liveGateInput,
    combat: createHeroCombat(),
    adventures: createAdventureSchedule({
      store,
      memory,
      liveGateInput,
      now,
      getRules: () => adventureRulesOf(settings()),
      getHeroReadBackoffMs: heroReadBackoffMs,
    }),
    staticLiveGate() {
      // The gate needs the stored runs. If they cannot be read it answers a blocker, so a failed
      // read does not open it.
      const read = store.readRuns();
      if (!read.ok) return { allowed: false, blockers: [DISCOVERY_CODE.STATE_UNREADABLE] };
      return evaluateStaticLiveGate({ ...liveGateInput(), runs: read.state.runs, now: now() });
    },
    autoDodge: ({ autoDodgeWindowMinutes }) => ({
      snapshot: readOr(surroundings.getAutoDodgeSnapshot, null),
      windowMinutes: autoDodgeWindowMinutes,
    }),
    drawMinutes: (range) => draw(range, MINUTE_MS),
    drawSeconds: (range) => draw(range, 1_000),
  };

  function settings(): HeroSettings {
    const loaded = readOr(surroundings.loadHeroSettings, null);
    // Only the last part of each path is logged: "features.oases.enabled" appears as "enabled".
    const resets = (loaded?.resetFields ?? []).map((path) => path.split('.').at(-1)).join(', ');
    // Settings are read very often, so the same list of resets is logged once. An empty list is
    // remembered as well, so a reset that comes back later is logged again.
    if (resets && resets !== loggedSettingsResets) heroLog.info(`settings: stored fields reset to defaults: ${resets}`);
    loggedSettingsResets = resets;
    return loaded?.settings ?? HERO_DEFAULTS;
  }

  // The fallbacks lean towards blocking: if the inspection state cannot be read, it counts as
  // active.
  function liveGateInput(): LiveGateInput {
    const { mode, liveArmedServerKey, features } = settings();
    return {
      mode,
      serverKey: readOr(surroundings.getServerKey, null),
      armedServerKey: liveArmedServerKey,
      inspection: readOr(surroundings.isInspectionActive, true),
      maxSendsPerDay: features.oases.maxSendsPerDay,
      leaveFailed: memory.leaveFailed,
    };
  }
}
