/*
 * Puts the bot's stored task queue into words: a state line for the account, the finished tasks of
 * a village, and the totals above the lists. The numbers come from getCanonicalBotTaskCounts,
 * called without a village for the account and with one for the totals. Where no count can be had,
 * the result says so and doesn't show zero.
 */
import type { BotTaskQueueStatus, ShownActualQueue } from '../../../../src/control/build/buildStatusTypes.ts';
import { translate } from '../../../i18n/translate.ts';
import { getCanonicalBotTaskCounts, summarizeTaskAction } from '../../../parts/buildTasks.ts';
import { joinFacts } from '../../../parts/format.ts';
import { type Badge, getTaskBadge, isHistoryStatus } from './statuses.ts';
import { orUnknown, type StateLine } from './words.ts';

export type TaskRow = { id: string; actionSummary: string; status: Badge };

/** Counts the whole account; only an unreadable store is told of the village shown. */
export function getBotTaskQueueStateDescriptor(queue: BotTaskQueueStatus, villageId: string | null): StateLine {
  // A lone damaged queue leaves no queue loaded, and must not read as none at all.
  const error = queue.errorsByVillageId[villageId ?? ''];
  if (error) return { label: translate('queue.bot.state.villageError', { code: error.code }), tone: 'warning' };
  if (!queue.initialized) return { label: translate('queue.bot.state.notInitialized'), tone: 'muted' };
  // Null here means that the counts can't be given, which is reported as a warning and kept apart
  // from a confirmed empty queue.
  const counts = getCanonicalBotTaskCounts(queue);
  if (!counts) return { label: translate('queue.bot.state.countsUnavailable'), tone: 'warning' };
  const { activeCount, historyCount, heldCount } = counts;
  // With 3 active, 2 finished and 0 held tasks, the entries, the history and the scope have a
  // text, while the held part is false.
  const label = joinFacts(
    activeCount > 0
      ? translate('queue.bot.state.entries', { count: activeCount })
      : translate('queue.bot.state.confirmedEmpty'),
    historyCount > 0 && translate('queue.bot.state.historySuffix', { count: historyCount }),
    heldCount > 0 && translate('queue.bot.state.heldSuffix', { count: heldCount }),
    translate('queue.bot.state.scopeAllVillages'),
  );
  return { label, tone: 'secondary' };
}

export function getHistoryRows(queue: BotTaskQueueStatus, villageId: string | null): TaskRow[] {
  // A village without a task list gives no rows. The stored order is kept.
  return (queue.tasksByVillageId[villageId ?? ''] ?? [])
    .filter(({ lifecycle }) => isHistoryStatus(lifecycle.status))
    .map(({ id, action, lifecycle }) => ({
      id,
      actionSummary: summarizeTaskAction(action),
      status: getTaskBadge(lifecycle.status),
    }));
}

export function getQueueTotalsDescriptor(
  actualQueue: ShownActualQueue | undefined,
  queue: BotTaskQueueStatus,
  villageId: string | null,
) {
  // Without a village there are no counts, so the three bot totals read as unknown and the warning
  // is left out.
  const counts = villageId ? getCanonicalBotTaskCounts(queue, villageId) : null;
  const count = counts?.invalidCount ?? 0;
  // The game's count is used only from a complete reading, because a partial one could be too low.
  return {
    activeCount: orUnknown(actualQueue?.complete ? actualQueue.activeCount : null),
    botTaskCount: orUnknown(counts?.activeCount),
    botHistoryCount: orUnknown(counts?.historyCount),
    botHeldCount: orUnknown(counts?.heldCount),
    invalidWarningLabel: count > 0 ? translate('queue.totals.invalidWarning', { count }) : null,
  };
}
