/*
 * Makes at most one look-ahead item out of the next wake of the military section. judge derives
 * the verdict from the reason of the wake and, for a visit, from the reason of that visit;
 * describeWake puts the same two into words. Without a wake there is no item.
 */
import type { NextWake } from '../../../../src/control/status/nextWake.ts';
import type { StatusSnapshot } from '../../../../src/control/status/statusSnapshot.ts';
import { translate } from '../../../i18n/translate.ts';
import { findCodeText } from '../../../parts/codeText.ts';
import { joinFacts } from '../../../parts/format.ts';
import { dashboardVillageName } from '../../../parts/villageName.ts';
import { getDashboardMilitaryNextReason } from '../militaryReason.ts';
import type { Moment } from '../modules.ts';
import type { AheadItem, Verdict } from './item.ts';

export function lookAheadMilitary({ status }: Moment): AheadItem[] {
  const { military, villages } = status;
  const wake = military.nextWake;
  if (!wake) return [];
  const isVisit = wake.reason === 'visit';
  // Also decides the ready time below: a wait is over at the wake itself, except with
  // "resourcesLater", where the visit comes before the resources. A visit at 16:00 for that reason
  // therefore promises no time.
  const verdict = judge(wake);
  return [
    {
      module: 'military',
      at: wake.at,
      task: translate(isVisit ? 'execution.action.military.visit' : 'dashboard.military.reason.check'),
      village: isVisit && wake.villageId !== null ? dashboardVillageName(villages, wake.villageId) : null,
      verdict,
      reason: describeWake(wake, status),
      readyAt: verdict === 'wait' && wake.visitReason !== 'resourcesLater' ? wake.at : null,
    },
  ];
}

function judge({ reason, visitReason }: NextWake): Verdict {
  if (reason === 'long-break' || reason === 'page-covered') return 'wait';
  // From here on only visits are left, so visitReason is not looked at for any other wake.
  if (reason !== 'visit' || visitReason === 'recheck') return 'scheduled';
  // A visit that names no obstacle goes ahead. Whatever is not listed here or below counts as
  // blocked, "crop" for example, and so would a newly added reason.
  if (!visitReason || visitReason === 'queue') return 'ok';
  // All others name what has to change first.
  return visitReason === 'resources' || visitReason === 'resourcesLater' ? 'wait' : 'blocked';
}

function describeWake({ reason, visitReason }: NextWake, status: StatusSnapshot): string | null {
  if (reason === 'page-covered') return translate('pageCover.banner.covered');
  if (reason === 'switched-on') return translate('execution.ahead.military.switchedOn');
  // The task of the item already says that it is a check, so a reason would only repeat it.
  if (reason === 'check') return null;
  // For a visit this adds the obstacle to the place, as in "Stable, Ravenstead · net crop too
  // low". For other wakes it is false and only the first part counts.
  const why = reason === 'visit' && findCodeText('military.editor.reason.', visitReason);
  return joinFacts(getDashboardMilitaryNextReason(status), why);
}
