/*
 * Tells how a refresh went from its two independent answers, the overview command and the live
 * read. Each is turned into a message or null, and a success of one never hides a failure of the
 * other. The text and the list of codes share the same test for the live read, so they agree on
 * whether it failed.
 */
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
  // Drops the nulls before joining, so no separator is left over when just one read failed.
  return messages.filter(Boolean).join(' · ');
}

/** The codes of what went wrong. */
export function listRefusals({ overview, live }: RefreshOutcome): string[] {
  return [overview.success ? null : overview.reason, findListRefusal(live)].filter((code) => code !== null);
}

function describeVillageListRefresh(live: LiveStatusRefreshAnswer | null): Line | null {
  const refusal = findListRefusal(live);
  if (refusal === null) return null;
  // A village list that is present was read but refused; without one, nothing was read.
  const key = live?.villageList ? 'villages.listRefresh.notApplied' : 'villages.listRefresh.notRead';
  return { key, values: { reason: describeVillagesReason(refusal) } };
}

function findListRefusal(live: LiveStatusRefreshAnswer | null): string | null {
  if (!live) return 'command-failed';
  // When there is a village list, `applied` alone decides, even if `ok` is false. The reason then
  // comes from that same object, with 'unknown' if it gives none.
  const isRead = live.villageList ? live.villageList.applied : live.ok;
  return isRead ? null : ((live.villageList ?? live).reason ?? 'unknown');
}

function describeOverviewFailure(answer: CommandAnswer): string | null {
  if (answer.success) return null;
  // A postponement has its own sentence with the retry time, so it skips the failure prefix.
  if (answer.reason === 'dodge-reserved') return describeDodgeReserved(fieldsOf(answer.result).retryAtMs);
  return translate('villageOverview.refreshFailed', { reason: describeVillagesReason(answer.reason) });
}
