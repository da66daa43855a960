import { translate } from '../../../i18n/translate.ts';
import { describeNpcSchedule } from '../../../parts/npcSchedule.ts';
import type { Moment } from '../modules.ts';
import type { AheadItem } from './item.ts';

export function lookAheadNpc({ status: { npcExchange } }: Moment): AheadItem[] {
  if (!npcExchange) return [];
  const npc = npcExchange.automatic;
  const row = { module: 'npc', at: npc.nextCheckAt, task: translate('dashboard.next.npc') } as const;
  if (npc.dailyLimitReached) return [{ ...row, verdict: 'blocked', reason: translate('npc.budget.limitReached') }];
  if (npc.nextCheckReason === 'dodge-reserved') {
    return [{ ...row, verdict: 'wait', reason: translate('common.dodgeReservedNoTime') }];
  }
  if (row.at === null) return [];
  const isForecast = npc.scheduleMode === 'smart' && npc.nextCheckReason === 'forecast';
  return [{ ...row, verdict: isForecast ? 'ok' : 'scheduled', reason: describeNpcSchedule(npc) }];
}
