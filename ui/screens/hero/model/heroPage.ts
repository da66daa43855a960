/*
 * Turns one back-end answer, the state of the module's switch and the clock into the texts and
 * flags of the hero screen. Each key of the result is one panel, built from the same overview and
 * the same nowMs, so ages and countdowns across panels agree. The page type is inferred from the
 * projector, so a new key here reaches whatever loops over the page. A null overview is valid
 * input.
 */
import type { HeroOverview } from '../../../../src/control/hero/heroAnswers.ts';
import { translate } from '../../../i18n/translate.ts';
import { NOT_AVAILABLE } from '../../../parts/format.ts';
import { isHeroUnsupported } from '../../../parts/heroSwitch.ts';
import { projectAdventures } from './adventures.ts';
import { projectDecision, projectHeroCard, projectRuns } from './decision.ts';
import { projectLive } from './live.ts';
import { projectRegistry } from './registry.ts';
import { projectSchedule } from './schedule.ts';
import { contentOf, type Panel } from './texts.ts';

export type HeroPageSources = {
  isEnabled: boolean;
  overview: HeroOverview | null;
  /** Why the module's switch was refused the last time that it was pressed. */
  refusalReason: string | null;
  nowMs: number;
};

export type HeroPage = ReturnType<typeof projectHeroPage>;

export function projectHeroPage(sources: HeroPageSources) {
  const { overview, nowMs } = sources;
  return {
    module: projectModule(sources),
    schedule: projectSchedule(overview?.schedule, nowMs),
    live: projectLive(contentOf(overview?.live), nowMs),
    hero: projectHeroCard(overview, nowMs),
    decision: projectDecision(overview, nowMs),
    registry: projectRegistry(overview, nowMs),
    runs: projectRuns(overview, nowMs),
    adventures: projectAdventures(overview?.adventures, nowMs),
  };
}

function projectModule({ isEnabled, overview, refusalReason }: HeroPageSources): Panel & { armingBlocked: boolean } {
  const isUnsupported = isHeroUnsupported(overview, refusalReason);
  // Order is priority: the first row with a truthy condition wins, so an unsupported server hides
  // a settings error. A count of 0 reset fields is falsy and gives no notice.
  const notices = [
    ['serverUnsupported', isUnsupported],
    ['settingsUnreadable', overview?.settingsError],
    ['settingsFieldsReset', overview?.settingsFieldsReset.length],
  ] as const;
  const [notice] = notices.find(([, isSo]) => isSo) ?? [];
  const mode = overview?.mode === 'live' ? 'hero.mode.live' : 'hero.mode.dryRun';
  // The switch is locked only while it is off, so a module that already runs can still be switched
  // off on such a server.
  return {
    armingBlocked: isUnsupported && !isEnabled,
    values: { Mode: overview ? translate(mode) : NOT_AVAILABLE },
    notes: {
      Notice: notice ? translate(`hero.notice.${notice}`) : null,
      OasesOffNote: overview?.oasesEnabled === false ? translate('hero.oases.offNote') : null,
    },
  };
}
