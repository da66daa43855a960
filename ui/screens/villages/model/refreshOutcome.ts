import type { ControlCommandResult } from '../../../../src/control/commandDispatcher.ts';
import type { LiveStatusRefreshAnswer } from '../../../../src/control/liveStatusCommands.ts';
import { type Line, translate, translateLine } from '../../../i18n/translate.ts';
import { fieldsOf } from '../../../parts/fields.ts';
import { describeDodgeReserved } from '../../../shell/refusals.ts';
import { describeVillagesReason } from './reasons.ts';

/** How the two reads of a Refresh went; null for a live read that gave no answer. */
export type RefreshOutcome = { overview: CommandAnswer; live: LiveStatusRefreshAnswer | null };

export type CommandAnswer = ControlCommandResult<unknown>;

/** Empty when all went well. */
export function describeRefresh({ overview, live }: RefreshOutcome): string {
  const listRefresh = describeVillageListRefresh(live);
  const messages = [describeOverviewFailure(overview), listRefresh && translateLine(listRefresh)];
  return messages.filter(Boolean).join(' · ');
}

function describeVillageListRefresh(live: LiveStatusRefreshAnswer | null): Line | null {
  const isRead = live?.villageList ? live.villageList.applied : live?.ok;
  if (isRead) return null;
  if (live?.villageList) {
    const reason = describeVillagesReason(live.villageList.reason ?? 'unknown');
    return { key: 'villages.listRefresh.notApplied', values: { reason } };
  }
  const reason = live ? (live.reason ?? 'unknown') : 'command-failed';
  return { key: 'villages.listRefresh.notRead', values: { reason: describeVillagesReason(reason) } };
}

function describeOverviewFailure(answer: CommandAnswer): string | null {
  if (answer.success) return null;
  if (answer.reason === 'dodge-reserved') return describeDodgeReserved(fieldsOf(answer.result).retryAtMs);
  return translate('villageOverview.refreshFailed', { reason: describeVillagesReason(answer.reason) });
}
