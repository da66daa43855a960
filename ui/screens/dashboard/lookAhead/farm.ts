/*
 * Gives at most one item for the next farm run. The checks go from strongest to weakest: a break
 * that is on, an obstacle, no known time, a break that comes first, and at last the plain run.
 */
import { translate } from '../../../i18n/translate.ts';
import { describeFarmObstacle, type FarmRun, getDashboardFarmRun } from '../../../parts/farmRun.ts';
import type { Moment } from '../modules.ts';
import type { AheadItem } from './item.ts';

export function lookAheadFarm({ status, loaded, nowMs }: Moment): AheadItem[] {
  const run = getDashboardFarmRun(status, loaded.longBreakSettings, nowMs);
  const row = { module: 'farm', task: translate('dashboard.next.farm') } as const;
  const longBreak = translate('dashboard.build.reason.longBreak');
  if (run.state === 'after-break') {
    return [{ ...row, at: run.resumeMs, verdict: 'wait', reason: longBreak, readyAt: run.resumeMs }];
  }
  // An overdue run is shown as due now, not in the past.
  const at = run.at === null ? null : Math.max(run.at, nowMs);
  const obstacle = describeFarmObstacle(status.farm, loaded.farmSettings);
  // Troops come back by themselves.
  const isPassing = status.farm.standstill?.obstacle === 'noTroops' && loaded.farmSettings?.farmListCount !== 0;
  // This comes before the check for a missing time, so an obstacle is told even when no run is
  // planned.
  if (obstacle) return [{ ...row, at, verdict: isPassing ? 'scheduled' : 'blocked', reason: obstacle }];
  if (at === null) return [];
  if (isBreakFirst(status.longBreak?.modules.farm, run)) {
    return [{ ...row, at, verdict: 'wait', reason: longBreak }];
  }
  // A break of its own that the back end has not told of yet may still hold it.
  const mayBreak = run.state !== 'countdown' && run.mode === 'own' && !run.published;
  // The verdict 'ok' is a promise, so it needs loaded settings, no standstill and no break that
  // might still appear.
  const isOpen = !loaded.farmSettings || status.farm.standstill !== null || mayBreak;
  return [{ ...row, at, verdict: isOpen ? 'scheduled' : 'ok' }];
}

type FarmBreak = NonNullable<Moment['status']['longBreak']>['modules']['farm'];

function isBreakFirst(farm: FarmBreak | undefined, { state, at }: FarmRun): boolean {
  if (!farm?.mode || farm.mode === 'never' || farm.onBreak || state !== 'countdown' || at === null) return false;
  // A break due at the same moment as the run goes first. With a break at 12:10 and a run at 12:15
  // the run has to wait.
  return farm.nextBreakAt !== null && farm.nextBreakAt <= at;
}
