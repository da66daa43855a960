import { translate } from '../../../i18n/translate.ts';
import { type FarmRun, getDashboardFarmRun } from '../../../parts/farmRun.ts';
import type { Moment } from '../modules.ts';
import type { AheadItem } from './item.ts';

export function lookAheadFarm({ status, loaded, nowMs }: Moment): AheadItem[] {
  const run = getDashboardFarmRun(status, loaded.longBreakSettings, nowMs);
  const row = { module: 'farm', task: translate('dashboard.next.farm') } as const;
  const longBreak = translate('dashboard.build.reason.longBreak');
  if (run.state === 'after-break') {
    return [{ ...row, at: run.resumeMs, verdict: 'wait', reason: longBreak, readyAt: run.resumeMs }];
  }
  const listCount = loaded.farmSettings?.farmListCount;
  if (listCount === 0) {
    return [{ ...row, at: run.at, verdict: 'blocked', reason: `${translate('farm.settings.listCountLabel')}: 0` }];
  }
  if (run.at === null) return [];
  if (isBreakFirst(status.longBreak?.modules.farm, run)) {
    return [{ ...row, at: run.at, verdict: 'wait', reason: longBreak }];
  }
  const isDue = run.state !== 'countdown';
  // A break of its own that the back end has not told of yet may still hold it.
  const isOpen = !listCount || (isDue && run.mode === 'own' && !run.published);
  return [{ ...row, at: isDue ? nowMs : run.at, verdict: isOpen ? 'scheduled' : 'ok' }];
}

type FarmBreak = NonNullable<Moment['status']['longBreak']>['modules']['farm'];

function isBreakFirst(farm: FarmBreak | undefined, { state, at }: FarmRun): boolean {
  if (!farm?.mode || farm.mode === 'never' || farm.onBreak || state !== 'countdown' || at === null) return false;
  return farm.nextBreakAt !== null && farm.nextBreakAt <= at;
}
