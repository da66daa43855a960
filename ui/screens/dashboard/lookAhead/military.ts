import type { NextWake } from '../../../../src/control/status/nextWake.ts';
import { findText, translate } from '../../../i18n/translate.ts';
import { buildingName } from '../../../parts/buildTasks.ts';
import { findCodeText } from '../../../parts/codeText.ts';
import { joinFacts } from '../../../parts/format.ts';
import { dashboardVillageName } from '../../../parts/villageName.ts';
import type { Moment } from '../modules.ts';
import type { AheadItem, Verdict } from './item.ts';

export function lookAheadMilitary({ status: { military, villages } }: Moment): AheadItem[] {
  const wake = military.nextWake;
  if (!wake) return [];
  const isVisit = wake.reason === 'visit';
  const verdict = judge(wake);
  return [
    {
      module: 'military',
      at: wake.at,
      task: translate(isVisit ? 'execution.action.military.visit' : 'dashboard.military.reason.check'),
      village: isVisit && wake.villageId !== null ? dashboardVillageName(villages, wake.villageId) : null,
      verdict,
      reason: isVisit ? describeVisit(wake) : describeWake(wake),
      readyAt: verdict === 'wait' ? wake.at : null,
    },
  ];
}

function judge({ reason, visitReason }: NextWake): Verdict {
  if (reason === 'long-break' || reason === 'page-covered') return 'wait';
  if (reason !== 'visit' || visitReason === 'recheck') return 'scheduled';
  return visitReason === 'resources' ? 'wait' : 'ok';
}

function describeVisit({ buildingType, visitReason }: NextWake): string {
  const why = visitReason && findText(`military.editor.reason.${visitReason}`);
  return joinFacts(buildingType && buildingName(buildingType), why);
}

function describeWake({ reason }: NextWake): string | null {
  if (reason === 'page-covered') return translate('pageCover.banner.covered');
  if (reason === 'switched-on') return translate('execution.ahead.military.switchedOn');
  return reason === 'check' ? null : findCodeText('dashboard.military.reason.', reason);
}
