/*
 * Builds the decision, adventure and pacing overviews from the hero's store, settings and timing.
 * Each stored file gets a section of its own, so one that can't be read blanks that section and
 * leaves the others standing. Pacing is computed from timing and settings alone and needs no
 * section. Shared limits and option lists are copied on the way out, so a caller that changes its
 * overview doesn't change the rules.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { ADVENTURE_READ_STALE_MS } from '../adventures/adventureRead.ts';
import type { HeroContext } from '../runtime/heroContext.ts';
import { ADVENTURE_SETTING_LIMITS } from '../settings/adventureSettingRules.ts';
import { ADVENTURE_ORDERS, HERO_DEFAULTS } from '../settings/heroSettingsTypes.ts';
import { effectivePacing, HERO_PACING_LIMITS, pacingDefaults } from '../settings/pacing.ts';
import type { StateRead } from '../state/heroStore.ts';
import { type OasisRun, RUN_OUTCOME, type RunRecord } from '../state/runRecords.ts';
import type { AdventuresOverview, DecisionOverview, PacingOverview, Section } from './overviewTypes.ts';

const LAST_RUNS_SHOWN = 10;

/**
 * Widened to plain strings, so that `includes` accepts the outcome of any run.
 */
const OASIS_OUTCOMES: readonly string[] = Object.values(RUN_OUTCOME);

/**
 * `show` is called only after a successful read. Its content is spread after `available`, so it
 * must not carry a field of that name.
 */
export function sectionOf<State, Content>(read: StateRead<State>, show: (state: State) => Content): Section<Content> {
  return read.ok ? { available: true, ...show(read.state) } : { available: false };
}

export function decisionOverview({ store }: HeroContext): DecisionOverview {
  const { ok, hero } = store.readHeroSnapshot();
  // The filter runs before the cut to ten, so runs of other kinds take no places. Of twelve oasis
  // runs the last ten are kept, then turned round: the twelfth comes first, the third last.
  const isOasisRun = (run: RunRecord): run is OasisRun => OASIS_OUTCOMES.includes(run.outcome);
  return {
    decision: sectionOf(
      store.readDecision(),
      ({ lastDecision, lastFullDecision = null, lastStop, lastSend = null }) => ({
        lastDecision,
        lastFullDecision,
        lastStop,
        lastSend,
      }),
    ),
    attributes: ok ? { available: true, hero } : { available: false },
    lastRuns: sectionOf(store.readRuns(), ({ runs }) => ({
      runs: runs.filter(isOasisRun).slice(-LAST_RUNS_SHOWN).reverse(),
    })),
  };
}

export function adventuresOverview(context: HeroContext): AdventuresOverview {
  return sectionOf(context.store.readAdventures(), (state) => {
    const { lastRead, lastAttempt, lastTask = null, lastPress = null, away = null } = state;
    const { adventures, oases } = context.settings().features;
    const { enabled: _enabled, ...settingDefaults } = HERO_DEFAULTS.features.adventures;
    // Planned only when the adventure file was readable. A plan without a time yields a null
    // `nextAt`.
    const { due, code, atMs } = context.adventures.planAdventure();
    return {
      lastRead,
      lastAttempt,
      lastTask,
      lastPress,
      away,
      settingDefaults,
      staleAfterHours: ADVENTURE_READ_STALE_MS / 3_600_000,
      settings: { ...adventures },
      orderOptions: [...ADVENTURE_ORDERS],
      sharedMinHealthPercent: oases.minHealthPercent,
      settingLimits: structuredClone(ADVENTURE_SETTING_LIMITS),
      plan: { due, code, nextAt: atMs === undefined ? null : toIso(atMs) },
    };
  });
}

export function pacingOverview({ getTiming, oasisSettings }: HeroContext): PacingOverview {
  return {
    values: effectivePacing(getTiming(), oasisSettings()),
    defaults: pacingDefaults(getTiming()),
    limits: structuredClone(HERO_PACING_LIMITS),
  };
}
