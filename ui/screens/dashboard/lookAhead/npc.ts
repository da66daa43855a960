/*
 * Makes at most one look-ahead item for the automatic NPC exchange. A limit outranks a dodge
 * reservation, and both outrank the planned check.
 */
import { translate } from '../../../i18n/translate.ts';
import { describeNpcLimit, describeNpcSchedule } from '../../../parts/npcSchedule.ts';
import type { Moment } from '../modules.ts';
import type { AheadItem } from './item.ts';

export function lookAheadNpc({ status: { npcExchange } }: Moment): AheadItem[] {
  const npc = npcExchange.automatic;
  const row = { module: 'npc', at: npc.nextCheckAt, task: translate('dashboard.next.npc') } as const;
  const limit = describeNpcLimit(npc);
  // This and the next case come before the test for a missing time, so an obstacle is shown even
  // when no check is planned.
  if (limit) return [{ ...row, verdict: 'blocked', reason: limit }];
  if (npc.nextCheckReason === 'dodge-reserved') {
    return [{ ...row, verdict: 'wait', reason: translate('common.dodgeReservedNoTime') }];
  }
  if (row.at === null) return [];
  // Only a forecast in smart mode counts as certain; any other check decides when it runs.
  const isForecast = npc.scheduleMode === 'smart' && npc.nextCheckReason === 'forecast';
  return [{ ...row, verdict: isForecast ? 'ok' : 'scheduled', reason: describeNpcSchedule(npc) }];
}
