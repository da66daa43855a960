/*
 * Finds the single soonest piece of work for the dashboard. upcoming yields at most one candidate
 * each for farm, attack scan, NPC exchange, dodge and market, already worded, and getDashboardNext
 * takes the earliest. Build, military and hero yield nothing here, so their work never shows up as
 * the next action.
 */
import { translate } from '../../i18n/translate.ts';
import { isDryMode, tellDodge } from '../../parts/dryRun.ts';
import { describeDashboardFarmRun, getDashboardFarmRun } from '../../parts/farmRun.ts';
import { formatClockCountdown, joinFacts } from '../../parts/format.ts';
import { describeNpcSchedule } from '../../parts/npcSchedule.ts';
import { getMarketStep } from './marketStep.ts';
import type { ModuleKey, Moment } from './modules.ts';

export type NextAction = { module: ModuleKey; at: number; text: string };

/** The soonest work of those modules that keep to a time; null when none is known. */
export function getDashboardNext(moment: Moment): NextAction | null {
  if (moment.status.bot.state !== 'running') return null;
  // The sort is stable, so candidates with the same time stay in the order in which upcoming
  // yields them. Moving a block there changes which module wins a tie.
  const [next] = [...upcoming(moment)].sort((one, other) => one.at - other.at);
  return next ?? null;
}

/** At the same time the first one counts. */
function* upcoming({ status, loaded, nowMs }: Moment): Generator<NextAction> {
  const { farm, attackDetection, npcExchange, autoDodge, market } = status;
  const inTime = (task: string, at: number) =>
    translate('dashboard.next.value', { task, time: formatClockCountdown(at, nowMs) });

  const run = getDashboardFarmRun(status, loaded.longBreakSettings, nowMs);
  // A farm that stays due although it could send nothing would stand before all other work for good.
  const standsStill = farm.standstill !== null && run.state !== 'after-break';
  // A stalled farm is left out, because a run that stays due would have the earliest time again
  // and again. It counts once more when its run is the one after a break. The run's own words, if
  // it has any, replace the countdown.
  if (farm.enabled && run.at !== null && !standsStill) {
    const task = translate('dashboard.next.farm');
    const words = describeDashboardFarmRun(run);
    yield { module: 'farm', at: run.at, text: words ? `${task} · ${words}` : inTime(task, run.at) };
  }
  // Being switched on is not enough: without a known time a module has nothing to compare, so it
  // yields nothing.
  if (attackDetection.enabled && attackDetection.nextCheckAt !== null) {
    const at = attackDetection.nextCheckAt;
    yield { module: 'attackDetection', at, text: inTime(translate('dashboard.next.attackScan'), at) };
  }
  const npc = npcExchange.automatic;
  if (npc.autoEnabled && npc.nextCheckAt !== null) {
    const at = npc.nextCheckAt;
    yield { module: 'npc', at, text: joinFacts(inTime(translate('dashboard.next.npc'), at), describeNpcSchedule(npc)) };
  }
  // Only the nearest job matters, since a later one could never be the soonest work.
  if (autoDodge.enabled && autoDodge.nearestJob) {
    const at = autoDodge.nearestJob.dispatchAt;
    const text = tellDodge(inTime(translate('dashboard.next.autoDodge'), at), isDryMode(autoDodge));
    yield { module: 'autoDodge', at, text };
  }
  // A missing or disabled market and a market without a step all end up falsy, so one test covers
  // them.
  const step = market?.enabled && getMarketStep(status, nowMs);
  // The countdown is added only where the step doesn't tell its time itself; a break would
  // otherwise show it twice.
  if (step) yield { module: 'market', at: step.at, text: step.isWhole ? step.text : inTime(step.text, step.at) };
}
