/*
 * Turns one Moment into the rows of the look-ahead list. Each module that is on plans its own
 * items; hold then overrides those that a covered page or an inspection stops, and the result is
 * sorted by time, counted, cut to eight and put into words by describeRow. The current time comes
 * in with the moment and is not read from the clock, so the same moment gives the same rows. A bot
 * that isn't running gets a text instead of rows.
 */
import type { StatusSnapshot } from '../../../../src/control/status/statusSnapshot.ts';
import { translate, translateLine } from '../../../i18n/translate.ts';
import { formatNearTime, formatTimeOfDay, NOT_AVAILABLE } from '../../../parts/format.ts';
import { getDashboardModuleFlags } from '../../../parts/moduleFlags.ts';
import { describePageCoverBannerDuration } from '../../../shell/banners/pageCoverModel.ts';
import { translateBotState } from '../../../shell/statusWords.ts';
import { MODULE_KEYS, MODULES, type ModuleKey, type Moment } from '../modules.ts';
import { lookAheadBuild } from './build.ts';
import { lookAheadFarm } from './farm.ts';
import { lookAheadAttackDetection, lookAheadAutoDodge } from './guards.ts';
import { lookAheadHero } from './hero.ts';
import type { AheadItem, Verdict } from './item.ts';
import { lookAheadMarket } from './market.ts';
import { lookAheadMilitary } from './military.ts';
import { lookAheadNpc } from './npc.ts';

/** What the modules will do next. It only tells decisions that they have made already. */
export type LookAhead = {
  rows: AheadRow[];
  /** How many pieces of work wait or are blocked, shown or not. */
  problems: number;
  /** How old all this is. */
  age: string;
  /** In place of rows. */
  emptyText: string | null;
};

/**
 * Finished texts for the view, where null means that there is nothing to show. Only the clock has
 * a substitute for a missing time, so its column is filled in every row.
 */
export type AheadRow = {
  id: string;
  clock: string;
  /** How long until then. */
  in: string | null;
  module: string;
  task: string;
  village: string | null;
  verdict: Verdict;
  reason: string | null;
  eta: string | null;
};

const SHOWN_ROWS = 8;

/**
 * Typed over every ModuleKey, so a module added to MODULES does not compile until it has a
 * projector here.
 */
const PROJECTORS: Readonly<Record<ModuleKey, (moment: Moment) => AheadItem[]>> = {
  farm: lookAheadFarm,
  build: lookAheadBuild,
  military: lookAheadMilitary,
  hero: lookAheadHero,
  market: lookAheadMarket,
  attackDetection: lookAheadAttackDetection,
  autoDodge: lookAheadAutoDodge,
  npc: lookAheadNpc,
};

/**
 * An inspection holds the hero, a covered page does not. Modules in neither list, such as the
 * market, keep the verdict of their own projector, which may look at these states itself.
 */
const HELD_BY_PAGE_COVER: readonly ModuleKey[] = ['farm', 'build', 'military', 'npc'];
const HELD_BY_INSPECTION: readonly ModuleKey[] = ['farm', 'build', 'military', 'hero', 'npc'];

export function projectLookAhead(moment: Moment, { problemsOnly = false } = {}): LookAhead {
  const { status, nowMs } = moment;
  // A status stamped slightly later than nowMs counts as 0 seconds old, not as a negative age.
  const seconds = Math.max(0, Math.round((nowMs - status.generatedAt) / 1000));
  const age = translate('execution.ahead.updated', { seconds });
  if (status.bot.state !== 'running') {
    const state = translateBotState(status.bot);
    return { rows: [], problems: 0, age, emptyText: translate('dashboard.runtime.botState', { state }) };
  }

  const flags = getDashboardModuleFlags(status);
  // A flag that is still null counts as off. The index in the id is taken before sorting, so ids
  // stay unique when a module plans several items and don't depend on their times. Items without a
  // time sort last; two of them give Infinity minus Infinity, which is NaN, and "|| 0" turns that
  // into a tie that keeps the module order.
  const items = MODULE_KEYS.filter((module) => flags[module])
    .flatMap((module) => PROJECTORS[module](moment))
    .map((item, index) => ({ ...hold(item, status), id: `${item.module}:${index}` }))
    .sort((one, other) => (one.at ?? Number.POSITIVE_INFINITY) - (other.at ?? Number.POSITIVE_INFINITY) || 0);
  const problems = items.filter(isProblem);
  // The filter comes before the cut, so a problem beyond the first eight items can still appear
  // when only problems are wanted.
  const rows = (problemsOnly ? problems : items).slice(0, SHOWN_ROWS).map((item) => describeRow(item, nowMs));
  const emptyText = translate(problemsOnly ? 'execution.ahead.noProblems' : 'execution.ahead.empty');
  return { rows, problems: problems.length, age, emptyText: rows.length > 0 ? null : emptyText };
}

function isProblem({ verdict }: AheadItem): boolean {
  return verdict === 'wait' || verdict === 'blocked';
}

/** What holds the whole page or bot holds the module too, whatever it planned. */
function hold(item: AheadItem, { pageCover, inspection }: StatusSnapshot): AheadItem {
  const { module, verdict } = item;
  // Stays blocked with its own reason: a wait would suggest that the work goes ahead once the page
  // is free. Below, the page cover is checked first, so its reason is the one shown when an
  // inspection is active too.
  if (verdict === 'blocked') return item;
  if (pageCover.active && HELD_BY_PAGE_COVER.includes(module)) return waitFor(translate('pageCover.banner.covered'));
  if (inspection.active && HELD_BY_INSPECTION.includes(module)) return waitFor(translate('inspection.badge'));
  return item;

  function waitFor(reason: string): AheadItem {
    // The planned time stays, but a ready time from the module no longer holds, since nothing here
    // tells when the obstacle ends.
    return { ...item, verdict: 'wait', reason, readyAt: null };
  }
}

function describeRow(
  { id, module, at, task, village, verdict, reason, readyAt }: AheadItem & { id: string },
  nowMs: number,
): AheadRow {
  // An empty village or reason becomes null, so the view has one case for "nothing". The time is
  // compared with null itself, so 0 would still count as a time, while a readyAt of 0 gives no
  // text.
  return {
    id,
    clock: at === null ? NOT_AVAILABLE : formatTimeOfDay(at),
    in: at === null ? null : describeLookAheadIn(at, nowMs),
    module: translate(MODULES[module].name),
    task,
    village: village || null,
    verdict,
    reason: reason || null,
    eta: readyAt ? translate('execution.ahead.readyAt', { time: formatNearTime(readyAt, nowMs) }) : null,
  };
}

/** In whole minutes, rounded up: work never comes earlier than promised. */
export function describeLookAheadIn(at: number, nowMs: number): string {
  // The whole minutes are turned back into milliseconds below, so the duration text never sees a
  // fraction: 90 seconds become 2 minutes.
  const minutes = Math.ceil((at - nowMs) / 60_000);
  if (minutes <= 0) return translate('hero.schedule.now');
  const time = translateLine(describePageCoverBannerDuration(minutes * 60_000));
  return translate('hero.schedule.in', { time });
}
